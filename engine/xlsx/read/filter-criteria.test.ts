/*
 * Checks that a hidden row is left out of a selection only where the sheet's filter has criteria.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';
import { parseXlsx } from './workbook.ts';

test('rows that somebody hid belong to a selection, also beside a column whose filter has no button', () => {
  const rows = '<sheetData><row r="3" hidden="1"><c r="A3"><v>1</v></c></row></sheetData>';
  const list = parseRange('A2:A4');
  // Row 3 is hidden both times. A column listed just for its missing button leaves A2:A4 whole;
  // one that filters splits it into A2 and A4.
  for (const [column, shown] of [
    ['<filterColumn colId="0" hiddenButton="1"/>', ['A2:A4']],
    ['<filterColumn colId="0"><filters><filter val="2"/></filters></filterColumn>', ['A2:A2', 'A4:A4']],
  ] as const) {
    const markup = `${rows}<autoFilter ref="A1:A4">${column}</autoFilter>`;
    const [sheet] = parseXlsx(sheetFile({ One: markup })).sheets;
    assert.deepEqual(shownRanges(sheet!, [list]), shown.map(parseRange), column);
  }
});
