/*
 * Runs table operations on a blank one-slide deck and reads the resulting parts back with the
 * parser, so the assertions judge what a reader of the deck gets. Most cases boil the table down
 * to one string, which is compared with an expected one; the last tests look at widths, borders
 * and font size instead. Each edited table also has to fill its frame exactly, whatever the test
 * itself is about.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { SlideTable } from '#pptx/deck-model/table.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * The insert uses this id as well, which is how the operations after it find the table.
 */
const at = { slideIndex: 0, frameId: 't' };

/** A table of letters after some edits. */
function edited(size: string, ...operations: readonly DeckOperation[]): SlideTable {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  // One character makes one cell: 'abc/def' gives two rows of three.
  const values = size.split('/').map(row => [...row]);
  const table = { left: 0, top: 0, width: 300, height: 90, values };
  // The insert has to come first in the batch, as the edits address the table that it makes.
  runBatch(builder, [{ type: 'table.insert', ...at, table }, ...operations]);
  const [frame] = parsePptx(builder.parts).slides[0]!.shapes;
  const sum = (lengths: readonly number[]) => Math.round(lengths.reduce((total, each) => total + each, 0));
  const { columnWidths, rowData } = frame!.tableData!;
  // Holds after any edit: columns add up to the frame's width and rows to its height. Sums are
  // rounded only at the end, so fractions of single columns don't add up to a mismatch.
  assert.deepEqual(
    [Math.round(frame!.width), Math.round(frame!.height)],
    [sum(columnWidths), sum(rowData.map(row => row.height))],
  );
  return frame!.tableData!;
}

/** Rows of texts; covered cells are dots, and merged ones tell how far they reach. */
const shown = ({ rowData }: SlideTable) =>
  rowData
    .map(row =>
      row.cells
        .map(({ isMerged, text, colspan, rowspan }) => {
          // Columns come before rows: 2x3 is two columns wide and three rows high.
          const span = colspan > 1 || rowspan > 1 ? `${colspan}x${rowspan}` : '';
          // An empty cell prints nothing, so the spaces in an expected string count: 'a  x' is
          // three cells with an empty one in the middle.
          return isMerged ? '.' : text.replaceAll('\n', '+') + span;
        })
        .join(' '),
    )
    .join(' / ');

/**
 * Each entry names the earlier position of a row or column, and null makes a new one. Positions
 * left out are removed: lines(1, null, 0) swaps two rows around an empty one, lines(2, 0) drops
 * column 1.
 */
const lines = (...sources: readonly (number | null)[]) => sources.map(source => ({ source }));
const merge = { row: 0, column: 0, rows: 2, columns: 2 };

/**
 * In the locked case the first edit leaves one row, '1 2 3'. The second gives two rows of one
 * column, but with a locked cell the table stays 1 by 3: 'x' is written, 'y' has no place, '3' is
 * emptied and the locked '2' stays.
 */
