// The models of an account, which its service runs: the prompt goes as JSON, and the answer comes as a record a line.
import { withDeadline } from '#main/accounts/requests/requests.ts';
import { KestroUnreachableError, refusalOf } from '#main/accounts/service/backend.ts';
import { TurnFailure } from '#main/agent/turns/turn-failure.ts';
import type { Tier } from '#shared/agent/models.ts';
import { tr } from '#types/tr.ts';
import type { ModelCall, ModelClient, ModelPart, ModelPrompt } from './client-types.ts';

export interface AccountAccess {
  readonly apiUrl: string;
  readonly token: string;
}

/**
 * `access` is a function because it is called for each request: a token that was renewed in
 * between is used without making a new client.
 */
export interface AccountModelOptions {
  readonly tier: Tier;
  readonly effort: string;
  readonly chatId: string;
  readonly access: () => Promise<AccountAccess>;
}

const path = '/desktop/llm/stream';
/**
 * Bounds the wait until the service begins to answer, five minutes, and not the length of the
 * answer.
 */
const firstAnswerMs = 5 * 60_000;
/**
 * The HTTP codes of a gateway that gets no proper answer from the server behind it. They count as
 * unreachable only if the body isn't JSON.
 */
const GATEWAY_STATUSES: ReadonlySet<number> = new Set([502, 503, 504]);
const FINISH_REASONS = ['stop', 'length', 'content-filter', 'tool-calls', 'error', 'other'] as const;

/** Files are sent as text: bytes in Base64, addresses as they are. */
function serializePrompt(prompt: ModelPrompt): unknown {
  // Content that is a plain string has no parts and passes unchanged. In a list, only the file
  // parts are rewritten, as JSON has no form for bytes.
  return prompt.map(message =>
    typeof message.content === 'string'
      ? message
      : { ...message, content: message.content.map(part => (part.type === 'file' ? filePart(part) : part)) },
  );
}

function filePart<Part extends { readonly data: unknown }>(part: Part): unknown {
  const { data } = part;
  // The data may lie one level deeper, in an object with its own `data`. Bytes and strings have no
  // such property and are taken as they are. The bytes 1, 2, 3 become 'AQID' either way, and a URL
  // becomes its text.
  const inner = (data as { readonly data?: unknown })?.data ?? data;
  const text = inner instanceof Uint8Array ? Buffer.from(inner).toString('base64') : String(inner);
  return { ...part, data: text };
}

/**
 * Compares only the start of the header, regardless of case, so an added '; charset=utf-8' does no
 * harm.
 */
const isStepStream = (response: Response): boolean =>
  response.body !== null &&
  /^application\/x-ndjson/i.test((response.headers.get('content-type') ?? '').trim());

/** Keeps characters and lines whole that come in two pieces. */
export async function* partStream(body: AsyncIterable<Uint8Array>): AsyncGenerator<ModelPart> {
  yield { type: 'stream-start', warnings: [] };
  const decoder = new TextDecoder();
  let text = '';
  // Skips blank lines and steps that give no part. A line that isn't valid JSON throws, which ends
  // the whole stream with an error.
  const partsOf = function* (lines: readonly string[]) {
    for (const line of lines) {
      const part = line.trim() && toStreamPart(JSON.parse(line));
      if (part) yield part;
    }
  };
  for await (const piece of body) {
    // After the pieces '{"a":1}\n{"b' and '":2}\n', the first yields one line and leaves '{"b' in
    // `text`, and the second completes it. The `stream` option does the same for a character whose
    // bytes are split.
    const lines = (text + decoder.decode(piece, { stream: true })).split('\n');
    text = lines.pop()!;
    yield* partsOf(lines);
  }
  // The last line may come without a line break, and the final `decode` hands out bytes that the
  // decoder still held back.
  yield* partsOf([text + decoder.decode()]);
}

/**
 * Lets through types such as 'text-delta', 'tool-input-start' and 'tool-call', which already have
 * the shape that the client expects.
 */
const passedOn = /^(?:text|reasoning|tool-input)-(?:start|delta|end)$|^tool-call$/;
/**
 * A missing count stays undefined, so it can't be mistaken for zero tokens.
 */
const count = (value: unknown) => (typeof value === 'number' ? value : undefined);

