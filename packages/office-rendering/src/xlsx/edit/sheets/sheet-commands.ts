// The commands of the tab bar on worksheets.
//
// They change the list of sheets. A sheet whose part the package doesn't have is new, and saving makes its part; a part
// of a sheet that is no longer listed goes when the workbook is saved.
import { tr } from '#types/tr.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { deleteSheetInFormula, renameSheetInFormula } from '#xlsx/formula/rewrite/rename-sheet.ts';
import { CellGrid } from '#xlsx/model/cell-grid.ts';
import { LineMap } from '#xlsx/model/line-map.ts';
import { changedSheet, type Sheet, type SheetVisibility } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { plainView } from '#xlsx/read/sheet-shell.ts';
import { nextSheetName, SheetError, validateSheetName } from './sheet-names.ts';

/** Adds an empty sheet before the tab with the given place, or at the end; gives it. */
export function insertSheet(editor: WorkbookEditor, name?: string, before?: number): Sheet {
  const given = name ?? nextSheetName(editor.book);
  // A name that was made up is checked like a given one, and before the step, so that a refusal
  // changes nothing.
  refuse(validateSheetName(editor.book, given));
  return editor.transact(tr('Insert Sheet'), () => {
    const { book } = editor;
    // Worksheets, chart sheets and other sheets stand in three lists but share one row of tabs and
    // one set of ids.
    const tabs = [...book.sheets, ...book.chartSheets, ...book.otherSheets];
    const tab = Math.min(before ?? tabs.length, tabs.length);
    // One above the highest id in use: 1, 2 and 5 give 6.
    const id = Math.max(0, ...tabs.map(each => each.id)) + 1;
    const sheet = emptySheet(book, id, given, tab);
    // Makes room by moving the tabs from the new place on: for tabs 0, 1, 2 and place 1 they
    // become 0, 2, 3, and the new sheet gets 1.
    const moved = <T extends { tab: number }>(list: readonly T[], change: (each: T, next: number) => T) =>
      list.map(each => (each.tab >= tab ? change(each, each.tab + 1) : each));
    editor.changeBook({
      sheets: inOrder([...moved(book.sheets, (each, next) => changedSheet(each, { tab: next })), sheet]),
      chartSheets: moved(book.chartSheets, (each, next) => ({ ...each, tab: next })),
      otherSheets: moved(book.otherSheets, (each, next) => ({ ...each, tab: next })),
      activeSheet: id,
    });
    return sheet;
  });
}

/**
 * The list of worksheets follows the order of their tabs, so it has to be sorted again when a
 * sheet is added or moved.
 */
function inOrder(sheets: readonly Sheet[]): Sheet[] {
  return sheets.toSorted((one, other) => one.tab - other.tab);
}

function refuse(message: string | undefined): void {
  // Checks give a message or nothing; a message ends the command here.
  if (message) throw new SheetError(message);
}

function emptySheet(book: Workbook, id: number, name: string, tab: number): Sheet {
  // A new sheet's part isn't in the package yet, and a deleted sheet's part still is until saving.
  // Both the list and the package are therefore asked before a number is used.
  const taken = new Set(book.sheets.map(sheet => sheet.part.toLowerCase()));
  let number = 1;
  const part = () => `xl/worksheets/sheet${number}.xml`;
  while (taken.has(part()) || book.package.has(part())) number++;
  // The grid shares the formats and strings of the workbook; all maps of lines start empty.
  return {
    id,
    name,
    part: part(),
    tab,
    state: 'visible',
    cells: new CellGrid({ formats: book.formats, strings: book.strings }),
    merges: [],
    tables: [],
    view: plainView,
    baseColumnWidth: 8,
    defaultRowHeight: 15,
    rowsHiddenByDefault: false,
    filtered: false,
    rowHeights: LineMap.empty,
    customHeights: LineMap.empty,
    columnWidths: LineMap.empty,
    hiddenRows: LineMap.empty,
    hiddenColumns: LineMap.empty,
    rowStyles: LineMap.empty,
    columnStyles: LineMap.empty,
    rowOutline: LineMap.empty,
    columnOutline: LineMap.empty,
    collapsedRows: LineMap.empty,
    collapsedColumns: LineMap.empty,
    outlineSettings: { summaryBelow: true, summaryRight: true },
  };
}

/** Gives a sheet another name; everything that refers to it follows. */
export function renameSheet(editor: WorkbookEditor, ref: SheetRef, name: string): void {
  const { id, name: old } = editor.sheet(ref);
  refuse(validateSheetName(editor.book, name, id));
  // Compared exactly, so a change of case alone is still a rename.
  if (name === old) return;
  editor.transact(tr('Rename'), () => {
    editor.changeSheet(id, { name });
    // Holds on to the old name, which the sheet itself no longer has when the formulas are
    // rewritten.
    const rename = (formula: string) => renameSheetInFormula(formula, old, name);
    rewriteFormulas(editor, rename);
    rewriteStoredFormulas(editor, rename);
  });
}

