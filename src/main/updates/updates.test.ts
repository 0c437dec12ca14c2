/*
 * Drives `Updates` through whole checks against a local HTTP server, with installations and a feed
 * that are real folders under one temporary root. `release` fills the feed, `running` makes an
 * updater for the installed copy, and the states it publishes gather in `told`, whose last entry
 * shows how a check ended. What would start next is read from the installation's `current` file.
 * The folders are made anew before each test, while the server and the key pair serve them all.
 */
import assert from 'node:assert/strict';
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, beforeEach, test } from 'node:test';
import type { UpdateState } from '#shared/channels/updates.ts';
import { addRelease } from '#tools/package/release.ts';
import { compareVersions, dropOthers, installationOf } from './installation.ts';
import type { Release } from './releases.ts';
import { type RunningCopy, Updates, updateBlocker } from './updates.ts';

const root = mkdtempSync(join(tmpdir(), 'updates-'));
const feed = join(root, 'feed');
const { publicKey, privateKey } = generateKeyPairSync('ed25519');
const keyFile = join(root, 'key.pem');
writeFileSync(keyFile, privateKey.export({ type: 'pkcs8', format: 'pem' }));
const key = publicKey.export({ type: 'spki', format: 'pem' }).toString();

/** Cuts the first answer short, as a broken line does. */
let breaksOff = false;
/**
 * The Range header of each request except those for the list; undefined means a download from the
 * beginning. It isn't emptied between tests, so its exact content holds only for the first test
 * that downloads.
 */
const ranges: (string | undefined)[] = [];
/**
 * Without a Range header the start is 0 and the answer is 200; otherwise 206 with the rest, which
 * tells the downloader to append instead of writing the file anew.
 */
const server = createServer((request, answer) => {
  const file = readFileSync(join(feed, request.url!));
  const start = Number(/bytes=(\d+)/.exec(request.headers.range ?? '')?.[1] ?? 0);
  if (request.url !== '/releases.json') ranges.push(request.headers.range);
  answer.writeHead(start ? 206 : 200, { 'Content-Length': file.length - start });
  if (breaksOff && request.url !== '/releases.json') {
    breaksOff = false;
    // The header has promised the whole file, so closing after 40 bytes makes the download fail.
    // The pause lets those bytes reach the disk first, as the next request goes on from there.
    answer.write(file.subarray(0, 40), () => setTimeout(() => answer.destroy(), 50));
  } else answer.end(file.subarray(start));
}).listen(0, '127.0.0.1');
// Port 0 lets the system choose, so the address that `running` reads exists only from here on.
await once(server, 'listening');
after(() => {
  server.close();
  rmSync(root, { recursive: true, force: true });
});

/** An application whose code is one text. */
function application(name: string, version: string, code = version): string {
  // `installationOf` takes the version from the parent of `app` and demands a `current` file
  // beside it, so both must lie exactly like this.
  const folder = join(root, name);
  mkdirSync(join(folder, version, 'app'), { recursive: true });
  writeFileSync(join(folder, version, 'app', 'start.js'), code);
  writeFileSync(join(folder, 'current'), `${version}\n`);
  return folder;
}

let installed = '';
beforeEach(() => {
  for (const name of ['installed', 'data', 'feed'])
    rmSync(join(root, name), { recursive: true, force: true });
  installed = application('installed', '1.0.0');
});

/**
 * Of `more`, only the feed's key has an effect. The platform is fixed to Windows, for which
 * `updateBlocker` doesn't ask whether the folders are writable.
 */
function running(told: UpdateState[], more: Partial<RunningCopy> = {}): Updates {
  const list = `http://127.0.0.1:${(server.address() as AddressInfo).port}/releases.json`;
  const installation = installationOf(join(installed, '1.0.0', 'app'));
  // Linux copies never look for updates themselves; the feed's releases are for this system all the same.
  const feeds = { list, key: more.feed?.key ?? key };
  const copy = { platform: 'win32', arch: process.arch, installation, feed: feeds } as const;
  return new Updates(copy, join(root, 'data'), state => told.push(state));
}

