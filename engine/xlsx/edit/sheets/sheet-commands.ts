// The commands of the tab bar. All but inserting work on chart, macro and dialog sheets too.
//
// They change the list of sheets. A sheet whose part the package doesn't have is new, and saving makes its part; a part
// of a sheet that is no longer listed goes when the workbook is saved.
import { tr } from '#types/tr.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { queryTablesOn, removeQueryTable } from '#xlsx/edit/data/imports/query-tables.ts';
import { notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { assertStructureEditable } from '#xlsx/edit/protection/may-edit.ts';
import { cachesUsedOn, dropUnusedCaches } from '#xlsx/edit/slicers/remove-frames.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import {
  deleteSheetInFormula,
  moveSheetInFormula,
  renameSheetInFormula,
} from '#xlsx/formula/rewrite/rename-sheet.ts';
import { writeTabColor } from '#xlsx/markup/tab-color.ts';
import type { Sheet, SheetRef, SheetVisibility } from '#xlsx/model/sheet.ts';
import { tabOf, tabsInOrder } from '#xlsx/model/tabs.ts';
import type { Tab, Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { emptySheet } from '#xlsx/read/empty-sheet.ts';
import { nextSheetName, SheetError, validateSheetName } from './sheet-names.ts';
import { changeTab, placeTabs, tabBeside } from './tab-order.ts';

/** Adds an empty sheet before the tab with the given place, or at the end; gives it. */
export function insertSheet(editor: WorkbookEditor, name?: string, before?: number): Sheet {
  assertStructureEditable(editor.book);
  const given = name ?? nextSheetName(editor.book);
  refuse(validateSheetName(editor.book, given));
  return editor.transact(tr('Insert Sheet'), () => {
    const tabs = tabsInOrder(editor.book);
    const { book, options } = editor;
    const sheet = emptySheet(book, given, options.lineHeight?.(book.normalFont));
    placeTabs(editor, tabs.toSpliced(before ?? tabs.length, 0, sheet));
    editor.changeBook({ activeSheet: sheet.id });
    return editor.sheet(sheet);
  });
}

function refuse(message: string | undefined): void {
  if (message) throw new SheetError(message);
}

/** Without a worksheet to see there is nothing to work on; a chart is enough when no worksheet goes. */
function assertOtherStays({ sheets, chartSheets }: Workbook, gone: Tab): void {
  const others = 'cells' in gone ? sheets : [...sheets, ...chartSheets];
  if (others.some(each => each.state === 'visible' && each.id !== gone.id)) return;
  refuse(tr('A workbook must contain at least one visible worksheet.'));
}

/** Gives a sheet another name; everything that refers to it follows. */
export function renameSheet(editor: WorkbookEditor, ref: SheetRef, name: string): void {
  assertStructureEditable(editor.book);
  const tab = tabOf(editor.book, ref);
  const old = tab.name;
  refuse(validateSheetName(editor.book, name, tab.id));
  if (name === old) return;
  editor.transact(tr('Rename'), () => {
    changeTab(editor, tab, { name });
    const rename = (formula: string) => renameSheetInFormula(formula, old, name);
    rewriteFormulas(editor, rename);
    rewriteStoredFormulas(editor, old, rename);
    notePlaces(editor, { kind: 'rename', from: old, to: name });
  });
}

/** Takes a sheet away; what refers to it shows #REF!. The last visible tab stays. */
export function deleteSheet(editor: WorkbookEditor, ref: SheetRef): void {
  assertStructureEditable(editor.book);
  const gone = tabOf(editor.book, ref);
  assertOtherStays(editor.book, gone);
  removeTab(editor, gone);
}

/** The same without asking whether it may go. */
export function removeTab(editor: WorkbookEditor, gone: Tab): void {
  const next = tabBeside(editor.book, gone);
  editor.transact(tr('Delete Sheet'), () => {
    const { book } = editor;
    const order = book.sheets.map(sheet => sheet.name);
    const caches = cachesUsedOn(editor, gone.part);
    const sheet = book.sheets.find(({ id }) => id === gone.id);
    for (const filled of sheet ? queryTablesOn(book, sheet) : []) removeQueryTable(editor, filled);
    placeTabs(
      editor,
      tabsInOrder(book).filter(tab => tab.id !== gone.id),
    );
    const { names } = editor.book;
    editor.changeBook({
      names: names.some(name => name.sheet === gone.id)
        ? names.filter(name => name.sheet !== gone.id)
        : names,
      activeSheet: book.activeSheet === gone.id ? next!.id : book.activeSheet,
    });
    const remove = (formula: string) => deleteSheetInFormula(formula, gone.name, order);
    rewriteFormulas(editor, remove);
    rewriteStoredFormulas(editor, gone.name, remove);
    dropUnusedCaches(editor, caches);
    if (!book.package.has(gone.part)) changeParts(editor, parts => unlinkAll(parts, gone.part));
  });
}

/** A save takes the parts of stored sheets away. One that was never saved leaves none behind for the next with its name. */
function unlinkAll(parts: WorkbookParts, part: string): void {
  parts.unlink(part, new Set(parts.relationships(part).map(({ id }) => id)));
}

/** Moves a sheet to another place among all tabs, counted from 0 without it. Sums over sheets keep to those that were meant. */
export function moveSheet(editor: WorkbookEditor, ref: SheetRef, to: number): void {
  assertStructureEditable(editor.book);
  const sheet = tabOf(editor.book, ref);
  const others = tabsInOrder(editor.book).filter(tab => tab.id !== sheet.id);
  const place = Math.min(Math.max(to, 0), others.length);
  if (place === sheet.tab) return;
  editor.transact(tr('Move or Copy Sheet'), () => {
    const order = () => editor.book.sheets.map(({ name }) => name);
    const before = order();
    placeTabs(editor, others.toSpliced(place, 0, sheet));
    const after = order();
    const move = (formula: string) => moveSheetInFormula(formula, sheet.name, before, after);
    rewriteFormulas(editor, move);
    rewriteStoredFormulas(editor, sheet.name, move);
  });
}

/** Shows or hides a sheet. The last visible tab can't be hidden; when the sheet in front goes, the next one comes. */
export function setSheetState(editor: WorkbookEditor, ref: SheetRef, state: SheetVisibility): void {
  const { book } = editor;
  assertStructureEditable(book);
  const sheet = tabOf(book, ref);
  if (sheet.state === state) return;
  if (state !== 'visible') assertOtherStays(book, sheet);
  const next = tabBeside(book, sheet);
  editor.transact(state === 'visible' ? tr('Unhide Sheet') : tr('Hide Sheet'), () => {
    changeTab(editor, sheet, { state });
    if (state === 'visible') editor.changeBook({ activeSheet: sheet.id });
    else if (next && editor.book.activeSheet === sheet.id) editor.changeBook({ activeSheet: next.id });
  });
}

/** Without a color the tab is plain again. */
export function setTabColor(editor: WorkbookEditor, ref: SheetRef, color: string | undefined): void {
  const tab = tabOf(editor.book, ref);
  editor.transact(tr('Tab Color'), () => {
    changeTab(editor, tab, { tabColor: color });
    if ('cells' in tab) return;
    editPart(editor, tab.part, root => {
      writeTabColor(root, color);
      return true;
    });
  });
}
