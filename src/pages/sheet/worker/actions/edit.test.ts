/*
 * Fills one sheet through the engine's own records, filters it so that row 3 is hidden, then runs
 * several edits over a selection that spans the hidden row. Each edit has a probe that returns the
 * rows still holding what the edit removes. The probe has to give all three rows before the edit
 * and row 3 alone after it. All cases share one session, so the undo at the end of each is what
 * gives the next its starting state.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { sheetLinks } from '#xlsx/read/links.ts';
import { sheetNotes } from '#xlsx/read/notes.ts';
import { edit } from './edit.ts';

test('what is done with selected cells leaves those alone that a filter hides', async () => {
  const session = openSession(sheetFile({ A: '<sheetData/>' }));
  const records: readonly SheetEditRecord[] = [
    { op: 'set_cells', at: 'A1', values: [['Kind'], ['a', 'x'], ['b', 'x'], ['a', 'x']] },
    ...['A2', 'A3', 'A4'].flatMap((at): SheetEditRecord[] => [
      { op: 'add_note', at, text: 'note' },
      { op: 'set_link', at, address: 'https://example.org/' },
    ]),
    { op: 'filter_rows', at: 'A1', column: 'A', texts: ['a'] },
  ];
  for (const record of records) runRecord(session.editor, record);
  const { editor } = session;
  const noted = () => [...sheetNotes(editor.book, session.sheet).values()].map(({ row }) => row);
  const linked = () => sheetLinks(editor.book, session.sheet).map(({ range }) => range.top);
  // Column B holds "x" in rows 2 to 4, so a replaced, cleared or merged-away "x" drops its row
  // from the result.
  const texts = () => [2, 3, 4].filter(row => session.sheet.cells.valueAt(row, 2) === 'x');
  const cases: readonly (readonly [SheetEditRecord, () => readonly number[]])[] = [
    [{ op: 'delete_notes', what: 'all' }, noted],
    [{ op: 'remove_links' }, linked],
    [{ op: 'replace_texts', find: 'x', text: 'y' }, texts],
    [{ op: 'merge_cells', how: 'across' }, texts],
    [{ op: 'clear_cells', what: 'contents' }, texts],
  ];
  // The selection takes in the hidden row 3, whose "b" in column A doesn't match the filter's "a".
  session.select(selectedRange(parseRange('A2:B4')), true);
  for (const [record, left] of cases) {
    assert.deepEqual(left(), [2, 3, 4], record.op);
    await edit(session, record);
    assert.deepEqual(left(), [3], record.op);
    session.undo();
  }
});
