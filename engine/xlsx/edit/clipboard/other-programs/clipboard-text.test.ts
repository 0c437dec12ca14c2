/*
 * Builds small sheets as XML, runs them through the real reader and looks for pieces of the HTML
 * that the clipboard gets. Four tests hand a parsed sheet straight to `htmlOfCells`, which then
 * knows the cells' own formats. The last goes the longer way through `copiedCells` and
 * `shownStyles`, because a table's look and the rows that a filter left out come from there. The
 * patterns match fragments, so other markup may change without breaking them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { copiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { htmlOfCells } from './clipboard-text.ts';
import { shownStyles } from './shown-styles.ts';

test('the lines of a cell stay apart, and in one cell', () => {
  const cell = '<c r="A1" t="inlineStr"><is><t>Net &amp;\nGross</t></is></c>';
  const [sheet] = parseXlsx(sheetFile({ One: `<sheetData><row r="1">${cell}</row></sheetData>` })).sheets;
  const html = htmlOfCells(sheet!, parseRange('A1'), { date1904: false });
  // The ampersand has to come out escaped again, and the line break as a `br` within the same
  // `td`; a second row or cell would fail here.
  assert.match(html!, />Net &amp;<br style="mso-data-placement:same-cell">Gross<\/td>/);
});

test('letters with a look of their own keep it, and numbers the color of their format', () => {
  // The first run has no font of its own and so stays bare text; the second gets a `span`, with
  // `sup` inside it.
  const text =
    '<c r="A1" t="inlineStr"><is><r><t>m</t></r><r><rPr><vertAlign val="superscript"/><sz val="11"/><rFont val="Calibri"/></rPr><t>2</t></r></is></c>';
  // Both cells use the second `xf`, whose number format gives negative numbers parentheses and
  // red. The 7 must follow its `td` directly, without a `span`.
  const money = '<c r="B1" s="1"><v>-7</v></c><c r="C1" s="1"><v>7</v></c>';
  const styles = `<styleSheet ${sheetNamespaces}><fonts count="1"><font/></fonts><fills count="1"><fill/></fills><borders count="1"><border/></borders><cellXfs count="2"><xf/><xf numFmtId="38" applyNumberFormat="1"/></cellXfs></styleSheet>`;
  const file = sheetFile(
    { One: `<sheetData><row r="1">${text}${money}</row></sheetData>` },
    {
      'xl/styles.xml': styles,
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['styles', 'styles.xml'],
      }),
    },
  );
  const html = htmlOfCells(parseXlsx(file).sheets[0]!, parseRange('A1:C1'), { date1904: false })!;
  assert.match(html, />m<span[^>]*><sup>2<\/sup><\/span><\/td>/);
  assert.match(html, /<span style="color:#FF0000">\(7\)<\/span><\/td><td[^>]*>7 ?<\/td>/);
});

test('columns are as wide beside each other as on the sheet', () => {
  const rows = '<sheetData><row r="1"><c r="B1"><v>1</v></c></row></sheetData>';
  // At seven pixels a digit, 20.7109375 digits make 144.98, so 145 pixels. Column A has no width
  // of its own and shows the default, 64.
  const columns = '<cols><col min="2" max="2" width="20.7109375" customWidth="1"/></cols>';
  const [sheet] = parseXlsx(sheetFile({ One: `${columns}${rows}` })).sheets;
  const html = htmlOfCells(sheet!, parseRange('A1:B1'), { date1904: false });
  assert.match(html!, /<col width="64"><col width="145">/);
});

test('what is hidden isn’t in a mail', () => {
  const row = (at: number, cells: string, more = '') => `<row r="${at}"${more}>${cells}</row>`;
  const cell = (at: string) => `<c r="${at}" t="inlineStr"><is><t>${at}</t></is></c>`;
  const rows = `${row(1, cell('A1') + cell('B1'))}${row(2, cell('A2'), ' hidden="1"')}${row(3, cell('A3') + cell('C3'))}`;
  // The merge covers A1:C2, but column B and row 2 are hidden. Two of its columns and one of its
  // rows remain, hence `colspan="2" rowspan="1"`.
  const content = `<cols><col min="2" max="2" width="9" hidden="1"/></cols><sheetData>${rows}</sheetData><mergeCells><mergeCell ref="A1:C2"/></mergeCells>`;
  const [sheet] = parseXlsx(sheetFile({ One: content })).sheets;
  const html = htmlOfCells(sheet!, parseRange('A1:C3'), { date1904: false })!;
  assert.deepEqual(html.match(/(?<=>)[A-C]\d(?=<)/g), ['A1', 'A3', 'C3']);
  assert.match(html, /colspan="2" rowspan="1"/);
});

test('cells of a filtered table take its look along, each that of its own row', () => {
  const rows = [1, 2, 3, 4].map(
    row =>
      `<row r="${row}"${row === 2 ? ' hidden="1"' : ''}><c r="A${row}" t="inlineStr"><is><t>${row}</t></is></c>${row === 1 ? '<c r="B1" t="inlineStr"><is><t>b</t></is></c>' : ''}</row>`,
  );
  // The filter spans rows 1 to 3 and the totals row is 4. Row 2 is hidden, so row 3 is the first
  // data row that is seen.
  const table = `<table ${sheetNamespaces} id="1" name="T" displayName="T" ref="A1:B4" totalsRowCount="1"><autoFilter ref="A1:B3"><filterColumn colId="0"><filters><filter val="3"/></filters></filterColumn></autoFilter><tableColumns count="2"><tableColumn id="1" name="1"/><tableColumn id="2" name="b"/></tableColumns><tableStyleInfo name="TableStyleMedium2" showRowStripes="1"/></table>`;
  const book = parseXlsx(
    sheetFile(
      {
        One: `<sheetData>${rows.join('')}</sheetData><tableParts count="1"><tablePart r:id="rId1"/></tableParts>`,
      },
      {
        'xl/tables/table1.xml': table,
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
      },
    ),
  );
  const [sheet] = book.sheets;
  // The copy closes the gap of the hidden row, so its places differ from the sheet's.
  // `shownStyles` needs `copied` to find the way back to the right row.
  const copied = copiedCells(book, sheet!, [parseRange('A1:B4')]);
  const styles = shownStyles(book, sheet!, new RuleKeeper().of(book, sheet!), copied);
  const html = htmlOfCells(sourceSheet(copied), copied.range, { date1904: false }, styles)!;
  const cells = html.split('<td').slice(1);
  // Takes at most one letter of text and the fill from each cell, in reading order: three rows of
  // two cells. B3 and B4 hold nothing and still appear.
  const shown = cells.map(cell => [/>(.?)<\/td>/.exec(cell)?.[1], /background:(#\w+)/.exec(cell)?.[1]]);
  const [blue, light] = ['#4472C4', '#DAE3F3'];
  assert.deepEqual(shown, [
    ['1', blue],
    ['b', blue],
    ['3', light],
    ['', light],
    ['4', undefined],
    ['', undefined],
  ]);
  // The totals row has no fill, which a cell without any look would show as well. That A4 is bold
  // proves that the look of its row arrived.
  assert.match(cells.at(-2)!, /bold/);
});
