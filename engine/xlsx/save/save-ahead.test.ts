/*
 * Checks that `SaveAhead` does the compressing of a large sheet before the save, and does it once.
 * Each test opens a generated sheet of 13,000 rows and 10 columns, edits it through a
 * `WorkbookEditor` and announces that with `changed()`, where a delay of 1 ms replaces the usual
 * two seconds. The first two wait until `prepared` holds a result; the last two start a save from
 * within the pause between slices, while the preparation is still running.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';
import { eventLoopTurn } from '#core/bytes/slices.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { countCompressed } from '#test-support/compressed-bytes.ts';
import { largeSheetFile } from '#test-support/documents/large-files.ts';
import { differences } from '#tools/sheets/workbook-differences.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { SaveAhead } from './save-ahead.ts';
import { saveWorkbook, saveWorkbookAsync } from './save-workbook.ts';

test('after a pause a large sheet is compressed already when it is saved', { timeout: 60_000 }, async () => {
  const opened = parseXlsx(largeSheetFile(13_000, 10));
  const editor = new WorkbookEditor(opened);
  const compressed = countCompressed();
  const ahead = new SaveAhead(opened, () => editor.book, undefined, 1);
  try {
    setInput(editor, 1, 5000, 1, '1');
    ahead.changed();
    // `#prepare` does nothing for sheet parts under 4 MiB, so with a smaller file this loop would
    // run into the timeout.
    while (!ahead.prepared) await wait(10);
    const before = compressed.bytes;
    // `changed()` isn't called for this edit, so what is prepared lacks it and the save has to
    // write row 5001 itself.
    setInput(editor, 1, 5001, 1, '2');
    assert.equal(parseXlsx(saveWorkbook(editor.book, opened)).sheets[0].cells.at(5001, 1)?.value, 2);
    assert.ok(
      compressed.bytes - before < before / 4,
      `${compressed.bytes - before} of ${before} bytes again`,
    );
  } finally {
    ahead.stop();
    compressed.stop();
  }
});

test('what changes while a save is prepared is prepared after it', { timeout: 60_000 }, async () => {
  const opened = parseXlsx(largeSheetFile(13_000, 10));
  const editor = new WorkbookEditor(opened);
  let isEdited = false;
  const ahead = new SaveAhead(
    opened,
    () => editor.book,
    async () => {
      if (!isEdited) {
        isEdited = true;
        setInput(editor, 1, 5001, 1, '2');
        // The timer fires while `#running` is set, so `#prepare` only marks the work as outdated
        // and `#again` starts it over afterwards.
        ahead.changed();
      }
      // The pause before the next one ends while this one goes on.
      await wait(2);
    },
    1,
  );
  setInput(editor, 1, 5000, 1, '1');
  ahead.changed();
  // The first result comes from the book as it was before row 5001 was edited, so waiting for
  // `prepared` alone would end too early.
  const holdsLast = () =>
    ahead.prepared && parseXlsx(ahead.prepared.toBytesView()).sheets[0].cells.at(5001, 1)?.value === 2;
  while (!holdsLast()) await wait(10);
  ahead.stop();
});

test('a save takes what is being prepared, and prepares nothing twice', { timeout: 60_000 }, async () => {
  const opened = parseXlsx(largeSheetFile(13_000, 10));
  const editor = new WorkbookEditor(opened);
  editor.calculate();
  const compressed = countCompressed();
  try {
    const saved = await new Promise<Uint8Array>((done, fail) => {
      let isAsked = false;
      const turn = async () => {
        if (!isAsked) {
          isAsked = true;
          // The preparation has taken its book already, so only the save that is queued behind it
          // writes the 7.
          setInput(editor, 1, 5000, 1, '7');
          const { book } = editor;
          ahead.save(async () => (await saveWorkbookAsync(book, opened)).bytes).then(done, fail);
        }
        await eventLoopTurn();
      };
      const ahead = new SaveAhead(opened, () => editor.book, turn, 1);
      ahead.changed();
    });
    const sheet = new OfficePackage(saved).partPeek('xl/worksheets/sheet1.xml');
    assert.equal(parseXlsx(saved).sheets[0].cells.at(5000, 1)?.value, 7);
    // Compressing the whole sheet twice would come to about 2 times its length.
    assert.ok(
      compressed.bytes < sheet.length * 1.5,
      `${compressed.bytes} bytes for a sheet of ${sheet.length}`,
    );
  } finally {
    compressed.stop();
  }
});

test('what is prepared is given up once the sheet is sorted', { timeout: 60_000 }, async () => {
  const opened = parseXlsx(largeSheetFile(13_000, 10));
  const editor = new WorkbookEditor(opened);
  editor.calculate();
  const compressed = countCompressed();
  try {
    const saved = await new Promise<Uint8Array>((done, fail) => {
      let turns = 0;
      const turn = async () => {
        if (turns++ === 0) {
          runRecord(editor, { op: 'sort_rows', at: 'A1:J13000', by: [{ line: 'A', descending: true }] });
          // This has to come before `save`: `changed` gives up what is begun only while no save
          // waits.
          ahead.changed();
          const { book } = editor;
          ahead.save(async () => (await saveWorkbookAsync(book, opened)).bytes).then(done, fail);
        }
        await eventLoopTurn();
      };
      const ahead = new SaveAhead(opened, () => editor.book, turn, 1);
      ahead.changed();
    });
    const sheet = new OfficePackage(saved).partPeek('xl/worksheets/sheet1.xml');
    assert.deepEqual(differences(editor.book, parseXlsx(saved)), []);
    assert.ok(
      compressed.bytes < sheet.length * 1.5,
      `${compressed.bytes} bytes for a sheet of ${sheet.length}`,
    );
  } finally {
    compressed.stop();
  }
});
