// Signs in to a service in the person's own browser, from which the service hands a code to this machine.
import { createHash, randomBytes } from 'node:crypto';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { openCallback } from './callback.ts';

export interface SignInService {
  readonly authorizeUrl: string;
  readonly clientId: string;
  readonly scope: string;
  /** Services may know only one address to come back to; any free port without it. */
  readonly port?: number;
  readonly resource?: string;
}

export interface SignInCode {
  readonly code: string;
  /** Proves to the service that who exchanges the code asked for it. */
  readonly verifier: string;
  readonly redirectUri: string;
}

/** `name` is what the person signs in to. Fails when the page says no, nobody answers, or `signal` gives it up. */
export async function signInWithBrowser(
  service: SignInService,
  name: string,
  openPage: (address: string) => Promise<void>,
  signal: AbortSignal,
): Promise<SignInCode> {
  const verifier = randomBytes(32).toString('base64url');
  const state = randomBytes(24).toString('base64url');
  const callback = await openCallback(name, service.port);
  const { redirectUri } = callback;
  try {
    const answer = callback.waitForCode(state, signal);
    answer.catch(() => {});
    await openPage(pageAddress(service, { state, verifier, redirectUri })).catch(cause => {
      throw new UserFacingError(
        tr(
          'Your browser can’t be opened. Choose a standard browser in your system’s settings, then try again.',
        ),
        { cause },
      );
    });
    return { code: await answer, verifier, redirectUri };
  } finally {
    callback.close();
  }
}

function pageAddress(
  { authorizeUrl, clientId, scope, resource }: SignInService,
  { state, verifier, redirectUri }: { state: string; verifier: string; redirectUri: string },
): string {
  const address = new URL(authorizeUrl);
  const fields = {
    response_type: 'code',
    client_id: clientId,
    redirect_uri: redirectUri,
    scope,
    state,
    code_challenge: createHash('sha256').update(verifier).digest('base64url'),
    code_challenge_method: 'S256',
    ...(resource && { resource }),
  };
  for (const [field, value] of Object.entries(fields)) address.searchParams.set(field, value);
  return address.href;
}
