/*
 * Addresses are turned into files and answers here without a browser: `installAppProtocol` hands
 * its handler to a small `handle`, which keeps it in `serve`, and `get` calls that directly. The
 * files are real ones in a temporary folder that goes away at the end. Byte ranges are asked of
 * `fileAnswer` itself.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { fileAnswer } from '#shell/loopback/file-answer.ts';
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';
import { appFileFor, blankUrl, installAppProtocol } from './app-scheme.ts';

const root = mkdtempSync(join(tmpdir(), 'kestro-pages-'));
after(() => rmSync(root, { recursive: true }));
writeFileSync(join(root, 'page.html'), '<p>');
writeFileSync(join(root, 'font.woff2'), 'font');

let serve: (request: SchemeRequest) => SchemeAnswer | Promise<SchemeAnswer>;
installAppProtocol(
  {
    handle: (_, handler) => {
      serve = handler;
    },
    file: fileAnswer,
  },
  root,
);
const get = (url: string, headers = {}) => serve({ url, method: 'GET', headers });

test('addresses name files below the build’s folder and nothing else', () => {
  const file = (path: string) => appFileFor('/build', `kestro-app://app/${path}`);
  // The escaped space is decoded, and the path ends before the query.
  assert.equal(file('a%20b/c.js?x#y'), '/build/a b/c.js');
  // The first two name the folder itself, the next three leave it once decoded, and the last two
  // hold a NUL and an escape that can't be decoded.
  for (const path of ['', '.', '%2e%2e/secret', '..%2fsecret', 'a/..%2f..%2fsecret', 'a%00.js', '%zz'])
    assert.equal(file(path), null, path);
  assert.equal(appFileFor('/build', 'kestro-app://other/a.js'), null);
  assert.equal(appFileFor('/build', 'http://app/a.js'), null);
});

test('pages, other files and the blank page are answered with their types', async () => {
  const types = await Promise.all(
    ['kestro-app://app/page.html', 'kestro-app://app/font.woff2', blankUrl].map(async url => {
      const { status, headers } = await get(url);
      return [status, headers?.['Content-Type']?.split(';')[0]];
    }),
  );
  assert.deepEqual(types, [
    [200, 'text/html'],
    [200, 'font/woff2'],
    [200, 'text/html'],
  ]);
  const { headers } = await get('kestro-app://app/page.html');
  assert.match(headers?.['Content-Security-Policy'] ?? '', /default-src 'none'; script-src 'self' /);
  // Sending the tag back tells that the browser's copy is still current.
  const again = await get('kestro-app://app/page.html', { 'if-none-match': headers?.ETag });
  assert.equal(again.status, 304);
  // A script, a picture and the bare folder take different ways through the handler but end with
  // the same body.
  for (const missing of ['none.js', 'none.png', ''])
    assert.deepEqual([(await get(`kestro-app://app/${missing}`)).body], ['Not found']);
});

test('parts of a file are answered for media that is played', async () => {
  const part = async (range: string) => {
    const answer = await fileAnswer(join(root, 'font.woff2'), { url: '', method: 'GET', headers: { range } });
    const body = answer.body ? await new Response(answer.body as ReadableStream).text() : '';
    return [answer.status, answer.headers?.['Content-Range'], body];
  };
  // The file holds the four bytes of 'font' and both ends of a range count, so 1-2 is 'on'. A
  // start past the end gives 416, and a unit other than bytes is ignored.
  assert.deepEqual(await part('bytes=1-2'), [206, 'bytes 1-2/4', 'on']);
  assert.deepEqual(await part('bytes=2-'), [206, 'bytes 2-3/4', 'nt']);
  assert.deepEqual(await part('bytes=-1'), [206, 'bytes 3-3/4', 't']);
  assert.deepEqual(await part('bytes=9-'), [416, 'bytes */4', '']);
  assert.deepEqual(await part('pages=1'), [200, undefined, 'font']);
});
