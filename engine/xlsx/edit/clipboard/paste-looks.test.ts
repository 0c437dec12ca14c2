/*
 * Checks what pasting does to looks, values and merged cells, by pasting into small sheets built
 * from markup and then reading the model back. The cases mostly go the same way: parse a sheet,
 * prepare it through a `WorkbookEditor`, take the copy with `copiedCells`, paste, and compare. The
 * copy has to be taken after the preparation, since it is made from the sheet that `editor.sheet`
 * gives at that time. Where a paste must be refused, the tests also compare `editor.book` by
 * identity, so a refusal that left even an equal but new book behind would fail.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';
import { fillingCells } from '#xlsx/edit/data/series/fill.ts';
import { protectSheet } from '#xlsx/edit/protection/protect.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, parseRange, rangeText } from '#xlsx/model/address.ts';
import { inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { copiedCells } from './copied-cells.ts';
import { insertingCopied } from './insert-cells.ts';
import { pastingTable, placedTexts } from './other-programs/paste-table.ts';
import { pasteCells } from './paste-cells.ts';

/**
 * Pastes formats alone; the tests that paste contents spread it and replace `part` with 'values'.
 */
const options = { part: 'formats', operation: 'none', skipBlanks: false, transpose: false } as const;

// In each case `bold` names addresses that must be bold afterwards. Copying A2:C2 to E6 fills
// E6:G6, and its ends E6 and G6 are bold because row 2 is, though no copied cell is stored.
test('blank cells bring along how their row or column looks, and whole columns stay cheap', () => {
  // Column B and row 2 are bold.
  const cases: readonly (readonly [
    how: 'copy' | 'cut' | 'formats',
    from: string,
    to: string,
    bold: string,
  ])[] = [
    ['copy', 'B5', 'F5', 'F5 B5'],
    ['copy', 'F9', 'B9', 'B8'],
    ['copy', 'A2:C2', 'E6', 'E6 G6'],
    ['cut', 'B4:B6', 'F4', 'F4 F6 B7'],
    ['formats', 'B5', 'G5', 'G5'],
    ['formats', 'B1:B1048576', 'H1', 'H1 H900'],
    ['formats', 'A1', 'B1:B1048576', 'C2'],
    ['formats', 'B1', 'A1:XFD1048576', 'A1 F7 XFD1048576'],
  ];
  // Sample addresses for the A1 case below, which keeps those in column B: B5, B7, B8 and B9. C2
  // is bold there through row 2, which the paste over column B must not disturb.
  const looked = ['A1', 'B5', 'B7', 'B8', 'B9', 'C2', 'E6', 'F4', 'F5', 'F6', 'F7', 'G5', 'G6', 'H1', 'H900'];
  for (const [how, from, to, bold] of cases) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
    const [{ id }] = editor.book.sheets;
    // These format a whole column and a whole row of an empty sheet, so the copied cells are
    // blanks that have their look from their line alone.
    for (const area of ['B1:B1048576', 'A2:XFD2'])
      formatRange(editor, id, parseRange(area), { font: { bold: true } });
    const copied = copiedCells(editor.book, editor.sheet(id), [parseRange(from)], how === 'cut');
    if (how === 'formats') pasteSpecial(editor, id, parseRange(to), copied, options);
    else pasteCells(editor, id, parseRange(to), copied);
    const sheet = editor.sheet(id);
    const isBold = (address: string) => {
      const { top, left } = parseRange(address);
      // A stored cell's own style goes before that of its row or column. The fallback lets H900 be
      // checked after a whole column was pasted, whether or not a cell is stored there.
      const index = sheet.cells.at(top, left)?.styleIndex ?? inheritedStyle(sheet, top, left);
      return editor.book.formats.style(index).font.bold === true;
    };
    const which = `${how} ${from} → ${to}`;
    for (const address of bold.split(' ')) assert.ok(isBold(address), `${which}: ${address} is bold`);
    // F9 is plain, and pasting it has to override column B at B9 alone: `bold` for this case still
    // expects B8.
    if (from === 'F9') assert.ok(!isBold('B9'), which);
    if (from === 'A1')
      assert.deepEqual(looked.filter(each => each.startsWith('B')).filter(isBold), [], which);
    // Cutting B4:B6 resets the cells it left, while B7 just below keeps the column's bold.
    if (how === 'cut') assert.ok(!isBold('B5'), `${which}: the place that they left is as new`);
    // Guards the cost: a whole column has 1048576 rows, so a paste that stored a cell for each
    // would go far beyond this limit.
    assert.ok(sheet.cells.size < 20, `${which}: ${sheet.cells.size} cells`);
  }
});