/** The feed offers one release, with this change in its entry or its file. */
function release(version: string, change: Partial<Release> = {}, damage = false): void {
  const made = addRelease(application(`release-${version}`, version), keyFile, feed, system);
  // The change comes after the entry was made, so the signature still belongs to the former
  // values.
  writeFileSync(join(feed, 'releases.json'), JSON.stringify({ releases: [{ ...made, ...change }] }));
  if (!damage) return;
  const bytes = readFileSync(join(feed, made.file));
  // Flips a single bit and keeps the length, so the size check passes and only the digest can
  // tell.
  bytes[bytes.length - 20]! ^= 1;
  writeFileSync(join(feed, made.file), bytes);
}

const system = `win32-${process.arch}`;
const next = () => readFileSync(join(installed, 'current'), 'utf8').trim();

test('a newer release goes on loading after a break, and begins with the next start', async () => {
  release('1.10.0');
  breaksOff = true;
  const told: UpdateState[] = [];
  const updates = running(told);
  // A watched check, since an unwatched one would log the failure without publishing it.
  await updates.check(true);
  assert.equal(told.at(-1)?.status, 'error');
  await updates.check();
  assert.deepEqual(told.at(-1), { status: 'ready', version: '1.10.0', current: '1.0.0' });
  // The first request found nothing on the disk and sent no range; the second found 40 bytes and
  // asked for what follows byte 39.
  assert.deepEqual(ranges, [undefined, 'bytes=40-']);
  // Killed before it ended: the copy starts as it was, and clears up.
  assert.equal(next(), '1.0.0');
  assert.ok(await updates.putInPlace());
  assert.equal(next(), '1.10.0');
  assert.equal(readFileSync(join(installed, next(), 'app', 'start.js'), 'utf8'), '1.10.0');
  // Stands for the first run of the new version: `version` and `current` both name 1.10.0, so
  // 1.0.0 counts as old.
  await dropOthers({ folder: installed, version: '1.10.0' });
  assert.ok(!existsSync(join(installed, '1.0.0')));
});

test('nothing damaged, older or signed by somebody else is ever installed', async () => {
  const stranger = generateKeyPairSync('ed25519')
    .publicKey.export({ type: 'spki', format: 'pem' })
    .toString();
  // The cases stop at different places. The flipped byte is downloaded and fails the digest, which
  // ends in an error. The older release is dropped by the version comparison. The changed version,
  // the changed digest and the strange key each fail the signature, so nothing is downloaded and
  // the check ends with `none`.
  const cases: readonly (readonly [name: string, offer: () => void, more?: Partial<RunningCopy>])[] = [
    ['one byte', () => release('2.0.0', {}, true)],
    ['older', () => release('0.9.0')],
    ['an old one under a new name', () => release('0.9.0', { version: '2.0.0' })],
    ['another file', () => release('2.0.0', { sha256: '0'.repeat(64) })],
    ['a wrong key', () => release('2.0.0'), { feed: { list: '', key: stranger } }],
  ];
  for (const [name, offer, more] of cases) {
    offer();
    const told: UpdateState[] = [];
    const updates = running(told, more);
    await updates.check(true);
    assert.notEqual(told.at(-1)?.status, 'ready', name);
    // Nothing was staged, so this must answer false and leave `current` untouched.
    assert.equal(await updates.putInPlace(), false, name);
    assert.equal(next(), '1.0.0', name);
  }
});

test('only installed copies of macOS and Windows update themselves', () => {
  const installation = { folder: root, version: '1.0.0' };
  const feeds = { list: '', key: '' };
  // Starts from a copy that may update itself and changes one thing per call; a field given as
  // undefined replaces the default too.
  const blocked = (copy: Partial<RunningCopy>) =>
    updateBlocker({ platform: 'win32', installation, feed: feeds, ...copy });
  assert.equal(blocked({}), null);
  assert.equal(blocked({ platform: 'linux' }), 'Updates apply to the installed app only.');
  assert.equal(blocked({ installation: undefined }), 'Updates apply to the installed app only.');
  assert.equal(blocked({ feed: undefined }), "This build doesn't update itself.");
  // This folder needn't exist, because the path is looked at before any test of write access.
  const moved = { folder: '/private/AppTranslocation/1/kestro', version: '1.0.0' };
  assert.match(blocked({ platform: 'darwin', installation: moved })!, /Applications folder/);
  // Parts compare as numbers, so 10 is above 9 although it sorts lower as text. A missing part
  // counts as 0, which makes 1.0 equal to 1.0.0.
  assert.ok(compareVersions('1.10.0', '1.9.9') > 0 && compareVersions('1.0', '1.0.0') === 0);
});
