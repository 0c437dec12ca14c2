// Ends a sign-in at the server that gave it, as far as that server lets itself be told.
import type { FetchLike } from '@modelcontextprotocol/sdk/shared/transport.js';
import type { McpServerEntry } from '#shared/agent/servers.ts';
import {
  clientOf,
  type McpOAuthRecord,
  type McpOAuthServer,
  type OAuthStore,
  oauthServerOf,
} from './oauth-store.ts';

const answerWithinMs = 10_000;

/** True when at least one token was taken back. Never fails. */
async function revokeTokens(
  server: McpOAuthServer,
  record: McpOAuthRecord,
  send: FetchLike,
): Promise<boolean> {
  const { tokens, discovery } = record;
  const client = clientOf(server, record);
  const { revocation_endpoint: endpoint } = (discovery?.authorizationServerMetadata ?? {}) as {
    readonly revocation_endpoint?: string;
  };
  if (!tokens || !endpoint || !client) return false;
  const revoke = async (token: string, hint: string): Promise<boolean> => {
    const fields = { token, token_type_hint: hint, client_id: client.client_id };
    const body = new URLSearchParams(fields);
    if (client.client_secret) body.set('client_secret', client.client_secret);
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded' };
    const signal = AbortSignal.timeout(answerWithinMs);
    try {
      const answer = await send(endpoint, { method: 'POST', headers, body: body.toString(), signal });
      await answer.body?.cancel();
      return answer.ok;
    } catch {
      return false;
    }
  };
  const refreshed = tokens.refresh_token ? await revoke(tokens.refresh_token, 'refresh_token') : false;
  return (await revoke(tokens.access_token, 'access_token')) || refreshed;
}

/** With `keepClient`, the next sign-in needs no new registration. */
export async function forgetSignIn(
  entry: McpServerEntry,
  keepClient: boolean,
  store: OAuthStore,
  send: FetchLike,
): Promise<void> {
  const record = await store.get(entry.id);
  if (!record) return;
  const server = oauthServerOf(entry);
  const { tokens, expiresAt: _, ...client } = record;
  // Here it is gone at once, however long the server takes.
  await store.set(entry.id, keepClient ? client : undefined);
  if (server && tokens) await revokeTokens(server, record, send);
}
