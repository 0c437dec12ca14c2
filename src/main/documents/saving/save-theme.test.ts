/*
 * Two tests follow the saving of a theme from a page's request to the .thmx on disk, sharing one
 * room and its folder. Each writes an Office file, opens it to get a document id, queues the path
 * that the save dialog will answer with, and reads the saved archive back to compare its theme
 * XML.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { copyOf } from '#bridge/save.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { openThemeArchive } from '#pptx/themes/theme-archive.ts';
import { IPC } from '#shared/channels.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { relationships, slideFile, themeXml, wordFile } from '#test-support/office-file.ts';

const room = documentsRoom();
after(room.remove);

test('the design of a presentation is saved as a file, without its slides', async () => {
  const [deck, theme] = ['Plan.pptx', 'Plan.thmx'].map(name => join(room.folder, name));
  writeFileSync(deck!, slideFile(['']));
  await room.documents.openGiven([deck!], 1);
  const answer = await room.page.ask(IPC.openDocument, { path: deck! });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  // No path is queued for the dialog yet, so `saveTheme` gets undefined from it and returns
  // without writing; the push below lets the same request go through.
  await room.page.ask(IPC.saveTheme, { docId });
  assert.equal(existsSync(theme!), false, 'the person cancelled');
  room.dialogs.saved.push(theme!);
  await room.page.ask(IPC.saveTheme, { docId });
  const { parts, themePath, masterPath } = openThemeArchive(readFileSync(theme!));
  assert.equal(getPartXml(parts, themePath), themeXml);
  assert.ok(
    masterPath && parts.has('/ppt/slideLayouts/slideLayout1.xml'),
    'its master and layouts come along',
  );
  // Parts are keyed by their full path: '/ppt/slideLayouts/slideLayout1.xml' doesn't contain
  // '/slides/', so the filter passes over layouts and catches slide parts alone.
  assert.deepEqual(
    [...parts.keys()].filter(name => name.includes('/slides/')),
    [],
  );
});

test('the theme of a document with photos is saved without its photos going through the page', async () => {
  const [path, theme] = ['Trip.docx', 'Trip.thmx'].map(name => join(room.folder, name));
  const random = seededRandom(5);
  // Random bytes hardly compress, so the file stays about as large as the photo, some 4.2 million
  // bytes.
  const photo = new Uint8Array(4_200_000).map(() => random() * 256);
  const parts = {
    'word/_rels/document.xml.rels': relationships({ rId1: ['theme', 'theme/theme1.xml'] }),
    'word/theme/theme1.xml': themeXml,
    'word/media/a.jpeg': photo,
  };
  writeFileSync(path!, wordFile('<w:p/>', parts));
  await room.documents.openGiven([path!], 1);
  const answer = await room.page.ask(IPC.openDocument, { path: path! });
  assert.ok('document' in answer && answer.document.file);
  const { docId, file } = answer.document;
  room.dialogs.saved.push(theme!);
  const copy = await copyOf((...question) => room.page.ask(...question), { docId, editGeneration: 0, file });
  await room.page.ask(IPC.saveTheme, copy);
  const { parts: saved, themePath } = openThemeArchive(readFileSync(theme!));
  assert.equal(getPartXml(saved, themePath), themeXml);
});
