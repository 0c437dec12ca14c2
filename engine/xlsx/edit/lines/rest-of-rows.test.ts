/*
 * Applies sequences of sizing, hiding, showing, fitting and typing to rows that mostly reach the
 * end of the sheet. The resulting pixel heights are checked in the editor, after saving and
 * opening again, and after undoing it all. The size of the saved sheet is limited too, so that an
 * edit can't list a million rows one by one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastRow } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { fittingRows, setLinesHidden, setRowHeight } from './sizes.ts';

/**
 * Row 4 has its own height of 30 points, which is 40 pixels.
 */
const cells =
  '<row r="1"><c r="A1"><v>1</v></c></row><row r="4" ht="30" customHeight="1"><c r="A4"><v>4</v></c></row>';
const file = sheetFile({ One: `<sheetData>${cells}</sheetData>` });
const measure = nodeMeasurer();

/**
 * `points` matters for 'size' only.
 */
type Step = readonly [
  what: 'size' | 'hide' | 'show' | 'fit' | 'type',
  from: number,
  to: number,
  points?: number,
];

/**
 * Samples rows near the top, one in the middle and the last one; a hidden row counts 0.
 */
const heights = ({ sheets: [sheet] }: Workbook) => {
  const { rows } = sheetGeometry(sheet, 7);
  return [1, 2, 4, 5, 900, lastRow].map(row => rows.size(row)).join(' ');
};

test('rows down to the end of the sheet are sized, hidden and shown at the cost of those above', () => {
  // Points become pixels at 4 to 3, so 24 gives 32, and rows without a height have 20. In the last
  // case rows 5 to 899 must stay hidden when the rest is shown, while rows 1 and 2 get 16.
  const cases: readonly (readonly [steps: readonly Step[], pixels: string])[] = [
    [[['size', 1, lastRow, 24]], '32 32 32 32 32 32'],
    [[['size', 5, lastRow, 24]], '20 20 40 32 32 32'],
    [
      [
        ['size', 5, lastRow, 24],
        ['fit', 1, lastRow],
      ],
      '20 20 20 20 20 20',
    ],
    [[['hide', 5, lastRow]], '20 20 40 0 0 0'],
    [[['hide', 2, lastRow]], '20 0 0 0 0 0'],
    [
      [
        ['hide', 2, lastRow],
        ['show', 1, lastRow],
      ],
      '20 20 40 20 20 20',
    ],
    [
      [
        ['hide', 2, lastRow],
        ['show', 4, 5],
      ],
      '20 0 40 20 0 0',
    ],
    [
      [
        ['hide', 2, lastRow],
        ['type', 900, 900],
      ],
      '20 0 0 0 0 0',
    ],
    [
      [
        ['hide', 5, lastRow],
        ['show', 900, lastRow],
        ['size', 1, 2, 12],
      ],
      '16 16 40 0 20 20',
    ],
  ];
  for (const [steps, pixels] of cases) {
    const editor = new WorkbookEditor(parseXlsx(file));
    // The id stays valid while the steps replace the book.
    const [{ id }] = editor.book.sheets;
    for (const [what, from, to, points = 0] of steps) {
      const rows = [{ from, to }];
      if (what === 'size') setRowHeight(editor, id, rows, points);
      else if (what === 'fit') {
        editor.transact('Fit', () => finished(fittingRows(editor, id, rows, measure)));
      } else if (what === 'type') setInput(editor, id, from, 1, '7');
      else setLinesHidden(editor, id, 'row', rows, what === 'hide');
    }
    const which = steps.flat().join(' ');
    assert.equal(heights(editor.book), pixels, which);
    const saved = saveWorkbook(editor.book, parseXlsx(file));
    const part = new OfficePackage(saved).bytes('xl/worksheets/sheet1.xml');
    // Even a few bytes for each of the 1,048,576 rows would go far beyond this limit.
    assert.ok(part.length < 40_000, `${which}: ${part.length} bytes`);
    assert.equal(heights(parseXlsx(saved)), pixels, `${which}, opened again`);
    // One undo for each step leads back to the heights of the file.
    for (const _ of steps) editor.undo();
    assert.equal(heights(editor.book), '20 20 40 20 20 20', `${which}, undone`);
  }
});
