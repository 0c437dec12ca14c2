/*
 * Checks envelopes and merged letters from end to end: small documents are built from XML, changed
 * by running commands in a `WordEditorSession`, and then read back. Some tests look at the
 * document's tree or paragraph texts, others lay the result out through `pagesOf` and look at
 * pages and lines. Commands run in the order a user would give them, since each one starts from
 * the document and caret that the one before left. Page numbers and page counts get most of the
 * attention, because an envelope or a merge adds pages that a letter must not count as its own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { insertEnvelope } from './envelope.ts';
import { envelopeSizes } from './label-sheets.ts';
import { mergeInto } from './merge-document.ts';
import { MergeCursor } from './recipients.ts';

/**
 * One paragraph without text and a section without headers: just what `insertEnvelope` turns into
 * the envelope itself instead of putting a page in front.
 */
const empty = '<w:p/><w:sectPr/>';

/**
 * The layout is built from the model as it stands at the call, so call this after the last command
 * of a test.
 */
function pagesOf({ document }: WordEditorSession): WordPages {
  const pages = new WordPages(document.model, simpleMeasurer);
  pages.layOut();
  return pages;
}

test('an address of five lines is one block on one envelope of any size', () => {
  const address = 'Wilhelmina von Hohenstein\nMain Street 1\nFlat 2\n53111 Bonn\nGermany';
  for (const { id } of envelopeSizes) {
    // The empty document becomes the envelope, one page; the letter with text keeps its own page
    // behind it, two pages.
    for (const [content, count] of [
      [empty, 1],
      ['<w:p><w:r><w:t>Dear Ann</w:t></w:r></w:p><w:sectPr/>', 2],
    ] as const) {
      const session = new WordEditorSession(parseDocx(wordFile(content)));
      session.run('', insertEnvelope(address, 'Ben Poe\nHere 1\nRome', id));
      const pages = pagesOf(session);
      assert.equal(pages.count, count, id);
      assert.equal(pages.page(count - 1).number, 1, 'the number of the letter’s page');
      // The sender's three lines come first, at 0 to 2, so the five lines of the address are 3 to
      // 7.
      const lines = pageLines(pages.page(0)).slice(3, 8);
      // Each address paragraph carries the large space before it, and contextual spacing drops it
      // between paragraphs of one style. If that failed, a step here would be far more than 12.
      const steps = lines.slice(1).map((line, at) => Math.round(line.y - lines[at]!.y));
      assert.deepEqual(steps, [12, 12, 12, 12], id);
    }
  }
});

test('an envelope without an address takes fields, and a list makes nothing but envelopes', () => {
  const session = new WordEditorSession(parseDocx(wordFile(empty)));
  // An empty address still makes one paragraph, and the caret lands in it, so the fields that
  // follow go in behind the return address.
  session.run('', insertEnvelope('', 'Ben', 'c6'));
  session.run('', insertField('MERGEFIELD Name', '«Name»'));
  session.run('', newParagraph);
  session.run('', insertField('MERGEFIELD City', '«City»'));
  const list = {
    name: 'a.csv',
    fields: ['Name', 'City'],
    rows: [
      ['Ann', 'Bonn'],
      ['Eva', 'Rome'],
      ['Tom', 'Oslo'],
    ],
  };
  session.run('', mergeInto(new MergeCursor(list)));
  const texts = session.document.paragraphs.map(({ text }) => text);
  // Three paragraphs for each of three records, in the order of the list. An empty paragraph left
  // behind the last envelope would show up here.
  assert.deepEqual(texts, ['Ben', 'Ann', 'Bonn', 'Ben', 'Eva', 'Rome', 'Ben', 'Tom', 'Oslo']);
  assert.equal(walk(session.document.tree, 'sectPr').length, 3);
  assert.equal(pagesOf(session).count, 3);
});

test('a merged letter behind its envelope counts its own pages', () => {
  const total = '<w:p><w:fldSimple w:instr="NUMPAGES"><w:r><w:t>2</w:t></w:r></w:fldSimple></w:p>';
  const session = new WordEditorSession(parseDocx(wordFile(`${total}<w:sectPr/>`)));
  // An empty sender leaves out the return address. The document has text, so the envelope gets a
  // section of its own.
  session.run('', insertEnvelope('Ann', ''));
  session.run('', mergeInto(new MergeCursor({ name: 'a.csv', fields: ['Name'], rows: [['Ann'], ['Eva']] })));
  const codes = walk(session.document.tree, 'fldSimple').map(each => attribute(each, 'instr'));
  // A plain NUMPAGES would also count the envelope and the other recipient's letter. The list has
  // two rows, hence two fields.
  assert.deepEqual(codes, ['SECTIONPAGES', 'SECTIONPAGES']);
});

test('a merged letter whose sections go on numbering counts the pages of all of them', () => {
  // Only the first section names the header; the second goes without a reference and so takes over
  // the one before it.
  const section = (content = '') =>
    `<w:sectPr>${content}<w:pgSz w:w="6000" w:h="6000"/><w:pgMar w:top="600" w:right="600" w:bottom="600" w:left="600" w:header="100" w:footer="100" w:gutter="0"/></w:sectPr>`;
  const text = (content: string) => `<w:r><w:t>${content}</w:t></w:r>`;
  const field = (code: string) => `<w:fldSimple w:instr="${code}">${text('?')}</w:fldSimple>`;
  // The page break puts "a" and "b" on separate pages, so this section has two pages and the whole
  // letter three.
  const annex = `<w:p>${text('a')}<w:r><w:br w:type="page"/></w:r>${text('b')}</w:p><w:p/>`;
  const file = wordFile(
    `<w:p><w:pPr>${section('<w:headerReference w:type="default" r:id="rId1"/>')}</w:pPr>${field('MERGEFIELD Name')}</w:p>${annex}${section()}`,
    {
      '[Content_Types].xml': contentTypes({
        'word/document.xml': 'wordprocessingml.document.main',
        'word/header1.xml': 'wordprocessingml.header',
      }),
      'word/_rels/document.xml.rels': relationships({ rId1: ['header', 'header1.xml'] }),
      'word/header1.xml': `<w:hdr ${wordNamespaces}><w:p>${field('PAGE')}${text('/')}${field('NUMPAGES \\* MERGEFORMAT')}</w:p></w:hdr>`,
    },
  );
  const session = new WordEditorSession(parseDocx(file));
  session.run('', mergeInto(new MergeCursor({ name: 'a.csv', fields: ['Name'], rows: [['Ann'], ['Eva']] })));
  const pages = pagesOf(session);
  const headers = Array.from({ length: pages.count }, (_, page) =>
    pageLines(pages.page(page))
      .filter(({ story }) => story?.kind === 'header')
      .flatMap(({ placed }) => placed.line.runs.map(piece => piece.text))
      .join(''),
  );
  // The sections have one and two pages, so a total for a single section would read 1 or 2 instead
  // of 3. The number starts again at 1 with the second recipient.
  assert.deepEqual(headers, ['1/3', '2/3', '3/3', '1/3', '2/3', '3/3']);
});
