// Signs in to a service in the person's own browser. The service hands a code to an address of this machine, which takes
// one answer, only with the value that it handed out, and closes.
import { createHash, randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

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

const answerWithinMs = 10 * 60_000;

/** `name` is what the person signs in to. Fails when the page says no, nobody answers, or `signal` gives it up. */
export async function signInWithBrowser(
  service: SignInService,
  name: string,
  openPage: (address: string) => Promise<void>,
  signal: AbortSignal,
): Promise<SignInCode> {
  const verifier = randomBytes(32).toString('base64url');
  const state = randomBytes(24).toString('base64url');
  const server = createServer();
  await new Promise<void>((listening, failed) => {
    server.once('error', failed);
    server.listen(service.port ?? 0, '127.0.0.1', listening);
  });
  const redirectUri = `http://127.0.0.1:${(server.address() as AddressInfo).port}/callback`;
  try {
    const answer = codeFrom(
      server,
      state,
      name,
      AbortSignal.any([signal, AbortSignal.timeout(answerWithinMs)]),
    );
    answer.catch(() => {});
    await openPage(pageAddress(service, { state, verifier, redirectUri }));
    return { code: await answer, verifier, redirectUri };
  } finally {
    server.close();
    server.closeIdleConnections();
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

/** Whoever else asks at the address, or with another state, gets nothing and ends nothing. */
function codeFrom(
  server: ReturnType<typeof createServer>,
  state: string,
  name: string,
  signal: AbortSignal,
): Promise<string> {
  return new Promise((found, failed) => {
    signal.addEventListener('abort', () => failed(new UserFacingError(tr('The sign-in was given up.'))));
    server.on('request', (request, response) => {
      const { pathname, searchParams } = new URL(request.url ?? '/', 'http://127.0.0.1');
      if (request.method !== 'GET' || pathname !== '/callback' || searchParams.get('state') !== state) {
        response.writeHead(404).end();
        return;
      }
      const code = searchParams.get('code');
      response.writeHead(200, {
        'content-type': 'text/html; charset=utf-8',
        'content-security-policy':
          "default-src 'none'; style-src 'unsafe-inline'; script-src 'unsafe-inline'",
        connection: 'close',
      });
      response.end(callbackPage(code !== null, name));
      if (code) found(code);
      else failed(new UserFacingError(tr('The sign-in to {name} did not complete. Try again.', { name })));
    });
  });
}

const escaped = (text: string) => text.replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`);

/** What the browser shows at the end; the page closes by itself. */
export function callbackPage(ok: boolean, account = 'kestro'): string {
  const heading = ok ? `You’re signed in to ${escaped(account)}` : 'Sign-in did not complete';
  const line = ok ? 'You can close this tab and return to kestro.' : 'Start signing in again from kestro.';
  return `<!doctype html><html><head><meta charset="utf-8"><title>kestro</title><style>
body { display: grid; place-content: center; height: 100vh; margin: 0; font: 16px sans-serif; text-align: center }
h1 { font-size: 24px } p { color: #667 }
</style></head><body><h1>${heading}</h1><p>${line}</p><script>setTimeout(() => close(), 1500)</script></body></html>`;
}
