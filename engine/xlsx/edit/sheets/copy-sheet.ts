// Copies a worksheet within its workbook, with its objects, tables, notes and names.
import { attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { child } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import { changeParts, editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { renewThreads } from '#xlsx/edit/notes/renew-threads.ts';
import { updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import { assertStructureEditable } from '#xlsx/edit/protection/may-edit.ts';
import { copiedTableName } from '#xlsx/edit/tables/table-names.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError, lex } from '#xlsx/formula/language/tokenize.ts';
import { renameSheetInFormula } from '#xlsx/formula/rewrite/rename-sheet.ts';
import { renameTable } from '#xlsx/formula/rewrite/rename-table.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { changedSheet, type Sheet, type SheetRef, type Table } from '#xlsx/model/sheet.ts';
import { tabsInOrder } from '#xlsx/model/tabs.ts';
import type { DefinedName } from '#xlsx/model/workbook.ts';
import { copySheetPart } from '#xlsx/package/copy-sheet-part.ts';
import { defaultPaper } from '#xlsx/print/page-setup.ts';
import { newSheetPlace } from '#xlsx/read/empty-sheet.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { renumberShapes } from './copied-shapes.ts';
import { followCopiedSlicers } from './copied-slicers.ts';
import { copyName } from './sheet-names.ts';
import { placeTabs } from './tab-order.ts';

/** Puts a copy before the tab with the given place, or at the end, and shows it. */
export function copySheet(editor: WorkbookEditor, ref: SheetRef, before?: number): Sheet {
  assertStructureEditable(editor.book);
  return editor.transact(tr('Move or Copy Sheet'), () => {
    const source = editor.sheet(ref);
    const { id, part } = newSheetPlace(editor.book);
    const name = copyName(editor.book, source.name);
    // A sheet that has no part in the package yet has nothing to copy there. The map stays empty,
    // and the steps below that work on stored markup are left out.
    const copied = editor.book.package.has(source.part)
      ? changeParts(editor, parts => copySheetPart(parts, source.part, part))
      : new Map<string, string>();
    const tables = renamedTables(editor, source, copied);
    // Pairs old and new names by position, which holds because renamedTables answers in the order
    // of the source's tables.
    const renames = new Map(source.tables.map((table, index) => [table.name, tables[index].name]));
    const follow = (formula: string) =>
      [...renames].reduce((text, [from, to]) => renameTable(text, from, to), formula);
    // The copy of a hidden sheet is visible, as it is shown at once. `copyOf` leads to the first
    // original: a copy of sheet 5, itself a copy of sheet 2, says 2.
    const copy = changedSheet(source, {
      id,
      name,
      part,
      tables,
      tab: -1,
      state: 'visible',
      cells: source.cells.fork(),
      copyOf: source.copyOf ?? source.id,
    });
    const tabs = tabsInOrder(editor.book);
    // A `before` of 0 puts the copy in front; only a missing one means the end. The steps below
    // edit the copy through the editor, so it joins the book here.
    placeTabs(editor, tabs.toSpliced(before ?? tabs.length, 0, copy));
    editor.changeBook({ activeSheet: id });
    // Cells follow the renamed tables only. A formula in a cell that names the source sheet
    // outright goes on meaning that sheet, unlike those in charts, rules and names, which get
    // `toCopy`.
    if (renames.size > 0) rewriteCells(editor, copy, follow);
    const toCopy = (formula: string) => renameSheetInFormula(follow(formula), source.name, name);
    rewriteCopiedParts(editor, copy, copied, toCopy);
    renumberShapes(editor, copy, [...copied.values()]);
    if (copied.size > 0) renewThreads(editor, part);
    // Comes after renamedTables, whose new table ids the copied caches take over.
    followCopiedSlicers(editor, source, copy, copied);
    copyNames(editor, source, id, toCopy);
    if (copied.size > 0) ensurePrintSetup(editor, copy);
    // The edits above put new states of the sheet into the book, so it is asked for again; `copy`
    // is the state from before them.
    return editor.sheet(id);
  });
}

/** A copy says for itself on what it is printed, so that every program prints it alike. */
function ensurePrintSetup(editor: WorkbookEditor, copy: Sheet): void {
  // A setup that came along with the copied markup is kept as it is.
  if (child(storedShell(editor.book.package, copy.part), 'pageSetup')) return;
  updatePageSetup(editor, copy, { paperSize: defaultPaper(editor.book), landscape: false });
}

function rewriteCells(editor: WorkbookEditor, sheet: Sheet, change: (formula: string) => string): void {
  // Collected first and written afterwards, so that the cells don't change while they are being
  // walked through. Formulas that stay the same aren't written.
  const changed: Cell[] = [];
  sheet.cells.forEachFormula(cell => {
    const formula = change(cell.formula ?? '');
    if (formula !== cell.formula) changed.push({ ...cell, formula });
  });
  for (const cell of changed) editor.putCell(sheet, cell);
}

/** Tables have names and numbers that no other one of the workbook has. */
function renamedTables(
  editor: WorkbookEditor,
  { tables }: Sheet,
  copied: ReadonlyMap<string, string>,
): readonly Table[] {
  const { book } = editor;
  // `book` was read before any of the new names existed, so those given in this run are passed
  // along to keep two tables from getting the same one.
  const given: string[] = [];
  const stored = book.package.partNames().filter(name => /\/tables\/[^/]+\.xml$/i.test(name));
  // The highest id in any stored table part, the fresh copies included, or 0 without any. With ids
  // 1 and 3, the first copied table gets 4 and the next 5.
  let id = Math.max(0, ...stored.map(name => Number(book.package.xml(name).attributes.id ?? 0)));
  return tables.map(table => {
    const name = copiedTableName(book, table.name, given);
    given.push(name);
    const part = copied.get(book.package.partName(table.part)) ?? table.part;
    // The part has to agree with the table in the model: the name stands in two attributes, and
    // both change with the id.
    editPart(editor, part, root => {
      setAttribute(root, 'id', ++id);
      setAttribute(root, 'name', name);
      setAttribute(root, 'displayName', name);
      forgetIdentity(root);
      return true;
    });
    return { ...table, name, part };
  });
}

/** Marks by which other programs tell parts apart, and macros their sheet, mustn't stand twice. */
export function forgetIdentity(root: LosslessNode): void {
  // Of these marks, only those on the root itself go, whatever their namespace prefix is.
  for (const [name] of attributeEntries(root)) if (name.endsWith(':uid')) removeAttribute(root, name);
  removeAttribute(first(root, 'sheetPr'), 'codeName');
}

/** Charts, rules and controls of the copy refer to the copy. */
function rewriteCopiedParts(
  editor: WorkbookEditor,
  copy: Sheet,
  copied: ReadonlyMap<string, string>,
  change: (formula: string) => string,
): void {
  if (copied.size === 0) return;
  // The sheet's own part is edited here, with its identity, and is therefore left out of the loop
  // below.
  editSheetMarkup(editor, copy, root => {
    forgetIdentity(root);
    changeFormulas(root, change);
    return true;
  });
  for (const part of copied.values()) {
    // Copied parts that aren't XML by their ending, such as older drawings or pictures, hold
    // nothing that changeFormulas could work on as a tree.
    if (part !== copy.part && /\.xml$/i.test(part))
      editPart(editor, part, root => changeFormulas(root, change));
  }
}

/** The sheet's own names are copied, and so are those of the workbook that mean nothing but cells of the sheet. */
function copyNames(
  editor: WorkbookEditor,
  source: Sheet,
  id: number,
  change: (formula: string) => string,
): void {
  const { names } = editor.book;
  // Where the sheet has a name of its own, it hides the workbook's name of the same spelling.
  // Copying both would give the new sheet two names that are alike.
  const own = new Set(names.filter(name => name.sheet === source.id).map(name => name.name.toLowerCase()));
  const copies = names.flatMap((name): DefinedName[] => {
    const isLocal = name.sheet === source.id;
    const isForSheet =
      name.sheet === undefined &&
      !name.name.startsWith('_xlnm.') &&
      !own.has(name.name.toLowerCase()) &&
      meansOnly(name.formula, source);
    // A copied name always belongs to the new sheet, even if it was the workbook's. The original
    // name stays and keeps its meaning for all other sheets.
    return isLocal || isForSheet ? [{ ...name, sheet: id, formula: change(name.formula) }] : [];
  });
  if (copies.length > 0) editor.changeBook({ names: [...names, ...copies] });
}

/**
 * Whether each reference and name in the formula leads to this sheet or its tables. For a sheet
 * “Plan”, `Plan!$A$1:$A$9` does; `Plan!A1+Data!B2` doesn't, nor does a plain `A1`, which names no
 * sheet.
 */
function meansOnly(formula: string, { name, tables }: Sheet): boolean {
  const isSheet = (each: string) => each.toLowerCase() === name.toLowerCase();
  const isTable = (each: string) => tables.some(table => table.name.toLowerCase() === each.toLowerCase());
  try {
    const { tokens, references } = lex(formula);
    const means = tokens.flatMap((token, index) => {
      const reference = references[index];
      if (reference) {
        const sheets = prefixSheets(reference.sheet ?? '');
        // The prefix can name more than one sheet, and then each has to be this one. The length is
        // asked because `every` is true of an empty list.
        return [reference.sheet !== undefined && sheets.length > 0 && sheets.every(isSheet)];
      }
      // A structured reference counts by what stands before its bracket: `Sales[Amount]` is looked
      // up as `Sales`. A name that isn't a table of the sheet makes the answer false.
      return token.type === 'name' ? [isTable(/^[^[]*/.exec(token.text)![0])] : [];
    });
    // A constant such as `0.2` refers to nothing, so it stays with the workbook and isn't copied.
    return means.length > 0 && means.every(Boolean);
  } catch (error) {
    // A formula that can't be read may mean anything, so its name isn't taken for the sheet's;
    // other errors go on to the caller.
    if (error instanceof FormulaSyntaxError) return false;
    throw error;
  }
}
