// Signs in to a server in the person's browser. The steps of the protocol are the MCP client's; what they bring is kept
// in the server's record.
import { randomBytes } from 'node:crypto';
import { auth, type OAuthClientProvider } from '@modelcontextprotocol/sdk/client/auth.js';
import type { FetchLike } from '@modelcontextprotocol/sdk/shared/transport.js';
import { probeChallenge, type RemoteKind } from './challenge.ts';
import { expiryOf } from './oauth-fetch.ts';
import { clientOf, type McpOAuthServer, type OAuthStore } from './oauth-store.ts';

/**
 * Carries what one sign-in borrows from outside. `send` serves the first probe as well as the
 * requests of `auth`, and `waitForCode` finds its answer by the state that the provider made up.
 */
export interface SignInDeps {
  readonly store: OAuthStore;
  readonly transport: RemoteKind;
  readonly send: FetchLike;
  /** Where the browser comes back to. */
  readonly redirectUri: string;
  readonly openAuthorization: (url: URL) => Promise<void>;
  readonly waitForCode: (state: string) => Promise<string>;
}

/** Settles when the server's tokens are stored. */
export async function signInToServer(server: McpOAuthServer, deps: SignInDeps): Promise<void> {
  const { store, transport, send } = deps;
  // Drops the old tokens and their expiry first, so that `auth` can't settle for renewing them and
  // has to ask the person. The registered client stays in `kept`; without a record, an empty one
  // is stored.
  const { tokens: _, expiresAt: __, ...kept } = (await store.get(server.id)) ?? {};
  await store.set(server.id, kept);
  const { resourceMetadata, scope } = await probeChallenge(server.url, transport, send);
  const provider = new DesktopOAuthProvider(server, deps);
  // Scopes set for the server win over those that its challenge names. Scopes of blanks alone,
  // like "  ", trim to nothing and give way to the challenge's.
  const wanted = server.scopes?.trim() || scope;
  const options = {
    serverUrl: server.url,
    fetchFn: send,
    ...(resourceMetadata && { resourceMetadataUrl: resourceMetadata }),
    ...(wanted && { scope: wanted }),
  };
  // Waiting begins before `auth` opens the browser, so a quick return isn't missed. The state is
  // the one that the provider also gives to `auth`.
  const code = deps.waitForCode(provider.state());
  // If `auth` fails or needs no code, nobody awaits `code`, and its rejection would count as
  // unhandled. The `await code` below still gets the failure.
  code.catch(() => {});
  if ((await auth(provider, options)) === 'AUTHORIZED') return;
  // The second call trades the code for tokens. It needs the same provider, as the verifier of the
  // first call lives in that object alone.
  const result = await auth(provider, { ...options, authorizationCode: await code });
  if (result !== 'AUTHORIZED') throw new Error('The server did not issue a token.');
}

class DesktopOAuthProvider implements OAuthClientProvider {
  readonly #server: McpOAuthServer;
  readonly #deps: SignInDeps;
  /**
   * Made once per provider, so that the address opened in the browser and `waitForCode` carry the
   * same value: 24 random bytes, 32 characters in base64url.
   */
  readonly #state = randomBytes(24).toString('base64url');
  #verifier = '';
  /** What was kept of an earlier sign-in may no longer hold. */
  #isDiscovered = false;

  constructor(server: McpOAuthServer, deps: SignInDeps) {
    this.#server = server;
    this.#deps = deps;
  }

  get redirectUrl() {
    return this.#deps.redirectUri;
  }

  get clientMetadata() {
    return {
      client_name: 'kestro',
      redirect_uris: [this.redirectUrl],
      grant_types: ['authorization_code', 'refresh_token'],
      response_types: ['code'],
      token_endpoint_auth_method: this.#server.clientSecret ? 'client_secret_post' : 'none',
    };
  }

  state() {
    return this.#state;
  }

  /** A registration for another address to come back to would be refused. */
  async clientInformation() {
    const record = await this.#record();
    // A client ID from the settings counts whatever the address. A registered client counts just
    // while its address is today's; otherwise the answer is undefined, and `auth` registers anew.
    const isUsable = this.#server.clientId || record?.redirectUri === this.redirectUrl;
    return isUsable ? clientOf(this.#server, record) : undefined;
  }

  async saveClientInformation(
    client: Parameters<NonNullable<OAuthClientProvider['saveClientInformation']>>[0],
  ) {
    if (this.#server.clientId) return;
    // The address is kept along with the client, since `clientInformation` compares it at the next
    // sign-in.
    await this.#deps.store.change(this.#server.id, { client, redirectUri: this.redirectUrl });
  }

  async tokens() {
    return (await this.#record())?.tokens;
  }

  async saveTokens(tokens: Parameters<OAuthClientProvider['saveTokens']>[0]) {
    await this.#deps.store.change(this.#server.id, { tokens, ...expiryOf(tokens) });
  }

  redirectToAuthorization(url: URL) {
    // The promise is handed on, so that a person who declines the page makes `auth` fail, and with
    // it the sign-in.
    return this.#deps.openAuthorization(url);
  }

  saveCodeVerifier(verifier: string) {
    this.#verifier = verifier;
  }

  codeVerifier() {
    return this.#verifier;
  }

  async discoveryState() {
    // The first `auth` call thus looks the endpoints up afresh, and the second can use what the
    // first one saved.
    return this.#isDiscovered ? (await this.#record())?.discovery : undefined;
  }

  async saveDiscoveryState(discovery: Parameters<NonNullable<OAuthClientProvider['saveDiscoveryState']>>[0]) {
    this.#isDiscovered = true;
    await this.#deps.store.change(this.#server.id, { discovery });
  }

  async invalidateCredentials(scope: 'all' | 'client' | 'tokens' | 'verifier' | 'discovery') {
    const { store } = this.#deps;
    const { tokens, expiresAt, client, redirectUri, discovery } = (await this.#record()) ?? {};
    const isGone = (part: typeof scope) => scope === 'all' || scope === part;
    // `set` replaces the whole record, so what isn't listed here goes. With 'client', for example,
    // the client and its address go while tokens and discovery stay; expiry goes with the tokens.
    await store.set(this.#server.id, {
      ...(!isGone('tokens') && tokens && { tokens, ...(expiresAt && { expiresAt }) }),
      ...(!isGone('client') && client && { client, ...(redirectUri && { redirectUri }) }),
      ...(!isGone('discovery') && discovery && { discovery }),
    });
  }

  #record() {
    return this.#deps.store.get(this.#server.id);
  }
}
