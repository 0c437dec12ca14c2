/*
 * Checks how cells from other programs become a table on a slide or fill one that is there. The
 * first test runs the edits on a real presentation and parses it again after each batch, so its
 * steps build on one another. The others call the functions for letter looks directly and compare
 * plain values.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { filledCells } from './copied-cells.ts';
import { overArea } from './fill-cells.ts';
import type { PastedTable } from './html-table.ts';
import { editsOf, linesOfText, lowEnough, settingsOf, textsOf } from './pasted-table.ts';

/**
 * 'Head' spans the first two columns, so the empty text beside it is a covered cell.
 */
const pasted: PastedTable = {
  values: [
    ['Head', '', 'Last'],
    ['Side', 'b', '3'],
  ],
  merged: [{ row: 0, column: 0, rows: 1, columns: 2 }],
  columnWidths: [1, 1, 2],
  excelCells: [
    [null, null, null],
    [null, null, { align: 'right' }],
  ],
  looks: [
    [{ fill: '#ffff00', borders: {} }, null, null],
    [null, null, null],
  ],
};

test('pasted cells stay merged and aligned, and fill the cells of a table that is there', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const read = () => parsePptx(builder.parts);
  const place = { left: 0, top: 0, width: 400, height: 80 };
  runBatch(builder, [
    {
      type: 'table.insert',
      ...{ slideIndex: 0, frameId: 'new' },
      table: { ...place, values: pasted.values, ...settingsOf(pasted, true) },
    },
    ...editsOf(pasted, { slideIndex: 0, frameId: 'new' }, true),
  ]);
  const tableOf = () => read().slides[0]!.shapes[0]!;
  const texts = () => tableOf().tableData!.rowData.map(({ cells }) => cells.map(({ text }) => text));
  const { columnWidths = [], rowData = [] } = tableOf().tableData ?? {};
  assert.deepEqual(texts(), pasted.values);
  assert.equal(Math.round(columnWidths[2]! / columnWidths[0]!), 2);
  assert.equal(rowData[0]!.cells[0]!.colspan, 2);
  assert.equal(rowData[1]!.cells[2]!.paragraphs[0]!.align, 'right');
  // Two rows that start at the last of two need a third, which the table gains. The covered cell
  // is null in `textsOf`, hence 'b' stays.
  runBatch(builder, filledCells(0, tableOf(), { row: 1, column: 0 }, textsOf(pasted)));
  // What a merged cell covers leaves the text below it.
  assert.deepEqual(texts(), [pasted.values[0], ['Head', 'b', 'Last'], pasted.values[1]]);
  // One copied cell is repeated over the whole area, two by two, and column 0 stays as it was.
  const area = { row: 1, column: 1, rows: 2, columns: 2 };
  runBatch(builder, filledCells(0, tableOf(), area, overArea([[linesOfText('all')]], area)));
  assert.deepEqual(texts().slice(1), [
    ['Head', 'all', 'all'],
    ['Side', 'all', 'all'],
  ]);
});

test('white letters stay on the dark fill for which they were chosen', () => {
  const cells = [[{ color: 'ffffff', bold: true, fontName: 'Calibri' }]];
  // The cell is in the first row and has a fill, and either is enough to drop its color.
  const { excelCells } = settingsOf({ ...pasted, excelCells: cells }, false);
  assert.deepEqual(excelCells, [[{ color: null, bold: true, italic: null }]]);
});

test('letters follow the style of the table and the font of the slides, and many rows have smaller ones', () => {
  const cells = [
    [{ color: '000000', sizePt: 11, fontName: 'Calibri', bold: false }, { color: 'ff0000', sizePt: 8 }, null],
  ];
  const asStyled = { bold: null, italic: null };
  // The same row twice shows what its place changes: red is dropped in the first row and kept in
  // the second, black is dropped in both. Without `looks`, no fill plays a part.
  const { excelCells } = settingsOf({ ...pasted, excelCells: [...cells, ...cells], looks: [] }, false);
  // Nothing but white can be read on the first row.
  assert.deepEqual(excelCells, [
    [{ color: null, sizePt: 11, ...asStyled }, { color: null, sizePt: 8, ...asStyled }, null],
    [{ color: null, sizePt: 11, ...asStyled }, { color: 'ff0000', sizePt: 8, ...asStyled }, null],
  ]);
  assert.deepEqual(settingsOf({ ...pasted, excelCells: cells }, true).excelCells, cells);
  // For 18.75, (18.75 - 7.2) / 1.2 is 9.625, rounded down to the half point 9.5. The 8 is small
  // enough already, and the null cell counts as 18, so it gets 9.5. For 3.75 the result is
  // negative and the least size, 6, holds.
  const sizes = (rowHeight: number) => lowEnough(cells, rowHeight)[0]!.map(each => each?.sizePt);
  assert.deepEqual(
    [sizes(28.5), sizes(18.75), sizes(3.75)],
    [
      [11, 8, undefined],
      [9.5, 8, 9.5],
      [6, 6, 6],
    ],
  );
});
