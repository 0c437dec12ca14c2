/*
 * Drives packageForSave from the outside: each test opens a small document built in memory, mostly
 * edits it through a WordEditorSession, and looks at the bytes that a save would write. The
 * package as it was read goes in beside the edited one, since several steps leave alone what did
 * not change between the two. The sliced variant is held to the same result as the plain one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inStrictEdition } from '#core/package/edition.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { fontFamily } from '#docx/edit/format/run-changes.ts';
import { insertNote } from '#docx/edit/notes/insert-note.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import {
  contentTypes,
  packageOf,
  relationships,
  wordFile,
  wordNamespaces,
} from '#test-support/office-file.ts';
import { packageForSave, packageForSaveInSlices } from './package-for-save.ts';

const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };

// The bookmark holds id 1, which changes may not take, so numbering has to step over it.
test('saved changes are counted in the order of the text, and their author and fonts are listed', async () => {
  const body = '<w:bookmarkStart w:id="1" w:name="x"/><w:bookmarkEnd w:id="1"/><w:p/><w:p/>';
  const read = parseDocx(
    wordFile(body, {
      '[Content_Types].xml': contentTypes({
        'word/document.xml': 'wordprocessingml.document.main',
        'word/fontTable.xml': 'wordprocessingml.fontTable',
      }),
      'word/_rels/document.xml.rels': relationships({ rId1: ['fontTable', 'fontTable.xml'] }),
      'word/fontTable.xml': `<w:fonts ${wordNamespaces}></w:fonts>`,
    }),
  );
  const session = new WordEditorSession(read);
  // The later paragraph is typed in first, so the order of the edits is the reverse of the order
  // of the text.
  for (const paragraph of [1, 0]) {
    session.select(caretAt(paragraph, 0));
    session.run('Typing', replaceSelection('ab'), { track });
  }
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 2 } });
  session.run('Font', formatText(fontFamily('Georgia')));
  const { package: edited, part } = session.document.model;
  const saved = packageForSave(edited, part, read.package);
  const text = (name: string) => new TextDecoder().decode(saved.bytes(name));
  // The first change gets 0; 1 is taken by the bookmark, so the second gets 2.
  assert.deepEqual(
    Array.from(text(part).matchAll(/<w:ins w:id="(\d+)"/g), match => match[1]),
    ['0', '2'],
  );
  // Two changes by one author make one entry.
  assert.equal(text('word/people.xml').match(/author="Ann"/g)?.length, 1);
  assert.match(text('word/fontTable.xml'), /w:name="Georgia"><w:panose1/);
  // With nothing changed since opening, each step hands back the package it got, so the very same
  // object comes out, not merely equal bytes.
  assert.equal(packageForSave(saved, part, saved), saved);
  const inSlices = await packageForSaveInSlices(edited, part, read.package, {});
  assert.deepEqual(inSlices.toBytesView(), saved.toBytesView());
});

test('a document of the strict edition stays one, whatever comes into it', () => {
  const plain = new OfficePackage(wordFile('<w:p><w:r><w:t>word</w:t></w:r></w:p>'));
  // Every part is converted, relationships included, because the package's own relationships
  // decide whether the document counts as strict.
  const strict = (part: string) => inStrictEdition(new TextDecoder().decode(plain.partPeek(part)));
  const read = parseDocx(packageOf(Object.fromEntries(plain.partNames().map(part => [part, strict(part)]))));
  const session = new WordEditorSession(read);
  // This address is typed as text below, where it must survive although the same address in markup
  // is replaced.
  const address = 'http://schemas.openxmlformats.org/drawingml/2006/main';
  runRecord(session, { op: 'insert_shape', paragraph: 0, preset: 'rect', width: 72, height: 72 });
  session.select(caretAt(0, 0));
  session.run('Typing', replaceSelection(address));
  const { package: edited, part } = session.document.model;
  const saved = new TextDecoder().decode(packageForSave(edited, part, read.package).bytes(part));
  assert.match(saved, /xmlns:a="http:\/\/purl\.oclc\.org\/ooxml\/drawingml\/main"/);
  // The pattern looks only inside tags, so the typed address does not trip it.
  assert.doesNotMatch(saved, /<[^<>]*schemas\.openxmlformats\.org\/(?:drawingml|wordprocessingml)/);
  assert.ok(saved.includes(`>${address}`));
});

test('a deleted footnote leaves the file with its mark, and comes back with it', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>text</w:t></w:r></w:p>')));
  // The end comes first, because a mark takes up one position and would shift the offset 4.
  for (const offset of [4, 0]) {
    session.select(caretAt(0, offset));
    session.run('Footnote', insertNote('footnote'));
  }
  // Reopening makes both notes part of the opened package, so the deletion is measured against a
  // file that already had them.
  const opened = parseDocx(session.document.package.toBytesView());
  const editing = new WordEditorSession(opened);
  const notes = () => {
    const { package: pkg, part } = editing.document.model;
    const saved = packageForSave(pkg, part, opened.package).bytes('word/footnotes.xml');
    return new TextDecoder().decode(saved).match(/<w:footnote w:id="\d+"/g)?.length;
  };
  editing.run('Typing', replaceSelection('a'));
  assert.equal(notes(), 2);
  // The typed letter fills 0 to 1, so the first note's mark now lies from 1 to 2.
  editing.select({ anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 0, offset: 2 } });
  editing.run('Delete', replaceSelection(''));
  assert.equal(notes(), 1);
  editing.undo();
  assert.equal(notes(), 2);
});

test('footnotes are stored in the order of their marks', () => {
  const read = parseDocx(wordFile('<w:p><w:r><w:t>text</w:t></w:r></w:p>'));
  const session = new WordEditorSession(read);
  // After the mark at 0, offset 2 lies behind the first letter, which gives the order first, t,
  // middle, ext, last.
  for (const [offset, text] of [
    [4, 'last'],
    [0, 'first'],
    [2, 'middle'],
  ] as const) {
    session.select(caretAt(0, offset));
    session.run('Footnote', insertNote('footnote', text));
  }
  const { package: edited, part } = session.document.model;
  const saved = packageForSave(edited, part, read.package);
  const text = (name: string) => new TextDecoder().decode(saved.bytes(name));
  const notes = text('word/footnotes.xml').matchAll(/w:footnote w:id="([1-9])".*?> (\w+)</g);
  assert.deepEqual(
    Array.from(notes, ([, id, says]) => [id, says]),
    [
      ['1', 'first'],
      ['2', 'middle'],
      ['3', 'last'],
    ],
  );
  // The marks must be renumbered together with the notes, or they would point at the wrong ones.
  const marks = text(part).matchAll(/footnoteReference w:id="(\d)"/g);
  assert.deepEqual(
    Array.from(marks, ([, id]) => id),
    ['1', '2', '3'],
  );
  // Compared with the original file the parts still count as edited, so the steps check them again
  // and find everything in order.
  assert.equal(packageForSave(saved, part, read.package), saved);
});

test('what came out of a group with a corner beside its size is saved without that', () => {
  const drawing = (corner: string) =>
    `<w:p><w:r><w:drawing><wp:anchor xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing"><wp:extent cx="5" cy="6"${corner}/></wp:anchor></w:drawing></w:r></w:p>`;
  // The same package serves as edited and opened: this repair does not wait for an edit.
  const { package: pkg, part } = parseDocx(wordFile(drawing(' x="7" y="8"')));
  const saved = new TextDecoder().decode(packageForSave(pkg, part, pkg).bytes(part));
  assert.ok(saved.includes(drawing('')));
});

test('how a text box fits its text is saved by the name that other programs know', () => {
  const box = (prefix: string) =>
    `<w:p><w:r><w:drawing xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp><wps:bodyPr wrap="square"><${prefix}:normAutofit fontScale="90000"/></wps:bodyPr></wps:wsp></w:drawing></w:r></w:p>`;
  // Only the child of the body properties changes its prefix; the frame keeps its own, and the
  // attribute stays. The new prefix is already declared on the drawing.
  const { package: pkg, part } = parseDocx(wordFile(box('wps')));
  const saved = new TextDecoder().decode(packageForSave(pkg, part, pkg).bytes(part));
  assert.ok(saved.includes(box('a')), saved);
});