/** Takes a sheet away; what refers to it shows #REF!. The last visible tab stays. */
export function deleteSheet(editor: WorkbookEditor, ref: SheetRef): void {
  const { book } = editor;
  const gone = editor.sheet(ref);
  const others = [...book.sheets, ...book.chartSheets, ...book.otherSheets].filter(
    each => each.id !== gone.id,
  );
  const visible = others
    .filter(each => each.state === 'visible')
    .toSorted((one, other) => one.tab - other.tab);
  // This throws before the step, so at least one visible tab is left from which to choose the
  // next.
  if (visible.length === 0) refuse(tr('A workbook must contain at least one visible worksheet.'));
  editor.transact(tr('Delete Sheet'), () => {
    // The order of names from before the deletion, with the deleted sheet still in it.
    const order = book.sheets.map(sheet => sheet.name);
    // Closes the gap in the tabs: when tab 1 goes, 2 and 3 become 1 and 2. The order stays the
    // same, so no sorting is needed.
    const close = <T extends { tab: number }>(each: T) => (each.tab > gone.tab ? each.tab - 1 : each.tab);
    // The nearest visible tab to the right, or the last one on the left if there is none.
    const next = visible.find(each => each.tab > gone.tab) ?? visible.at(-1)!;
    // Names that belong to the deleted sheet go with it. The sheet in front changes only if it is
    // the one deleted.
    editor.changeBook({
      sheets: book.sheets
        .filter(sheet => sheet.id !== gone.id)
        .map(sheet => (close(sheet) === sheet.tab ? sheet : changedSheet(sheet, { tab: close(sheet) }))),
      chartSheets: book.chartSheets.map(each => ({ ...each, tab: close(each) })),
      otherSheets: book.otherSheets.map(each => ({ ...each, tab: close(each) })),
      names: book.names.filter(name => name.sheet !== gone.id),
      activeSheet: book.activeSheet === gone.id ? next.id : book.activeSheet,
    });
    // Formulas are rewritten after the sheet has left the list, first those in cells and then the
    // stored ones.
    const remove = (formula: string) => deleteSheetInFormula(formula, gone.name, order);
    rewriteFormulas(editor, remove);
    rewriteStoredFormulas(editor, remove);
  });
}

/** Moves a sheet to another place among all tabs, counted from 0 without it. */
export function moveSheet(editor: WorkbookEditor, ref: SheetRef, to: number): void {
  const { book } = editor;
  const { id, tab } = editor.sheet(ref);
  // All ids in tab order without the moved sheet, since the target place is counted that way.
  const tabs = [...book.sheets, ...book.chartSheets, ...book.otherSheets]
    .toSorted((one, other) => one.tab - other.tab)
    .map(each => each.id)
    .filter(each => each !== id);
  const place = Math.min(Math.max(to, 0), tabs.length);
  // A place counted without the sheet is also its tab afterwards, so the same number means that
  // nothing moves, and no step is made.
  if (place === tab) return;
  tabs.splice(place, 0, id);
  editor.transact(tr('Move or Copy Sheet'), () => {
    // The index in the list becomes the tab. With ids 1, 2, 3 and sheet 1 moved to 2, the list is
    // 2, 3, 1 and their tabs are 0, 1, 2.
    const tabOf = (each: { id: number }) => tabs.indexOf(each.id);
    editor.changeBook({
      sheets: inOrder(
        book.sheets.map(sheet =>
          tabOf(sheet) === sheet.tab ? sheet : changedSheet(sheet, { tab: tabOf(sheet) }),
        ),
      ),
      chartSheets: book.chartSheets.map(each => ({ ...each, tab: tabOf(each) })),
      otherSheets: book.otherSheets.map(each => ({ ...each, tab: tabOf(each) })),
    });
  });
}

/** Shows or hides a sheet. The last visible tab can't be hidden; when the sheet in front goes, the next one comes. */
export function setSheetState(editor: WorkbookEditor, ref: SheetRef, state: SheetVisibility): void {
  const { book } = editor;
  const sheet = editor.sheet(ref);
  if (sheet.state === state) return;
  // The sheet itself is left out, so this is what remains visible once it is hidden.
  const visible = [...book.sheets, ...book.chartSheets, ...book.otherSheets]
    .filter(each => each.state === 'visible' && each.id !== sheet.id)
    .toSorted((one, other) => one.tab - other.tab);
  if (state !== 'visible' && visible.length === 0) {
    refuse(tr('A workbook must contain at least one visible worksheet.'));
  }
  editor.transact(state === 'visible' ? tr('Unhide Sheet') : tr('Hide Sheet'), () => {
    editor.changeSheet(sheet, { state });
    // Worked out from the tabs before the change: to the right first, else the last visible one.
    // It may be missing when a sheet is shown, and isn't needed then.
    const next = visible.find(each => each.tab > sheet.tab) ?? visible.at(-1);
    // A sheet that is shown again comes to the front. Hiding changes the front only if the hidden
    // sheet was there.
    if (state === 'visible') editor.changeBook({ activeSheet: sheet.id });
    else if (next && editor.book.activeSheet === sheet.id) editor.changeBook({ activeSheet: next.id });
  });
}
