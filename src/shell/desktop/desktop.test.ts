/*
 * Checks the desktop modules without touching the real desktop. All files go to one temporary
 * folder, reached through XDG variables, and programs such as `secret-tool` or `gdbus` are
 * replaced by small shell scripts put first in PATH. The platform is passed as an argument where a
 * module takes it, so the ways of macOS and Windows can be tried elsewhere too. Changes to the
 * environment stay for the tests that follow.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { keyStoreOf } from './key-store.ts';
import { loginItem } from './login-item.ts';
import { desktopNotices } from './notices.ts';
import { printArguments } from './printing.ts';
import { systemProxy } from './proxy.ts';
import { systemCalls } from './system-calls.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-desktop-'));
after(() => rmSync(folder, { recursive: true }));

test('the list of recent documents keeps the entries of other programs, and all that come at once', async () => {
  process.env.XDG_DATA_HOME = folder;
  const list = join(folder, 'recently-used.xbel');
  const other = '<bookmark href="file:///other.txt" added="x"><info/></bookmark>';
  writeFileSync(list, `<?xml version="1.0"?>\n<xbel version="1.0">\n  ${other}\n</xbel>\n`);
  const { addToRecent } = systemCalls('linux');
  // Three additions run at once on one file, so each must build on what the others wrote. The
  // document given twice must end up in the list once.
  await Promise.all(["/a & b's.docx", '/c.docx', "/a & b's.docx"].map(addToRecent));
  const text = readFileSync(list, 'utf8');
  assert.ok(text.includes(other) && text.endsWith('</xbel>\n'));
  // The repeated document stands last, after '/c.docx'. Its address is escaped twice over: the
  // space for the URL, then & and ' for XML.
  assert.deepEqual(
    [...text.matchAll(/href="([^"]*)"/g)].map(([, address]) => address),
    ['file:///other.txt', 'file:///c.docx', 'file:///a%20&amp;%20b&apos;s.docx'],
  );
});

test('a file name is never read as an option of the print command', () => {
  const options = { printer: 'office', copies: 2, collate: true, color: false, duplex: 'longEdge' } as const;
  // After '--' the print command reads no more options, so '-o x.pdf' stays one argument and
  // counts as a file.
  assert.deepEqual(printArguments('-o x.pdf', options), [
    ...['-d', 'office', '-n', '2', '-o', 'Collate=True', '-o', 'print-color-mode=monochrome'],
    ...['-o', 'sides=two-sided-long-edge', '--', '-o x.pdf'],
  ]);
});

/** Stands in for a program of the desktop, until the tests end. */
function standIn(name: string, script: string): void {
  const bin = join(folder, 'bin');
  mkdirSync(bin, { recursive: true });
  writeFileSync(join(bin, name), `#!/bin/sh\n${script}`, { mode: 0o755 });
  const path = process.env.PATH;
  // The folder goes in front, so the script is found before a real program of that name; it is
  // added only once, however many scripts there are.
  if (!path?.startsWith(bin)) process.env.PATH = `${bin}:${path}`;
}

test('the key of the system’s store encrypts texts, and never stands among arguments', async () => {
  // `kept` is the content of the pretended store; `seen` gathers the arguments of the look-ups.
  const kept = join(folder, 'kept');
  const seen = join(folder, 'arguments');
  // Notes its arguments, then prints the key if there is one. If not, the part after || in each
  // script decides how the failure looks.
  const lookUp = `echo "$@" >> ${seen}; [ -e ${kept} ] && cat ${kept}`;
  // Storing takes the key from standard input. A missing key ends with 1 and no message, which the
  // key store takes for an empty store.
  standIn('secret-tool', `[ "$1" = store ] && { cat > ${kept}; exit; }; ${lookUp} || exit 1`);
  // With -i the command comes by standard input. Its seventh word is the key:
  // 'add-generic-password -s Kestro -a encryption -w' are the six before it.
  standIn(
    'security',
    `[ "$1" = -i ] && { read -r _ _ _ _ _ _ key; echo $key > ${kept}; exit; }
${lookUp} || { echo 'The item could not be found in the keychain.' >&2; exit 44; }`,
  );
  for (const platform of ['linux', 'darwin'] as const) {
    const store = keyStoreOf(platform);
    // The store is still empty here, so this first question also makes the key and saves it.
    assert.ok(await store.isAvailable());
    const encrypted = await store.encrypt('Schlüssel');
    assert.ok(!Buffer.from(encrypted).includes('Schl'));
    // A second store object decrypts, so the key must have come back from the program and not from
    // memory.
    assert.equal(await keyStoreOf(platform).decrypt(encrypted), 'Schlüssel');
    assert.ok(!readFileSync(seen, 'utf8').includes(readFileSync(kept, 'utf8').trim()));
    // The next platform has to start without a key as well.
    rmSync(kept);
  }
});

