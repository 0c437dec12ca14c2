/*
 * Builds small workbooks in memory and checks which notes get a box, where it lies and what text
 * it holds. Each case hands `boxes` a drawing, which passes through `parseXlsx` and
 * `sheetGeometry` to `noteBoxes`, so reading and placing are tested together.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { noteBoxes } from './note-boxes.ts';

/**
 * Rows and columns count from 0 here but from 1 in cell names, so `shape(0, …)` belongs to the
 * note of A1.
 */
const shape = (row: number, more: string) =>
  `<v:shape fillcolor="#ffeedd [80]"><x:ClientData ObjectType="Note"><x:Row>${row}</x:Row><x:Column>0</x:Column>${more}</x:ClientData></v:shape>`;
const drawing = `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:x="urn:schemas-microsoft-com:office:excel">${shape(0, '<x:Visible/><x:Anchor>\n 1, 4, 1, 0, 3, 4, 4, 0</x:Anchor>')}${shape(1, '')}</xml>`;

/**
 * The sheet names rId7 although another drawing of the same type is listed before it; taking the
 * first would find no shapes.
 */
function boxes(all: boolean, vml: string, rows = '') {
  const notes = [1, 2].map(
    row => `<comment ref="A${row}" authorId="0"><text><t>Ann:\nlook</t></text></comment>`,
  );
  const book = parseXlsx(
    sheetFile(
      { One: `<sheetData>${rows}</sheetData><legacyDrawing r:id="rId7"/>` },
      {
        '[Content_Types].xml': contentTypes({ 'xl/workbook.xml': 'spreadsheetml.sheet.main' }),
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({
          rId3: ['vmlDrawing', '../drawings/header.vml'],
          rId7: ['vmlDrawing', '../drawings/notes.vml'],
          rId8: ['comments', '../comments1.xml'],
        }),
        'xl/drawings/header.vml': '<xml/>',
        'xl/drawings/notes.vml': vml,
        'xl/comments1.xml': `<comments ${sheetNamespaces}><authors><author>Ann</author></authors><commentList>${notes.join('')}</commentList></comments>`,
      },
    ),
  );
  const geometry = sheetGeometry(book.sheets[0], 7);
  return noteBoxes(book, book.sheets[0], all, { geometry, pointsPerUnit: 0.75, measure: simpleMeasurer });
}

test('notes that always show stand where the file says, others when all are wanted', () => {
  const [shown, ...others] = boxes(false, drawing);
  assert.deepEqual(others, []);
  // The anchor pairs lines with pixels: column 1 and 4 pixels give 48 + 4 × 0.75 = 51, column 3
  // and 4 pixels give 147, so the width is 96. Rows of 15 points run from 15 to 60.
  assert.deepEqual(shown.box, { x: 51, y: 15, width: 96, height: 45 });
  const texts = shown.primitives.flatMap(each => (each.kind === 'text' ? [each.text] : []));
  assert.deepEqual(texts, ['Ann:', 'look']);
  assert.equal(boxes(true, drawing).length, 2);
  assert.equal(boxes(true, drawing, '<row r="1" hidden="1"/>').length, 1);
});

test('without a readable drawing, notes get boxes beside their cells', () => {
  assert.deepEqual(boxes(false, '<xml><br></xml>'), []);
  const [first, second] = boxes(true, '<xml><br></xml>').map(({ box }) => box);
  // Column A ends at 48, so the usual place begins at 48 + 9 = 57. The tops are max(0 − 6, 1) = 1
  // and 15 − 6 = 9.
  assert.ok(first.x > 48 && first.width > 50 && second.y > first.y);
});
