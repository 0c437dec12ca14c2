/*
 * Runs two edits in one `editWorkbook` call and checks their calculated values.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { editWorkbook } from './edit-workbook.ts';

test('formulas and numbers of a model mean the same everywhere, and follow each other', async () => {
  // The second edit replaces 12.5 in B1 with 2, so C1 gives 3 * 2 = 6 and not 37.5.
  const values = [['=SUM(1,2)', '12.5', '=A1*B1']];
  const { bytes, book } = await editWorkbook(
    sheetFile({ One: '<sheetData/>' }),
    [
      { op: 'set_cells', at: 'A1', values },
      { op: 'set_cells', at: 'B1', values: [[2]] },
    ],
    'Test',
  );
  // The new file is read again, so the saved values are checked as well as those in memory.
  for (const { sheets } of [book, parseXlsx(bytes)])
    assert.deepEqual(
      ['A1', 'B1', 'C1'].map(at => sheets[0].cells.get(at)?.value),
      [3, 2, 6],
    );
});
