/*
 * Installs an agent's packages through `Harnesses` from a local HTTP server that plays the
 * registry, with archives built in memory. A test sets `answer`, writes a list with `list`, then
 * installs and looks at the folders and the state. The server, the folders and `asked` are shared
 * by the tests, so their order matters: the first one compares everything asked so far, and the
 * second expects the agents' folder to have been emptied.
 */
import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { gzipSync } from 'node:zlib';
import { Harnesses } from './harnesses.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-installing-'));
const [lists, agents] = ['lists', 'agents'].map(name => join(folder, name)) as [string, string];
mkdirSync(join(lists, 'codex'), { recursive: true });
// Nothing of another program is there to help.
process.env.PATH = '';

/**
 * Looked up at each request, so a test can swap it while the server runs.
 */
let answer: RequestListener = () => {};
const asked: string[] = [];
const server = createServer((request, response) => {
  asked.push(request.url!);
  answer(request, response);
});
// Port 0 lets the system pick a free one, which `harnesses` reads later.
await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
after(() => {
  // `close` alone would wait for answers that a test left open.
  server.closeAllConnections();
  server.close();
  rmSync(folder, { recursive: true, force: true });
});

interface Packed {
  readonly path: string;
  readonly text?: string;
  readonly mode?: string;
  readonly kind?: string;
}

/**
 * Builds a TAR with just the header fields that the unpacker reads; the checksum stays zero, since
 * it isn't looked at.
 */
function packed(files: readonly Packed[]): Buffer {
  const blocks = files.flatMap(({ path, text = '', mode = '644', kind = '0' }) => {
    const header = Buffer.alloc(512);
    header.write(path);
    header.write(mode, 100);
    // Sizes are octal text: 700 bytes are written as `1274`.
    header.write(Buffer.byteLength(text).toString(8), 124);
    header.write(kind, 156);
    // Contents fill whole blocks: 700 bytes take 1024, an empty text takes none.
    const content = Buffer.alloc(Math.ceil(Buffer.byteLength(text) / 512) * 512);
    content.write(text);
    return [header, content];
  });
  return gzipSync(Buffer.concat([...blocks, Buffer.alloc(1024)]));
}

const digestOf = (bytes: Buffer) => `sha512-${createHash('sha512').update(bytes).digest('base64')}`;

/**
 * 8 + 150 + 8 = 166 characters, too long for the 100 bytes that a header has for a name.
 */
const longName = `package/${'deep/'.repeat(30)}file.txt`;
/**
 * The `x` entry gives the entry after it its real path, in place of `package/cut`. Its record
 * counts itself: three digits, a space, `path=` and the line's end are 10, so it begins with 176.
 */
const sdk = packed([
  { path: 'package/package.json', text: '{"main":"index.js"}' },
  { path: 'pax', text: `${longName.length + 10} path=${longName}\n`, kind: 'x' },
  { path: 'package/cut', text: 'x'.repeat(700) },
]);
/**
 * Kind 2 is a symbolic link, which unpacking leaves out.
 */
const program = packed([
  { path: 'package/bin/run', text: '#!/bin/sh\n', mode: '755' },
  { path: 'package/link', kind: '2' },
]);

function list(packages: Readonly<Record<string, object>>): void {
  writeFileSync(
    join(lists, 'codex', 'package-lock.json'),
    JSON.stringify({ packages: { '': {}, ...packages } }),
  );
}

/**
 * A function, because the port is known only once the server listens, and so that each call begins
 * with a fresh state.
 */
const harnesses = () =>
  new Harnesses({
    lists,
    folder: agents,
    registry: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    changed: () => {},
  });

const sdkEntry = { version: '1.0.0', integrity: digestOf(sdk) };
const failure = /didn’t finish\. Check your internet connection/;

test('an agent’s packages come without npm: those of this system, with their programs', async () => {
  answer = (request, response) => response.end(request.url!.includes('codex-sdk') ? sdk : program);
  // The folder is `codex-own`, but the registry is asked for the listed `name`.
  const own = {
    version: '1.0.0-own',
    integrity: digestOf(program),
    name: '@openai/codex',
    os: [process.platform],
  };
  list({
    'node_modules/@openai/codex-sdk': sdkEntry,
    'node_modules/@openai/codex-own': own,
    'node_modules/@openai/codex-other': { ...own, version: '1.0.0-other', os: ['plan9'] },
  });
  const installed = harnesses();
  await installed.install('codex');
  assert.equal(installed.status('codex').state, 'installed');
  // Several downloads run at once, so the order of requests isn't fixed. The entry for `plan9` is
  // never asked for.
  assert.deepEqual(asked.toSorted(), [
    '/@openai/codex-sdk/-/codex-sdk-1.0.0.tgz',
    '/@openai/codex/-/codex-1.0.0-own.tgz',
  ]);
  const modules = join(agents, 'codex', 'node_modules', '@openai');
  assert.equal(
    readFileSync(join(modules, 'codex-sdk', longName.slice('package/'.length)), 'utf8').length,
    700,
  );
  assert.deepEqual(readdirSync(join(modules, 'codex-own')), ['bin']);
  if (process.platform !== 'win32') assert.ok(statSync(join(modules, 'codex-own/bin/run')).mode & 0o100);
  await installed.remove('codex');
  assert.equal(installed.isInstalled('codex'), false);
});

test('a changed package, a path that leads out and a lost connection leave nothing behind', async () => {
  // Its digest will be the right one, so it is the path that must make the install fail.
  const outside = packed([{ path: 'package/../../../../outside', text: 'x' }]);
  const changed = packed([{ path: 'package/package.json', text: '{}' }]);
  for (const [content, integrity] of [
    [changed, digestOf(sdk)],
    [outside, digestOf(outside)],
  ] as const) {
    answer = (_, response) => response.end(content);
    list({ 'node_modules/@openai/codex-sdk': { version: '1.0.0', integrity } });
    await assert.rejects(harnesses().install('codex'), failure);
    // The second listing would show a file that had got out beside the two folders.
    assert.deepEqual([readdirSync(agents), readdirSync(folder).toSorted()], [[], ['agents', 'lists']]);
  }
  answer = (_, response) => response.destroy();
  await assert.rejects(harnesses().install('codex'), failure);

  // The answer is begun but never ended, so only giving up can end this install. It has to be the
  // same instance that installs and cancels.
  const installing = harnesses();
  answer = (_, response) => {
    response.write('x');
    installing.cancelInstall('codex');
  };
  await assert.rejects(installing.install('codex'), /given up/);
  assert.deepEqual([readdirSync(agents), installing.status('codex').state], [[], 'missing']);
});
