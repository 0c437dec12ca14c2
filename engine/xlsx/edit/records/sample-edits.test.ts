// Every edit of the table on real workbooks.
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { test } from 'node:test';
import { sampleFiles } from '#test-support/samples.ts';
import { differences } from '#tools/sheets/workbook-differences.ts';
import { UserFacingError } from '#types/errors.ts';
import { differsBesideViews } from '#xlsx/edit/history/views.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import type { Case, Op } from './edit-case.ts';
import { editCases } from './edit-cases.ts';
import type { SheetEditRecord } from './edit-kinds.ts';
import { runRecord } from './run-record.ts';

/** Larger ones take long to be compared cell by cell; the tests of single edits know them too. */
const mostCells = 50_000;

/** One after the other, each taken back once; answers which of them the workbook lets anybody do. */
function editThroughout(editor: WorkbookEditor, name: string): readonly Op[] {
  return Object.entries(editCases).flatMap(([op, given]) => {
    // Only the first case of an op is tried here. `after` holds records that have to run before
    // the edit itself, and is empty for most callers that give none.
    const { edit, after = [] } = ([given].flat() as readonly Case<Op>[])[0]!;
    // Without its sheet, the record falls to the sheet that is active in the sample, unless its
    // cells name one. The sheet in the case needn't exist there.
    const { sheet: _, ...fields } = edit as Record<string, unknown>;
    const before = editor.book;
    try {
      for (const each of after) runRecord(editor, each);
      // Taken after the preparations, so that a single undo has to lead back to this book and not
      // to `before`.
      const ready = editor.book;
      runRecord(editor, { op, ...fields } as SheetEditRecord);
      // The same book object means that the edit found nothing to change. There is no step of its
      // own to take back then, and the op doesn't count as done.
      if (editor.book === ready) return [];
      editor.undo();
      assert.ok(!differsBesideViews(editor.book, ready), `${name}, ${op}, undone`);
      // The edit is left in place, so the next op meets a workbook that has been through all those
      // before it.
      editor.redo();
      return [op as Op];
    } catch (error) {
      // A workbook may refuse an edit, but only with an error meant for the user. Anything else
      // fails the test with its stack.
      assert.ok(error instanceof UserFacingError, `${name}, ${op}: ${(error as Error).stack}`);
      // With preparations, one of them may have changed the book before a later record was
      // refused, so identity can be asked only where there were none.
      assert.ok(
        after.length > 0 || editor.book === before,
        `${name}, ${op}: it was refused, and changed something`,
      );
      return [];
    }
  });
}

test('real workbooks take every edit', () => {
  for (const file of sampleFiles('xlsx')) {
    let opened: Workbook;
    try {
      opened = parseXlsx(readFileSync(file));
    } catch {
      // Samples that can't be read are passed over; this test is about edits.
      continue;
    }
    if (opened.sheets.reduce((sum, { cells }) => sum + cells.size, 0) > mostCells) continue;
    const editor = new WorkbookEditor(opened, { locale: 'en-US' });
    const done = editThroughout(editor, basename(file));
    // What was edited has to survive saving and reading: the file read back must show no
    // difference from the book in memory.
    const again = parseXlsx(saveWorkbook(editor.book, opened));
    assert.deepEqual(differences(editor.book, again), [], `${basename(file)} after ${done.join()}`);
  }
});
