// Whether a server of the person's could live in their account, and the connector that it becomes there.
import { isRemote } from '#main/servers/entries.ts';
import type { McpServerEntry, RemoteServer } from '#shared/agent/servers.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { isPrivateHost } from './private-hosts.ts';

/**
 * Codes, not texts for the person. Where several apply, the first that localReason meets is given.
 */
export type LocalReason =
  'command' | 'sse' | 'invalid_url' | 'not_https' | 'credentials' | 'private_host' | 'headers';

export type ServerScope =
  { readonly scope: 'account' } | { readonly scope: 'local'; readonly reason: LocalReason };

export function mcpServerScope(server: McpServerEntry): ServerScope {
  const reason = localReason(server);
  return reason ? { scope: 'local', reason } : { scope: 'account' };
}

function localReason(server: McpServerEntry): LocalReason | undefined {
  if (!isRemote(server)) return 'command';
  if (server.type === 'sse') return 'sse';
  const address = server.url.trim();
  if (!URL.canParse(address)) return 'invalid_url';
  const { protocol, username, password, hostname } = new URL(address);
  if (protocol !== 'https:') return 'not_https';
  if (username || password) return 'credentials';
  if (isPrivateHost(hostname)) return 'private_host';
  return Object.keys(server.headers).length > 1 ? 'headers' : undefined;
}

interface ConnectorAuth {
  readonly authMethod: 'oauth' | 'api_key' | 'none';
  readonly headerName: string | null;
  readonly apiKey: string | null;
}

/**
 * Null stands for a value that the server doesn't have; blank client IDs and empty secrets become
 * null as well.
 */
export interface AccountConnectorDraft extends ConnectorAuth {
  readonly name: string;
  readonly url: string;
  readonly scope: string;
  readonly clientId: string | null;
  readonly clientSecret: string | null;
}

/** Null for several headers: a connector carries one key. */
function connectorAuthFromHeaders(headers: RemoteServer['headers']): ConnectorAuth | null {
  const [first, ...others] = Object.entries(headers);
  if (others.length > 0) return null;
  if (!first) return { authMethod: 'none', headerName: null, apiKey: null };
  const [name, value] = first.map(text => text.trim()) as [string, string];
  // A scheme is split from its key at the first whitespace: Authorization with “Bearer key” gives
  // the header name “Authorization: Bearer” and the key “key”. A value without whitespace doesn't
  // match, so scheme is undefined and the whole value is the key.
  const [, scheme, key] = /^([A-Za-z][A-Za-z0-9_-]*)\s+(\S.*)$/.exec(value) ?? [];
  return scheme
    ? { authMethod: 'api_key', headerName: `${name}: ${scheme}`, apiKey: key! }
    : { authMethod: 'api_key', headerName: name, apiKey: value };
}

/**
 * Throws for programs and for several headers, but doesn't repeat the checks of address or
 * transport: that is for mcpServerScope to tell.
 */
export function draftFromLocalServer(server: McpServerEntry, scope: string): AccountConnectorDraft {
  if (!isRemote(server)) throw new UserFacingError(tr('A program can’t become a kestro connector.'));
  const { name, url, headers, oauth } = server;
  // OAuth comes first: the headers are then not read, and null can't arise.
  const auth: ConnectorAuth | null = oauth
    ? { authMethod: 'oauth', headerName: null, apiKey: null }
    : connectorAuthFromHeaders(headers);
  if (!auth) throw new UserFacingError(tr('A server with several headers can’t become a kestro connector.'));
  return {
    name,
    url: url.trim(),
    scope,
    ...auth,
    clientId: oauth?.clientId?.trim() || null,
    clientSecret: oauth?.clientSecret || null,
  };
}
