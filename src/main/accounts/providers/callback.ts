// The address of this machine at which a sign-in in the person's browser ends. It takes one answer, only with the value
// that it handed out, and shows the browser a page that closes by itself.
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const answerWithinMs = 10 * 60_000;

export interface Callback {
  readonly redirectUri: string;
  /** The code that comes with `state`. Fails when the page says no, nobody answers, or `signal` gives it up. */
  waitForCode(state: string, signal: AbortSignal): Promise<string>;
  close(): void;
}

/** No other machine reaches it. Answers the port. */
export async function listen(listener: Server, port = 0): Promise<number> {
  await new Promise<void>((listening, failed) => {
    listener.once('error', failed);
    listener.listen(port, '127.0.0.1', listening);
  });
  return (listener.address() as AddressInfo | null)?.port ?? 0;
}

/** `name` is what the person signs in to. */
export async function openCallback(name: string, port?: number): Promise<Callback> {
  const server = createServer();
  const redirectUri = `http://127.0.0.1:${await listen(server, port)}/callback`;
  return {
    redirectUri,
    waitForCode: (state, signal) =>
      codeFrom(server, state, name, AbortSignal.any([signal, AbortSignal.timeout(answerWithinMs)])),
    close() {
      server.close();
      server.closeIdleConnections();
    },
  };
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
function callbackPage(ok: boolean, account = 'kestro'): string {
  const heading = ok ? `You’re signed in to ${escaped(account)}` : 'Sign-in did not complete';
  const line = ok ? 'You can close this tab and return to kestro.' : 'Start signing in again from kestro.';
  return `<!doctype html><html><head><meta charset="utf-8"><title>kestro</title><style>
body { display: grid; place-content: center; height: 100vh; margin: 0; font: 16px sans-serif; text-align: center }
h1 { font-size: 24px } p { color: #667 }
</style></head><body><h1>${heading}</h1><p>${line}</p><script>setTimeout(() => close(), 1500)</script></body></html>`;
}
