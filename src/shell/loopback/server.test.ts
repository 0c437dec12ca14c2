/*
 * Drives one real `LoopbackServer` through its port and checks what comes back, both for the
 * application's browser and for strangers. `before` holds a port, lets the server listen on it,
 * registers a scheme that echoes its request and admits one page. All tests share that server and
 * the page's `roads`, so their order counts: the last one dismisses the page's secret, which the
 * first still needs for its read. Where a request must be refused, the tests expect an empty
 * answer instead of an error status.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { get, type IncomingMessage } from 'node:http';
import { connect } from 'node:net';
import { after, before, test } from 'node:test';
import { WebSocket } from 'ws';
import { decodeFrame, encodeFrame, type Frame } from '#shared/wire.ts';
import { PageMessages } from '#shell/page-messages.ts';
import { newDoor } from './addresses.ts';
import { rangeAnswer } from './file-answer.ts';
import { holdPort } from './held-port.ts';
import { LoopbackServer, type PageRoads } from './server.ts';

const messages = new PageMessages();
const server = new LoopbackServer(messages);
/**
 * `ownHost` cuts off the site and takes the last name left as the scheme: this is host `app` of
 * `kestro-app`.
 */
const host = 'app.kestro-app.kestro.localhost';
let port = 0;
let roads: PageRoads;

before(async () => {
  const held = await holdPort();
  port = held.number;
  server.listen(held);
  server.handle('kestro-app', ({ url, headers }) => ({ status: 200, body: `${url} ${headers.range ?? ''}` }));
  const sender = { window: 7, isMainFrame: true, frameAddress: 'kestro-app://app/a.html' };
  roads = server.admit('kestro-app://app/a.html', () => sender);
  messages.answerRead('test:read', ({ window }) => `window ${window}`);
});
after(() => server.close());

/** All bytes that come back, as any program of the machine would get them. */
function bytesFor(request: string, headers: Record<string, string>, body = ''): Promise<string> {
  // Resolves only when the socket closes, so '' means that the server hung up without a word.
  // `Connection: close` makes it hang up after an answer too; without that the promise would wait
  // on a kept connection. The length counts characters, so a body has to be ASCII.
  return new Promise((done, failed) => {
    const socket = connect(port, '127.0.0.1');
    const pieces: Buffer[] = [];
    socket.on('data', piece => pieces.push(piece));
    socket.on('error', failed);
    socket.on('close', () => done(Buffer.concat(pieces).toString()));
    const lines = Object.entries({ Connection: 'close', 'Content-Length': String(body.length), ...headers });
    socket.write(`${request} HTTP/1.1\r\n${lines.map(line => line.join(': ')).join('\r\n')}\r\n\r\n${body}`);
  });
}

const cookie = () => `kestro=${server.secret}`;

test('the application’s own browser gets pages, files and synchronous reads', async () => {
  // Written to the socket by hand, because a URL parser or client could tidy the path: `..%2f` has
  // to reach the handler as it was sent. The secret stands second among the cookies, so the header
  // must be split.
  const page = await bytesFor('GET /x/..%2fa.html?b', { Host: host, Cookie: `other=1; ${cookie()}` });
  assert.match(page, /^HTTP\/1.1 200 OK[\s\S]*kestro-app:\/\/app\/x\/\.\.%2fa\.html\?b/);
  const path = new URL(roads.reads);
  const read = await bytesFor(
    `POST ${path.pathname}${path.search}`,
    { Host: host, Cookie: cookie(), Origin: `http://${host}` },
    'test:read',
  );
  assert.match(read, /window 7/);
});

test('long content comes whole, and is closed when the page has enough of it', async () => {
  // More than five times the 524,288 bytes that the stream allocates for a piece, so one such
  // piece can't hold it.
  const bytes = Uint8Array.from({ length: 3_000_000 }, (_, at) => (at * at) >> 8);
  let closed = Promise.withResolvers<void>();
  const read = async (into: Uint8Array, at: number) => {
    const piece = bytes.subarray(at, at + into.length);
    into.set(piece);
    return piece.length;
  };
  const open = async () => ({ read, close: async () => closed.resolve() });
  server.handle('kestro-film', request =>
    rangeAnswer({ size: bytes.length, type: 'video/mp4', open }, request),
  );
  const film = {
    host: '127.0.0.1',
    port,
    headers: { Host: 'a.kestro-film.kestro.localhost', Cookie: cookie() },
  };
  const answered = async (): Promise<IncomingMessage> => (await once(get(film), 'response'))[0];
  assert.deepEqual(Buffer.concat(await (await answered()).toArray()), Buffer.from(bytes));
  await closed.promise;
  // Renewed only after the first close has come: `close` resolves whichever promise `closed` holds
  // at that moment, so an earlier swap could let the first answer pass for the second.
  closed = Promise.withResolvers();
  (await answered()).destroy();
  await closed.promise;
});

