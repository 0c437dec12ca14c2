/*
 * Runs the cover commands in editor sessions on small files made in memory, then checks the model,
 * the laid-out pages or the stored parts. The tests cover four promises: the layout holds against
 * the document's usual style, typed words outlive a change of design, line styles follow the
 * current design, and columns of the text come back. Several insert one cover over another, since
 * replacing has to leave nothing of the first behind.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readDocumentProperties } from '#core/document-properties/package-properties.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { coverDesigns } from './cover-designs.ts';
import { insertCoverPage, removeCoverPage } from './cover-page.ts';

test('a cover is one page, set as it is designed, whatever its title and the usual text are like', () => {
  // Each setting contradicts what a cover sets for itself: double line spacing, a first-line
  // indent and justified text.
  const usual =
    '<w:spacing w:after="200" w:line="480" w:lineRule="auto"/><w:ind w:firstLine="700"/><w:jc w:val="both"/>';
  const file = wordFile('<w:p><w:r><w:t>text</w:t></w:r></w:p>', {
    'word/styles.xml': `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:pPr>${usual}</w:pPr></w:style></w:styles>`,
    'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
  });
  for (const design of coverDesigns) {
    const session = new WordEditorSession(parseDocx(file));
    session.run('Cover', insertCoverPage(design));
    // Relies on the caret that insertCoverPage leaves in the title.
    session.run('Typing', replaceSelection('A title that takes several lines of the page, and says a lot'));
    const pages = new WordPages(session.document.model, simpleMeasurer);
    pages.layOut();
    // One page for the cover and one for the text; a cover that ran over would make three.
    assert.equal(pages.count, 2, design);
    const paragraphs = pageLines(pages.page(0)).map(({ placed }) => placed.paragraph);
    // Leaves out the paragraph with the page break, which has no properties of its own and so does
    // take the usual indent and alignment.
    const said = paragraphs.filter(({ runs }) => runs.some(run => run.text.trim() !== '' && !run.break));
    assert.ok(
      said.every(({ style }) => !style.justify && style.firstLine === 0),
      design,
    );
  }
});

test('a typed title stays with another design, also in a file that says nothing of itself yet', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>text</w:t></w:r></w:p>')));
  session.run('Cover', insertCoverPage('plain'));
  session.run('Typing', typeText('Harbour Report'));
  session.run('Cover', insertCoverPage('band'));
  // The title has to reach the core properties, because the second cover is built from them and
  // not from the first cover's text.
  assert.equal(readDocumentProperties(session.document.package).core.title, 'Harbour Report');
  assert.ok(session.document.paragraphs.some(({ text }) => text === 'Harbour Report'));
});

test('the lines of a cover look so by their styles, too, for programs that don’t read the letters of controls', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>text</w:t></w:r></w:p>')));
  // Band comes first so that its white title color has to be gone once plain replaces it.
  for (const design of ['band', 'plain'] as const) {
    session.run('Cover', insertCoverPage(design));
    const { document } = session;
    const styles = new TextDecoder().decode(document.package.bytes('word/styles.xml'));
    // The pattern can't run past the end of a style, so each match is a single style with that
    // name.
    const titles = styles.match(
      /<w:style [^>]*>(?:(?!<\/w:style>).)*w:val="Cover Title"(?:(?!<\/w:style>).)*/g,
    );
    // Still one after the second design: the old style is removed before the new one is added.
    assert.equal(titles?.length, 1);
    // The title's 40 points, in half points.
    assert.match(titles[0]!, /<w:sz w:val="80"\/>/);
    assert.equal(titles[0]!.includes('FFFFFF'), design === 'band');
  }
});

test('a cover has the whole width before text in columns, which keep theirs without it', () => {
  const columns = '<w:sectPr><w:cols w:num="3" w:space="720"/></w:sectPr>';
  const session = new WordEditorSession(
    parseDocx(wordFile(`<w:p><w:r><w:t>text</w:t></w:r></w:p>${columns}`)),
  );
  // A section that says nothing of columns counts as having one.
  const counts = () => session.document.model.sections?.map(({ columns: each }) => each?.count ?? 1);
  for (const design of ['plain', 'band'] as const) {
    session.run('Cover', insertCoverPage(design));
    // Holds on the second round too, as the first cover's section goes away with it.
    assert.deepEqual(counts(), [1, 3]);
  }
  session.run('Remove', removeCoverPage);
  // Removing the cover takes its section along, and the text's own section still has its three
  // columns.
  assert.deepEqual(counts(), [3]);
});
