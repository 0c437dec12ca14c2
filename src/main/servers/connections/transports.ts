// The ways to a server, and the list of its tools. Loaded with the first check or turn.
import { basename } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { SSEClientTransport } from '@modelcontextprotocol/sdk/client/sse.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import type { FetchLike, Transport } from '@modelcontextprotocol/sdk/shared/transport.js';
import { ListRootsRequestSchema, type Tool } from '@modelcontextprotocol/sdk/types.js';
import type { McpServerEntry, McpToolInfo } from '#shared/agent/servers.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { ProgramTransport } from './program-transport.ts';

export const CONNECT_TIMEOUT_MS = 20_000;
const longestDescription = 300;

export type { Transport };

/**
 * Not connected yet. `send` carries the sign-in of a server that has one. A program starts in the project's folder, `root`,
 * only where the person chose that for it.
 */
export function transportFor(server: McpServerEntry, send: FetchLike, root?: string): Transport {
  if (server.type === 'stdio') {
    const { command, args, env, startsInProject } = server;
    const variables = { ...(process.env as Record<string, string>), ...env };
    const cwd = startsInProject ? root : undefined;
    return new ProgramTransport({ command, args: [...args], env: variables, ...(cwd && { cwd }) });
  }
  const url = new URL(server.url);
  const options = { fetch: send, requestInit: { headers: { ...server.headers } } };
  return server.type === 'sse'
    ? new SSEClientTransport(url, options)
    : (new StreamableHTTPClientTransport(url, options) as Transport);
}

/** An endpoint of the account's service, which takes its token. */
export const endpointTransport = (url: string, token: string, send: FetchLike): Transport =>
  new StreamableHTTPClientTransport(new URL(url), {
    fetch: send,
    requestInit: { headers: { Authorization: `Bearer ${token}` } },
  }) as Transport;

/** `root` is the folder that the server may work in, as the protocol tells it. */
export function newClient(root?: string): Client {
  const client = new Client(
    { name: 'kestro-desktop', version: '1.0.0' },
    root === undefined ? {} : { capabilities: { roots: {} } },
  );
  if (root !== undefined)
    client.setRequestHandler(ListRootsRequestSchema, () => ({
      roots: [{ uri: pathToFileURL(root).href, name: basename(root) }],
    }));
  return client;
}

export class NoAnswerInTime extends UserFacingError {
  override name = 'NoAnswerInTime';
}

/** Fails when the work takes longer than a connection may. */
export async function inTime<Result>(
  work: Promise<Result>,
  ms = CONNECT_TIMEOUT_MS,
  message = tr('The server did not answer in time.'),
): Promise<Result> {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<never>((_, failed) => {
    timer = setTimeout(() => failed(new NoAnswerInTime(message)), ms);
  });
  work.catch(() => {});
  return Promise.race([work, late]).finally(() => clearTimeout(timer));
}

export const toolInfo = ({ name, description = '', annotations }: Tool): McpToolInfo => ({
  name,
  description: description.slice(0, longestDescription),
  readOnly: annotations?.readOnlyHint === true,
});

/** Connects, asks once, and disconnects. */
export async function listTransportTools(transport: Transport, ms?: number): Promise<readonly McpToolInfo[]> {
  const client = newClient();
  try {
    const listed = client.connect(transport).then(() => client.listTools());
    return (await inTime(listed, ms)).tools.map(toolInfo);
  } finally {
    await client.close().catch(() => {});
  }
}
