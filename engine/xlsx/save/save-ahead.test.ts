import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';
import { codecs, setCodecs } from '#core/bytes/codecs.ts';
import { largeSheetFile } from '#test-support/large-files.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { SaveAhead } from './save-ahead.ts';
import { saveWorkbook } from './save-workbook.ts';

test('after a pause a large sheet is compressed already when it is saved', { timeout: 60_000 }, async () => {
  const opened = parseXlsx(largeSheetFile(13_000, 10));
  const editor = new WorkbookEditor(opened);
  const own = codecs();
  let compressed = 0;
  setCodecs({
    ...own,
    deflateChunk: (bytes, before) => {
      compressed += bytes.length;
      return own.deflateChunk(bytes, before);
    },
  });
  const ahead = new SaveAhead(opened, () => editor.book, undefined, 1);
  try {
    setInput(editor, 1, 5000, 1, '1');
    ahead.changed();
    while (!ahead.prepared) await wait(10);
    const before = compressed;
    setInput(editor, 1, 5001, 1, '2');
    assert.equal(parseXlsx(saveWorkbook(editor.book, opened)).sheets[0].cells.at(5001, 1)?.value, 2);
    assert.ok(compressed - before < before / 4, `${compressed - before} of ${before} bytes again`);
  } finally {
    ahead.stop();
    setCodecs(own);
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
        ahead.changed();
      }
      // The pause before the next one ends while this one goes on.
      await wait(2);
    },
    1,
  );
  setInput(editor, 1, 5000, 1, '1');
  ahead.changed();
  const holdsLast = () =>
    ahead.prepared && parseXlsx(ahead.prepared.toBytesView()).sheets[0].cells.at(5001, 1)?.value === 2;
  while (!holdsLast()) await wait(10);
  ahead.stop();
});