test('the application starts at login once it is told to', async () => {
  process.env.XDG_CONFIG_HOME = join(folder, 'config');
  const item = loginItem('linux');
  assert.equal(await item.isOn(), false);
  await item.set(true);
  assert.equal(await item.isOn(), true);
  const entry = readFileSync(join(folder, 'config/autostart/kestro.desktop'), 'utf8');
  // The trailing quote shows that a second quoted part follows the program: the script this
  // process was started with.
  assert.ok(entry.includes(`Exec="${process.execPath}" "`));
  await item.set(false);
  assert.equal(await item.isOn(), false);
});

test('a notice tells whether it was clicked, and nothing in it is read as markup', async () => {
  // The service: it answers the call, and tells of its notices whoever listens.
  standIn(
    'gdbus',
    `if [ "$1" = call ]; then echo "$9" > ${folder}/title; echo '(uint32 7,)'; exit; fi
sleep 0.2; echo "/x: org.freedesktop.Notifications.ActionInvoked (uint32 7, 'default')"; exec sleep 5`,
  );
  // The script answers with number 7 and 0.2 seconds later reports a click on 7. Its ninth
  // argument is the title.
  assert.equal(await desktopNotices('linux').show({ title: "It's <b>done</b>", body: '' }), true);
  // Each run of <, >, & and spaces became one space, and the apostrophe got a backslash.
  assert.equal(readFileSync(join(folder, 'title'), 'utf8'), "'It\\'s b done /b '\n");
});

test('the proxy is that of the environment, else that of the system', async () => {
  const gnome: Readonly<Record<string, string>> = { mode: "'manual'", host: "'proxy.firm'", port: '8080' };
  const windows = '  ProxyEnable    REG_DWORD    0x1\r\n  ProxyServer    REG_SZ    http=a:1;https=b:2\r\n';
  // Each row holds a platform, what its settings program prints for given arguments, and the proxy
  // expected from that.
  const asked: readonly (readonly [
    NodeJS.Platform,
    (args: readonly string[]) => string,
    string | undefined,
  ])[] = [
    ['linux', args => `${gnome[args.at(-1)!]}\n`, 'http://proxy.firm:8080'],
    ['linux', () => "'none'\n", undefined],
    ['darwin', () => '  HTTPSEnable : 1\n  HTTPSPort : 3128\n  HTTPSProxy : mac\n', 'http://mac:3128'],
    ['win32', () => windows, 'http://b:2'],
  ];
  for (const [platform, answer, proxy] of asked) {
    // The environment is empty, so the answer can only come from the system.
    const found = await systemProxy(platform, {}, async (_, args) => answer(args));
    assert.equal(found.HTTPS_PROXY, proxy, platform);
  }
  // Fails when asked: a proxy of the environment is found all the same, and without one the result
  // is empty instead of an error.
  const nobody = () => Promise.reject(new Error('not asked'));
  assert.equal((await systemProxy('linux', { HTTPS_PROXY: 'http://own' }, nobody)).HTTPS_PROXY, 'http://own');
  assert.deepEqual(await systemProxy('linux', {}, nobody), {});
});
