// Stands in for the services of models: it answers both of their protocols on the loopback address. What it does is
// written in the message: the calls between "[fake-tools]" and "[/fake-tools]", one for each step, then a text.
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { zstdDecompressSync } from 'node:zlib';

/**
 * Serves for a message, for a piece of its content and for an item of `input` alike, which is why
 * every field is optional. `tools` is here because an item of the input may offer some, too.
 */
interface Part {
  readonly type?: string;
  readonly tools?: readonly OfferedTool[];
  readonly text?: string;
  readonly role?: string;
  readonly content?: string | readonly Part[];
}

/**
 * One protocol sends its conversation as `messages`, the other as `input`.
 */
interface Request {
  readonly model: string;
  readonly messages?: readonly Part[];
  readonly input?: readonly Part[];
  readonly tools?: readonly OfferedTool[];
}

interface OfferedTool {
  readonly type?: string;
  readonly name: string;
  /** Of a namespace. */
  readonly tools?: readonly OfferedTool[];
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

/**
 * `failure`, `answer`, `mostLetters` and `stopReason` are read anew for each request, so a test
 * can change them between two steps of a turn.
 */
export interface ModelService {
  /** For `createAnthropic` and `createOpenAI`. */
  readonly address: string;
  readonly requests: readonly {
    readonly headers: Readonly<Record<string, unknown>>;
    readonly body: Request;
  }[];
  /** Until it is set to something else. */
  failure: Failure | undefined;
  answer: string;
  /** It refuses longer requests. */
  mostLetters: number;
  /** Why the answer ends, as the service of Claude models says it. */
  stopReason: string;
  close(): void;
}

export async function startModelService(): Promise<ModelService> {
  const requests: { headers: Record<string, unknown>; body: Request }[] = [];
  const server: Server = createServer(async (request, response) => {
    // The agents of model makers look first whether anybody is there.
    if (request.method !== 'POST') {
      response.writeHead(request.method === 'HEAD' ? 200 : 404).end();
      return;
    }
    // Reading fails when the connection breaks before the whole body is here.
    const sent = await buffer(request).catch(() => undefined);
    // Whoever asked was stopped meanwhile.
    if (!sent) return;
    const text = request.headers['content-encoding'] === 'zstd' ? zstdDecompressSync(sent) : sent;
    const body = JSON.parse(text.toString()) as Request;
    // Noted before any refusal, so `requests` also holds those that were answered with an error.
    requests.push({ headers: request.headers, body });
    const { failure } = service;
    // Only a failure with a status ends here. "cut" and "silence" need the events first and are
    // dealt with below.
    if (typeof failure === 'object') return refuse(response, failure);
    // Counts the bytes of the whole unpacked body, tools and all, not only what the person wrote;
    // an "ü" counts as two.
    if (text.length > service.mostLetters)
      return refuse(response, { status: 400, message: 'prompt is too long' });
    // The path chooses the protocol: `/v1/messages` and `/v1/messages?beta=true` get the events of
    // Claude models, and any other path those of the Responses API. All are made before the first
    // is written.
    const events = [
      ...(/\/messages(?:\?|$)/.test(request.url!) ? messagesEvents : responsesEvents)(body, service),
    ];
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    // The usual answer splits into five pieces, which makes ten events for Claude models. "cut"
    // leaves out the last two, `message_delta` and `message_stop`, so the text is complete but its
    // end is never told. "silence" sends only the first event.
    const shown = failure === undefined ? events : events.slice(0, failure === 'cut' ? -2 : 1);
    for (const event of shown) response.write(`event: ${event.type}\ndata: ${JSON.stringify(event)}\n\n`);
    // The short wait gives what was written time to go out before the connection breaks. After
    // "silence" nothing is done at all: the answer stays open until the other side gives up or
    // `close` is called.
    if (failure === 'cut') setTimeout(() => response.destroy(), 20);
    else if (failure === undefined) response.end();
  });
  // Codex asks for a WebSocket, and goes on without one at once when it hears this.
  server.on('upgrade', (_, socket) =>
    socket.end('HTTP/1.1 426 Upgrade Required\r\nconnection: close\r\ncontent-length: 0\r\n\r\n'),
  );
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  const service: ModelService = {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`,
    requests,
    failure: undefined,
    answer: 'All done — über alles.',
    mostLetters: Infinity,
    stopReason: 'end_turn',
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
  return service;
}

function refuse(
  response: ServerResponse,
  { status, message = 'refused', headers }: Exclude<Failure, string>,
) {
  response.writeHead(status, { 'content-type': 'application/json', ...headers });
  response.end(JSON.stringify({ type: 'error', error: { type: 'error', message } }));
}

/**
 * Shared by all services in this process, so no id comes twice, not even in different requests.
 */
let last = 0;
const newId = (kind: string) => `${kind}_${++last}`;

/**
 * A part without text counts as an empty one, so a message that holds only tool results comes out
 * blank.
 */
const textOf = ({ content = [] }: Part): string =>
  typeof content === 'string' ? content : content.map(({ text = '' }) => text).join('\n');

/** The call after as many results, in what the person said last. */
function callAfter(messages: readonly Part[], isResult: (part: Part) => boolean): Call | undefined {
  // In the protocol with `messages`, tool results come back under the role "user" as well. The
  // test for text skips them, so the script is still found in later steps.
  const hasText = (message: Part) => message.role === 'user' && textOf(message).trim() !== '';
  const asked = messages.findLastIndex(hasText);
  // The `s` flag lets a script run over several lines. The first closing mark ends it.
  const script = /\[fake-tools\](.*?)\[\/fake-tools\]/s.exec(textOf(messages[asked]!));
  const since = messages.slice(asked + 1);
  // Results lie within the content of a message in one protocol and are items of their own in the
  // other. Laying both levels side by side lets one count serve for both.
  const parts = since.flatMap(part => [part, ...(Array.isArray(part.content) ? part.content : [])]);
  // The number of results is the index of the next call. With two calls in the script, no result
  // gives the first, one gives the second, and two give undefined, upon which the text is
  // answered.
  return script ? (JSON.parse(script[1]!) as readonly Call[])[parts.filter(isResult).length] : undefined;
}

type Event = { readonly type: string; readonly [field: string]: unknown };

/** Tools of a server have its name ahead of their own. */
const nameOf = (tool: string, tools: readonly OfferedTool[]): string =>
  tools.find(({ name }) => name === tool || name.endsWith(`__${tool}`))?.name ?? tool;

function* messagesEvents(
  { model, messages = [], tools = [] }: Request,
  { answer, stopReason }: ModelService,
): Generator<Event> {
  const call = callAfter(messages, ({ type }) => type === 'tool_result');
  const usage = { input_tokens: 10, output_tokens: 1 };
  const message = { id: newId('msg'), type: 'message', role: 'assistant', model, content: [], usage };
  yield { type: 'message_start', message };
  // The input starts out empty, since it follows as JSON in a delta, as the real protocol streams
  // it.
  const block = call
    ? { type: 'tool_use', id: newId('toolu'), name: nameOf(call.tool, tools), input: {} }
    : { type: 'text', text: '' };
  yield { type: 'content_block_start', index: 0, content_block: block };
  // Each piece is a word with the blanks behind it, so joined together they give the answer's
  // words and spacing again.
  const deltas = call
    ? [{ type: 'input_json_delta', partial_json: JSON.stringify(call.input) }]
    : answer.match(/\S+\s*/g)!.map(text => ({ type: 'text_delta', text }));
  for (const delta of deltas) yield { type: 'content_block_delta', index: 0, delta };
  yield { type: 'content_block_stop', index: 0 };
  // "tool_use" makes the other side run the tool and ask again with its result. `stopReason` is
  // only for the closing text.
  const stop_reason = call ? 'tool_use' : stopReason;
  yield { type: 'message_delta', delta: { stop_reason, stop_sequence: null }, usage: { output_tokens: 5 } };
  yield { type: 'message_stop' };
}

/** Codex offers tools in namespaces, and newer models a single one that runs JavaScript, which calls the others. */
function responsesCall({ tool, input }: Call, { tools = [], input: said = [] }: Request) {
  // Tools may be offered by the request itself or by items within its input, so both are searched.
  const offered = [...tools, ...said.flatMap(part => part.tools ?? [])];
  const call_id = newId('call');
  const id = newId('fc');
  const own = { type: 'function_call', id, call_id, arguments: JSON.stringify(input), status: 'completed' };
  // The cases go from plain to roundabout: a tool offered directly, then one within a namespace,
  // which must be named along with it.
  if (offered.some(({ name }) => name === tool)) return { ...own, name: tool };
  const space = offered.find(({ tools: inner = [] }) => inner.some(({ name }) => name === tool));
  if (space) return { ...own, name: tool, namespace: space.name };
  // Without any namespace the name is sent as it is, though nobody offered it; a test can thus see
  // how an unknown tool is met. With namespaces that lack the tool, it is called through a
  // program.
  if (!offered.some(({ tools: inner = [] }) => inner.length > 0)) return { ...own, name: tool };
  // `JSON.stringify` turns name and input into valid JavaScript literals, whatever quotes they
  // contain. For "echo" the program looks for the tool whose name ends with "echo" and passes its
  // result to `text`.
  const find = `ALL_TOOLS.find(each => each.name.endsWith(${JSON.stringify(tool)}))`;
  const program = `const { name } = ${find}; text(await tools[name](${JSON.stringify(input)}));`;
  return {
    type: 'custom_tool_call',
    id,
    call_id,
    namespace: 'functions',
    name: 'exec',
    input: program,
    status: 'completed',
  };
}

function* responsesEvents(request: Request, { answer }: ModelService): Generator<Event> {
  const { model, input = [] } = request;
  // The ending covers `function_call_output` as well as `custom_tool_call_output`, the results of
  // both kinds of call that `responsesCall` makes.
  const call = callAfter(input, ({ type = '' }) => type.endsWith('_call_output'));
  const response = { id: newId('resp'), object: 'response', created_at: 1, model, output: [] };
  yield { type: 'response.created', response: { ...response, status: 'in_progress' } };
  const item = call
    ? responsesCall(call, request)
    : {
        type: 'message',
        id: newId('msg'),
        role: 'assistant',
        status: 'completed',
        content: [{ type: 'output_text', text: answer, annotations: [] }],
      };
  // The item is announced with its main field empty: content for a text, `arguments` for a
  // function call, `input` for a program. The whole item follows in `response.output_item.done`,
  // so calls need no deltas.
  const empty = !call ? { content: [] } : 'arguments' in item ? { arguments: '' } : { input: '' };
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
