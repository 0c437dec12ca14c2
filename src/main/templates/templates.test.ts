/*
 * Runs the template features through page messages: listing templates, starting a document from
 * one and keeping an open document as one. These tests share a room and its folders, so files,
 * events and document numbers left by one are there for the next, and their order matters. The
 * last two call `readTemplates` and `packageThumbnail` directly.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { strFromU8, strToU8, unzipSync } from 'fflate';
import { decryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import {
  contentTypes,
  packageOf,
  relationships,
  wordFile,
  wordNamespaces,
} from '#test-support/office-file.ts';
import { installTemplates } from './install-templates.ts';
import { readTemplates } from './personal-templates.ts';
import { packageThumbnail } from './template-pictures.ts';

/**
 * The user's name differs from the one in the template's properties, which lets the first test see
 * that the author was replaced.
 */
const room = documentsRoom({ userName: () => 'Mia Berg' });
after(room.remove);
const { page } = room;
const own = join(room.data, 'templates');
// `installTemplates` would manage without the folder, but the tests write straight into it.
mkdirSync(own);
installTemplates({
  ...room,
  shell: room,
  messages: room.guarded,
  folder: own,
  firstSlide: async () => null,
});

/**
 * The same foreign name stands as creator and as last editor, so a single pattern can show that
 * neither is carried over.
 */
const core = `<cp:coreProperties xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:title>Letter</dc:title><dc:creator>Otto Alt</dc:creator><cp:lastModifiedBy>Otto Alt</cp:lastModifiedBy><cp:revision>12</cp:revision></cp:coreProperties>`;

/**
 * The settings hold two things that a new document must lose, the write protection and the
 * document id, and one that it must keep, the zoom. They are reached through relationships, from
 * the package to the document and from there to `settings.xml`, so both relationship parts are
 * needed.
 */
const letter = wordFile('<w:p><w:r><w:t>Dear Sir</w:t></w:r></w:p>', {
  '[Content_Types].xml': contentTypes({
    'word/document.xml': 'wordprocessingml.template.main',
    'word/settings.xml': 'wordprocessingml.settings',
    'docProps/core.xml': 'application/vnd.openxmlformats-package.core-properties+xml',
  }),
  '_rels/.rels': relationships({
    rId1: ['officeDocument', 'word/document.xml'],
    rId2: [
      'http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties',
      'docProps/core.xml',
    ],
  }),
  'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
  'word/settings.xml': `<w:settings ${wordNamespaces} xmlns:w15="http://schemas.microsoft.com/office/word/2012/wordml"><w:writeProtection w:recommended="1"/><w:zoom w:percent="100"/><w15:docId w15:val="{5C1F}"/></w:settings>`,
  'docProps/core.xml': core,
});

const textOf = (bytes: Uint8Array, part: string) => strFromU8(unzipSync(bytes)[part]!);

test('a template makes an untitled document of the person’s own, with nothing to save', async () => {
  writeFileSync(join(own, 'Letter.dotx'), letter);
  // This request reads the folder. It has to come before `useTemplate`, which ignores a path that
  // isn't in the list as last read.
  const [entry] = await page.ask(IPC.templates, undefined);
  assert.equal(entry?.name, 'Letter');
  await page.ask(IPC.useTemplate, { path: entry.path });
  // Using a template only sends the page a request to open; the document arises when the page
  // hands that request back.
  const [request] = page.events(IPC.openRequest);
  const answer = await page.ask(IPC.openDocument, request!);
  assert.ok('document' in answer);
  const { document } = answer;
  assert.deepEqual([document.name, document.filePath, document.dirty], ['Document1.docx', null, false]);
  const properties = textOf(document.bytes!, 'docProps/core.xml');
  assert.match(properties, /<dc:title>Letter</);
  assert.match(properties, /<dc:creator>Mia Berg</);
  assert.doesNotMatch(properties, /Otto/);
  const settings = textOf(document.bytes!, 'word/settings.xml');
  assert.doesNotMatch(settings, /docId|writeProtection/);
  // The schema of the settings fixes the order of their children, so the pattern checks the place
  // too: the link to the template directly follows the zoom.
  assert.match(settings, /<w:zoom[^>]*><w:attachedTemplate [^>]*r:id="rId1"/);
  assert.match(textOf(document.bytes!, 'word/_rels/settings.xml.rels'), /file:\/\/\/.*Letter\.dotx/);
  assert.deepEqual(await page.ask(IPC.closeDocument, { docId: document.docId }), { closed: true });
  // Neither the untitled document nor its template is remembered as recently used.
  assert.deepEqual(await page.ask(IPC.recentDocuments, undefined), []);
});

