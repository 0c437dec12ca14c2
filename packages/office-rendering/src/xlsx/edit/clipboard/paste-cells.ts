// Cells copied to another place: of the version of the workbook that was copied, so that later edits don't show.

import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { pasteRules } from '#xlsx/edit/data/rules/copy-rules.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { moveReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets, sheetPrefixText } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { commonRange, lastColumn, lastRow, type Range, rangeHolds, rangesMeet } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { cellAt } from '#xlsx/model/moved-cells.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/**
 * Values and formulas keep the look of the target, formats change nothing but the look, and
 * transposed swaps rows with columns. With formulas, cells that hold a plain value are pasted too.
 */
export type PasteKind = 'all' | 'formulas' | 'values' | 'formats' | 'transposed';

/**
 * The id in `sheet` is looked up in `book` to read the cells, but in the editor's workbook when a
 * cut takes them away.
 */
export interface CopiedCells {
  readonly book: Workbook;
  readonly sheet: number;
  readonly range: Range;
  /** The cells move: they leave their place, and formulas that name them follow. */
  readonly cut: boolean;
}

/** Gives the area that was written. A selection that is a multiple of what was copied is filled with it. */
export function pasteCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  selected: Range,
  copied: CopiedCells,
  kind: PasteKind = 'all',
): Range {
  const source = copied.book.sheets.find(sheet => sheet.id === copied.sheet);
  if (!source) throw new UserFacingError(tr('The copied cells are no longer there.'));
  const { range } = copied;
  const turned = kind === 'transposed';
  const [height, width] = [range.bottom - range.top + 1, range.right - range.left + 1];
  const [rows, columns] = turned ? [width, height] : [height, width];
  // Six selected rows divided by two copied ones give 3 repeats; five give 1, so only two rows are
  // written. What is cut lands once, whatever the selection.
  const repeats = (length: number, each: number) => (length % each === 0 && !copied.cut ? length / each : 1);
  const down = repeats(selected.bottom - selected.top + 1, rows);
  const across = repeats(selected.right - selected.left + 1, columns);
  const target = {
    top: selected.top,
    left: selected.left,
    bottom: selected.top + rows * down - 1,
    right: selected.left + columns * across - 1,
  };
  // Tested before the step begins, so a paste that doesn't fit changes nothing.
  if (target.bottom > lastRow || target.right > lastColumn) {
    throw new UserFacingError(
      tr('The copied cells don’t fit here. Select a cell nearer to the sheet’s start.'),
    );
  }
  editor.transact(tr('Paste'), () => {
    // Copied whole columns would reach to the sheet's last row, so the walk is limited to rows in
    // use. If nothing is left, the target is still emptied.
    const used = commonRange(range, { top: 1, left: 1, bottom: source.cells.rowsEnd, right: lastColumn });
    const written: Cell[] = [];
    // The old place is emptied before anything is written: where it overlaps the target, doing so
    // later would remove pasted cells. The contents aren't lost, as they are read from the copied
    // version.
    if (copied.cut) leave(editor, copied);
    emptyTarget(editor, ref, target, kind);
    // Places are filled row by row: with `across` at 3, step 4 is the second place of the second
    // row.
    for (let step = 0; used && step < down * across; step++) {
      const top = target.top + Math.floor(step / across) * rows;
      const left = target.left + (step % across) * columns;
      source.cells.forEachIn(used, cell => {
        const [row, column] = [cell.row - range.top, cell.column - range.left];
        // Transposed, a cell two columns right of the copied corner lands two rows below the
        // target's corner.
        const at = turned ? [top + column, left + row] : [top + row, left + column];
        // Cells are gathered first and put later, so that the check below covers them all before
        // the first one is written.
        written.push(pasted(editor, ref, cell, at[0], at[1], kind, copied.cut));
      });
      if (kind === 'all' || copied.cut) pasteMerges(editor, ref, source, range, top, left);
    }
    const sheet = editor.sheet(ref);
    // The check is on the cells that stand at these places now, not on the pasted ones. For
    // formats, emptyTarget has checked nothing, so this is where the target's cells are checked.
    const before = written.map(({ row, column }) => cellOrBlank(editor, ref, row, column));
    assertCellsEditable(sheet, before, editor.openedRanges(ref));
    for (const cell of written) editor.putCell(ref, cell);
    if (kind === 'all' || kind === 'formats') pasteRules(editor, ref, copied, target);
    // Runs after the cells are put, because cut formulas are written unchanged and get their new
    // references here with all the others.
    if (copied.cut) followMoved(editor, source, editor.sheet(ref), range, target);
  });
  return target;
}

function pasted(
  editor: WorkbookEditor,
  ref: SheetRef,
  cell: Cell,
  row: number,
  column: number,
  kind: PasteKind,
  cut: boolean,
): Cell {
  // Ties to the old place, such as membership in an array or a shared string, are dropped. `array`
  // is kept aside to see whether the formula was a dynamic one.
  const { array, dataTable, spilled, sharedString, ...content } = cellAt(cell, row, column);
  const present = () => cellOrBlank(editor, ref, row, column);
  if (kind === 'formats') return { ...present(), style: cell.style, styleIndex: cell.styleIndex };
  const { formula, uncached, ...plain } = content;
  // Decides whose look the cell gets. For values and formulas emptyTarget has left the target's
  // style in place, so it can still be read here.
  const own = kind === 'values' || kind === 'formulas' ? present() : content;
  const look = { style: own.style, styleIndex: own.styleIndex };
  if (formula === undefined || kind === 'values') return { ...plain, ...look };
  // A copied formula shifts by the distance it travels: =A1 pasted two rows lower becomes =A3. A
  // cut one keeps its text until followMoved.
  const moved = cut ? formula : formulaTranslator(formula)(row - cell.row, column - cell.column);
  // The area starts again as the single cell, since the old extent belongs to the old place.
  const spills = array?.dynamic && {
    array: { dynamic: true, range: { top: row, bottom: row, left: column, right: column } },
  };
  // The old result was calculated elsewhere, so it is dropped and the cell is marked as having
  // none.
  return { ...plain, ...look, ...spills, formula: moved, value: null, valueType: 'n', uncached: true };
}

