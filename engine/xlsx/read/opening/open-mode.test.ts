/*
 * Sets budgets just at and just below the estimates for one generated workbook and checks which
 * mode comes out. The limits are computed with the estimate function itself, so they follow the
 * size of the file.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import {
  countXlsxFormulas,
  XlsxMemoryBudgetError,
  xlsxOpenMemoryEstimate,
  xlsxOpenMode,
} from './open-mode.ts';

const formulas = '<c><f>1</f></c><x:c><x:f/><v>1</v></x:c><formula>f</formula><fill/>'.repeat(40_000);
const bytes = sheetFile({ One: `<sheetData>${formulas}</sheetData>` });

test('a workbook opens as the memory allows', () => {
  // Each of the 40,000 repeats has two elements that count, `<f>` and `<x:f/>`; `<formula>` and
  // `<fill/>` merely begin with the letter.
  assert.equal(countXlsxFormulas(bytes), 80_000);
  const at = (scale: number) => xlsxOpenMemoryEstimate(bytes, scale);
  // One byte below `at(10)`, the value scale of 4 would fit, but 80,000 formulas at 4096 bytes add
  // some 328 MB, so viewing is what remains.
  const cases: [modelBytes: number, 'edit' | 'view' | undefined][] = [
    [Number.POSITIVE_INFINITY, 'edit'],
    [at(10), 'edit'],
    [at(10) - 1, 'view'],
    [at(2) - 1, undefined],
  ];
  for (const [modelBytes, mode] of cases) {
    const open = () => xlsxOpenMode(bytes, { modelBytes, xmlScale: 10, valueXmlScale: 4, viewXmlScale: 2 });
    if (mode) assert.equal(open(), mode);
    else assert.throws(open, XlsxMemoryBudgetError);
  }
  // Exactly the room that values and formulas take together: the limit itself still allows
  // editing.
  const roomForValues = at(4) + 80_000 * 4096;
  assert.equal(xlsxOpenMode(bytes, { modelBytes: roomForValues, xmlScale: 1000, valueXmlScale: 4 }), 'edit');
});
