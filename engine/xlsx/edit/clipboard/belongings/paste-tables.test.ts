/*
 * Runs copies and cuts of a small table through the real paste commands and checks what stands in
 * the workbook afterwards. Tests that need the table start from the same fixture, which hands out
 * the editor, a paste from the first sheet, a reader for single values and a list of tables taken
 * from a saved file. They then change a price and look at the results, which shows which cells a
 * pasted formula really reads. The tests on contents of other programs start from an empty sheet
 * and paste within a step of their own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pastingTable } from '#xlsx/edit/clipboard/other-programs/paste-table.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { setColumnFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tableFilter } from '#xlsx/filters/filter-place.ts';
import { parseRange, position, rangeText } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

/** A table of pens and ink, whose sum and whose places a second sheet tells. */
function withStock() {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  const values = [
    ['Item', 'Price', 'Twice'],
    ['pen', 2, null],
    ['ink', 5, null],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  runRecord(editor, { op: 'create_table', at: 'A1:C3', name: 'Stock' });
  runRecord(editor, { op: 'set_cells', at: 'C2', values: [['=[@Price]*2'], ['=[@Price]*2']] });
  // Row 1, column 1 of the second sheet: 4 + 10 = 14, the number that later tests watch to see
  // whether the name still leads to the table.
  setInput(editor, 2, 1, 1, '=SUM(Stock[Twice])');
  // The source is always the first sheet, whatever sheet the cells go to.
  const paste = (from: string, sheet: number, to: string, cut: boolean) =>
    pasteCells(
      editor,
      sheet,
      parseRange(to),
      copiedCells(editor.book, editor.book.sheets[0], [parseRange(from)], cut),
    );
  const valueAt = (sheet: number, place: string) => {
    const { row, column } = position(place);
    return editor.sheet(sheet).cells.at(row, column)?.value;
  };
  // Saves and reads the file again, so the names and ranges come from the stored markup and not
  // from the editor's own list of tables.
  const tables = () =>
    parseXlsx(saveWorkbook(editor.book, opened)).sheets.map(sheet =>
      sheet.tables.map(({ name, range }) => `${name} ${rangeText(range)}`),
    );
  return { editor, paste, valueAt, tables };
}

test('a table that is cut moves with its name, on its sheet and to another one', () => {
  const { editor, paste, valueAt, tables } = withStock();
  // The target B2:D4 overlaps the old place A1:C3. That is allowed, since a table that is moving
  // doesn't stand in its own way.
  paste('A1:C3', 1, 'B2', true);
  assert.deepEqual(tables(), [['Stock B2:D4'], []]);
  // The cut range is larger than the table, which lies one row and one column inside it. Pasted at
  // C3, the table therefore starts at D4.
  paste('A1:E9', 2, 'C3', true);
  assert.deepEqual(tables(), [[], ['Stock D4:F6']]);
  // E5 is now the price of the pen: 10 * 2 + 5 * 2 = 30, so the sum still reads the table on its
  // new sheet.
  setInput(editor, 2, 5, 5, '10');
  assert.equal(valueAt(2, 'A1'), 30);
  // One undo for the input and one for each of the two pastes.
  editor.undo();
  editor.undo();
  editor.undo();
  assert.deepEqual([tables(), valueAt(2, 'A1')], [[['Stock A1:C3'], []], 14]);
});

test('a table that is copied becomes one of its own; among the cells of another table it is plain cells', () => {
  const { editor, paste, valueAt, tables } = withStock();
  paste('A1:C3', 1, 'A6', false);
  assert.deepEqual(tables(), [['Stock A1:C3', 'Stock2 A6:C8'], []]);
  // B7 is the pen's price in the copy. Only C7 follows, to 20; C2 and the sum over the first table
  // keep 4 and 14.
  setInput(editor, 1, 7, 2, '10');
  assert.deepEqual([valueAt(1, 'C7'), valueAt(1, 'C2'), valueAt(2, 'A1')], [20, 4, 14]);
  // B7:D9 would meet the copy at A6:C8, so no third table comes into being.
  paste('A1:C3', 1, 'B7', false);
  assert.equal(tables()[0]!.length, 2);
});

test('copied rows of a table calculate from their own cells', () => {
  const { editor, paste } = withStock();
  const shown = (sheet: number, range: string) => {
    const found: unknown[] = [];
    editor.sheet(sheet).cells.forEachIn(parseRange(range), ({ value }) => found.push(value));
    return found;
  };
  paste('A3:C3', 2, 'B2', false);
  setInput(editor, 2, 2, 3, '7');
  assert.deepEqual(shown(2, 'B2:D2'), ['ink', 7, 14]);
  // The price column between these two is not copied, so a formula here would have no price beside
  // it. The results 4 and 10 are pasted instead.
  const columns = ['A2:A3', 'C2:C3'].map(range => parseRange(range));
  pasteCells(editor, 2, parseRange('B6'), copiedCells(editor.book, editor.book.sheets[0], columns));
  assert.deepEqual(shown(2, 'B6:C7'), ['pen', 4, 'ink', 10], 'or keep results that can’t follow');
  // Gives 2 + 1 = 3. Copied together with A2 but without B2, it too arrives as its result.
  setInput(editor, 1, 2, 5, '=B2+1');
  const beside = ['A2', 'E2'].map(range => parseRange(range));
  pasteCells(editor, 2, parseRange('B9'), copiedCells(editor.book, editor.book.sheets[0], beside));
  assert.deepEqual(shown(2, 'B9:C9'), ['pen', 3]);
  const place = tableFilter(editor.book, editor.sheet(1).tables[0])!;
  // Column 0 is Item, so the filter leaves only the ink row. It then lands right below the
  // headings, in row 13.
  setColumnFilter(editor, 1, place, 0, { kind: 'values', texts: ['ink'], blanks: false, dates: [] });
  paste('A1:C3', 2, 'B12', false);
  assert.deepEqual(shown(2, 'B13:D13'), ['ink', 5, 10], 'also where a filter left out others');
});

test('formulas of a table that become plain cells elsewhere calculate from the cells beside them', () => {
  const { editor, paste, valueAt } = withStock();
  const copied = copiedCells(editor.book, editor.book.sheets[0]!, [parseRange('A1:C3')]);
  const plain = { operation: 'none', skipBlanks: false, transpose: false } as const;
  pasteSpecial(editor, 1, parseRange('A11'), copied, { part: 'formulas', ...plain });
  paste('A2:C3', 1, 'A21', false);
  paste('A3:C3', 1, 'A4', false);
  // Rows 12 and 21 hold the pen of each pasted block. With a price of 7 beside it, each formula
  // must give 14, where the table's own row would give 4.
  for (const row of [12, 21, 4]) setInput(editor, 1, row, 2, '7');
  assert.deepEqual([valueAt(1, 'C12'), valueAt(1, 'C21')], [14, 14]);
  // A4:C4 touches the last row of the table, and there the formula keeps naming it.
  const below = editor.sheet(1).cells.get('C4')?.formula;
  assert.match(below!, /Stock\[/, 'right below, the table goes on');
});

test('a copy of a table that an XML file fills is an ordinary table', () => {
  const { editor, paste } = withStock();
  const [{ part }] = editor.book.sheets[0].tables;
  // Marks the table and each of its columns the way an XML mapping does, so that there is
  // something for the copy to lose.
  const fromFile = (root: LosslessNode) => {
    setAttribute(root, 'tableType', 'xml');
    const source = { mapId: '1', xpath: '/a/b', xmlDataType: 'string' };
    for (const column of walk(root, 'tableColumn')) {
      setAttribute(column, 'uniqueName', 'Item');
      column.children.push(create('xmlColumnPr', source));
    }
    return true;
  };
  editor.transact('Map', () => editPart(editor, part, fromFile));
  paste('A1:C3', 2, 'C6', false);
  const markup = (sheet: number) =>
    new TextDecoder().decode(editor.book.package.partPeek(editor.sheet(sheet).tables[0]!.part));
  // The original must keep its marks, which shows that the copy was changed on a tree of its own.
  assert.match(markup(1), /tableType="xml".*mapId="1"/s);
  assert.doesNotMatch(markup(2), /tableType|uniqueName|mapId/);
});

test('nothing that is pasted merges cells of a table', () => {
  const { editor, paste } = withStock();
  setInput(editor, 1, 10, 1, 'wide');
  runRecord(editor, { op: 'merge_cells', at: 'A10:B10', how: 'plain' });
  // Merged cells would land on A2:B2, inside the table.
  paste('A10:B10', 1, 'A2', false);
  // The same attempt with a cell from another program that spans two columns, at A3:B3.
  const web = [{ row: 0, column: 0, text: 'web', columns: 2 }];
  editor.transact('Paste', () => void finished(pastingTable(editor, 1, position('A3'), web)));
  assert.deepEqual(editor.sheet(1).merges.map(rangeText), ['A10:B10']);
});

test('texts of other programs stay texts, whatever they look like', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  // Each of these but the last would change if it were read as input: zeros lost, a date, a number
  // in exponent form, digits beyond what a double holds, a formula, and a formula that can't be
  // parsed.
  const texts = ['00123', '1-2', '3E5', '4012888888881881234', '=1+1', '=(', 'a'];
  // Two ways to say that a cell is text: column A through the number format @, column B through a
  // flag.
  const cells = texts.flatMap((text, row) => [
    { row, column: 0, text, look: { numberFormat: '@' } },
    { row, column: 1, text, isText: true as const },
  ]);
  editor.transact('Paste', () => void finished(pastingTable(editor, 1, position('A1'), cells)));
  for (const column of ['A', 'B']) {
    const pasted = texts.map((_, row) => editor.sheet(1).cells.get(`${column}${row + 1}`)!);
    assert.deepEqual(
      pasted.map(({ value, formula }) => formula ?? value),
      texts,
      column,
    );
    // The last text is a plain letter, which nothing could take for a number or formula, so it
    // needs no quote prefix.
    assert.equal(pasted.at(-1)!.style.quotePrefix, false);
  }
});

test('letters that other programs raised stay so, and leave numbers as they are', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  // The first run has no font of its own, while the second only says that it is raised.
  const raised = (text: string) => [{ text }, { text: '2', font: { verticalAlign: 'superscript' as const } }];
  const cells = ['m', '1'].map((text, row) => ({
    row,
    column: 0,
    text: `${text}2`,
    letters: raised(text),
    look: { font: { bold: true } },
  }));
  editor.transact('Paste', () => void finished(pastingTable(editor, 1, position('A1'), cells)));
  const [text, number] = ['A1', 'A2'].map(at => editor.sheet(1).cells.get(at)!);
  // The raised run has to repeat the bold of the cell, because it brings its own font. The run
  // without one leaves it to the cell.
  assert.deepEqual(
    text!.richText!.map(({ text, font }) => [text, font?.verticalAlign, font?.bold]),
    [
      ['m', undefined, undefined],
      ['2', 'superscript', true],
    ],
  );
  // A raised 2 after a 1 still reads as 12, and a number has no runs of letters.
  assert.deepEqual([number!.value, number!.richText], [12, undefined]);
});

test('a total that leaves out the name of its table goes on giving it outside', () => {
  for (const cut of [true, false]) {
    const { editor, paste, valueAt } = withStock();
    const cell = editor.sheet(1).cells.get('C3')!;
    // The formula names only a column, which is enough inside the table. At F9 it has to find the
    // same prices, 2 + 5 = 7, whether it was cut or copied.
    editor.transact('Total', () => editor.putCell(1, { ...cell, formula: 'SUM([Price])', uncached: true }));
    paste('C3', 1, 'F9', cut);
    assert.equal(valueAt(1, 'F9'), 7);
  }
});
