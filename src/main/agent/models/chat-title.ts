// Small questions beside the chats, asked of the cheapest model of a provider. Chats get their titles so.
import { clipWords } from '#main/agent/turns/first-words.ts';
import { CHEAP_MODEL, modelAccount, type ProviderId } from '#shared/agent/models.ts';
import { type ModelAccess, resolveModel } from './resolve-model.ts';

const answerWithinMs = 60_000;
const quotedText = 2000;

/** The answer's text; fails with what went wrong. */
export async function askProvider(
  access: ModelAccess,
  provider: ProviderId,
  prompt: string,
  purpose: string,
): Promise<string> {
  // Loading the library and resolving the model don't depend on each other, so they run side by
  // side. A missing key rejects here, before any request goes out.
  const [{ streamText }, resolved] = await Promise.all([
    import('ai'),
    resolveModel(access, CHEAP_MODEL[provider], 'low', purpose),
  ]);
  const { model, providerOptions, maxOutputTokens } = resolved;
  let failure: unknown;
  const answer = streamText({
    model,
    prompt,
    abortSignal: AbortSignal.timeout(answerWithinMs),
    ...(providerOptions && { providerOptions }),
    ...(maxOutputTokens && { maxOutputTokens }),
    // `streamText` reports errors of the stream here instead of throwing them. `??=` keeps the
    // first one, so a later rejection of `answer.text` can't replace the cause.
    onError: ({ error }) => {
      failure ??= error;
    },
  });
  const text = await Promise.resolve(answer.text).catch(error => {
    failure ??= error;
    return '';
  });
  // Text that arrived before a failure is dropped. An `Error` is passed on as the same object,
  // because `checkKey` reads the status from it.
  if (failure !== undefined) throw failure instanceof Error ? failure : new Error(String(failure));
  return text;
}

export const titlePrompt = (request: string, answer: string): string =>
  [
    'Write a title for this conversation, as shown in a chat list: 2 to 6 words, in the',
    "language of the user's message, sentence case, no quotes, no final punctuation.",
    'Reply with the title only.',
    '',
    `User: ${request.slice(0, quotedText)}`,
    '',
    `Assistant: ${answer.slice(0, quotedText)}`,
  ].join('\n');

const quotes = '"\'„“”‘’«»';

/** Nothing when the reply holds no title. */
export function cleanTitle(reply: string): string | undefined {
  // Blank lines before the title are skipped, and whatever follows the first line with text is
  // ignored.
  const line = reply
    .split('\n')
    .map(text => text.trim())
    .find(Boolean);
  // The order matters: `Title: “Quarterly figures.”` loses its label, then its quotes, and only
  // then does the full stop stand at the end, where the next step finds it. A question mark stays.
  const title = line
    ?.replace(/^tit(?:le|el)\s*:\s*/i, '')
    .replace(/^[#*_>\s]+|[*_\s]+$/g, '')
    .replace(new RegExp(`^[${quotes}]+|[${quotes}]+$`, 'g'), '')
    .replace(/[.。!]+$/, '')
    .replace(/\s+/g, ' ')
    .trim();
  return title ? clipWords(title) : undefined;
}

export async function titleFor(
  ask: (provider: ProviderId, prompt: string, purpose: string) => Promise<string>,
  model: string,
  chatId: string,
  request: string,
  answer: string,
): Promise<string | undefined> {
  const prompt = titlePrompt(request, answer);
  // The chat's id in the purpose keeps the title question of one chat distinct from that of
  // another.
  return cleanTitle(await ask(modelAccount(model), prompt, `chat-title:${chatId}`));
}
