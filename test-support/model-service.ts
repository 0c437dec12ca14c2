// Stands in for the services of models: it answers both of their protocols on the loopback address. What it does is
// written in the message: the calls between "[fake-tools]" and "[/fake-tools]", one for each step, then a text.
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';

/**
 * Serves both as a message and as a block within a message's content, since content can nest; so
 * every field is optional.
 */
interface Part {
  readonly type?: string;
  readonly text?: string;
  readonly role?: string;
  readonly content?: string | readonly Part[];
}

/**
 * One shape for both protocols: the conversation is in `messages` in one and in `input` in the
 * other.
 */
interface Request {
  readonly model: string;
  readonly messages?: readonly Part[];
  readonly input?: readonly Part[];
}

interface Call {
  readonly tool: string;
  readonly input: unknown;
}

/** How it fails: by a status, in the middle of its answer, or by saying nothing. */
export type Failure =
  | {
      readonly status: number;
      readonly message?: string;
      readonly headers?: Readonly<Record<string, string>>;
    }
  | 'cut'
  | 'silence';

export interface ModelService {
  /** For `createAnthropic` and `createOpenAI`. */
  readonly address: string;
  /**
   * In order of arrival. A request is noted before the failure is looked at, so refused and cut
   * ones are here too.
   */
  readonly requests: readonly {
    readonly headers: Readonly<Record<string, unknown>>;
    readonly body: Request;
  }[];
  /** Until it is set to something else. */
  failure: Failure | undefined;
  /**
   * Needs at least one character that isn't white space, because it is sent word by word.
   */
  answer: string;
  close(): void;
}

