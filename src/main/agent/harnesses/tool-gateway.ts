// The tools of a turn as a server of their own, through which the agents of model makers call them. The chat shows each
// call as it shows those of the own loop.
import { randomUUID } from 'node:crypto';
import { createServer, type Server as HttpServer } from 'node:http';
import { Server } from '@modelcontextprotocol/sdk/server/index.js';
import { StreamableHTTPServerTransport } from '@modelcontextprotocol/sdk/server/streamableHttp.js';
import type { Transport } from '@modelcontextprotocol/sdk/shared/transport.js';
import {
  CallToolRequestSchema,
  type CallToolResult,
  ListToolsRequestSchema,
  type Tool,
} from '@modelcontextprotocol/sdk/types.js';
import { z } from 'zod';
import { listen } from '#main/accounts/providers/callback.ts';
import { externalOutput } from '#main/agent/own-loop/external-tools.ts';
import { fileTools } from '#main/agent/own-loop/files/file-tools.ts';
import { outputOf, resultText, ToolFailure } from '#main/agent/own-loop/loop-tools.ts';
import { callExternal } from '#main/agent/tools/external/external-call.ts';
import type { EngineTurn } from '#main/agent/turns/engine.ts';
import type { ToolResult } from '#main/servers/connections/external-tool.ts';
import { modelNames } from '#main/servers/connections/external-tool.ts';
import type { Json, ToolItem } from '#shared/chat/items.ts';

/**
 * The name by which the server introduces itself to its clients.
 */
export const GATEWAY = 'kestro';

/**
 * What clients are told of a tool, how it is called, and how its result becomes the chat's text.
 * The last two differ between own and external tools.
 */
interface Offered {
  readonly tool: Tool;
  readonly call: (input: Readonly<Record<string, unknown>>) => Promise<ToolResult>;
  readonly textOf: (result: ToolResult) => string;
}

/**
 * Gathers file tools, the turn's tools and external tools under the names the model uses. A name
 * that comes twice keeps the later tool, so an external one would replace one of the turn's.
 */
function offeredTools({ context, tools }: EngineTurn): ReadonlyMap<string, Offered> {
  const offered = new Map<string, Offered>();
  for (const { name, description, inputSchema, annotations, handler } of [...fileTools(context), ...tools]) {
    // One schema serves both sides: it is published as JSON Schema and checks the input of each
    // call.
    const schema = z.object(inputSchema);
    offered.set(name, {
      tool: {
        name,
        description,
        inputSchema: z.toJSONSchema(schema, { io: 'input' }) as Tool['inputSchema'],
        ...(annotations && { annotations }),
      },
      // Being async, it turns input that doesn't fit into a rejection, which `shownCall` makes a
      // result with an error.
      call: async input => handler(schema.parse(input) as never, {}),
      textOf: result => resultText(outputOf(result)),
    });
  }
  for (const [external, name] of modelNames(context.external?.tools ?? []))
    offered.set(name, {
      tool: {
        name,
        description: external.description,
        inputSchema: external.inputSchema as Tool['inputSchema'],
      },
      call: input => callExternal(context, external, input),
      textOf: result => resultText(externalOutput(result)),
    });
  return offered;
}

/** Within this process. */
export function toolServer(turn: EngineTurn): Server {
  // Gathered once for each server, so listing and calling work on the same tools.
  const offered = offeredTools(turn);
  const server = new Server({ name: GATEWAY, version: '1.0.0' }, { capabilities: { tools: {} } });
  server.setRequestHandler(ListToolsRequestSchema, () => ({
    tools: [...offered.values()].map(({ tool }) => tool),
  }));
  server.setRequestHandler(CallToolRequestSchema, async ({ params }): Promise<CallToolResult> => {
    const found = offered.get(params.name);
    // Thrown before `shownCall`, so a call to an unknown name leaves no item in the chat.
    if (!found) throw new Error(`There is no tool “${params.name}”.`);
    return (await shownCall(turn, params.name, params.arguments ?? {}, found)) as CallToolResult;
  });
  return server;
}

/**
 * Runs one call and shows its states in the chat. The agent gets the result whichever way it ends;
 * failures become results instead of breaking the request.
 */
async function shownCall(
  turn: EngineTurn,
  name: string,
  input: Readonly<Record<string, unknown>>,
  { call, textOf }: Offered,
): Promise<ToolResult> {
  // The id is made once, so that "running" and the state after it belong to the same item.
  const item = { id: `call-${randomUUID()}`, type: 'tool', name, input: input as Json } as const;
  const show = (state: Pick<ToolItem, 'status' | 'result' | 'notice'>) => {
    // After the turn was given up the chat is left alone, while the call itself is still awaited.
    if (!turn.signal.aborted) turn.upsert({ ...item, ...state }, true);
  };
  show({ status: 'running' });
  // The agent reads the message as the tool's answer and can go on from there.
  const result = await call(input).catch(
    (error: Error): ToolResult => ({ content: [{ type: 'text', text: error.message }], isError: true }),
  );
  try {
    // `textOf` may throw for a result that tells of a failure; then the item ends as an error,
    // with the notice if there is one.
    show({ status: 'done', result: textOf(result) });
  } catch (error) {
    const notice = error instanceof ToolFailure ? error.notice : undefined;
    show({ status: 'error', result: (error as Error).message, ...(notice && { notice }) });
  }
  // Passes on these two fields alone, and `isError` only where it is true.
  const { content, isError } = result;
  return { content, ...(isError && { isError }) };
}

export interface Gateway {
  readonly url: string;
  /** Who doesn't know it gets nothing. */
  readonly secret: string;
  close(): void;
}

/** The same for a program of its own, on this machine alone. */
export async function openGateway(turn: EngineTurn): Promise<Gateway> {
  // New for each gateway, so what one turn's agent was given opens no other turn's tools.
  const secret = randomUUID();
  const http: HttpServer = createServer(async (request, response) => {
    if (request.headers.authorization !== `Bearer ${secret}`) {
      response.writeHead(401).end();
      return;
    }
    // Without a session id generator the transport keeps no sessions, so each request gets its own
    // transport and server. What requests share is the turn.
    const transport = new StreamableHTTPServerTransport({});
    await toolServer(turn).connect(transport as Transport);
    await transport.handleRequest(request, response);
  });
  // A person may take hours to answer what a tool asks.
  http.requestTimeout = 0;
  // The address can be told only once the port is known.
  const port = await listen(http);
  return {
    url: `http://127.0.0.1:${port}/mcp`,
    secret,
    // `close` takes no new connections but leaves running ones; the second call cuts those too,
    // such as one whose tool still waits for an answer.
    close() {
      http.close();
      http.closeAllConnections();
    },
  };
}
