// A model for automated checks: it needs no account and no network, and does what stands in the message. It calls the
// application's real tools, so that a check drives real turns with real changes.
import { setTimeout as sleep } from 'node:timers/promises';
import { documentOf } from '#shared/chat/document-line.ts';
import type { ModelCall, ModelClient, ModelPart, ModelPrompt, ModelUsage } from './client-types.ts';

const sentence =
  'The figures of the last year follow the plan closely, and the outlook for the next one is good. ';

/** A long answer in small pieces, as models stream them. */
export function answerDeltas(count: number): readonly string[] {
  const pieces: string[] = [];
  for (let section = 1; pieces.length < count; section++) {
    pieces.push(`\n\n## Section ${section}\n\n`);
    for (let time = 0; time < 6; time++) pieces.push(...(sentence.match(/\S+ /g) ?? []));
    pieces.push('\n\n- first point\n', '- second point\n', '- third point\n\n');
    pieces.push('| Metric | FY2024 | FY2025 |\n|---|---|---|\n', '| Revenue | 378.9 | 412.3 |\n');
  }
  return pieces.slice(0, count);
}

const textOf = ({ content }: ModelPrompt[number]): string =>
  typeof content === 'string'
    ? content
    : content.map(part => (part.type === 'text' ? part.text : '')).join('');

/** The document that a message with "[fake-write]" asks to be written. */
export function fakeDocumentWrite(prompt: ModelPrompt): { readonly path: string } | undefined {
  const last = prompt.at(-1);
  const text = last?.role === 'user' ? textOf(last) : '';
  const path = text.includes('[fake-write]') ? documentOf(text) : undefined;
  return path === undefined ? undefined : { path };
}

export interface ScriptedCall {
  readonly tool: string;
  readonly input: unknown;
  readonly delayMs?: number;
  readonly index: number;
}

/** The call between "[fake-tools]" and "[/fake-tools]" whose turn it is: one for each result so far. */
export function fakeScriptedCall(prompt: ModelPrompt): ScriptedCall | undefined {
  const asked = prompt.findLastIndex(({ role }) => role === 'user');
  const script = asked < 0 ? null : /\[fake-tools\](.*?)\[\/fake-tools\]/s.exec(textOf(prompt[asked]!));
  if (!script) return undefined;
  const calls = JSON.parse(script[1]!) as readonly Omit<ScriptedCall, 'index'>[];
  const index = prompt
    .slice(asked + 1)
    .flatMap(message => (message.role === 'tool' ? message.content : []))
    .filter(({ type }) => type === 'tool-result').length;
  const call = calls[index];
  return call && { ...call, index };
}

const usage = (text: number): ModelUsage => ({
  inputTokens: { total: 0, noCache: 0, cacheRead: 0, cacheWrite: 0 },
  outputTokens: { total: Math.max(1, text), text, reasoning: 0 },
});

/** One step that calls one tool. Stopping or cancelling it ends the wait before the call. */
export function toolCallStream(
  toolName: string,
  input: unknown,
  toolCallId: string,
  delayMs = 0,
  signal?: AbortSignal,
): ReadableStream<ModelPart> {
  return streamOf(signal, async function* (stopped) {
    if (delayMs > 0) await sleep(delayMs, undefined, { signal: stopped }).catch(() => {});
    if (stopped.aborted) throw new Error('Stopped.');
    yield { type: 'tool-call', toolCallId, toolName, input: JSON.stringify(input) };
    yield { type: 'finish', finishReason: { unified: 'tool-calls', raw: 'tool_use' }, usage: usage(0) };
  });
}

function answerStream(count: number, signal?: AbortSignal): ReadableStream<ModelPart> {
  return streamOf(signal, async function* (stopped) {
    yield { type: 'text-start', id: 'answer' };
    for (const delta of answerDeltas(count)) {
      if (stopped.aborted) throw new Error('Stopped.');
      yield { type: 'text-delta', id: 'answer', delta };
      // As from a network: pieces come one after the other.
      await sleep(1);
    }
    yield { type: 'text-end', id: 'answer' };
    yield { type: 'finish', finishReason: { unified: 'stop', raw: 'end_turn' }, usage: usage(count) };
  });
}

function streamOf(
  signal: AbortSignal | undefined,
  parts: (stopped: AbortSignal) => AsyncGenerator<ModelPart>,
): ReadableStream<ModelPart> {
  const cancelled = new AbortController();
  const stopped = AbortSignal.any([cancelled.signal, ...(signal ? [signal] : [])]);
  const source = parts(stopped);
  return new ReadableStream({
    start: controller => controller.enqueue({ type: 'stream-start', warnings: [] }),
    async pull(controller) {
      const { value, done } = await source.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
    cancel: () => cancelled.abort(),
  });
}

/** `deltas` pieces make an answer. The model remembers nothing: each step reads all from its prompt. */
export function fakeModel(deltas: number): ModelClient {
  const stream = ({ prompt, abortSignal }: ModelCall) => {
    const written = fakeDocumentWrite(prompt);
    if (written) {
      const input = { path: written.path, content: 'Written by the fake model.\n' };
      return toolCallStream('write_file', input, 'fake-write', 0, abortSignal);
    }
    const call = fakeScriptedCall(prompt);
    const id = `fake-${prompt.length}-${call?.index}`;
    if (call) return toolCallStream(call.tool, call.input, id, call.delayMs, abortSignal);
    return answerStream(deltas, abortSignal);
  };
  return {
    specificationVersion: 'v4',
    provider: 'fake',
    modelId: 'fake',
    supportedUrls: {},
    doGenerate: () => Promise.reject(new Error('The fake model only streams.')),
    doStream: async options => ({ stream: stream(options) }),
  };
}
