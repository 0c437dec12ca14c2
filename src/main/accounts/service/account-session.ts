// The person's sign-in to the account service: kept between launches, and dropped as soon as the service refuses it.
import { signInWithBrowser } from '#main/accounts/providers/browser-sign-in.ts';
import { sendTwiceIfNotSent } from '#main/accounts/requests/requests.ts';
import type { SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { askService, type BackendAnswer, KestroUnreachableError, type ServerTarget } from './backend.ts';

interface Session {
  readonly token: string;
  /** Of the service for which it was made. */
  readonly webUrl: string;
}

/** As the service gives it. */
export interface Bootstrap {
  readonly user?: { readonly id?: string; readonly email?: string };
  readonly organizations?: readonly { readonly id: string; readonly name: string }[];
  readonly organizationId?: string | null;
  readonly modelLoadout?: unknown;
}

export interface AuthState {
  readonly status: 'signed-in' | 'signed-out';
  readonly bootstrap?: Bootstrap;
}

export interface SessionHost {
  readonly file: SecretsStore<Partial<Session>>;
  readonly target: () => ServerTarget | undefined;
  /** The names of the services among which the person can choose. */
  readonly servers: () => readonly string[];
  /** Makes another of the known services the target. */
  readonly chooseTarget: (kind: string) => Promise<void>;
  readonly openPage: (address: string) => Promise<void>;
  /** A session that an automated check brings along; it is never stored. */
  readonly testToken?: string;
}

const bootstrapMs = 15_000;
const tokenMs = 15_000;
const switchMs = 15_000;
const accessMarginMs = 5 * 60_000;
const usualAccessMs = 50 * 60_000;

export class AccountSession {
  readonly #host: SessionHost;
  readonly #listeners = new Set<(state: AuthState) => void>();
  #session: Session | undefined;
  #bootstrap: Bootstrap | undefined;
  #access: { readonly token: string; readonly expiresAt: number } | undefined;
  #asked = 0;
  /** How often the organization was switched: a token that was asked for before is the former one's. */
  #switched = 0;
  #signingIn: AbortController | undefined;
  /** The last answer brought no record; an earlier one is kept. */
  bootstrapFailed = false;

  constructor(host: SessionHost) {
    this.#host = host;
  }

  get target(): ServerTarget | undefined {
    return this.#host.target();
  }

  get servers(): readonly string[] {
    return this.target?.kind === 'custom' ? [] : this.#host.servers();
  }

  get authState(): AuthState {
    const bootstrap = this.#bootstrap;
    return { status: this.#session ? 'signed-in' : 'signed-out', ...(bootstrap && { bootstrap }) };
  }

  /** Whose models, skills and settings are shown; nothing until the service has said who signed in. */
  get owner(): string | undefined {
    const { user, organizationId } = this.#bootstrap ?? {};
    return this.#session && user?.id ? `${user.id} ${organizationId ?? ''}`.trim() : undefined;
  }

  sessionToken(): string | undefined {
    return this.#session?.token;
  }

  onAuthChange(listener: (state: AuthState) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  #tell(): void {
    for (const listener of this.#listeners) listener(this.authState);
  }

  /** Never fails: whoever can't be recognized is signed out. */
  async loadSession(): Promise<void> {
    const { testToken, file } = this.#host;
    const webUrl = this.target?.webUrl;
    if (!webUrl) return;
    if (testToken) {
      this.#session = { token: testToken, webUrl };
      return;
    }
    const { token, webUrl: madeFor } = await file.peekSecrets();
    if (token && madeFor === webUrl) this.#session = { token, webUrl };
  }

  async persist(): Promise<void> {
    if (this.#host.testToken) return;
    await this.#host.file.removeAll();
    if (this.#session) await this.#host.file.updateSecrets(this.#session);
  }

  /** A second sign-in takes the place of the first. */
  async signIn(): Promise<void> {
    const target = this.#reached();
    this.cancelSignIn();
    const own = new AbortController();
    this.#signingIn = own;
    try {
      const { code, verifier, redirectUri } = await signInWithBrowser(
        {
          authorizeUrl: new URL('/desktop/sign-in', target.webUrl).href,
          clientId: 'kestro-desktop',
          scope: 'account',
        },
        'kestro',
        this.#host.openPage,
        own.signal,
      );
      const { body } = await askService('/api/desktop/session', target.webUrl, {
        method: 'POST',
        body: { code, codeVerifier: verifier, redirectUri },
        timeoutMs: tokenMs,
      });
      own.signal.throwIfAborted();
      const { token } = (body ?? {}) as { readonly token?: unknown };
      if (typeof token !== 'string') throw new UserFacingError(tr('The sign-in didn’t complete. Try again.'));
      await this.#become({ token, webUrl: target.webUrl });
    } finally {
      if (this.#signingIn === own) this.#signingIn = undefined;
    }
    await this.refreshBootstrap();
  }

  cancelSignIn(): void {
    this.#signingIn?.abort();
  }

  async signOut(): Promise<void> {
    const session = this.#session;
    this.cancelSignIn();
    await this.#become(undefined);
    if (session) revoke(session);
  }

  /** To another service, where the person isn't signed in yet. */
  async switchServer(kind: string): Promise<AuthState> {
    const { target } = this;
    if (!target || target.kind === 'custom' || target.kind === kind) return this.authState;
    const session = this.#session;
    this.cancelSignIn();
    await this.#host.chooseTarget(kind);
    await this.#become(undefined);
    if (session) revoke(session);
    return this.authState;
  }

  async #become(session: Session | undefined): Promise<void> {
    this.#session = session;
    this.#bootstrap = undefined;
    this.#access = undefined;
    this.bootstrapFailed = false;
    this.#tell();
    await this.persist().catch(error => console.warn('[account] the sign-in was not stored:', error.message));
  }

  #reached(): ServerTarget {
    const { target } = this;
    if (!target) throw new UserFacingError(tr('There is no account service on this computer.'));
    return target;
  }

  /** Who is signed in and what they may see. A late answer changes nothing. */
  async refreshBootstrap(): Promise<Bootstrap | undefined> {
    const session = this.#session;
    if (!session) return undefined;
    const number = ++this.#asked;
    const isLate = () => this.#session !== session || this.#asked !== number;
    const answer = await askService('/api/desktop/bootstrap', session.webUrl, {
      token: session.token,
      timeoutMs: bootstrapMs,
    }).catch(() => undefined);
    if (isLate()) return this.#bootstrap;
    if (answer?.status === 401) return this.#rejected();
    const record = answer?.ok && typeof answer.body === 'object' ? (answer.body as Bootstrap | null) : null;
    this.bootstrapFailed = record === null;
    if (record) this.#bootstrap = record;
    this.#tell();
    return this.#bootstrap;
  }

  async #rejected(): Promise<undefined> {
    await this.#become(undefined);
    return undefined;
  }

  /** What every request to the service carries; nothing when signed out. */
  async backendAccessToken(): Promise<string | undefined> {
    const session = this.#session;
    if (!session) return undefined;
    if (this.#access && this.#access.expiresAt > Date.now() + accessMarginMs) return this.#access.token;
    const number = this.#switched;
    const ask = () =>
      askService('/auth/me', this.#reached().apiUrl, {
        token: session.token,
        headers: { 'X-Kestro-Client': 'desktop' },
        timeoutMs: tokenMs,
      });
    const answer = await sendTwiceIfNotSent<BackendAnswer | undefined>(ask, undefined, {
      idempotent: true,
    }).catch(() => undefined);
    if (this.#session !== session) return undefined;
    if (this.#switched !== number) return this.backendAccessToken();
    if (answer?.status === 401) return this.#rejected();
    const { accessToken, accessTokenExpiresAt } = (answer?.ok ? (answer.body ?? {}) : {}) as {
      readonly accessToken?: string;
      readonly accessTokenExpiresAt?: string;
    };
    if (!accessToken) {
      if (this.#access && this.#access.expiresAt > Date.now()) return this.#access.token;
      throw new KestroUnreachableError();
    }
    const expiresAt = Date.parse(accessTokenExpiresAt ?? '') || Date.now() + usualAccessMs;
    this.#access = { token: accessToken, expiresAt };
    return accessToken;
  }

  async switchOrganization(organizationId: string): Promise<Bootstrap | undefined> {
    const session = this.#session;
    if (!session) throw new UserFacingError(tr('Not signed in.'));
    const answer = await askService('/api/auth/organization/set-active', session.webUrl, {
      method: 'POST',
      token: session.token,
      body: { organizationId },
      timeoutMs: switchMs,
    }).catch(cause => {
      const message = tr(
        'Can’t reach kestro to switch the organization. Check your connection and try again.',
      );
      throw new UserFacingError(message, { cause });
    });
    if (!answer.ok) throw new UserFacingError(tr('The organization couldn’t be switched. Try again.'));
    this.#access = undefined;
    this.#switched += 1;
    return this.refreshBootstrap();
  }
}

/** Here it is over, whatever the service says. */
function revoke({ token, webUrl }: Session): void {
  void askService('/api/auth/sign-out', webUrl, { method: 'POST', token, timeoutMs: tokenMs }).catch(
    () => {},
  );
}

/** A test's token is taken out of the environment: programs that are started later must not see it. */
export function takeTestToken(testing: boolean): string | undefined {
  const name = 'KESTRO_DESKTOP_TEST_SESSION_TOKEN';
  const token = process.env[name];
  delete process.env[name];
  return testing && token ? token : undefined;
}
