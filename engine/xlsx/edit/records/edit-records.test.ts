// Every edit of the table, as scripts and the agent ask for it: done, saved, read again, taken back.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { faultsOf, withOtherFields } from '#test-support/agent/other-fields.ts';
import { isDone, malformedParts, withForbiddenSigns } from '#test-support/documents/forbidden-signs.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { differences } from '#tools/sheets/workbook-differences.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { position, rangeText } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import type { Case, Op } from './edit-case.ts';
import { editCases, list } from './edit-cases.ts';
import { type SheetEditRecord, sheetEditKinds } from './edit-kinds.ts';
import { placeChecks } from './record-place.ts';
import { assertExact, runRecord } from './run-record.ts';

/**
 * Gives the value and the formula of one cell on the first sheet, so that a case may name either:
 * a cell with the formula `B1*2` is found by its result or by `=B1*2`. A missing cell gives null
 * and undefined, which lets a case ask for emptiness with null.
 */
function held({ sheets: [sheet] }: Workbook, at: string): readonly unknown[] {
  const { row, column } = position(at);
  const cell = sheet!.cells.at(row, column);
  return [cell?.value ?? null, cell?.formula && `=${cell.formula}`];
}

test('a typed "$" is the money of the region', () => {
  for (const [locale, code] of [
    ['en-US', '"$"#,##0.00'],
    ['de-DE', '#,##0.00\\ "€"'],
  ] as const) {
    // The locale is set when the editor is made, so each needs its own. The same typed `$#,##0.00`
    // keeps its sign in front for en-US, and for de-DE becomes a euro sign behind an escaped
    // space.
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale });
    runRecord(editor, { op: 'format_cells', at: 'A1', numberFormat: '$#,##0.00' });
    assert.equal(editor.book.sheets[0].cells.at(1, 1)?.style.numberFormat, code);
  }
});

// Each case goes through apply, save, read again and undo, with a workbook parsed afresh so that
// no case sees the edits of another.
test('every kind of edit is in the saved file, and one step takes it back', () => {
  const file = sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' });
  for (const [op, given] of Object.entries(editCases)) {
    // An op may have one case or a list of them; wrapping and flattening makes both a list.
    for (const { after = [], edit, cells = {}, holds, isView } of [given].flat() as readonly Case<Op>[]) {
      const opened = parseXlsx(file);
      const editor = new WorkbookEditor(opened, { locale: 'en-US' });
      // These go before the snapshot is taken, because the single undo below must lead back to the
      // prepared workbook and not to the empty one.
      for (const each of [list, ...after]) runRecord(editor, each);
      const before = editor.book;
      // Going through `Object.entries` loses which fields belong to which op, hence the cast;
      // `assertExact` then looks at the record at run time.
      const record = { op, ...edit } as SheetEditRecord;
      assertExact(record);
      runRecord(editor, record);
      // Compares identity, not content: an edit has to put a new book in the editor, and `before`
      // stays at hand for the comparison after the undo.
      assert.notEqual(editor.book, before, op);
      // Saving takes the workbook as first opened along with the edited one, so `opened` must be
      // kept for every save of this case.
      const again = parseXlsx(saveWorkbook(editor.book, opened));
      assert.deepEqual(differences(editor.book, again), [], op);
      for (const [at, wanted] of Object.entries(cells)) {
        const found = held(again, at);
        assert.ok(found.includes(wanted), `${op}: ${at} holds ${JSON.stringify(found)}`);
      }
      if (holds) assert.ok(holds(again), op);
      // Cases marked as views end here, with their saved result checked but no undo asked of them.
      if (isView) continue;
      editor.undo();
      assert.deepEqual(differences(editor.book, before), [], `${op}, undone`);
      // Comparing the saved files as well catches leftovers that `differences` doesn't report.
      assert.deepEqual(saveWorkbook(editor.book, opened), saveWorkbook(before, opened), `${op}, undone`);
    }
  }
});

test('texts with signs that XML has no place for leave every part readable', () => {
  const file = sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' });
  for (const [op, given] of Object.entries(editCases))
    for (const { after = [], edit } of [given].flat() as readonly Case<Op>[])
      for (const record of withForbiddenSigns(edit)) {
        const opened = parseXlsx(file);
        const editor = new WorkbookEditor(opened, { locale: 'en-US' });
        for (const each of [list, ...after]) runRecord(editor, each);
        // A record for which `isDone` gives false is passed over, so the check of the parts below
        // concerns just the edits that went through.
        if (!isDone(() => runRecord(editor, { op, ...record } as SheetEditRecord))) continue;
        const saved = saveWorkbook(editor.book, opened);
        assert.deepEqual(malformedParts(saved), [], JSON.stringify({ op, ...record }));
      }
});