/** A step has the parts of the model client; what a client doesn't know is left out. */
function toStreamPart(step: Readonly<Record<string, unknown>>): ModelPart | undefined {
  const { type, finishReason, usage } = step;
  // Thrown inside the generator, so whoever reads the stream gets it as the stream's failure,
  // after the parts that came before.
  if (type === 'error') throw modelError(String(step.message ?? ''), String(step.code ?? ''));
  if (typeof type === 'string' && passedOn.test(type)) return step as unknown as ModelPart;
  if (type !== 'finish') return undefined;
  const { inputTokens, outputTokens } = (usage ?? {}) as Readonly<Record<string, unknown>>;
  const [input, output] = [count(inputTokens), count(outputTokens)];
  // A reason outside the list becomes 'other', while `raw` below keeps the word that the service
  // sent.
  const known = FINISH_REASONS.find(reason => reason === finishReason) ?? 'other';
  return {
    type: 'finish',
    finishReason: { unified: known, raw: String(finishReason) },
    usage: {
      inputTokens: { total: input, noCache: undefined, cacheRead: undefined, cacheWrite: undefined },
      outputTokens: { total: output, text: undefined, reasoning: undefined },
    },
  };
}

/** Known limits of an account have words of their own. */
const limits: Readonly<Record<string, () => string>> = {
  usage_limit: () => tr('Your account’s limit is reached. Try again later, or choose another model.'),
  rate_limited: () => tr('Your account takes no more requests for now. Try again in a minute.'),
  no_org: () => tr('Your account belongs to no organization that has models.'),
};

function modelError(message: string, code: string): Error {
  const notice = { label: tr('Open Models'), command: 'settings.models' };
  // A known code replaces the service's message and adds the button to the models. With an unknown
  // code the message itself is shown, or the code if the message is empty.
  const words = limits[code]?.();
  return new TurnFailure(words ?? tr('kestro’s model failed: {reason}', { reason: message || code }), {
    canRetry: true,
    ...(words && { notice }),
  });
}

const streamOf = (parts: AsyncGenerator<ModelPart>): ReadableStream<ModelPart> =>
  new ReadableStream({
    // Takes one part per request of the reader, so the body is read no faster than it is used. An
    // error from `next` rejects here and makes the stream fail.
    async pull(controller) {
      const { value, done } = await parts.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
    // Ends the generator, whose loop then lets go of the response body.
    cancel: async () => void (await parts.return(undefined)),
  });

async function requestSteps(
  { prompt, tools, toolChoice, maxOutputTokens, abortSignal }: ModelCall,
  { tier, effort, chatId, access }: AccountModelOptions,
): Promise<ReadableStream<ModelPart>> {
  // Fetched before the deadline starts, so getting a token doesn't shorten the time for the
  // answer.
  const { apiUrl, token } = await access();
  const deadline = withDeadline(abortSignal, firstAnswerMs);
  const body = { tier, effort, chatId, prompt: serializePrompt(prompt), tools, toolChoice, maxOutputTokens };
  const answer = await fetch(new URL(path, apiUrl), {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal: deadline.signal,
  }).catch(error => {
    // When the caller cancelled, the error passes unchanged and isn't reported as an unreachable
    // service. A missed deadline is.
    if (abortSignal?.aborted) throw error;
    throw new KestroUnreachableError(error);
  });
  deadline.settled();
  if (answer.ok && isStepStream(answer)) return streamOf(partStream(answer.body!));
  const refusal: unknown = await answer.json().catch(() => undefined);
  // A 503 with a JSON body comes from the service itself and goes on to the checks below.
  if (GATEWAY_STATUSES.has(answer.status) && refusal === undefined) throw new KestroUnreachableError();
  const { error = `HTTP ${answer.status}`, code = '' } = refusalOf(refusal);
  // A known limit keeps its own words even with a status of 500 or more. Without one, such a
  // status gets the general message, and other refusals end in `modelError`.
  if (answer.status >= 500 && !(code in limits))
    throw new TurnFailure(
      tr('The service of {name} has a problem. Try again in a moment.', { name: 'kestro' }),
      { canRetry: true },
    );
  throw modelError(error, code);
}

export const kestroModel = (options: AccountModelOptions): ModelClient => ({
  specificationVersion: 'v4',
  provider: 'kestro',
  modelId: options.tier,
  supportedUrls: {},
  doGenerate: () => Promise.reject(new Error('Models of accounts only stream.')),
  // A refusal rejects this call before there is a stream; later errors arrive through the stream.
  doStream: async call => ({ stream: await requestSteps(call, options) }),
});
