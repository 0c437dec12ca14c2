/*
 * Puts every command in `sheetCommands` through the same round: it runs in a fresh session, must
 * be one named undo step, must survive saving and parsing, and must leave no difference once
 * undone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { sheetCommands, withList } from '#test-support/sheet-commands.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { differences } from '#tools/sheets/workbook-differences.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const file = sheetFile({ One: '<sheetData/>' });

test('each command is there again when the workbook is opened, and goes in one step that it names', async () => {
  for (const [name, { selected, step, run, before }] of Object.entries(sheetCommands)) {
    const session = openSession(file);
    session.size = { width: 700, height: 420, scale: 1 };
    const place = await withList(session);
    place.select(selected);
    await before?.(session, place);
    // Read after `before`, so that preparation isn't taken for the command's work. Edits put a new
    // workbook in the session, so this one stays as it was and can be compared after the undo.
    const { book } = session;
    await run(session, place);
    assert.notEqual(session.book, book, name);
    assert.equal(session.editor.undoLabel, step, name);
    const again = parseXlsx(saveWorkbook(session.book, session.opened));
    assert.deepEqual(differences(session.book, again), [], name);
    session.undo();
    assert.deepEqual(differences(session.book, book), [], `${name}, undone`);
  }
});
