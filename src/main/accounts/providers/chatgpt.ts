// OpenAI models on the person's ChatGPT sign-in: the sign-in itself, and access tokens that are good for a while yet.
import { sendTwiceIfNotSent, untilAborted, withDeadline } from '#main/accounts/requests/requests.ts';
import type { ChatgptSignIn, SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import { ActionableError, UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type SignInService, signInWithBrowser } from './browser-sign-in.ts';

/** Where the sign-in service is, and as whom it knows this application: a setting, since there is no common one. */
export interface ChatgptService extends SignInService {
  readonly tokenUrl: string;
  /** Of the models; also what tokens are asked for. */
  readonly resource: string;
}

/**
 * Only `access_token` is relied on. For each of the others, `credentialsFrom` has a fallback.
 */
interface TokenAnswer {
  readonly access_token: string;
  readonly refresh_token?: string;
  readonly expires_in?: number;
  readonly id_token?: string;
  readonly scope?: string;
}

/**
 * One limit for the whole exchange: a second attempt and the reading of the answer share these 20
 * seconds.
 */
const answerWithinMs = 20_000;
/**
 * A token with four minutes left is renewed, one with six is handed out as it is.
 */
const refreshMarginMs = 5 * 60_000;

/**
 * All or nothing: one missing or unfit address means that no ChatGPT sign-in is offered. Addresses
 * must be https, except for http on this machine with a port. The usual scope comes first in the
 * result, so a scope in the setting replaces it.
 */
export function chatgptServiceIn(value: unknown): ChatgptService | undefined {
  const fields = (value ?? {}) as Readonly<Record<string, unknown>>;
  const isAddress = (field: string) =>
    /^https:\/\/|^http:\/\/127\.0\.0\.1:/.test(String(fields[field] ?? ''));
  const isWhole =
    ['authorizeUrl', 'tokenUrl', 'resource'].every(isAddress) && typeof fields.clientId === 'string';
  return isWhole
    ? ({ scope: 'openid email offline_access', ...fields } as unknown as ChatgptService)
    : undefined;
}

export class Chatgpt {
  readonly #secrets: SecretsStore;
  readonly #service: () => ChatgptService | undefined;
  readonly #openPage: (address: string) => Promise<void>;
  /**
   * The renewal under way, if there is one. It is shared by callers and cleared when it ends.
   */
  #refreshing: Promise<string> | undefined;
  /**
   * Belongs to the newest sign-in, so cancelling reaches that one.
   */
  #signingIn: AbortController | undefined;

  constructor(
    secrets: SecretsStore,
    service: () => ChatgptService | undefined,
    openPage: (address: string) => Promise<void>,
  ) {
    this.#secrets = secrets;
    this.#service = service;
    this.#openPage = openPage;
  }

  get isOffered(): boolean {
    return this.#service() !== undefined;
  }

  /** A second sign-in takes the place of the first. */
  async signIn(): Promise<void> {
    const service = this.#service();
    if (!service) throw new UserFacingError(tr('There is no ChatGPT sign-in on this computer.'));
    this.cancelSignIn();
    const own = new AbortController();
    this.#signingIn = own;
    try {
      const { code, verifier, redirectUri } = await signInWithBrowser(
        service,
        'ChatGPT',
        this.#openPage,
        own.signal,
      );
      const token = await tokenRequest(service, {
        grant_type: 'authorization_code',
        client_id: service.clientId,
        code,
        code_verifier: verifier,
        redirect_uri: redirectUri,
        resource: service.resource,
      });
      // The token request doesn't listen to this signal, so a sign-in cancelled during the
      // exchange is caught here, before its credentials would be stored.
      own.signal.throwIfAborted();
      await this.#secrets.updateSecrets({ chatgpt: credentialsFrom(token, service.clientId) });
    } finally {
      // A sign-in that was replaced ends after the newer one has put its own controller here.
      // Clearing without this check would leave the newer one impossible to cancel.
      if (this.#signingIn === own) this.#signingIn = undefined;
    }
  }

  cancelSignIn(): void {
    this.#signingIn?.abort();
  }

  async signOut(): Promise<void> {
    // Comes first so that a sign-in still waiting in the browser doesn't store credentials after
    // they were removed.
    this.cancelSignIn();
    await this.#secrets.updateSecrets({ chatgpt: undefined });
  }

  /** Callers that need a new token at once share one request: each refresh token is good for one. */
  async accessToken(): Promise<string> {
    const { chatgpt } = await this.#secrets.readSecrets();
    if (!chatgpt)
      throw new ActionableError(tr('Sign in with ChatGPT in Settings first.'), {
        label: tr('Open Models'),
        command: 'settings.models',
      });
    if (chatgpt.expiresAt > Date.now() + refreshMarginMs) return chatgpt.accessToken;
    // Nothing is awaited between the check and the assignment, so callers arriving during a
    // renewal get the same promise. It is cleared after a failure too, which lets the next call
    // try again.
    this.#refreshing ??= this.#refresh(chatgpt).finally(() => {
      this.#refreshing = undefined;
    });
    return this.#refreshing;
  }

  async #refresh(previous: ChatgptSignIn): Promise<string> {
    const service = this.#service();
    // With no service there is nowhere to renew, so the caller gets the stored token, however
    // little time it has left.
    if (!service) return previous.accessToken;
    const token = await tokenRequest(service, {
      grant_type: 'refresh_token',
      client_id: previous.clientId,
      refresh_token: previous.refreshToken,
      resource: service.resource,
    });
    // Who signed out or in as somebody else meanwhile stays so.
    const { chatgpt } = await this.#secrets.readSecrets();
    // The refresh token identifies the sign-in that this renewal started from. If another one is
    // stored by now, or none, the store is left alone.
    if (chatgpt?.refreshToken === previous.refreshToken)
      await this.#secrets.updateSecrets({ chatgpt: credentialsFrom(token, previous.clientId, previous) });
    return token.access_token;
  }
}

