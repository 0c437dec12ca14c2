/*
 * Tries out the protection of sheets, ranges and workbooks on small files built in memory. The
 * tests protect through the commands or begin with markup that is already protected, then expect
 * edits to throw until the right password is given. One test runs the recorded edit cases against
 * a protected sheet, so an operation added to them is covered without a test of its own. Each test
 * makes its own editor, so no state passes between them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { legacyPasswordHash } from '#core/password-hash/legacy.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import type { Case, Op } from '#xlsx/edit/records/edit-case.ts';
import { editCases, list } from '#xlsx/edit/records/edit-cases.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { ProtectionError } from './may-edit.ts';
import {
  protectSheet,
  protectWorkbook,
  unlockEditRanges,
  unprotectSheet,
  unprotectWorkbook,
} from './protect.ts';

const opened = (content = '<sheetData/>') => new WorkbookEditor(parseXlsx(sheetFile({ One: content })));
const markup = ({ book }: WorkbookEditor, part: string) => new TextDecoder().decode(book.package.bytes(part));

test('a protected sheet keeps its cells until its password is given, also in the saved file', async () => {
  const editor = opened();
  // The stored flags say what is locked, not what is allowed: `formatCells` was allowed and
  // becomes "0", `selectLockedCells` was not and becomes "1".
  await protectSheet(editor, 1, { password: 'Sesam', allow: ['selectUnlockedCells', 'formatCells'] });
  assert.match(
    markup(editor, 'xl/worksheets/sheet1.xml'),
    /<sheetProtection algorithmName="SHA-512" [^>]* sheet="1" objects="1" scenarios="1" formatCells="0" selectLockedCells="1"\/>/,
  );
  // Saving and parsing again shows that the protection and its password hash live in the file, not
  // just in the editor.
  const again = new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, editor.saved)));
  assert.throws(() => setInput(again, 1, 1, 1, '5'), ProtectionError);
  await assert.rejects(unprotectSheet(again, 1, 'sesam'), ProtectionError);
  await unprotectSheet(again, 1, 'Sesam');
  setInput(again, 1, 1, 1, '5');
  // The first undo takes back the input, the second the removal of the protection, so the same
  // input is refused again.
  again.undo();
  again.undo();
  assert.throws(() => setInput(again, 1, 1, 1, '5'), ProtectionError);
});

/** What concerns the workbook, its windows or the printed pages alone. */
const openToAll = [
  /^(?:add|rename|delete|move|copy|hide|color)_sheet$/,
  /^(?:define|change|delete)_name$/,
  /^(?:add|delete)_custom_view$/,
  /^(?:add|hide)_window$/,
  /^(?:freeze_panes|show_objects|recommend_read_only|set_properties|set_theme|duplicate_cell_style)$/,
  /^(?:set_up_page|set_print_area|set_print_titles|change_page_breaks)$/,
  // It makes a sheet of its own.
  /^detail_pivot$/,
];

// An operation is expected to be refused unless a pattern in `openToAll` names it. A new one that
// may run on a protected sheet has to be added there, or this test fails.
test('a protected sheet refuses every edit that could change what it holds', async () => {
  for (const [op, given] of Object.entries(editCases)) {
    if (openToAll.some(each => each.test(op))) continue;
    for (const { edit, after = [] } of [given].flat() as readonly Case<Op>[]) {
      const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
      // Preparing records run before the protection, which would refuse them otherwise.
      for (const each of [list, ...after]) runRecord(editor, each);
      const { sheet = '', to = '' } = edit as { readonly sheet?: string; readonly to?: unknown };
      // The sheet to protect is the one that the edit concerns: a `sheet` or, failing that, a `to`
      // that begins with the word "two" means the second, anything else the first.
      const meant = /^two\b/i.test(sheet || String(to)) ? 2 : 1;
      await protectSheet(editor, meant, { allow: ['selectLockedCells'] });
      // The message is matched instead of the class, and `op` tells which case failed.
      assert.throws(() => runRecord(editor, { op, ...edit } as SheetEditRecord), /protec/, op);
    }
  }
});

test('ranges open with their own password, until the sheet is protected anew', async () => {
  const hash = legacyPasswordHash('key').toLowerCase();
  const editor = opened(
    `<sheetData/><sheetProtection sheet="1"/><protectedRanges><protectedRange name="Budget" sqref="B2:B9" password="${hash}"/></protectedRanges>`,
  );
  // Row 2, column 2 is B2, the first cell of the range "Budget".
  const type = () => setInput(editor, 1, 2, 2, '5');
  assert.equal(await unlockEditRanges(editor, 1, ['Budget'], 'no'), false);
  assert.throws(type, ProtectionError);
  assert.equal(await unlockEditRanges(editor, 1, ['Budget'], 'key'), true);
  type();
  // Protecting anew forgets which ranges were opened, though nobody closed "Budget".
  await protectSheet(editor, 1, { allow: [] });
  assert.throws(type, ProtectionError);
});

// The settings are refused before any password counts: one asks for far too many rounds, the other
// names an unknown algorithm, which the message repeats.
test('settings that no password could be checked by are refused in words', async () => {
  const stored = (settings: string) =>
    opened(`<sheetData/><sheetProtection hashValue="AA==" ${settings} sheet="1"/>`);
  await assert.rejects(unprotectSheet(stored('spinCount="100000000"'), 1, 'a'), /aren't valid/);
  await assert.rejects(unprotectSheet(stored('algorithmName="Rot13"'), 1, 'a'), /Rot13/);
});

test('the structure of a protected workbook stays', async () => {
  const editor = opened();
  await protectWorkbook(editor, 'Sesam');
  assert.throws(() => insertSheet(editor), ProtectionError);
  // An empty password is refused like a wrong one. The right one removes the whole element, after
  // which a sheet can be inserted.
  await assert.rejects(unprotectWorkbook(editor, ''), ProtectionError);
  await unprotectWorkbook(editor, 'Sesam');
  assert.doesNotMatch(markup(editor, 'xl/workbook.xml'), /workbookProtection/);
  insertSheet(editor);
});
