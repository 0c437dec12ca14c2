/*
 * Runs the outline commands on an empty sheet and checks the groups, hidden lines and flags that
 * result. The first test is one long sequence in which each step builds on the state left by the
 * one before, so its steps can't be reordered. The second checks refusals, then saves the workbook
 * and reads it back to compare the groups.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import {
  clearOutline,
  groupLines,
  setGroupCollapsed,
  showOutlineLevel,
  toggleDetail,
  ungroupLines,
} from './outline-commands.ts';
import { outlineGroups } from './outline-groups.ts';

function opened() {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  // Looked up at each call, so that the helpers see the sheet as it is after the latest edit.
  const sheet = () => editor.book.sheets[0];
  const groups = () =>
    outlineGroups(sheet(), 'row').map(
      ({ level, start, end, collapsed }) => `${level}:${start}-${end}${collapsed ? '+' : ''}`,
    );
  const hidden = () =>
    sheet()
      .hiddenRows.runs()
      .map(({ from, to }) => `${from}-${to}`)
      .join();
  return { editor, sheet, groups, hidden };
}

test('lines are grouped by levels, and groups keep closed ones in them closed', () => {
  const { editor, groups, hidden } = opened();
  groupLines(editor, 1, 'row', { from: 2, to: 9 });
  groupLines(editor, 1, 'row', { from: 3, to: 5 });
  assert.deepEqual(groups(), ['1:2-9', '2:3-5']);
  // Groups come outermost first, so index 1 is the inner one, 3 to 5.
  setGroupCollapsed(editor, 1, outlineGroups(editor.book.sheets[0], 'row')[1], true);
  toggleDetail(editor, 1, 'row', 10, false);
  assert.equal(hidden(), '2-9');
  toggleDetail(editor, 1, 'row', 10, true);
  assert.deepEqual([hidden(), groups()], ['3-5', ['1:2-9', '2:3-5+']]);
  showOutlineLevel(editor, 1, 'row', 1);
  assert.equal(hidden(), '2-9');
  // No line is as deep as level 3, so everything is shown.
  showOutlineLevel(editor, 1, 'row', 3);
  assert.equal(hidden(), '');
  ungroupLines(editor, 1, 'row', { from: 4, to: 4 });
  assert.deepEqual(groups(), ['1:2-9', '2:3-3', '2:5-5']);
});

test('an outline is saved with its closed groups, and refuses what it can’t hold', () => {
  const { editor, sheet } = opened();
  const opening = editor.book;
  assert.throws(() => ungroupLines(editor, 1, 'row', { from: 1, to: 2 }), { name: 'OutlineError' });
  assert.throws(() => clearOutline(editor, 1), { name: 'OutlineError' });
  for (let level = 1; level <= 7; level++) groupLines(editor, 1, 'column', { from: 2, to: 3 });
  // Column 3 is at level 7 already, which refuses the span although 4 to 8 have no level.
  assert.throws(() => groupLines(editor, 1, 'column', { from: 3, to: 8 }), { name: 'OutlineError' });
  setGroupCollapsed(editor, 1, outlineGroups(sheet(), 'column')[0], true);
  editor.changeView(1, { showOutline: false });
  const again = parseXlsx(saveWorkbook(editor.book, opening)).sheets[0];
  assert.equal(again.view.showOutline, false);
  assert.deepEqual(outlineGroups(again, 'column'), outlineGroups(sheet(), 'column'));
  // All seven groups cover columns 2 to 3 and share column 4 as their summary.
  assert.equal(again.collapsedColumns.has(4), true);
});