// Column B holds a 1 in B7 and column C holds nothing. After the blank A1 went over both, no cell
// may be stored, so B7 has to go entirely rather than stay as an empty cell.
test('a blank that is pasted over a column stores nothing, and empties what is there', () => {
  const file = sheetFile({ One: '<sheetData><row r="7"><c r="B7"><v>1</v></c></row></sheetData>' });
  const editor = new WorkbookEditor(parseXlsx(file));
  const [{ id }] = editor.book.sheets;
  const copied = copiedCells(editor.book, editor.sheet(id), [parseRange('A1')], false);
  for (const column of ['B1:B1048576', 'C1:C1048576'])
    pasteSpecial(editor, id, parseRange(column), copied, { ...options, part: 'values' });
  assert.equal(editor.sheet(id).cells.size, 0);
});

test('locked cells of a protected sheet keep their look, whatever is pasted or filled over them', () => {
  const content = '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>';
  const file = sheetFile({ One: `${content}<sheetProtection sheet="1"/>`, Two: '<sheetData/>' });
  const editor = new WorkbookEditor(parseXlsx(file));
  const [one, two] = editor.book.sheets;
  // Makes the blank B5 of the second sheet bold through its column, so pasting it would change how
  // locked cells look even though it has no content.
  formatRange(editor, two, parseRange('B1:B1048576'), { font: { bold: true } });
  const copied = copiedCells(editor.book, editor.sheet(two), [parseRange('B5')]);
  const { book } = editor;
  assert.throws(() => pasteSpecial(editor, one, parseRange('A1:A9'), copied, options), UserFacingError);
  assert.throws(() => pasteCells(editor, one, parseRange('A1'), copied), UserFacingError);
  const fill = () => finished(fillingCells(editor, one, parseRange('C1'), parseRange('C1:C9'), 'copy'));
  assert.throws(() => editor.transact('Fill', fill), UserFacingError);
  // The same book object as before the three refused edits, so none of them left a part of its
  // work.
  assert.equal(editor.book, book);
});

// The sheet holds 1, 2, 3 in A1:A3 and 4 in B1. Each case gives source, target, the values found
// and how many of the five merges are left. A1:A3 on D3:E4 needs D3, D4 and D5, so both merges
// there dissolve and 3 remain; on G3:H5 each value meets a merge one row high, so all 5 stay.
test('merged cells take what is pasted once, as a single cell does', () => {
  const places = ['D3:E4', 'D5:E6', 'G3:H3', 'G4:H4', 'G5:H5'];
  const merged = places.map(ref => `<mergeCell ref="${ref}"/>`).join('');
  const file = sheetFile({ One: `<sheetData/><mergeCells>${merged}</mergeCells>` });
  const cases = [
    ['A1', 'D3:E4', 'D3=1', 5],
    ['A1', 'D3:E6', 'D3=1 D5=1', 5],
    ['A1:A3', 'D3:E4', 'D3=1 D4=2 D5=3', 3],
    ['A1:B1', 'D3:E4', 'D3=1 E3=4', 4],
    ['A1:A3', 'G3:H5', 'G3=1 G4=2 G5=3', 5],
  ] as const;
  for (const [from, to, expected, merges] of cases) {
    const editor = new WorkbookEditor(parseXlsx(file));
    runRecord(editor, { op: 'set_cells', at: 'A1', values: [[1, 4], [2], [3]] });
    pasteCells(editor, 1, parseRange(to), copiedCells(editor.book, editor.sheet(1), [parseRange(from)]));
    const found: string[] = [];
    editor.sheet(1).cells.forEachIn(parseRange('D1:H9'), ({ row, column, value }) => {
      if (value !== null) found.push(`${cellAddress(row, column)}=${value}`);
    });
    assert.deepEqual([found.join(' '), editor.sheet(1).merges.length], [expected, merges], to);
  }
});

