/*
 * Checks that copying, pasting, filling, finding and splitting leave out rows that a filter hides,
 * while cutting takes them along. Each test starts from a fresh list whose filter leaves rows 1,
 * 3, 5, 7 and 9 seen, changes it through the editor, and then reads a column back as one string.
 * Copies pass through copiedCells, which closes up the seen rows, and pasteCells, which spreads
 * them again over the rows seen at the target.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { fillingByExample } from '#xlsx/edit/data/examples/fill-by-example.ts';
import { setColumnFilter, toggleAutoFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { findCells } from '#xlsx/edit/data/find/find-cells.ts';
import { TextPattern } from '#xlsx/edit/data/find/text-pattern.ts';
import { listedRules } from '#xlsx/edit/data/rules/listed-rules.ts';
import { addRule } from '#xlsx/edit/data/rules/rule-commands.ts';
import { fillSeries } from '#xlsx/edit/data/series/series.ts';
import { usualSigns } from '#xlsx/edit/data/tools/entered-fields.ts';
import { splittingToColumns } from '#xlsx/edit/data/tools/text-to-columns.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { lastRow, parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { copiedCells } from './copied-cells.ts';
import { pasteCells } from './paste-cells.ts';

/** Numbers 1 to 8 in rows 2 to 9, of which a filter shows the odd rows' 2, 4, 6 and 8. */
function filtered() {
  // Row 1 holds 0 and serves as the filter's header; below it each value is one less than its row,
  // so A3 holds 2.
  const rows = Array.from(
    { length: 9 },
    (_, at) => `<row r="${at + 1}"><c r="A${at + 1}"><v>${at}</v></c></row>`,
  );
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>` })));
  const [{ id }] = editor.book.sheets;
  addRule(editor, id, [parseRange('A2:A9')], {
    test: { kind: 'average', above: true },
    format: { bold: true },
  });
  toggleAutoFilter(editor, id, parseRange('A1:A9'));
  const even = ['2', '4', '6', '8'];
  const place = sheetFilter(editor.book, editor.sheet(id))!;
  setColumnFilter(editor, id, place, 0, { kind: 'values', texts: even, blanks: false, dates: [] });
  // Reads rows 1 to 10 as one string with "-" for an empty cell, so a position in it tells the row
  // as long as the values have one character.
  const column = (number: number) =>
    Array.from({ length: 10 }, (_, at) => editor.sheet(id).cells.valueAt(at + 1, number) ?? '-').join('');
  return { editor, id, column };
}

test('rows that a filter left out are neither copied nor written', () => {
  const { editor, id, column } = filtered();
  // Rows 3, 5, 7 and 9 close up into an area of four rows, 3 to 6, holding 2, 4, 6 and 8.
  const copied = copiedCells(editor.book, editor.sheet(id), [parseRange('A3:A9')]);
  pasteCells(editor, id, parseRange('C3'), copied);
  assert.equal(column(3), '--2-4-6-8-', 'each beside its own');
  // The rule reaches just the rows written to; the hidden C4, C6 and C8 stay out of its ranges.
  assert.equal(listedRules(editor.book, editor.sheet(id))[0].ranges, 'A2:A9 C3 C5 C7 C9');
  // No row is hidden from 12 on, so the four values fill D12 to D15 without gaps and the last, 8,
  // lands in row 15.
  pasteCells(editor, id, parseRange('D12'), copied);
  assert.equal(editor.sheet(id).cells.valueAt(15, 4), 8, 'below the list they close up');
  const upToHidden = copiedCells(editor.book, editor.sheet(id), [parseRange('A3:A4')]);
  assert.equal(upToHidden.range.bottom, 3, 'nor those behind the last one that is seen');
  const one = copiedCells(editor.book, editor.sheet(id), [parseRange('A3')]);
  // A single cell fills the whole target, but again just its seen rows, the header's row 1 among
  // them.
  pasteCells(editor, id, parseRange('E1:E9'), one);
  assert.equal(column(5), '2-2-2-2-2-');
});

test('a filter goes with its list when that is cut, also to another sheet', () => {
  const hidden = (editor: WorkbookEditor, sheet: number) =>
    Array.from({ length: 14 }, (_, at) => at + 1).filter(row => editor.sheet(sheet).hiddenRows.has(row));
  for (const isElsewhere of [false, true]) {
    const { editor, id } = filtered();
    // The new sheet is a step of its own, so the single undo below takes back the paste and not
    // the sheet.
    const home = isElsewhere ? insertSheet(editor).id : id;
    pasteCells(
      editor,
      home,
      parseRange('B4'),
      copiedCells(editor.book, editor.sheet(id), [parseRange('A1:A9')], true),
    );
    // From A1 to B4 is three rows down, so hidden rows 2, 4, 6 and 8 become 5, 7, 9 and 11; the
    // exact list also proves that the old ones are shown again.
    assert.deepEqual(hidden(editor, home), [5, 7, 9, 11]);
    if (isElsewhere)
      assert.deepEqual([hidden(editor, id), sheetFilter(editor.book, editor.sheet(id))], [[], undefined]);
    editor.undo();
    assert.deepEqual(hidden(editor, id), [2, 4, 6, 8]);
  }
});

test('series count the rows that are seen, and a text is found in these alone', () => {
  const { editor, id, column } = filtered();
  setInput(editor, id, 3, 2, '1');
  // The step counts seen rows, not sheet rows: row 5 gets 2, where counting every row would give
  // 3.
  fillSeries(editor, id, parseRange('B3:B9'), { kind: 'linear', down: true, step: 1 });
  assert.equal(column(2), '--1-2-3-4-');
  const pattern = new TextPattern('*', { matchCase: false, wholeWords: false, wholeCell: true });
  const search = { pattern, within: [parseRange('A2:A9')], most: 99 };
  // With `unfiltered` set, the search keeps to rows that the filter lets through; without it, all
  // eight cells of A2:A9 are found.
  const rows = (unfiltered: boolean) =>
    findCells(editor, [editor.sheet(id)], { ...search, unfiltered }).map(({ row }) => row);
  assert.deepEqual([rows(true), rows(false).length], [[3, 5, 7, 9], 8]);
});

test('texts are split, and columns filled by example, in the rows that are seen', () => {
  const { editor, id, column } = filtered();
  for (let row = 2; row <= 9; row++) setInput(editor, id, row, 2, `${row}-x`);
  const target = { formats: ['general', 'skip'], signs: usualSigns } as const;
  const cuts = { kind: 'delimited', delimiters: '-', qualifier: '"', consecutive: false } as const;
  const split = () => finished(splittingToColumns(editor, id, parseRange('B2:B9'), cuts, target));
  editor.transact('Split', split);
  // Seen rows keep the part before the dash, the second part being skipped; hidden ones still hold
  // their whole text, such as 2-x in row 2.
  assert.equal(column(2), '-2-x34-x56-x78-x9-');
  // The apostrophe enters the rest as text. The example beside A3, which holds 2, teaches "the
  // value in A, then an exclamation mark".
  setInput(editor, id, 3, 3, "'2!");
  editor.transact('Fill', () => finished(fillingByExample(editor, id, parseRange('C2:C9'))));
  assert.equal(column(3), '--2!-4!-6!-8!-');
});

test('of rows that a filter left, formulas about other rows bring their results, and others go on to calculate', () => {
  const { editor, id } = filtered();
  for (let row = 3; row <= 9; row += 2) {
    // This sum reads rows above its own, some of them hidden, so only its result can come along: 1
    // + 2 + 3 + 4 = 10 in row 5.
    setInput(editor, id, row, 2, `=SUM(A2:A${row})`);
    // This one reads its own row and a fixed cell, so it stays a formula: pasted into row 20, A3
    // becomes E20 and $A$9 stays.
    setInput(editor, id, row, 3, `=A${row}*$A$9`);
  }
  const copied = copiedCells(editor.book, editor.sheet(id), [parseRange('A3:C9')]);
  pasteCells(editor, id, parseRange('E20'), copied);
  const { cells } = editor.sheet(id);
  const pasted = [20, 21, 22, 23].map(row => [cells.at(row, 6)?.value, cells.at(row, 7)?.formula]);
  assert.deepEqual(pasted, [
    [3, 'E20*$A$9'],
    [10, 'E21*$A$9'],
    [21, 'E22*$A$9'],
    [36, 'E23*$A$9'],
  ]);
});

test('whole columns of a filtered list are put down once', () => {
  const { editor, id, column } = filtered();
  const whole = (left: number) => ({ top: 1, bottom: lastRow, left, right: left });
  // Copying ends at the last used row, so five values come along although the range reaches the
  // sheet's end.
  pasteCells(editor, id, whole(3), copiedCells(editor.book, editor.sheet(id), [whole(1)]));
  assert.equal(column(3), '0-2-4-6-8-');
  // Were the five values repeated down the column, rows 10 and 11 would be filled too.
  assert.equal(editor.sheet(id).cells.valueAt(11, 3), null);
});