const cases: readonly (readonly [
  name: string,
  size: string,
  edits: readonly DeckOperation[],
  after: string,
])[] = [
  [
    'rows and columns come, go and move',
    'abc/def',
    [{ type: 'table.structure', ...at, rows: lines(1, null, 0), columns: lines(2, 0) }],
    'f d /   / c a',
  ],
  [
    'merged cells hold all texts, and grow with a row inside them',
    'abc/def',
    [
      { type: 'table.structure', ...at, merge },
      { type: 'table.structure', ...at, rows: lines(0, null, 1) },
    ],
    'a+b+d+e2x3 . c / . .  / . . f',
  ],
  [
    'a merged cell keeps its text when its first row goes',
    'abc/def/ghi',
    [
      { type: 'table.structure', ...at, merge: { ...merge, rows: 3 } },
      { type: 'table.structure', ...at, rows: lines(1, 2) },
    ],
    'a+b+d+e+g+h2x2 . f / . . i',
  ],
  [
    'cells out of the middle of a merged one leave the others as they were before',
    'abcd/efgh/ijkl',
    [
      { type: 'table.structure', ...at, merge: { ...merge, rows: 1, columns: 4 } },
      { type: 'table.structure', ...at, merge: { ...merge, column: 1 } },
    ],
    'a+b+c+d f+g2x2 .  / e . . h / i j k l',
  ],
  [
    'a split cell leaves its text in the first',
    'ab/cd',
    [
      { type: 'table.structure', ...at, merge },
      { type: 'table.structure', ...at, split: { row: 1, column: 1 } },
    ],
    'a+b+c+d  /  ',
  ],
  [
    'a cell is divided without moving the others',
    'ab/cd',
    [{ type: 'table.divideCell', ...at, row: 0, column: 0, columns: 2, rows: 2 }],
    'a  b1x2 /   . / c2x1 . d',
  ],
  [
    'cells are divided along those that were divided before, merged ones along their rows and columns',
    'ab/cd/ef',
    [
      { type: 'table.divideCell', ...at, row: 1, column: 0, columns: 2, rows: 1 },
      { type: 'table.divideCell', ...at, row: 0, column: 0, columns: 2, rows: 1 },
      { type: 'table.structure', ...at, merge: { row: 1, column: 0, rows: 2, columns: 2 } },
      { type: 'table.divideCell', ...at, row: 1, column: 0, columns: 1, rows: 2 },
    ],
    'a  b / c+e2x1 . d / 2x1 . f',
  ],
  [
    'a value that isn’t said stays, also beside a new column',
    'ab/cd',
    [
      {
        type: 'table.values',
        ...at,
        values: [
          [null, '', 'x'],
          ['y', null, null],
        ],
      },
    ],
    'a  x / y d ',
  ],
  [
    'values set rows and columns unless a cell is locked',
    'ab/cd',
    [
      { type: 'table.values', ...at, values: [['1', '2', '3']] },
      { type: 'table.values', ...at, values: [['x'], ['y']], lockedCells: [{ row: 0, column: 1 }] },
    ],
    'x 2 ',
  ],
];

for (const [name, size, edits, after] of cases) {
  // The edits run inside the callback, so an operation that throws fails its own case only.
  test(name, () => assert.equal(shown(edited(size, ...edits)), after));
}

test('columns share the width of the slide (960 points) where new ones would leave it', () => {
  const widths = (added: number) => {
    const columns = lines(0, ...Array.from({ length: added }, () => null), 1);
    const { columnWidths } = edited('ab', { type: 'table.structure', ...at, columns });
    return columnWidths.map(Math.round);
  };
  // Two columns share 300 points, and a third of the same 150 brings the table to 450, which still
  // fits.
  assert.deepEqual(widths(1), [150, 150, 150]);
  // Ten columns of 150 would take 1500 points, so all of them, old ones included, shrink to 960 /
  // 10 = 96.
  assert.deepEqual(widths(8), Array(10).fill(96));
});

test('an edge says the same from both sides', () => {
  const style = { borders: { left: { color: '#FF0000', widthPt: 2 }, noneBottom: true } };
  // Only the top right cell is styled; the assertions read its neighbors to the left and below,
  // which share the edges.
  const cells = [{ row: 0, column: 1 }];
  const { rowData } = edited('ab/cd', { type: 'table.cellStyle', ...at, cells, style });
  const [above, below] = rowData.map(row => row.cells);
  assert.equal(above![0]!.borderRight?.color, '#ff0000');
  assert.equal(below![1]!.borderNone.top, true);
});

test('a new row is written in as the text above it looks', () => {
  const cell = { row: 0, column: 0 };
  const bigger: DeckOperation = { type: 'text.format', slideIndex: 0, shapeId: 't', cell, size: 30 };
  // The added row has no text, so the size is read from its paragraph.
  const { rowData } = edited('ab', bigger, { type: 'table.structure', ...at, rows: lines(0, null) });
  assert.equal(rowData[1]!.cells[0]!.paragraphs[0]?.fontSize, 30);
});