// Each case gives the copied line, where it is inserted, whether it was cut, the merges afterwards
// and row 2 from B to E. Copying column D to D1 widens B1:D1 to B1:E1 and repeats 2028, whereas
// cutting D to C1 only reorders the years. Column E lies outside the heading, and putting it at C1
// ends that merge.
test('a heading above several columns, or beside several rows, goes on over a line that is put among them', () => {
  const file = sheetFile({
    One: '<sheetData/><mergeCells count="2"><mergeCell ref="B1:D1"/><mergeCell ref="A2:A4"/></mergeCells>',
  });
  const cases = [
    ['D1:D1048576', 'D1', false, 'B1:E1 A2:A4', '2026,2027,2028,2028'],
    ['B1:B1048576', 'C1', false, 'B1:E1 A2:A4', '2026,2026,2027,2028'],
    ['D1:D1048576', 'C1', true, 'B1:D1 A2:A4', '2026,2028,2027,'],
    ['A3:XFD3', 'A3', false, 'B1:D1 A2:A5', '2026,2027,2028,'],
    ['A2:XFD2', 'A3', false, 'B1:D1 A2:A5', '2026,2027,2028,'],
    ['E1:E1048576', 'C1', false, 'A2:A4', '2026,,2027,2028'],
  ] as const;
  for (const [from, to, cut, merges, years] of cases) {
    const editor = new WorkbookEditor(parseXlsx(file));
    const values = [
      ['', 'Rates'],
      ['Single', 2026, 2027, 2028],
    ];
    runRecord(editor, { op: 'set_cells', at: 'A1', values });
    const copied = copiedCells(editor.book, editor.sheet(1), [parseRange(from)], cut);
    const { top: row, left: column } = parseRange(to);
    editor.transact('Insert', () => finished(insertingCopied(editor, 1, { row, column }, copied, 'right')));
    const { cells, merges: found } = editor.sheet(1);
    const at = (address: string) => cells.get(address)?.value ?? null;
    // A missing value joins as empty text, hence the gaps in `years`. B1 keeps the heading while
    // C1 and A3 stay empty: a copied line must not repeat the text of a heading that now spans it.
    assert.deepEqual(
      [found.map(rangeText).join(' '), ['B2', 'C2', 'D2', 'E2'].map(at).join(), at('B1'), at('C1'), at('A3')],
      [merges, years, 'Rates', null, null],
      `${from} ${to}`,
    );
  }
});

// Two ways keep the merge A3:B3: an ordinary paste on a protected sheet, and a paste of values on
// an unprotected one. The single 5 fits into A3, but 5 and 6 side by side would put the 6 into B3,
// beneath the merge, so that paste must throw.
test('merged cells that stay hide nothing that is pasted', async () => {
  const row = '<row r="1"><c r="A1"><v>5</v></c><c r="B1"><v>6</v></c></row>';
  const merged = '<mergeCells count="1"><mergeCell ref="A3:B3"/></mergeCells>';
  for (const isProtected of [false, true]) {
    const editor = new WorkbookEditor(
      parseXlsx(sheetFile({ One: `<sheetData>${row}</sheetData>${merged}` })),
    );
    const [{ id }] = editor.book.sheets;
    // Unlocks the cells before the sheet is protected; otherwise the first paste would be refused
    // for the lock and the merge would never be put to the test.
    formatRange(editor, id, parseRange('A1:C9'), { protection: { locked: false } });
    if (isProtected) await protectSheet(editor, id, { allow: [] });
    const paste = (from: string, to: string) => {
      const copied = copiedCells(editor.book, editor.sheet(id), [parseRange(from)]);
      if (isProtected) pasteCells(editor, id, parseRange(to), copied);
      else pasteSpecial(editor, id, parseRange(to), copied, { ...options, part: 'values' });
    };
    paste('A1', 'A3:B3');
    const { cells, merges } = editor.sheet(id);
    assert.deepEqual([cells.get('A3')?.value, cells.get('B3')?.value ?? null, merges.length], [5, null, 1]);
    // Taken after the paste that succeeds, so the comparison at the end covers the two refused
    // ones alone.
    const { book } = editor;
    assert.throws(() => paste('A1:B1', 'A3'), UserFacingError);
    // Texts from another program meet the same rule: 'b' would land in the covered B3.
    const texts = pastingTable(editor, id, { row: 3, column: 1 }, placedTexts([['a', 'b']]));
    assert.throws(() => editor.transact('Paste', () => finished(texts)), UserFacingError);
    assert.equal(editor.book, book);
  }
});