test('any other program gets not a single byte', async () => {
  // Each entry spoils one thing and keeps the rest right, except the first, which lacks the
  // cookie. The wrong secret has the right length, so that `sameText` gets past its length check
  // and compares the bytes.
  const strangers: Record<string, Record<string, string>> = {
    'without the secret': { Host: host },
    'with a wrong secret': { Host: host, Cookie: `kestro=${'x'.repeat(server.secret.length)}` },
    'by the number of the port': { Host: `127.0.0.1:${port}`, Cookie: cookie() },
    'by a foreign name': { Host: 'evil.example', Cookie: cookie() },
    'under a scheme that nobody serves': { Host: 'app.other.kestro.localhost', Cookie: cookie() },
    'for a foreign page': { Host: host, Cookie: cookie(), Origin: 'https://evil.example' },
    'for a page without an origin': { Host: host, Cookie: cookie(), Origin: 'null' },
  };
  // A complete handshake, so that a refusal comes from the server's own checks and not from a
  // malformed request.
  const line = {
    Upgrade: 'websocket',
    Connection: 'Upgrade',
    'Sec-WebSocket-Key': 'AAAAAAAAAAAAAAAAAAAAAA==',
  };
  const socket = { ...line, 'Sec-WebSocket-Version': '13' };
  for (const [how, headers] of Object.entries(strangers)) {
    assert.equal(await bytesFor('GET /a.html', headers), '', how);
    // `headers` comes last, so a stranger's own `Origin` replaces the good one, and the others
    // fail for their own reason alone.
    assert.equal(await bytesFor('GET /.line', { Origin: `http://${host}`, ...socket, ...headers }), '', how);
  }
  // A plain request may lack an origin, but a line may not.
  assert.equal(await bytesFor('GET /.line', { Host: host, Cookie: cookie(), ...socket }), '', 'no origin');
  // The cookie is right here, but no page was admitted under `guess`.
  assert.equal(await bytesFor('POST /.read?guess', { Host: host, Cookie: cookie() }, 'test:read'), '');
});

test('a window waits at its door, and whoever reads its address learns only where the page is', async () => {
  const door = server.openDoor(newDoor('window'));
  const { pathname, search } = new URL(door.address);
  // No cookie: `#serve` looks for a door before it checks who asks.
  const ask = () => bytesFor(`GET ${pathname}${search}`, { Host: host });
  const strangers = [ask(), ask()];
  const page = `http://${host}/a.html`;
  door.lead(page);
  // One promise answers every caller, however many come. The pattern allows nothing after the
  // headers but the end mark of an empty chunked body.
  for (const answer of [...strangers, ask()])
    assert.match(
      await answer,
      /^HTTP\/1.1 303 [\s\S]*Location: http:\/\/app\.kestro-app[^\n]*\n[\s\S]*\r\n\r\n(0\r\n\r\n)?$/,
    );
  // From here on the same address is checked like any other, and fails without the cookie.
  door.close();
  assert.equal(await ask(), '', 'the window is in');
  assert.equal(await bytesFor('GET /a.html', { Host: host }), '');
});

test('a line speaks only after the secret of its page', async () => {
  const open = () => {
    const headers = { Cookie: cookie(), Host: host };
    return new WebSocket(`ws://127.0.0.1:${port}/.line`, { headers, origin: `http://${host}` });
  };
  const ask: Frame = { kind: 'request', id: 1, channel: 'test:nobody', value: null };
  // Gives the first frame that comes back, or nothing if the line ends before. The `done` of the
  // later close has no effect, as a promise settles once.
  const answered = (first: Frame) =>
    new Promise<Frame | undefined>(done => {
      const line = open();
      line.on('open', () => {
        line.send(encodeFrame(first));
        line.send(encodeFrame(ask));
      });
      line.on('message', data => {
        done(decodeFrame(data as Buffer));
        line.close();
      });
      line.on('close', () => done(undefined));
      line.on('error', () => done(undefined));
    });
  assert.equal(await answered(ask), undefined);
  // The browser's secret opens the connection, but it is no key in `#pages`, so it names no page.
  assert.equal(await answered({ kind: 'hello', secret: server.secret }), undefined);
  // Even a failure proves that the line speaks: the request got through and was answered.
  assert.equal((await answered({ kind: 'hello', secret: roads.secret }))?.kind, 'failure');
  server.dismiss(roads.secret);
  assert.equal(await answered({ kind: 'hello', secret: roads.secret }), undefined);
});