// The checks of the place and of the kind's own fields are joined, so that `at` or `sheet` is
// varied as well as what belongs to the op.
test('an edit with a field left out, null or of another kind is refused by name, or leaves a sound file', async () => {
  const file = sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' });
  const found: string[] = [];
  for (const [op, given] of Object.entries(editCases))
    for (const { after = [], edit } of [given].flat() as readonly Case<Op>[])
      for (const changed of withOtherFields(
        { op, ...edit },
        { ...placeChecks, ...sheetEditKinds[op as Op].fields },
      )) {
        const opened = parseXlsx(file);
        const editor = new WorkbookEditor(opened, { locale: 'en-US' });
        // Runs outside the callback, so that a failure in the preparation breaks the test itself
        // and isn't handed to `faultsOf` as an answer to the changed record.
        for (const each of [list, ...after]) runRecord(editor, each);
        const faults = await faultsOf(changed, record => {
          assertExact(record as SheetEditRecord);
          runRecord(editor, record as SheetEditRecord);
          return saveWorkbook(editor.book, opened);
        });
        // Gathered over all cases and compared once at the end, so that one run shows every fault
        // instead of stopping at the first.
        found.push(...faults);
      }
  assert.deepEqual(found, []);
});

test('a step tells which cells are others now, with the results that follow from it', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  runRecord(editor, list);
  // Puts a dependent on another sheet: setting B2 of One to 6 must then report D9 of Two, besides
  // C2, which joins B2 in one range.
  runRecord(editor, { op: 'set_cells', sheet: 'Two', at: 'D9', values: [['=One!B2']] });
  const changed = runRecord(editor, { op: 'set_cells', at: 'B2', values: [[6]] });
  assert.deepEqual(
    changed.map(({ sheet, range }) => [editor.sheet(sheet).name, rangeText(range)]),
    [
      ['One', 'B2:C2'],
      ['Two', 'D9'],
    ],
  );
});

test('a record that isn’t sound changes nothing, and says why', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  // Held to compare identity at the end. One editor serves all the refusals, so a change left by
  // any of them would show there.
  const { book } = editor;
  // Typed as plain objects because many of these don't fit `SheetEditRecord`. Two values from
  // A1048576 down would need row 1048577, one past the last. With `=SUM(` any message will do, but
  // the “ok” beside it must not be written either. Naming sheet One with `Two!A1` is refused for
  // the two sheets, although this workbook has no Two, so that check comes before the sheet is
  // looked up.
  const refused: readonly (readonly [object, RegExp])[] = [
    [{ op: 'make_coffee' }, /no edit “make_coffee”.*set_cells/],
    [{ op: 'set_cells', at: 'B0', values: [[1]] }, /at must be cells/],
    [{ op: 'remove_links', at: 'A1:B2,' }, /at must be cells/],
    [{ op: 'remove_links', at: "'One!A1" }, /at must be cells/],
    [{ op: 'remove_links', at: 'One!A1,Two!B1' }, /several sheets \(One, Two\)/],
    [{ op: 'delete_lines', axis: 'row' }, /Name the cells/],
    [{ op: 'set_cells', sheet: 'Sale', at: 'A1', values: [[1]] }, /no sheet “Sale”/],
    [{ op: 'set_cells', values: [[{}]] }, /values\[0\]\[0\] must be a text, a number/],
    [{ op: 'set_cells', at: 'A1048576', values: [[1], [2]] }, /beyond the end/],
    [{ op: 'set_cells', at: 'A1', values: [['ok', '=SUM(']] }, /./],
    [{ op: 'format_cells', color: '#FF0000' }, /no field “color”, only .*font/],
    [{ op: 'format_cells', at: 'A1', textRotation: true }, /textRotation must be whole degrees/],
    [{ op: 'delete_sheet' }, /at least one visible/],
    [{ op: 'set_cells', sheet: 'One', at: 'Two!A1', values: [[1]] }, /several sheets \(One, Two\)/],
    [{ op: 'remove_duplicates', at: 'B2:C4', columns: ['A'] }, /Column A isn’t in the list/],
    [{ op: 'sort_rows', at: 'B2:C4', by: [{ line: 'A' }] }, /Column A isn’t in the list/],
    [{ op: 'filter_rows', at: 'B2:C4', column: 'B', texts: ['pear'] }, /No cell of the list shows “pear”/],
  ];
  // The pattern is matched against the error's message, so a throw for some other reason fails the
  // test too.
  for (const [record, message] of refused)
    assert.throws(() => runRecord(editor, record as SheetEditRecord), { message });
  assert.equal(editor.book, book);
});
