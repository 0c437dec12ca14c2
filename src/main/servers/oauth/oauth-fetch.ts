// Requests that carry the person's sign-in. A token that a server refuses is renewed once.
import type { FetchLike } from '@modelcontextprotocol/sdk/shared/transport.js';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { clientOf, type McpOAuthServer, type OAuthStore } from './oauth-store.ts';

/** The person has to sign in, first or again. */
class SignInNeeded extends UserFacingError {
  override name = 'SignInNeeded';
}

/** Clients of protocols wrap what went wrong below them. */
export function isNeedsSignIn(error: unknown): error is SignInNeeded {
  for (let at = error; at instanceof Error; at = at.cause) if (at.name === 'SignInNeeded') return true;
  return false;
}

export interface TokenSource {
  /** Fails with `SignInNeeded` when there is none. */
  accessToken(): Promise<string>;
  /** A new token in the place of the refused one; requests refused together share one renewal. */
  refresh(refused: string): Promise<{ readonly access_token: string }>;
  /** Fails with `SignInNeeded`, which says `message`. */
  end(message: string): Promise<never>;
}

export const oauthFetch =
  (source: TokenSource, send: FetchLike): FetchLike =>
  async (url, init) => {
    const sendWith = (token: string) => {
      const headers = new Headers(init?.headers);
      headers.set('Authorization', `Bearer ${token}`);
      return send(url, { ...init, headers });
    };
    const token = await source.accessToken();
    const answer = await sendWith(token);
    if (answer.status !== 401) return answer;
    await answer.body?.cancel();
    const again = await sendWith((await source.refresh(token)).access_token);
    if (again.status !== 401) return again;
    await again.body?.cancel();
    return source.end(tr('The server no longer accepts this sign-in. Sign in again.'));
  };

const renewing = new Map<string, Promise<{ readonly access_token: string }>>();
const expiredSoonMs = 30_000;

/** The tokens that the store keeps for a server. */
export function storedTokens(server: McpOAuthServer, store: OAuthStore, send: FetchLike): TokenSource {
  const { id } = server;
  const again = () => new SignInNeeded(tr('Your sign-in expired. Sign in again to use its tools.'));

  const renew = async (refused: string) => {
    const record = await store.get(id);
    const { tokens, discovery } = record ?? {};
    // Another request was faster.
    if (tokens && tokens.access_token !== refused) return tokens;
    const client = clientOf(server, record);
    if (!tokens?.refresh_token || !discovery || !client) throw again();
    const { refreshAuthorization } = await import('@modelcontextprotocol/sdk/client/auth.js');
    const { authorizationServerUrl, authorizationServerMetadata: metadata, resourceMetadata } = discovery;
    try {
      const renewed = await refreshAuthorization(authorizationServerUrl, {
        clientInformation: client,
        refreshToken: tokens.refresh_token,
        fetchFn: send,
        ...(metadata && { metadata }),
        ...(resourceMetadata && { resource: resourceMetadata.resource }),
      });
      const kept = await store.get(id);
      // Who signed out or in again meanwhile stays so.
      if (kept?.tokens?.access_token === refused)
        await store.change(id, { tokens: { ...tokens, ...renewed }, ...expiryOf(renewed) });
      return renewed;
    } catch (error) {
      const isRefused = typeof (error as { errorCode?: unknown }).errorCode === 'string';
      throw isRefused ? again() : error;
    }
  };

  return {
    async accessToken() {
      const { tokens, expiresAt } = (await store.get(id)) ?? {};
      if (!tokens) throw new SignInNeeded(tr('Sign in to use its tools.'));
      const isExpired = expiresAt !== undefined && expiresAt - expiredSoonMs < Date.now();
      return isExpired && tokens.refresh_token
        ? (await this.refresh(tokens.access_token)).access_token
        : tokens.access_token;
    },
    refresh(refused) {
      const key = `${id} ${refused}`;
      const running = renewing.get(key) ?? renew(refused).finally(() => renewing.delete(key));
      renewing.set(key, running);
      return running;
    },
    end: async message => {
      throw new SignInNeeded(message);
    },
  };
}

/** In the form of the record; an earlier time goes when the server names none. */
export const expiryOf = ({ expires_in }: { readonly expires_in?: number | undefined }, now = Date.now()) =>
  ({ expiresAt: expires_in === undefined ? undefined : now + expires_in * 1000 }) as {
    readonly expiresAt?: number;
  };
