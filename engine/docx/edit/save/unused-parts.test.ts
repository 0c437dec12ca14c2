/*
 * Checks that saving drops the pictures, embedded objects, headers and link addresses that edits
 * took out of the text. Each test runs commands in an editor session, then gives
 * withoutUnusedParts the session's present package together with the one that was opened. Three
 * tests build their content in a first session and parse its bytes again, so that the content
 * already belongs to the opened file; the one for objects writes the file by hand. The cleaned
 * package is only looked at and doesn't go back into the session, so a check can follow each step.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import type { DrawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { insertPicture, replacePicture } from '#docx/edit/objects/pictures/new-picture.ts';
import { deleteDrawing } from '#docx/edit/objects/place/relocate-drawing.ts';
import { removeLink, setLink } from '#docx/edit/references/links/hyperlinks.ts';
import { insertSectionBreak } from '#docx/edit/sections/breaks.ts';
import { addHeader } from '#docx/edit/sections/headers/edit-header.ts';
import { deleteTo } from '#docx/edit/typing/delete-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { withoutUnusedParts } from './unused-parts.ts';

/**
 * The single byte is no real image, only a mark by which kept tells the pictures apart, whatever
 * their parts are called.
 */
const photo = (byte: number) => ({ bytes: new Uint8Array([byte]), type: 'image/png', width: 20, height: 10 });

test('deleted and replaced pictures leave the file, others stay', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  for (const byte of [1, 2]) {
    session.select(caretAt(0, 0));
    session.run('Insert', insertPicture(photo(byte)));
  }
  const file = parseDocx(session.document.package.toBytesView());
  const editing = new WordEditorSession(file);
  // Both pictures went in at offset 0, so the later one stands first: places[0] is picture 2 and
  // places[1] is picture 1.
  const places = file.images.map((image): DrawingPlace => ({ paragraph: 0, id: image.source.objectId! }));
  const kept = () => {
    const saved = withoutUnusedParts(editing.document.package, file.part, file.package);
    return saved
      .partNames()
      .filter(name => name.includes('media/'))
      .map(name => saved.bytes(name)[0])
      .toSorted();
  };
  assert.deepEqual(kept(), [1, 2]);
  editing.run('Replace', replacePicture(places[0]!, photo(3)));
  assert.deepEqual(kept(), [1, 3]);
  editing.run('Delete', deleteDrawing(places[1]!));
  assert.deepEqual(kept(), [3]);
  // Two steps back undo the deletion and the replacement. Both old pictures return, because
  // cleaning left the session's own package as it was.
  editing.undo();
  editing.undo();
  assert.deepEqual(kept(), [1, 2]);
});

test('what a deleted chart or object held leaves the file with it', () => {
  const object = (id: string) =>
    `<w:r><w:object><v:shape xmlns:v="v"/><o:OLEObject xmlns:o="o" r:id="${id}"/></w:object></w:r>`;
  // Two kinds of relationship, a package and a chart, are named by the same sort of element: what
  // counts is that some attribute holds the id.
  const file = wordFile(`<w:p>${object('rId1')}${object('rId2')}</w:p>`, {
    'word/_rels/document.xml.rels': relationships({
      rId1: ['package', 'embeddings/one.xlsx'],
      rId2: ['chart', 'charts/two.xml'],
    }),
    'word/embeddings/one.xlsx': new Uint8Array([1]),
    'word/charts/two.xml': '<c/>',
  });
  const opened = parseDocx(file);
  const session = new WordEditorSession(opened);
  const kept = () => {
    const saved = withoutUnusedParts(session.document.package, opened.part, opened.package);
    return saved.partNames().filter(name => /one|two/.test(name)).length;
  };
  session.run('Delete', deleteDrawing({ paragraph: 0, id: '#object@0.0' }));
  assert.equal(kept(), 1);
  // The same id again: with the first object gone, the second is now found at that place.
  session.run('Delete', deleteDrawing({ paragraph: 0, id: '#object@0.0' }));
  assert.equal(kept(), 0);
});

test('the header of a section that is no more leaves the file', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>ab</w:t></w:r></w:p>')));
  // The caret between the letters leaves "a" in the first section and "b" in the second, and each
  // then gets a header of its own.
  session.select(caretAt(0, 1));
  session.run('Break', insertSectionBreak('nextPage'));
  for (const section of [0, 1]) session.run('Header', addHeader(section, 'header'));
  const opened = parseDocx(session.document.package.toBytesView());
  const editing = new WordEditorSession(opened);
  const headers = () => {
    const { package: pkg, part } = editing.document.model;
    const saved = withoutUnusedParts(pkg, part, opened.package);
    return saved.partNames().filter(name => /header\d/.test(name)).length;
  };
  assert.equal(headers(), 2);
  editing.select(caretAt(1, 0));
  // Deletes from the start of "b" back to the end of "a". The paragraphs join, and the end of the
  // first section goes with the break between them.
  editing.run('Delete', deleteTo({ paragraph: 0, offset: 1 }));
  // Makes sure that a section really went, so that the count below speaks of its header.
  assert.equal(editing.document.model.sections?.length, 1);
  assert.equal(headers(), 1);
});

test('the address of a link that was taken away leaves the file', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>ab</w:t></w:r></w:p>')));
  session.run('Link', setLink('https://example.org/', 'here'));
  const opened = parseDocx(session.document.package.toBytesView());
  const editing = new WordEditorSession(opened);
  const links = () => {
    const { package: pkg, part } = editing.document.model;
    const saved = withoutUnusedParts(pkg, part, opened.package);
    // The address of a link is an external relationship of the main part, not a part, so
    // relationships are counted here instead of part names.
    return saved.relationships(part).filter(({ external }) => external).length;
  };
  assert.equal(links(), 1);
  editing.run('Link', removeLink);
  assert.equal(links(), 0);
});
