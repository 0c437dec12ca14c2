// The connections through which turns use the tools of servers. They outlive a turn for a while: a program that has to
// be started again, or one that remembers what it was asked, serves the next message of the chat, too.
import type { Client } from '@modelcontextprotocol/sdk/client/index.js';
import type { Tool } from '@modelcontextprotocol/sdk/types.js';
import { explainMcpError } from '#main/servers/explain-mcp-error.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { ExternalTool, ExternalTools, ToolResult } from './external-tool.ts';
import type { Transport } from './transports.ts';

/** A server as a turn uses it. */
export interface TurnServer {
  readonly name: string;
  /** Two turns with the same key share the connection. */
  readonly key: string;
  readonly transport: () => Promise<Transport>;
  /** Of a program: the folder that it is told to work in. */
  readonly root?: string;
  /** Of its address; links to it need no further check. Programs of this computer have none. */
  readonly origin?: string;
  /** An endpoint of the account's service, whose files come at once. */
  readonly backend?: true;
  readonly isOwn?: boolean;
}

interface Connection {
  readonly client: Client;
  readonly tools: readonly Tool[];
}

interface Held {
  readonly connecting: Promise<Connection>;
  users: number;
  /** The person changed or removed the server: it goes with its last user. */
  isDropped?: true;
  /** Closed, or never connected. */
  isGone?: true;
  idle?: NodeJS.Timeout;
}

export interface ServerProblem {
  readonly server: string;
  readonly message: string;
}

export interface ConnectedServers extends ExternalTools {
  /** Those that can't be used now. */
  readonly problems: readonly ServerProblem[];
  /** The turn is over. */
  release(): void;
}

const idleMs = 10 * 60_000;
const restMs = 60_000;
const answerWithinMs = 5 * 60_000;
const mostPages = 10;

export class ServerConnections {
  readonly #held = new Map<string, Held>();

  /** Waits for all of them, but for none longer than a connection may take. */
  async connect(servers: readonly TurnServer[]): Promise<ConnectedServers> {
    const used = new Map(servers.map(server => [server.name, { server, held: this.#take(server) }]));
    const problems: ServerProblem[] = [];
    const connected = await Promise.all(
      [...used.values()].map(async ({ server, held }) => {
        try {
          const { tools } = await held.connecting;
          return tools.map(tool => externalTool(server, tool));
        } catch (error) {
          problems.push({ server: server.name, message: explainMcpError(error).message });
          return [];
        }
      }),
    );
    return {
      problems,
      origins: new Set(servers.flatMap(({ origin }) => origin ?? [])),
      tools: connected.flat(),
      call: async (name, tool, input, signal) => {
        const use = used.get(name);
        if (!use) throw new Error(`There is no server “${name}”.`);
        // One that ended meanwhile is started again.
        if (use.held.isGone) use.held = this.#take(use.server);
        return callTool((await use.held.connecting).client, tool, input, signal);
      },
      release: () => {
        for (const { server, held } of used.values()) this.#release(server.key, held);
      },
    };
  }

  #take(server: TurnServer): Held {
    const held = this.#held.get(server.key) ?? this.#hold(server);
    clearTimeout(held.idle);
    held.users++;
    return held;
  }

  /** Once it is closed or has failed, the next turn connects anew, with the server's tools as they are then. */
  #hold(server: TurnServer): Held {
    const { key } = server;
    const gone = () => {
      held.isGone = true;
      if (this.#held.get(key) === held) this.#held.delete(key);
    };
    const held: Held = { connecting: openConnection(server, gone), users: 0 };
    this.#held.set(key, held);
    return held;
  }

  #release(key: string, held: Held): void {
    if (--held.users > 0 || held.isGone) return;
    if (held.isDropped) {
      this.#close(key, held);
      return;
    }
    held.idle = setTimeout(() => this.#close(key, held), idleMs);
    held.idle.unref();
  }

  #close(key: string, held: Held): void {
    if (this.#held.get(key) === held) this.#held.delete(key);
    void held.connecting.then(({ client }) => client.close()).catch(() => {});
  }

  /** Ends what runs for a server that is another one now. `key` is how it was reached, in whichever project. */
  drop(key: string): void {
    for (const [each, held] of this.#held) {
      if (!each.startsWith(`${key} `)) continue;
      held.isDropped = true;
      if (held.users > 0) continue;
      clearTimeout(held.idle);
      this.#close(each, held);
    }
  }

  /** The application ends, and with it the programs that it started. */
  async closeAll(): Promise<void> {
    const all = [...this.#held.values()];
    this.#held.clear();
    await Promise.allSettled(all.map(async ({ connecting }) => (await connecting).client.close()));
  }
}

async function openConnection({ transport, root }: TurnServer, gone: () => void): Promise<Connection> {
  const { inTime, newClient, NoAnswerInTime } = await import('./transports.ts');
  const client = newClient(root);
  client.onclose = gone;
  try {
    const listed = transport().then(async way => {
      await client.connect(way);
      return allTools(client);
    });
    return { client, tools: await inTime(listed) };
  } catch (error) {
    client.onclose = () => {};
    // Who didn't answer is left alone for a while: each message would wait for it again.
    if (error instanceof NoAnswerInTime) setTimeout(gone, restMs).unref();
    else gone();
    void client.close().catch(() => {});
    throw error;
  }
}

async function allTools(client: Client): Promise<readonly Tool[]> {
  const tools: Tool[] = [];
  let cursor: string | undefined;
  for (let page = 0; page < mostPages; page++) {
    const listed = await client.listTools(cursor === undefined ? {} : { cursor });
    tools.push(...listed.tools);
    cursor = listed.nextCursor;
    if (cursor === undefined) break;
  }
  return tools;
}

function externalTool({ name: server, isOwn, backend }: TurnServer, tool: Tool): ExternalTool {
  const { name, description = '', inputSchema, annotations } = tool;
  const readOnly = annotations?.readOnlyHint === true;
  return {
    server,
    name,
    description,
    inputSchema,
    readOnly,
    ...(isOwn && { isOwn: true }),
    ...(backend && { savesLinks: true }),
  };
}

interface Result extends ToolResult {
  readonly structuredContent?: unknown;
}

/** By the protocol's codes. */
const failures: Readonly<Record<number, string>> = {
  [-32000]: tr('The server ended the connection: it crashed, or its answer was too large.'),
  [-32001]: tr('The server did not answer in time.'),
};

async function callTool(
  client: Client,
  name: string,
  input: unknown,
  signal: AbortSignal,
): Promise<ToolResult> {
  const timeout = answerWithinMs;
  const options = { signal, timeout, resetTimeoutOnProgress: true, onprogress: () => {} };
  try {
    const call = { name, arguments: (input ?? {}) as Record<string, unknown> };
    const { content, structuredContent, isError } = (await client.callTool(
      call,
      undefined,
      options,
    )) as Result;
    const isEmpty = content.length === 0 && structuredContent !== undefined;
    return {
      content: isEmpty ? [{ type: 'text', text: JSON.stringify(structuredContent) }] : content,
      ...(isError && { isError }),
    };
  } catch (error) {
    const message = failures[(error as { readonly code: number }).code];
    throw message ? new UserFacingError(message, { cause: error }) : error;
  }
}
