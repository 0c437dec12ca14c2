/*
 * Checks rules for entries from the record that sets them to the judgement of a typed text. Most
 * cases run `set_validation` on a small workbook in memory, then look at the stored formulas, at
 * what the dialog would show, or at which entries are refused. Stored limits are free of the
 * region while typed and shown ones follow it, so several cases use de-DE. The last one takes
 * sample workbooks through showing and storing, and compares how the old and the new rule judge
 * the same entries.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { sampleFiles } from '#test-support/samples.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { brokenRule, listItems } from '#xlsx/validation/check-input.ts';
import { invalidCells } from '#xlsx/validation/invalid-cells.ts';
import { validationAt, validationRules } from '#xlsx/validation/stored-rules.ts';
import { setValidation } from './set-validation.ts';
import { typedValidation } from './typed-validation.ts';

const alert = { style: 'stop', title: '', text: '' } as const;

test('limits are read and shown as the region writes them', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'de-DE' });
  // The formula is typed for B2, the first cell of the range, which is also where the rule's
  // stored formulas count from.
  runRecord(editor, {
    op: 'set_validation',
    at: 'B2:B9',
    type: 'date',
    first: '01.02.2025',
    second: '=C2+1,5',
    alert,
  });
  const [sheet] = editor.book.sheets;
  const rule = validationAt(editor.book, sheet!, 3, 2)!;
  // 45689 is 1 February 2025, so the day was read first. The formula loses its equals sign and
  // gets a decimal point.
  assert.deepEqual([rule.formula1, rule.formula2], ['45689', 'C2+1.5']);
  // Seen from B4, two rows below the rule's first cell, C2 becomes C4 and the comma returns.
  const typed = typedValidation(editor, sheet!, rule, { row: 4, column: 2 });
  assert.deepEqual([typed.first, typed.second], ['01.02.2025', '=C4+1,5']);
  assert.throws(
    () => runRecord(editor, { op: 'set_validation', at: 'B2', type: 'whole', first: '' }),
    /enter a value/,
  );
  // With its two quotes the stored list has 258 characters, one more than is allowed.
  assert.throws(
    () => runRecord(editor, { op: 'set_validation', at: 'B2', type: 'list', first: 'x'.repeat(256) }),
    /delimited/,
  );
});

test('the decimals of a written list follow the region', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'de-DE' });
  runRecord(editor, { op: 'set_validation', at: 'B2', type: 'list', first: '0,5; 1; 2,5%', alert });
  const [sheet] = editor.book.sheets;
  const rule = validationAt(editor.book, sheet!, 2, 2)!;
  // Stored items are separated by commas, so their decimals have to be written with points.
  assert.equal(rule.formula1, '"0.5,1,2.5%"');
  assert.equal(typedValidation(editor, sheet!, rule, { row: 2, column: 2 }).first, '0,5; 1; 2,5%');
  // The same stored list gives other labels in each region, with no change to the rule.
  const labels = (locale: string) => listItems(editor.book, sheet!, 2, 2, locale)!.map(({ label }) => label);
  assert.deepEqual(
    [labels('de-DE'), labels('en-US')],
    [
      ['0,5', '1', '2,5%'],
      ['0.5', '1', '2.5%'],
    ],
  );
  const isTaken = (text: string) => !brokenRule(editor.book, sheet!, 2, 2, text, 'de-DE');
  // '5' is refused: had the list been cut at its decimal commas, it would have become an item of
  // its own.
  assert.deepEqual(['0,5', '2,5%', '5'].map(isTaken), [true, true, false]);
  const names = { op: 'set_validation', at: 'B2', type: 'list', first: 'Weiß, Eva; Roth, Jan' } as const;
  // An item with a comma inside would fall apart into two in the stored list, so it is refused and
  // not changed silently.
  assert.throws(() => runRecord(editor, names), /two items of “Weiß, Eva”/);
});

test('rules name the cells of a table in its place', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  const values = [['Kind'], ['a'], ['b']];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  runRecord(editor, { op: 'create_table', at: 'A1:A3', name: 'Kinds' });
  // The list is on another sheet than the table, so the stored range needs the sheet's name. It
  // starts at row 2, as the heading isn't one of the column's entries.
  runRecord(editor, { op: 'set_validation', at: 'Two!B2', type: 'list', first: '=Kinds[Kind]' });
  runRecord(editor, { op: 'set_validation', at: 'A2:A3', type: 'custom', first: '=LEN([@Kind])<3' });
  const formula = (sheet: number, row: number, column: number) =>
    validationAt(editor.book, editor.book.sheets[sheet]!, row, column)?.formula1;
  // A reference to the table's own row turns into $A2, with a fixed column and a free row. Asked
  // for at A3, the rule still reads $A2, since its formula is stored for its first cell.
  assert.deepEqual([formula(1, 2, 2), formula(0, 3, 1)], ['One!$A$2:$A$3', 'LEN($A2)<3']);
});

test('entries that came before their rule are found', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['red'], ['pink'], [null], [3]] });
  runRecord(editor, { op: 'set_validation', at: 'A1:A9', type: 'list', first: 'red, green, 3' });
  // Only 'pink' in A2 breaks the rule. The number 3 matches the item written as 3, and empty cells
  // pass because blanks are allowed unless the record says otherwise.
  assert.deepEqual(invalidCells(editor.book, editor.book.sheets[0]!), [{ row: 2, column: 1 }]);
});

/** Samples may be damaged beyond reading. */
function openable(file: string): Workbook | undefined {
  try {
    return parseXlsx(new Uint8Array(readFileSync(file)));
  } catch {
    return undefined;
  }
}