/** Blank cells of what was copied make the target blank too. */
function emptyTarget(editor: WorkbookEditor, ref: SheetRef, target: Range, kind: PasteKind): void {
  if (kind === 'formats') return;
  const filled: Cell[] = [];
  const sheet = editor.sheet(ref);
  sheet.cells.forEachIn(target, cell => filled.push(cell));
  // Blank cells are left out here; those that receive something are checked in pasteCells before
  // they are written.
  assertCellsEditable(
    sheet,
    filled.filter(cell => !isBlank(cell)),
    editor.openedRanges(ref),
  );
  // For values and formulas a cell without contents stays behind to hold the style that `pasted`
  // reads afterwards.
  for (const { row, column, address, style, styleIndex } of filled) {
    if (kind === 'all' || kind === 'transposed') editor.removeCell(ref, row, column);
    else editor.putCell(ref, { row, column, address, style, styleIndex, value: null, valueType: 'n' });
  }
  // A merge that overlaps the target even partly goes as a whole.
  const merges = sheet.merges.filter(merge => !rangesMeet(merge, target));
  if (merges.length !== sheet.merges.length && kind === 'all') editor.changeSheet(ref, { merges });
}

function pasteMerges(
  editor: WorkbookEditor,
  ref: SheetRef,
  source: Sheet,
  range: Range,
  top: number,
  left: number,
): void {
  const [down, across] = [top - range.top, left - range.left];
  // Merges that reach over the edge of the copied area stay behind. With the area moved from row 2
  // to row 10, a merge in rows 3 to 4 lands in rows 11 to 12.
  const moved = source.merges
    .filter(merge => rangeHolds(range, merge.top, merge.left) && rangeHolds(range, merge.bottom, merge.right))
    .map(merge => ({
      top: merge.top + down,
      bottom: merge.bottom + down,
      left: merge.left + across,
      right: merge.right + across,
    }));
  // The merges are read anew for each place, so that those added for earlier places are kept.
  if (moved.length > 0) editor.changeSheet(ref, { merges: [...editor.sheet(ref).merges, ...moved] });
}

/**
 * Works on the sheet as it is now, so cells entered in the area since the cut are removed too. The
 * check comes before the first removal.
 */
function leave(editor: WorkbookEditor, { sheet: id, range }: CopiedCells): void {
  const sheet = editor.sheet(id);
  const cells: Cell[] = [];
  sheet.cells.forEachIn(range, cell => cells.push(cell));
  assertCellsEditable(sheet, cells, editor.openedRanges(id));
  for (const { row, column } of cells) editor.removeCell(id, row, column);
  const merges = sheet.merges.filter(merge => !rangesMeet(merge, range));
  if (merges.length !== sheet.merges.length) editor.changeSheet(id, { merges });
}

/** References to cells that were all moved lead to their new place. */
function followMoved(editor: WorkbookEditor, source: Sheet, home: Sheet, range: Range, target: Range): void {
  const [down, across] = [target.top - range.top, target.left - range.left];
  // Sheet names are compared without regard to case, as in formulas.
  const from = source.name.toLowerCase();
  rewriteFormulas(editor, (formula, sheet) => {
    const own = sheet?.name.toLowerCase();
    // Formulas that moved along still stand in terms of their old sheet.
    try {
      return mapReferences(formula, reference => {
        // A reference without a sheet means the sheet its formula stands on.
        const named = reference.sheet === undefined ? own : prefixSheets(reference.sheet)[0]?.toLowerCase();
        const { start, end = start } = reference;
        // References to whole rows or columns lack one of the two numbers and stay as they are.
        if (named !== from || start.row === undefined || start.column === undefined) return reference;
        // Both corners must have moved: if A1:A3 is cut, a reference to A1:A5 stays. A missing
        // number counts as 0, which lies outside, since rows and columns start at 1.
        const isInside =
          rangeHolds(range, start.row, start.column) && rangeHolds(range, end.row ?? 0, end.column ?? 0);
        if (!isInside) return reference;
        // Dollar signs are taken off for the move and put back afterwards, so that $B$2 moved
        // three rows down becomes $B$5.
        const absolute = (part: typeof start, on: boolean) => ({ ...part, absRow: on, absColumn: on });
        const moved = moveReference(
          {
            ...reference,
            start: absolute(start, false),
            ...(reference.end && { end: absolute(end, false) }),
          },
          down,
          across,
        );
        if (!moved) return reference;
        // On another sheet the reference gets the new sheet's name, even if it had none before.
        return {
          ...moved,
          ...(home.id !== source.id && { sheet: sheetPrefixText(home.name) }),
          start: { ...moved.start, absRow: start.absRow, absColumn: start.absColumn },
          ...(moved.end && { end: { ...moved.end, absRow: end.absRow, absColumn: end.absColumn } }),
        };
      });
    } catch (error) {
      // A formula that can't be parsed keeps its text and doesn't stop the paste; other errors go
      // on.
      if (error instanceof FormulaSyntaxError) return formula;
      throw error;
    }
  });
}
