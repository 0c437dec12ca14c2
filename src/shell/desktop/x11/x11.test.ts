/*
 * Checks how a cookie is found, how a connection begins, when a display is asked at all, and how
 * clipboard content is read and offered. The first tests work on bytes built by hand. The last two
 * talk to a server from the test support through a socket in a temporary folder, so they need no
 * real display, and Windows skips them. They close their servers before they remove the folder.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { type OtherProgram, startXServer } from '#test-support/x-server.ts';
import { xauthCookie } from './authority.ts';
import { parseSetupReply, setupRequest } from './messages.ts';
import { offerBeside } from './offer.ts';
import { selectionProbe, x11SelectionProbe } from './selection.ts';

/**
 * The length goes ahead in two bytes, high byte first. The high one is fixed at 0, so a text may
 * have at most 255 characters.
 */
const field = (text: string) => Buffer.concat([Buffer.from([0, text.length]), Buffer.from(text, 'latin1')]);
const record = (family: number, address: string, display: string, data: string) =>
  Buffer.concat([
    Buffer.from([family >> 8, family & 255]),
    ...[address, display, 'MIT-MAGIC-COOKIE-1', data].map(field),
  ]);

test('the cookie is that of this display on this machine', () => {
  // One record is for another machine, one for another display of this machine, and the last, with
  // empty address and display, fits whatever is asked.
  const file = Buffer.concat([
    record(256, 'elsewhere', '0', 'a'),
    record(256, 'here', '1', 'b'),
    record(65535, '', '', 'any'),
  ]);
  const found = (display: string, host: string, bytes = file) =>
    Buffer.from(xauthCookie(bytes, display, host) ?? []).toString();
  assert.equal(found('1', 'here'), 'b');
  // The first record has the right display but the wrong host and the second the reverse, so the
  // search must get to the last.
  assert.equal(found('0', 'here'), 'any');
  // Without its last two bytes the final record promises three bytes of data and has one. It must
  // count as not found instead of giving half a cookie.
  assert.equal(found('0', 'here', file.subarray(0, -2)), '');
});

test('a connection begins as the protocol has it', () => {
  assert.equal(setupRequest(null).length, 12);
  const request = setupRequest(Buffer.alloc(16, 7));
  // The head takes 12 bytes, the name's 18 are padded to 20, and the cookie has 16: 48 in all. 108
  // is the letter l, which announces little-endian numbers.
  assert.deepEqual([request.length, request[0], request[6], request[8]], [48, 108, 18, 16]);
  const reply = Buffer.alloc(80);
  reply[0] = 1;
  reply.writeUInt32LE(0x400000, 12);
  // A vendor name of 5 bytes is padded to 8 and two formats take 8 each, so the root stands at 40
  // + 8 + 16 = 64.
  reply.writeUInt16LE(5, 24);
  reply[29] = 2;
  reply.writeUInt32LE(1234, 64);
  assert.deepEqual(parseSetupReply(reply), { base: 0x400000, root: 1234 });
  // The first byte is 0, a refusal. The parser must return before it reads at 24, which lies
  // beyond these 8 bytes.
  assert.equal(parseSetupReply(Buffer.alloc(8)), null);
});

test('only a session of X alone is asked', async () => {
  const probe = (env: NodeJS.ProcessEnv) => x11SelectionProbe(env, 'linux');
  assert.equal(await probe({ DISPLAY: ':0', WAYLAND_DISPLAY: 'wayland-0' }), null);
  // Only an empty host or "unix" before the colon means a local socket.
  assert.equal(await probe({ DISPLAY: 'other:0' }), null);
  // Nobody listens there: a paste goes on without it.
  assert.equal(await (await probe({ DISPLAY: ':987', HOME: '/nowhere' }))?.read('text/uri-list'), null);
});

test('copied files are read from their program, long lists of them in pieces', {
  skip: process.platform === 'win32',
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'x11-'));
  const one = Buffer.from('file:///home/ann/a.png\r\n');
  // These 400 lines make 10,290 bytes, well above the 1000 given to the server below, while the
  // single line has 24.
  const many = Buffer.from(Array.from({ length: 400 }, (_, at) => `file:///home/ann/${at}.png\r\n`).join(''));
  for (const [name, copied] of Object.entries({ one, many })) {
    const server = await startXServer(join(folder, name), { 'text/uri-list': copied }, 1000);
    const probe = selectionProbe(join(folder, name), null);
    // A failed read gives null, which turns into an empty buffer here and so fails the comparison.
    assert.deepEqual(Buffer.from((await probe.read('text/uri-list')) ?? []), copied, name);
    assert.equal(await probe.read('image/png'), null);
    server.close();
  }
  const endless = await startXServer(
    join(folder, 'endless'),
    { 'text/uri-list': Buffer.alloc(9_000_000, 'a') },
    500_000,
  );
  const { length } = (await selectionProbe(join(folder, 'endless'), null).read('text/uri-list')) ?? [];
  // The limit is 4 * 1024 * 1024 = 4,194,304 bytes. The range leaves room for a last piece that
  // goes beyond it.
  assert.ok(length! > 4_000_000 && length! < 5_000_000, 'no more is taken than a list of files needs');
  endless.close();
  rmSync(folder, { recursive: true });
});

test('a PDF is offered beside all that the clipboard held, and long forms go over in pieces', {
  skip: process.platform === 'win32',
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'x11-'));
  const socketPath = join(folder, 'display');
  // More than the 131,072 bytes that go over at once, so the offer sends 131,072, 131,072 and
  // 37,856 bytes, then an empty piece as the end.
  const picture = Buffer.alloc(300_000, 'picture ');
  const pdf = Buffer.from('%PDF-1.7');
  const { promise, resolve } = Promise.withResolvers<OtherProgram>();
  const copied = { 'image/png': picture, 'text/plain': Buffer.from('Plan') };
  const server = await startXServer(socketPath, copied, 50_000, resolve);
  // This settles once the clipboard is taken over. The offer goes on answering in the background,
  // which the pastes below rely on.
  await offerBeside({ socketPath, cookie: null }, 'application/pdf', pdf);
  const other = await promise;
  assert.deepEqual(Buffer.from((await other.paste('application/pdf')) ?? []), pdf);
  assert.ok(Buffer.from((await other.paste('image/png')) ?? []).equals(picture));
  assert.equal(Buffer.from((await other.paste('text/plain')) ?? []).toString(), 'Plan');
  assert.equal(await other.paste('text/html'), null);
  // The offer keeps its socket open until it loses the clipboard, and a server reports its close
  // only when its connections have ended. Without this copy the wait below could hang.
  other.copy();
  server.close();
  await once(server, 'close');
  rmSync(folder, { recursive: true });
});
