/*
 * Turns a small document into the structure that a PDF carries for reading aloud, and writes the
 * tree as short text to compare it at once. Covers heading levels, header cells, and cells merged
 * across columns and rows.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import type { PdfStructureNode } from '#painting/pdf/tags/structure.ts';
import { wordFile } from '#test-support/office-file.ts';
import { pdfStructure } from './pdf-structure.ts';

const p = (text: string, properties = '') =>
  `<w:p><w:pPr>${properties}</w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
const cell = (text: string, properties = '') => `<w:tc><w:tcPr>${properties}</w:tcPr>${p(text)}</w:tc>`;

/** `Table(TR(TD2x1(P)))`: types with their spans, and what they hold. */
const outline = ({ type, colSpan = 1, rowSpan = 1, children = [] }: PdfStructureNode): string => {
  // Columns before rows, and only for a cell that covers more than one place.
  const span = colSpan * rowSpan > 1 ? `${colSpan}x${rowSpan}` : '';
  return `${type}${span}${children.length ? `(${children.map(outline).join(' ')})` : ''}`;
};

test('headings, paragraphs and tables keep their order, and merged cells are one', () => {
  // The first begins a cell merged downwards, the second continues it in the row below.
  const [begins, goesOn] = ['<w:vMerge w:val="restart"/>', '<w:vMerge/>'];
  const rows = [
    `<w:trPr><w:tblHeader/></w:trPr>${cell('a', '<w:gridSpan w:val="2"/>')}${cell('b')}`,
    cell('c') + cell('d', begins) + cell('e'),
    cell('f') + cell('', goesOn) + cell('g'),
  ];
  const grid = `<w:tblGrid>${'<w:gridCol w:w="900"/>'.repeat(3)}</w:tblGrid>`;
  const table = `<w:tbl><w:tblPr/>${grid}${rows.map(row => `<w:tr>${row}</w:tr>`).join('')}</w:tbl>`;
  const body =
    p('Title', '<w:outlineLvl w:val="0"/>') + p('Text') + table + p('Deep', '<w:outlineLvl w:val="8"/>');
  const { children } = pdfStructure(parseDocx(wordFile(body)));
  // "a" covers two columns and "d" two rows, so the last row has only "f" and "g". The outline
  // level 8 ends as H6, the deepest heading.
  assert.deepEqual(children.map(outline), [
    'H1',
    'P',
    'Table(TR(TH2x1(P) TH(P)) TR(TD(P) TD1x2(P) TD(P)) TR(TD(P) TD(P)))',
    'H6',
  ]);
});