test('a Word document leaves the macros with its template', async () => {
  const path = join(own, 'Macros.dotm');
  // The content types are rewritten as text: the main part gets the macro-enabled template type,
  // and `.bin` is declared as a macro project.
  const macros = wordFile('<w:p/>', {
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.template.main',
      'word/settings.xml': 'wordprocessingml.settings',
    })
      .replace(
        'application/vnd.openxmlformats-officedocument.wordprocessingml.template.main+xml',
        'application/vnd.ms-word.template.macroEnabledTemplate.main+xml',
      )
      .replace(
        '</Types>',
        '<Default Extension="bin" ContentType="application/vnd.ms-office.vbaProject"/></Types>',
      ),
    'word/_rels/document.xml.rels': relationships({
      rId1: ['http://schemas.microsoft.com/office/2006/relationships/vbaProject', 'vbaProject.bin'],
      rId2: ['settings', 'settings.xml'],
    }),
    'word/settings.xml': `<w:settings ${wordNamespaces}/>`,
    'word/vbaProject.bin': 'macros',
  });
  writeFileSync(path, macros);
  // Skips the template list and takes the path that a file chosen in the browse dialog takes.
  await room.documents.openGiven([path], 1);
  // The room still holds the request from the test before, so the last one is taken.
  const answer = await page.ask(IPC.openDocument, page.events(IPC.openRequest).at(-1)!);
  assert.ok('document' in answer, JSON.stringify(answer));
  const { name, bytes, docId } = answer.document;
  // The number is left open because the room has already given out an earlier one.
  assert.match(name, /^Document\d+\.docx$/);
  assert.doesNotMatch(Object.keys(unzipSync(bytes!)).join(), /vba/);
  // The macros stay within reach through the link to the `.dotm`, though the document holds none.
  assert.match(textOf(bytes!, 'word/_rels/settings.xml.rels'), /Macros\.dotm/);
  await page.ask(IPC.closeDocument, { docId });
});

test('a document kept as a template stays as it is', async () => {
  const path = join(room.folder, 'Offer.docx');
  writeFileSync(path, wordFile('<w:p/>'));
  await room.documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer, JSON.stringify(answer));
  const { docId } = answer.document;
  room.dialogs.saved.push(join(own, 'Offer.dotx'));
  // The file on disk has an empty paragraph and only these bytes say “Later”, so finding that word
  // in the template proves that the unsaved edits were used.
  await page.ask(IPC.saveTemplate, { docId, bytes: wordFile('<w:p><w:r><w:t>Later</w:t></w:r></w:p>') });
  const kept = readFileSync(join(own, 'Offer.dotx'));
  assert.match(textOf(kept, '[Content_Types].xml'), /wordprocessingml\.template\.main/);
  assert.match(textOf(kept, 'word/document.xml'), /Later/);
  // The open document still belongs to its own file and hasn't moved to the template.
  assert.equal(room.documents.registry.get(docId)?.filePath, path);

  await page.ask(IPC.setOpenPassword, { docId, password: 'secret' });
  await page.ask(IPC.setModifyPassword, { docId, password: 'modify' });
  room.dialogs.saved.push(join(own, 'Locked.dotx'));
  await page.ask(IPC.saveTemplate, { docId, bytes: wordFile('<w:p/>') });
  // The open password encrypts the whole package, so it must be decrypted before the trace of the
  // modify password can be looked for in its settings.
  const locked = await decryptPackageWithPassword(readFileSync(join(own, 'Locked.dotx')), 'secret');
  assert.match(textOf(locked, 'word/settings.xml'), /writeProtection/);
  // Nothing else was left beside the document. This holds only while the listing test, which fills
  // the same folder, comes later.
  assert.deepEqual(readdirSync(room.folder), ['Offer.docx']);
});

test('a folder lists its templates by name, whatever their case', async () => {
  // Empty files are enough, since listing goes by name and file status and reads no contents.
  // `Offer.docx` from the test before lies here too and must not appear, being no template.
  for (const name of ['~$Letter.dotx', '.hidden.dotx', 'zeta.xltx', 'Alpha.potx', 'notes.txt'])
    writeFileSync(join(room.folder, name), '');
  const names = (await readTemplates(room.folder))?.map(({ name }) => name);
  assert.deepEqual(names, ['Alpha', 'zeta']);
  // Null sets a folder that can't be listed apart from one that holds no templates, which would
  // give an empty list.
  assert.equal(await readTemplates(join(room.folder, 'none')), null);
});

test('the picture that a package brings is found by its relationship', () => {
  const thumbnail = 'http://schemas.openxmlformats.org/package/2006/relationships/metadata/thumbnail';
  // One byte will do as a picture: the type is judged by the extension and the contents are never
  // decoded, but an empty part would count as none.
  const withPicture = (target: string, part: string) =>
    packageThumbnail(
      packageOf({ '_rels/.rels': relationships({ rId1: [thumbnail, target] }), [part]: strToU8('x') }),
    );
  // The target starts with a slash and the zip entry doesn't, so this also checks that the two are
  // matched.
  assert.equal(withPicture('/docProps/thumbnail.jpeg', 'docProps/thumbnail.jpeg')?.mime, 'image/jpeg');
  // The part exists, but `wmf` is not among the accepted extensions.
  assert.equal(withPicture('docProps/thumbnail.wmf', 'docProps/thumbnail.wmf'), null);
  assert.equal(packageThumbnail(strToU8('no package')), null);
});
