/*
 * Checks the words that toldPlace gives for a caret or selection, and the plain text that toldText
 * makes of a paragraph with objects in it. Each test writes a small document as XML, packs it with
 * wordFile, parses it and wraps the model in a WordEditingDocument. The tests share only the
 * string builders for paragraphs and tables.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { toldPlace, toldText } from './told-place.ts';

const paragraph = (text: string, properties = '') =>
  `<w:p><w:pPr>${properties}</w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
const cell = (text: string) => `<w:tc>${paragraph(text)}</w:tc>`;
const row = (...texts: readonly string[]) => `<w:tr>${texts.map(cell).join('')}</w:tr>`;
const grid = '<w:tblGrid><w:gridCol w:w="900"/><w:gridCol w:w="900"/></w:tblGrid>';

test('the place of a caret or selection is told in parts', () => {
  // Paragraphs are counted through the cells: Title is 0, Text 1, the cells a to d are 2 to 5, and
  // End is 6. Outline levels count from zero, so the value 1 is told as Heading 2.
  const file = wordFile(
    `${paragraph('Title', '<w:outlineLvl w:val="1"/>')}${paragraph('Text')}<w:tbl>${grid}${row('a', 'b')}${row('c', 'd')}</w:tbl>${paragraph('End')}`,
  );
  const document = new WordEditingDocument(parseDocx(new OfficePackage(file)));
  const at = (anchor: number, focus = anchor, offset = 0): WordSelection => ({
    anchor: { paragraph: anchor, offset: 0 },
    focus: { paragraph: focus, offset },
  });
  // The place told is that of the focus: from 1 back to 0 ends in the title, and from cell a to
  // cell c ends in row 2, column 1. Three characters selected within one paragraph add no words.
  for (const [selection, told] of [
    [at(0), 'Heading 2'],
    [at(1), ''],
    [at(5), 'table, row 2, column 2'],
    [at(1, 1, 3), ''],
    [at(1, 0), '2 paragraphs selected, Heading 2'],
    [at(2, 4), 'Cells selected: 2 by 1, table, row 2, column 1'],
    [{ ...at(0, 6), whole: true }, 'Everything is selected'],
  ] as const)
    assert.equal(toldPlace(document, selection).join(', '), told);
});

test('who comes into a header or a note hears so', () => {
  const file = wordFile(
    '<w:p><w:r><w:footnoteReference w:id="1"/></w:r></w:p><w:sectPr><w:headerReference w:type="default" r:id="rId1"/></w:sectPr>',
    {
      'word/header1.xml': `<w:hdr ${wordNamespaces}>${paragraph('Head')}</w:hdr>`,
      'word/footnotes.xml': `<w:footnotes ${wordNamespaces}><w:footnote w:id="1">${paragraph('Note')}</w:footnote></w:footnotes>`,
      'word/_rels/document.xml.rels': relationships({
        rId1: ['header', 'header1.xml'],
        rId2: ['footnotes', 'footnotes.xml'],
      }),
    },
  );
  const model = parseDocx(new OfficePackage(file));
  const caret = { paragraph: 0, offset: 0 };
  const told = storiesOf(model).map(story =>
    toldPlace(new WordEditingDocument(model, story), { anchor: caret, focus: caret }).join(', '),
  );
  // Sorted, so that the order in which storiesOf lists the stories doesn't matter; the body tells
  // nothing and comes first.
  assert.deepEqual(told.sort(), ['', 'Footnote', 'Header']);
});

test('pictures, charts, equations and marks of notes are words in the text that is read', () => {
  const drawn = (graphic: string) =>
    `<w:r><w:drawing><wp:inline xmlns:wp="wp"><wp:extent cx="9525" cy="9525"/><a:graphic xmlns:a="a"><a:graphicData>${graphic}</a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
  const picture = drawn('<pic:pic xmlns:pic="pic"/>');
  const chart = drawn('<c:chart xmlns:c="c" xmlns:r="r" r:id="rId9"/>');
  const sum = `<m:oMath xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"><m:r><m:t>a+b</m:t></m:r></m:oMath>`;
  const file = wordFile(
    `<w:p><w:r><w:t xml:space="preserve">Is </w:t></w:r>${picture}${sum}<w:r><w:t>?</w:t></w:r><w:r><w:footnoteReference w:id="2"/></w:r>${chart}</w:p>`,
    {
      'word/chart1.xml': '<c:chartSpace xmlns:c="c"/>',
      'word/_rels/document.xml.rels': relationships({ rId9: ['chart', 'chart1.xml'] }),
    },
  );
  const { text, at } = toldText(new WordEditingDocument(parseDocx(new OfficePackage(file))), 0);
  // The note's mark reads 1 although its id is 2.
  assert.equal(text, 'Is [picture][a+b]?[1][chart]');
  // Each object takes one offset in the paragraph but several characters in the text. The picture
  // at offset 3 becomes 9 characters, so offset 4 lies at 12; the equation's 5 put the question
  // mark at 17 and the note's mark at 18.
  assert.deepEqual([0, 3, 4, 5, 6].map(at), [0, 3, 12, 17, 18]);
});
