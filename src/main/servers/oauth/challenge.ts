// What a server says to who comes without a sign-in.
import {
  discoverAuthorizationServerMetadata,
  discoverOAuthProtectedResourceMetadata,
  extractWWWAuthenticateParams,
} from '@modelcontextprotocol/sdk/client/auth.js';
import type { FetchLike } from '@modelcontextprotocol/sdk/shared/transport.js';
import { LATEST_PROTOCOL_VERSION } from '@modelcontextprotocol/sdk/types.js';

export interface Challenge {
  readonly isUnauthorized: boolean;
  /** Where the server tells how to sign in. */
  readonly resourceMetadata?: URL;
  readonly scope?: string;
}

export type RemoteKind = 'sse' | 'http';

const firstQuestion = JSON.stringify({
  jsonrpc: '2.0',
  id: 0,
  method: 'initialize',
  params: {
    protocolVersion: LATEST_PROTOCOL_VERSION,
    capabilities: {},
    clientInfo: { name: 'kestro-desktop', version: '1.0.0' },
  },
});

export async function probeChallenge(
  url: string,
  transport: RemoteKind,
  send: FetchLike,
): Promise<Challenge> {
  const stop = new AbortController();
  const how: RequestInit =
    transport === 'sse'
      ? { headers: { Accept: 'text/event-stream' } }
      : {
          method: 'POST',
          headers: { 'Content-Type': 'application/json', Accept: 'application/json, text/event-stream' },
          body: firstQuestion,
        };
  const signal = AbortSignal.any([stop.signal, AbortSignal.timeout(20_000)]);
  const answer = await send(url, { ...how, signal });
  // The body of an event stream never ends.
  stop.abort();
  if (answer.status !== 401) return { isUnauthorized: false };
  const { resourceMetadataUrl, scope } = extractWWWAuthenticateParams(answer);
  return {
    isUnauthorized: true,
    ...(resourceMetadataUrl && { resourceMetadata: resourceMetadataUrl }),
    ...(scope && { scope }),
  };
}

/** Whether the server refuses who hasn't signed in, and lets people sign in. */
export async function offersOAuth(url: string, transport: RemoteKind, send: FetchLike): Promise<boolean> {
  const challenge = await probeChallenge(url, transport, send).catch(() => undefined);
  if (!challenge?.isUnauthorized) return false;
  if (challenge.resourceMetadata) return true;
  const resource = await discoverOAuthProtectedResourceMetadata(url, {}, send).catch(() => undefined);
  if (resource) return true;
  // Servers of the protocol's first revision with sign-ins tell it at their root.
  const server = await discoverAuthorizationServerMetadata(new URL('/', url), { fetchFn: send }).catch(
    () => undefined,
  );
  return server !== undefined;
}
