/*
 * Two areas after each other are formatted, the first in italics and the second in bold, and
 * sampled cells are compared with what the ranges say by themselves. A look is read from the
 * stored cell, or else from the row or column that a blank cell inherits from. The same samples
 * are read once more from the saved file.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, rangeHolds } from '#xlsx/model/address.ts';
import { inheritedStyle } from '#xlsx/model/blank-cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { formatRange } from './format.ts';

/**
 * Lines at both ends of the sheet, near where the areas begin and end; comparing the whole sheet
 * would mean over 17 billion cells.
 */
const rows = [1, 2, 3, 1_048_575, 1_048_576];
const columns = [1, 2, 3, 4, 16_383, 16_384];
const content = '<sheetData><row r="1"><c r="A1"><v>1</v></c><c r="C1"><v>3</v></c></row></sheetData>';

const looks = ({ sheets: [sheet], formats }: Workbook) =>
  rows.flatMap(row =>
    columns.map(column => {
      const index = sheet.cells.at(row, column)?.styleIndex ?? inheritedStyle(sheet, row, column);
      const { font } = formats.style(index);
      return { row, column, bold: font.bold === true, italic: font.italic === true };
    }),
  );

test('areas to the end of the sheet are formatted exactly, without storing their blank cells', () => {
  const areas = ['A1:A1048576', 'B2:B1048576', 'B2:D1048576', 'B2:XFD2', 'A3:XFD1048576', 'B3:XFD1048576'];
  // Six areas with eight partners each make 48 pairs, an area with itself among them. The second
  // change starts from the row and column formats that the first one left.
  const pairs = areas.flatMap(one => [...areas, 'A1:XFD1048576', 'B2:C3'].map(other => [one, other]));
  for (const [italic, bold] of pairs) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: content })));
    const [{ id }] = editor.book.sheets;
    formatRange(editor, id, parseRange(italic), { font: { italic: true } });
    formatRange(editor, id, parseRange(bold), { font: { bold: true } });
    const wanted = rows.flatMap(row =>
      columns.map(column => ({
        row,
        column,
        bold: rangeHolds(parseRange(bold), row, column),
        italic: rangeHolds(parseRange(italic), row, column),
      })),
    );
    const which = `${italic}, then ${bold}`;
    assert.deepEqual(looks(editor.book), wanted, which);
    // B2:D1048576 alone spans more than three million cells.
    assert.ok(editor.sheet(id).cells.size < 20, `${which}: ${editor.sheet(id).cells.size} cells`);
    const saved = saveWorkbook(editor.book, parseXlsx(sheetFile({ One: content })));
    assert.deepEqual(looks(parseXlsx(saved)), wanted, `${which}, opened again`);
  }
});