async function tokenRequest(
  { tokenUrl }: ChatgptService,
  fields: Readonly<Record<string, string>>,
): Promise<TokenAnswer> {
  const deadline = withDeadline(undefined, answerWithinMs);
  let answer: Response;
  let text: string;
  try {
    const headers = { 'content-type': 'application/x-www-form-urlencoded', accept: 'application/json' };
    // Form fields, unlike a stream, can be sent again, which the second attempt below needs.
    const body = new URLSearchParams(fields);
    const { signal } = deadline;
    const send = () => fetch(tokenUrl, { method: 'POST', headers, body, signal });
    answer = await untilAborted(sendTwiceIfNotSent(send, signal), signal);
    text = await untilAborted(answer.text(), signal);
  } catch (error) {
    // Covers whatever keeps a full answer from arriving, the deadline included. An answer with an
    // error status doesn't end here but is reported below with its status.
    throw new UserFacingError(tr('Can’t reach ChatGPT. Check your internet connection and try again.'), {
      cause: error,
    });
  } finally {
    deadline.release();
  }
  if (answer.ok) return JSON.parse(text) as TokenAnswer;
  const detail = detailOf(text);
  throw new UserFacingError(
    tr('ChatGPT sign-in failed ({status}): {detail}', { status: answer.status, detail }),
  );
}

/**
 * Prefers the service's description, then its error code, then the first 300 characters of the
 * answer. An answer that isn't JSON, such as an error page, is cut the same way.
 */
function detailOf(text: string): string {
  const cut = text.slice(0, 300);
  try {
    const { error_description, error } = JSON.parse(text);
    return String(error_description ?? error ?? cut);
  } catch {
    return cut;
  }
}

function credentialsFrom(
  token: TokenAnswer,
  clientId: string,
  previous?: ChatgptSignIn,
  now = Date.now(),
): ChatgptSignIn {
  // `expires_in` counts seconds: 600 gives a time 600,000 ms from now, and without it an hour is
  // assumed. A renewal may leave out the refresh token, email or scopes, and then the previous
  // ones are kept.
  return {
    clientId,
    accessToken: token.access_token,
    refreshToken: token.refresh_token ?? previous?.refreshToken ?? '',
    expiresAt: now + (token.expires_in ?? 3600) * 1000,
    email: emailOf(token.id_token) ?? previous?.email ?? null,
    scopes: token.scope?.split(' ') ?? previous?.scopes ?? [],
  };
}

/** Only to be shown: nothing is decided by it. */
function emailOf(idToken = ''): string | undefined {
  // A missing or malformed token makes the parsing throw, which means no email and not a failed
  // sign-in.
  try {
    const { email } = JSON.parse(Buffer.from(idToken.split('.')[1] ?? '', 'base64url').toString());
    return typeof email === 'string' ? email : undefined;
  } catch {
    return undefined;
  }
}