test('rules of real workbooks, written anew as the dialog shows them, take the same entries', () => {
  // Covers the kinds of limits: nothing, whole, negative and broken numbers, a word, a date, a
  // time, and a long text for rules on length.
  const entries = ['', '1', '-5', '2.5', 'yes', '1/5/2025', '12:30', 'x'.repeat(40)];
  for (const file of sampleFiles('xlsx')) {
    if (!/\.xls[xm]$/.test(file)) continue;
    const opened = openable(file);
    if (!opened) continue;
    for (const sheet of opened.sheets) {
      // `setValidation` refuses protected sheets.
      if (sheet.protection) continue;
      for (const rule of validationRules(opened, sheet).slice(0, 20)) {
        // Each rule gets a fresh editor, so that rewriting one can't affect the next. `opened`
        // serves as the measure and has to stay as it was read.
        const editor = new WorkbookEditor(opened, { locale: 'en-US' });
        const at = firstCell(rule.ranges);
        // Skips a rule if its first cell answers to another one, as the comparison would then
        // judge the wrong rule. Broken references are left out too, and so are formulas of 258
        // characters or more, which go beyond what a typed list may have.
        if (validationAt(opened, sheet, at.row, at.column) !== rule || /#REF!|^.{258}/.test(rule.formula1))
          continue;
        const typed = typedValidation(editor, sheet, rule, at);
        // `setValidation` has to be called within a step, hence the transaction. Showing and
        // storing both use `at`, so the formulas should come back without a shift.
        editor.transact('', () => setValidation(editor, sheet, rule.ranges, typed, at));
        for (const text of entries) {
          // The first verdict is that of the workbook as read, the second that of the edited one.
          // They tell whether an entry is refused, not for what reason, as a rewritten formula may
          // be spelled differently.
          const judged: readonly boolean[] = [opened, editor.book].map(
            book =>
              brokenRule(
                book,
                book.sheets.find(({ id }) => id === sheet.id)!,
                at.row,
                at.column,
                text,
                'en-US',
              ) !== undefined,
          );
          assert.equal(
            judged[1],
            judged[0],
            `${file} ${sheet.name} ${JSON.stringify(rule.ranges[0])}: ${text}`,
          );
        }
      }
    }
  }
});
