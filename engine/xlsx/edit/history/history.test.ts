/*
 * Runs a real editor on a small workbook with one sheet and checks what its history does after
 * edits, undo and redo. Most checks read cell A1, the label of the next undo, and whether there is
 * something to save. They cover joined and failing steps, the budget, views, previews and
 * listeners, and changes that count as part of the opened workbook. Each test opens its own
 * editors, so no history passes from one to another.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { type EditorOptions, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

function opened(options: EditorOptions = {}, content = '<sheetData/>') {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: content })), options);
  // Reads `editor.book` anew at each call, because an edit puts another version of the workbook in
  // its place.
  const value = () => editor.book.sheets[0].cells.at(1, 1)?.value ?? null;
  const enter = (text: string) => setInput(editor, 1, 1, 1, text);
  return { editor, value, enter };
}

test('steps join, fail as a whole, and leave no trace when they do nothing', () => {
  const { editor, value, enter } = opened();
  editor.transact('Both', () => {
    enter('1');
    editor.replacePart('xl/new.xml', new Uint8Array([1]));
  });
  assert.equal(editor.undoLabel, 'Both');
  const before = editor.book;
  assert.throws(() =>
    editor.transact('Fails', () => {
      enter('2');
      editor.replacePart('xl/new.xml', undefined);
      throw new Error('no');
    }),
  );
  // The very same object, not just an equal one: both the cell and the part are back.
  assert.equal(editor.book, before);
  // A step without changes isn't recorded, so “Both” stays the one that undo takes back.
  editor.transact('Nothing', () => {});
  assert.equal(editor.undoLabel, 'Both');
  editor.undo();
  assert.equal(value(), null);
  assert.equal(editor.book.package.has('xl/new.xml'), false);
  assert.equal(editor.hasUnsavedChanges, false);
  editor.redo();
  assert.deepEqual([value(), editor.book.package.has('xl/new.xml')], [1, true]);
  assert.throws(() => editor.changeSheet(1, { name: 'x' }), /only within a step/);
});

test('the history keeps its budget and always the newest step', () => {
  const { editor, value, enter } = opened({ history: { steps: 3, cells: 1000 } });
  for (const text of ['1', '2', '3', '4', '5']) enter(text);
  // Only the entries of 3, 4 and 5 fit in three steps. Three undos lead back to 2, and the other
  // two find nothing to do.
  for (let count = 0; count < 5; count++) editor.undo();
  assert.equal(value(), 2);
  const small = opened({ history: { steps: 9, cells: 1 } });
  small.editor.transact('Many', () => {
    // Rows 2 to 19 make 18 cells against a budget of 1. The step stays while it is the newest, and
    // goes once the next entry is pushed.
    for (let row = 2; row < 20; row++) setInput(small.editor, 1, row, 1, 'x');
  });
  small.enter('1');
  small.editor.undo();
  assert.equal(small.editor.undoLabel, undefined);
});

test('views outlast undo, previews leave nothing, and listeners can’t stop an edit', () => {
  const { editor, value, enter } = opened();
  const heard: string[] = [];
  const log = console.error;
  // Collects the report about the failing listener in the same list, so that the order of both is
  // checked too.
  console.error = () => heard.push('failed');
  editor.subscribe(() => {
    throw new Error('listener');
  });
  editor.subscribe(notice => heard.push(notice));
  enter('1');
  console.error = log;
  assert.deepEqual(heard, ['failed', 'change']);
  const quiet = opened();
  quiet.enter('1');
  quiet.editor.changeView(1, { zoom: 150 });
  quiet.editor.undo();
  assert.equal(quiet.editor.book.sheets[0].view.zoom, 150);
  const discard = quiet.editor.preview('Try', () => quiet.enter('9'));
  assert.equal(quiet.value(), 9);
  discard?.();
  // The discarded preview left the undone “Typing” ready to be made again.
  assert.deepEqual([quiet.value(), quiet.editor.redoLabel], [null, 'Typing']);
  assert.equal(value(), 1);
});

test('an opened workbook gets the results that it lacks', () => {
  const content =
    '<sheetData><row><c><f>B1*2</f></c><c><v>4</v></c><c><f>A1+1</f><v>5</v></c></row></sheetData>';
  const { editor, value } = opened({}, content);
  editor.calculateOpened();
  // A1 had no result and becomes 4 * 2 = 8. C1 had a stored 5, but depends on A1 and becomes 9.
  assert.deepEqual([value(), editor.book.sheets[0].cells.at(1, 3)?.value], [8, 9]);
  assert.equal(editor.undoLabel, undefined);
  assert.equal(editor.hasUnsavedChanges, false);
});

test('a saved workbook has nothing to save where undo and redo lead back to what was saved', () => {
  const { editor } = opened();
  const [{ id }] = editor.book.sheets;
  const type = (value: string) => editor.transact('Type', () => setInput(editor, id, 5, 1, value));
  const comeByItself = (value: string) => editor.changeAsOpened(() => setInput(editor, id, 6, 1, value));
  type('one');
  editor.markSaved(editor.book);
  comeByItself('from another workbook');
  type('two');
  comeByItself('and again');
  // The saved state is the one after “one”. The undos lead to it and then before it, the redos to
  // it and then to “two”, and the last undo to it again. What came by itself in row 6 never counts
  // as unsaved.
  const seen = (['undo', 'undo', 'redo', 'redo', 'undo'] as const).map(way => {
    editor[way]();
    return editor.hasUnsavedChanges;
  });
  assert.deepEqual(seen, [false, true, false, true, false]);
});