export async function startModelService(): Promise<ModelService> {
  const requests: { headers: Record<string, unknown>; body: Request }[] = [];
  const server: Server = createServer(async (request, response) => {
    const body = (await json(request)) as Request;
    requests.push({ headers: request.headers, body });
    // Read anew for each request, so a test can change it between two of them. `service` is set by
    // then: nobody knows the port before it is returned.
    const { failure } = service;
    if (typeof failure === 'object') return refuse(response, failure);
    // Runs the generator to its end before anything is sent, since a cut counts from the last
    // event.
    const events = [
      ...(request.url!.endsWith('/messages') ? messagesEvents : responsesEvents)(body, service.answer),
    ];
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    // A cut leaves out the last two events, so the client never sees the stop reason or the
    // completed response. Silence sends just the first event.
    const shown = failure === undefined ? events : events.slice(0, failure === 'cut' ? -2 : 1);
    for (const event of shown) response.write(`event: ${event.type}\ndata: ${JSON.stringify(event)}\n\n`);
    // The pause lets what was written go out before the connection breaks. After silence the
    // response is neither ended nor destroyed, so the client keeps waiting.
    if (failure === 'cut') setTimeout(() => response.destroy(), 20);
    else if (failure === undefined) response.end();
  });
  // Port 0 lets the system pick a free one, which `address()` can tell only once the server
  // listens.
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  const service: ModelService = {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`,
    requests,
    failure: undefined,
    answer: 'All done — über alles.',
    close() {
      server.close();
      // Responses left open by silence would otherwise keep the server from closing.
      server.closeAllConnections();
    },
  };
  return service;
}

function refuse(
  response: ServerResponse,
  { status, message = 'refused', headers }: Exclude<Failure, string>,
) {
  // Given headers come last, so they can also replace the content type.
  response.writeHead(status, { 'content-type': 'application/json', ...headers });
  response.end(JSON.stringify({ type: 'error', error: { type: 'error', message } }));
}

/**
 * Shared by all services of this process, so no two ids are equal, whatever their kind.
 */
let last = 0;
const newId = (kind: string) => `${kind}_${++last}`;

const textOf = ({ content = [] }: Part): string =>
  typeof content === 'string' ? content : content.map(({ text = '' }) => text).join('\n');

/** The call after as many results, in what the person said last. */
function callAfter(messages: readonly Part[], isResult: (part: Part) => boolean): Call | undefined {
  // Tool results can also come as user messages. Their text isn't in a `text` field of their own,
  // so it counts as empty here and the message with the script is still found.
  const hasText = (message: Part) => message.role === 'user' && textOf(message).trim() !== '';
  const asked = messages.findLastIndex(hasText);
  const script = /\[fake-tools\](.*?)\[\/fake-tools\]/s.exec(textOf(messages[asked]!));
  const since = messages.slice(asked + 1);
  // Results are items of their own in one protocol and blocks within a message in the other; one
  // level of flattening covers both.
  const parts = since.flatMap(part => [part, ...(Array.isArray(part.content) ? part.content : [])]);
  // With two calls in the script, no result yet gives the first and one result the second; two
  // results point past the end, which gives undefined and so the closing text.
  return script ? (JSON.parse(script[1]!) as readonly Call[])[parts.filter(isResult).length] : undefined;
}

type Event = { readonly type: string; readonly [field: string]: unknown };

function* messagesEvents({ model, messages = [] }: Request, answer: string): Generator<Event> {
  const call = callAfter(messages, ({ type }) => type === 'tool_result');
  const usage = { input_tokens: 10, output_tokens: 1 };
  const message = { id: newId('msg'), type: 'message', role: 'assistant', model, content: [], usage };
  yield { type: 'message_start', message };
  // A call's input starts empty and follows as one piece of JSON text in the delta.
  const block = call
    ? { type: 'tool_use', id: newId('toolu'), name: call.tool, input: {} }
    : { type: 'text', text: '' };
  yield { type: 'content_block_start', index: 0, content_block: block };
  // Each word keeps the space after it, so the pieces join to the whole: “All done” goes out as
  // “All ” and “done”.
  const deltas = call
    ? [{ type: 'input_json_delta', partial_json: JSON.stringify(call.input) }]
    : answer.match(/\S+\s*/g)!.map(text => ({ type: 'text_delta', text }));
  for (const delta of deltas) yield { type: 'content_block_delta', index: 0, delta };
  yield { type: 'content_block_stop', index: 0 };
  const stop_reason = call ? 'tool_use' : 'end_turn';
  yield { type: 'message_delta', delta: { stop_reason, stop_sequence: null }, usage: { output_tokens: 5 } };
  yield { type: 'message_stop' };
}

function* responsesEvents({ model, input = [] }: Request, answer: string): Generator<Event> {
  const call = callAfter(input, ({ type }) => type === 'function_call_output');
  const response = { id: newId('resp'), object: 'response', created_at: 1, model, output: [] };
  yield { type: 'response.created', response: { ...response, status: 'in_progress' } };
  const item = call
    ? {
        type: 'function_call',
        id: newId('fc'),
        call_id: newId('call'),
        name: call.tool,
        arguments: JSON.stringify(call.input),
        status: 'completed',
      }
    : {
        type: 'message',
        id: newId('msg'),
        role: 'assistant',
        status: 'completed',
        content: [{ type: 'output_text', text: answer, annotations: [] }],
      };
  // The item is announced without its content. The text then comes in deltas and once more in the
  // finished item; a call's arguments come only in the finished item.
  const empty = call ? { arguments: '' } : { content: [] };
  yield { type: 'response.output_item.added', output_index: 0, item: { ...item, ...empty } };
  if (!call)
    for (const delta of answer.match(/\S+\s*/g)!)
      yield {
        type: 'response.output_text.delta',
        output_index: 0,
        content_index: 0,
        item_id: item.id,
        delta,
      };
  yield { type: 'response.output_item.done', output_index: 0, item };
  const usage = {
    input_tokens: 10,
    input_tokens_details: { cached_tokens: 0 },
    output_tokens: 5,
    output_tokens_details: { reasoning_tokens: 0 },
    total_tokens: 15,
  };
  yield { type: 'response.completed', response: { ...response, status: 'completed', output: [item], usage } };
}
