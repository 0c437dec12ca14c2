import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { sheetCommands, withList } from '#test-support/sheet-commands.ts';
import { differences } from '#tools/sheets/workbook-differences.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { SheetSession } from './sheet-session.ts';

const file = sheetFile({ One: '<sheetData/>' });

test('each command is there again when the workbook is opened, and goes in one step that it names', async () => {
  const measure = nodeMeasurer();
  for (const [name, { selected, step, run, before }] of Object.entries(sheetCommands)) {
    const opened = parseXlsx(file);
    const session = new SheetSession(opened, {
      measure,
      locale: 'en-US',
      readOnly: false,
      decode: () => Promise.reject(new Error('No pictures here')),
      changed: () => {},
    });
    session.size = { width: 700, height: 420, scale: 1 };
    const place = await withList(session);
    place.select(selected);
    await before?.(session, place);
    const { book } = session;
    await run(session, place);
    assert.notEqual(session.book, book, name);
    assert.equal(session.editor.undoLabel, step, name);
    const again = parseXlsx(saveWorkbook(session.book, opened));
    assert.deepEqual(differences(session.book, again), [], name);
    session.undo();
    assert.deepEqual(differences(session.book, book), [], `${name}, undone`);
  }
});
