// Stands in for the service with which a person has an account.
import { randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { answerMcp } from './tool-server.ts';

/**
 * Tests hold this object while the service runs. Each request looks up `answers` and `steps` anew,
 * so a change counts from the next request on.
 */
export interface AccountService {
  readonly address: string;
  /** As "METHOD path", with what was sent. */
  readonly asked: { readonly what: string; readonly body: unknown }[];
  /** By "METHOD path": in the place of the usual answers. */
  readonly answers: Record<
    string,
    { readonly status: number; readonly body?: unknown; readonly after?: Promise<unknown> }
  >;
  /** The records of the answer of its smart model. */
  steps: readonly object[];
  close(): void;
}

export async function startAccountService(): Promise<AccountService> {
  // Codes given out by the sign-in page and not yet exchanged for a session.
  const codes = new Set<string>();
  const loadout = {
    models: [{ id: 'kestro-fast', effort: 'high' }],
    defaultModel: 'kestro-fast',
    updatedAt: 5,
  };
  // A handler that gives undefined leads to a 404. That is how a code works just once: `delete` is
  // true the first time, and a second exchange finds nothing.
  const usual: Record<string, (body: never) => unknown> = {
    'POST /api/desktop/session': ({ code }: { code: string }) =>
      codes.delete(code) ? { token: 'session-secret' } : undefined,
    'GET /api/desktop/bootstrap': () => ({
      user: { id: 'u1', email: 'eve@example.com' },
      organizations: [{ id: 'o1', name: 'Plans' }],
      organizationId: 'o1',
      modelLoadout: loadout,
    }),
    'GET /auth/me': () => ({ accessToken: 'access-secret' }),
    'GET /desktop/llm/models': () => ({
      smart: { family: 'other', model: 'smart-1' },
      fast: { family: 'anthropic', model: 'fast-1' },
      organizationId: 'o1',
    }),
    'GET /desktop/skills': () => ({
      skills: [{ id: 's1', name: 'tone', description: 'Our tone.', instructions: 'Be kind.', files: [] }],
    }),
    'PUT /api/new/model-loadout': ({ loadout: sent }: { loadout: unknown }) => ({ loadout: sent }),
    'POST /desktop/connectors': () => ({ id: 'c1' }),
    'POST /desktop/support/tickets': () => ({ attachments: [] }),
    'POST /api/auth/organization/set-active': () => ({}),
    'POST /api/auth/sign-out': () => ({}),
  };
  const server = createServer(async (request, response) => {
    // `service` is assigned further down, after listening has begun. That is early enough, as
    // nobody can know the port before it is returned.
    const { pathname, searchParams } = new URL(request.url!, service.address);
    const what = `${request.method} ${pathname}`;
    if (pathname === '/desktop/sign-in') {
      const code = randomUUID();
      codes.add(code);
      const back = new URL(searchParams.get('redirect_uri')!);
      back.search = String(new URLSearchParams({ code, state: searchParams.get('state')! }));
      response.writeHead(302, { location: back.href }).end();
      return;
    }
    // This must come before the body is read, because the transport reads the request's stream
    // itself. Such requests don't appear in `asked`.
    if (pathname.startsWith('/mcp')) return answerMcp(request, response);
    const bytes = await buffer(request);
    const body = bytes.length > 0 ? JSON.parse(bytes.toString()) : undefined;
    // Noted before `after` is awaited, so a test can see that a request has arrived while its
    // answer is still held back.
    service.asked.push({ what, body });
    if (what === 'POST /desktop/llm/stream') {
      response.writeHead(200, { 'content-type': 'application/x-ndjson' });
      // One JSON record on each line. `answers` is not consulted for this path; only `steps`
      // decides what it says.
      response.end(service.steps.map(step => JSON.stringify(step)).join('\n'));
      return;
    }
    const given = service.answers[what];
    await given?.after;
    // An entry in `answers` replaces the usual one entirely, even without a body: `{ status: 500
    // }` gives a 500 with nothing in it, and the usual handler isn't run.
    const answer = given ? given.body : usual[what]?.(body as never);
    response.writeHead(given?.status ?? (answer === undefined ? 404 : 200), {
      'content-type': 'application/json',
    });
    response.end(answer === undefined ? '' : JSON.stringify(answer));
  });
  // Port 0 lets the system choose a free one, so several services can run side by side.
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  const service: AccountService = {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    asked: [],
    answers: {},
    steps: [
      { type: 'text-start', id: '1' },
      { type: 'text-delta', id: '1', delta: 'Grüße.' },
      { type: 'text-end', id: '1' },
      { type: 'finish', finishReason: 'stop', usage: { inputTokens: 1, outputTokens: 1 } },
    ],
    close() {
      server.close();
      // `close` alone only stops new connections; one kept alive or still waiting for `after`
      // would keep the server open.
      server.closeAllConnections();
    },
  };
  return service;
}
