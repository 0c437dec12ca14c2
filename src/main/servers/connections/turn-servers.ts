// The servers of one turn: the account's endpoints, and the person's own that are switched on.
import type { FetchLike } from '@modelcontextprotocol/sdk/shared/transport.js';
import { connectionKey, isRemote } from '#main/servers/entries.ts';
import type { McpServerEntry } from '#shared/agent/servers.ts';
import type { TurnServer } from './server-connections.ts';

export interface AccountEndpoint {
  readonly name: string;
  readonly url: string;
  readonly token: string;
  /** Of the service itself: nobody is asked before its tools are called. */
  readonly isOwn?: boolean;
}

const originOf = (url: string) => (URL.canParse(url) ? { origin: new URL(url).origin } : {});

/** Nothing is connected yet. Programs are told the project's folder, `root`. */
export function externalServers(
  remote: readonly AccountEndpoint[],
  userServers: readonly McpServerEntry[],
  root: string,
  fetchFor: (server?: McpServerEntry) => FetchLike,
): readonly TurnServer[] {
  const transports = () => import('./transports.ts');
  return [
    ...remote.map(
      ({ name, url, token, isOwn }): TurnServer => ({
        name,
        key: JSON.stringify([url, token]),
        transport: async () => (await transports()).endpointTransport(url, token, fetchFor()),
        ...originOf(url),
        backend: true,
        ...(isOwn && { isOwn }),
      }),
    ),
    ...userServers
      .filter(({ enabled }) => enabled)
      .map(
        (server): TurnServer => ({
          name: server.name,
          key: `${connectionKey(server)} ${isRemote(server) ? '' : root}`,
          transport: async () => (await transports()).transportFor(server, fetchFor(server), root),
          ...(isRemote(server) ? originOf(server.url) : { root }),
        }),
      ),
  ];
}
