import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';

const here = documentsRoom();
after(() => here.remove());

const bytesOf = (text: string) => new TextEncoder().encode(text);

test('a tab goes to another window with its unsaved work, and only from the window that shows it', async () => {
  const { page, folder, documents, workbench } = here;
  const path = join(folder, 'notes.txt');
  writeFileSync(path, 'one');
  await documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  await page.ask(IPC.edited, { docId, editGeneration: 7, unsaved: true });
  workbench.add(2, 2);
  const other = here.openPage(2);

  const edits = { bytes: bytesOf('one two') };
  await assert.rejects(page.ask(IPC.moveDocument, { docId, edits, savedMeanwhile: true }), /being saved/);
  const place = {
    kind: 'xlsx',
    sheet: 'One',
    activeCell: 'B2',
    selection: ['B2'],
    selectedObjects: [],
    visible: 'A1:F9',
  } as const;
  await page.ask(IPC.moveDocument, { docId, edits, place });
  const [moved] = other.events(IPC.documentEvent);
  assert.ok(moved.event === 'created' && moved.document.dirty);
  assert.deepEqual([moved.document.bytes, moved.document.place], [edits.bytes, place]);
  await assert.rejects(page.ask(IPC.moveDocument, { docId, edits: null }), /no longer open in this window/);

  const stale = await page.ask(IPC.saveBytes, { docId, editGeneration: 7, bytes: bytesOf('old') });
  assert.ok('error' in stale);
  await other.ask(IPC.saveBytes, { docId, editGeneration: 0, bytes: edits.bytes });
  assert.equal(readFileSync(path, 'utf8'), 'one two');
  assert.equal(documents.hasUnsaved(), false);
});
