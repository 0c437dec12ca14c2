/*
 * Checks which targets a Word document may name as its template, and that the file behind one is
 * read or replaced only after consent. The first test calls the path function directly, for both
 * kinds of system. The second sends page messages to the handlers that `installTemplates`
 * registers in the room, and its steps build on each other: the consent given halfway holds for
 * the writes that follow.
 */
import assert from 'node:assert/strict';
import { readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { wordFile } from '#test-support/office-file.ts';
import { attachedTemplatePath } from './attached-template.ts';
import { installTemplates } from './install-templates.ts';

const room = documentsRoom();
after(room.remove);
const { page, dialogs } = room;
installTemplates({
  ...room,
  shell: room,
  messages: room.guarded,
  folder: join(room.data, 'templates'),
  firstSlide: async () => null,
});

test('only Word templates on this machine are found by a document’s settings', () => {
  // Both systems are checked wherever the test runs, because the loop passes `windows` itself.
  // Only `file:` addresses are decoded: `100%.dotx` as a plain path keeps its percent sign, and a
  // plain `%00` merely spoils the ending, while in an address it becomes a real NUL, which the
  // check after decoding refuses.
  const cases: readonly [target: unknown, posix: string | null, windows: string | null][] = [
    ['file:////Users/mia/Letter.dotx', '/Users/mia/Letter.dotx', null],
    ['file:///home/mia/My%20Letter.dotm', '/home/mia/My Letter.dotm', null],
    ['FILE:///C:\\Templates\\Letter.dotx', null, 'C:\\Templates\\Letter.dotx'],
    ['C:/Templates/../Letter.dotx', null, 'C:\\Letter.dotx'],
    ['file://server/share/Letter.dotx', null, null],
    ['file:///%2F%2Fserver/Letter.dotx', null, null],
    ['\\\\server\\share\\Letter.dotx', null, null],
    ['/home/mia/100%.dotx', '/home/mia/100%.dotx', null],
    ['Letter.dotx', null, null],
    ['https://example.com/Letter.dotx', null, null],
    ['/home/mia/.bashrc', null, null],
    ['/home/mia/Letter.dotx%00', null, null],
    ['file:///home/mia/a%00.dotx', null, null],
    [7, null, null],
  ];
  for (const [target, posix, windows] of cases) {
    assert.equal(attachedTemplatePath(target, false), posix, String(target));
    assert.equal(attachedTemplatePath(target, true), windows, String(target));
  }
});

test('a template is read and written only once the person agreed', async () => {
  const path = join(room.folder, 'Letter.dotx');
  const target = pathToFileURL(path).href;
  const [first, second] = [wordFile('<w:p/>'), wordFile('<w:p><w:r><w:t>Later</w:t></w:r></w:p>')];
  writeFileSync(path, first);
  const write = (bytes: Uint8Array, to = target) =>
    page.ask(IPC.writeAttachedTemplate, { target: to, bytes });

  assert.deepEqual(await page.ask(IPC.attachedTemplate, { target, ask: false }), { name: 'Letter.dotx' });
  // The silent question before this gave the name but no consent, so the write is refused.
  assert.equal(await write(second), false);
  dialogs.buttons.push('Open');
  const { bytes } = (await page.ask(IPC.attachedTemplate, { target, ask: true }))!;
  assert.deepEqual(bytes, first);

  symlinkSync(path, join(room.folder, 'Link.dotx'));
  const missing = pathToFileURL(join(room.folder, 'Missing.dotx')).href;
  // The link is refused although the person agreed to the file that it leads to.
  assert.equal(await write(second, pathToFileURL(join(room.folder, 'Link.dotx')).href), false);
  assert.equal(await write(second, missing), false);
  // This target has consent, so it is the signature that refuses: the text starts with 0x6e where
  // a zip starts with 0x50.
  assert.equal(await write(new TextEncoder().encode('no package')), false);
  assert.deepEqual(new Uint8Array(readFileSync(path)), first);
  assert.equal(await write(second), true);
  assert.deepEqual(new Uint8Array(readFileSync(path)), second);
});
