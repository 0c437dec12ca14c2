/*
 * Checks the HTML that copied cells turn into: each test parses a small workbook, runs htmlOfCells
 * over a range and matches a piece of the markup.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { htmlOfCells } from './clipboard-text.ts';

test('the lines of a cell stay apart, and in one cell', () => {
  const cell = '<c r="A1" t="inlineStr"><is><t>Net &amp;\nGross</t></is></c>';
  const [sheet] = parseXlsx(sheetFile({ One: `<sheetData><row r="1">${cell}</row></sheetData>` })).sheets;
  const html = htmlOfCells(sheet!, parseRange('A1'), { date1904: false });
  // Without this style, Excel would put what follows the line break into a row of its own.
  assert.match(html!, />Net &amp;<br style="mso-data-placement:same-cell">Gross<\/td>/);
});

test('columns are as wide beside each other as on the sheet', () => {
  const rows = '<sheetData><row r="1"><c r="B1"><v>1</v></c></row></sheetData>';
  const columns = '<cols><col min="2" max="2" width="20.7109375" customWidth="1"/></cols>';
  const [sheet] = parseXlsx(sheetFile({ One: `${columns}${rows}` })).sheets;
  const html = htmlOfCells(sheet!, parseRange('A1:B1'), { date1904: false });
  // Column A has no stored width and gets 64 pixels; for B, 20.7109375 × 7 is 144.98, hence 145.
  assert.match(html!, /<col width="64"><col width="145">/);
});
