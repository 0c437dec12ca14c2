import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { desktopNotices } from './notices.ts';
import { printArguments } from './printing.ts';
import { systemCalls } from './system-calls.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-desktop-'));
after(() => rmSync(folder, { recursive: true }));

test('the list of recent documents keeps the entries of other programs, and all that come at once', async () => {
  process.env.XDG_DATA_HOME = folder;
  const list = join(folder, 'recently-used.xbel');
  const other = '<bookmark href="file:///other.txt" added="x"><info/></bookmark>';
  writeFileSync(list, `<?xml version="1.0"?>\n<xbel version="1.0">\n  ${other}\n</xbel>\n`);
  const { addToRecent } = systemCalls('linux');
  await Promise.all(["/a & b's.docx", '/c.docx', "/a & b's.docx"].map(addToRecent));
  const text = readFileSync(list, 'utf8');
  assert.ok(text.includes(other) && text.endsWith('</xbel>\n'));
  assert.deepEqual(
    [...text.matchAll(/href="([^"]*)"/g)].map(([, address]) => address),
    ['file:///other.txt', 'file:///c.docx', 'file:///a%20&amp;%20b&apos;s.docx'],
  );
});

test('a file name is never read as an option of the print command', () => {
  const options = { printer: 'office', copies: 2, collate: true, color: false, duplex: 'longEdge' } as const;
  assert.deepEqual(printArguments('-o x.pdf', options), [
    ...['-d', 'office', '-n', '2', '-o', 'Collate=True', '-o', 'print-color-mode=monochrome'],
    ...['-o', 'sides=two-sided-long-edge', '--', '-o x.pdf'],
  ]);
});

test('a notice tells whether it was clicked, and nothing in it is read as markup', async () => {
  const bin = join(folder, 'bin');
  mkdirSync(bin);
  // The service: it answers the call, and tells of its notices whoever listens.
  const service = `#!/bin/sh
if [ "$1" = call ]; then echo "$9" > ${folder}/title; echo '(uint32 7,)'; exit; fi
sleep 0.2; echo "/x: org.freedesktop.Notifications.ActionInvoked (uint32 7, 'default')"; exec sleep 5`;
  writeFileSync(join(bin, 'gdbus'), service, { mode: 0o755 });
  const path = process.env.PATH;
  process.env.PATH = `${bin}:${path}`;
  after(() => {
    process.env.PATH = path;
  });
  assert.equal(await desktopNotices('linux').show({ title: "It's <b>done</b>", body: '' }), true);
  assert.equal(readFileSync(join(folder, 'title'), 'utf8'), "'It\\'s b done /b '\n");
});
