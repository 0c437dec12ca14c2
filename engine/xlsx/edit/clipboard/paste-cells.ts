// Cells copied or moved to another place, with all that belongs to them.
import { finished, type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank, clearContents } from '#xlsx/edit/cells/enter.ts';
import { extendTotals } from '#xlsx/edit/cells/extend-totals.ts';
import { restylingArea } from '#xlsx/edit/cells/looks/restyle-area.ts';
import { refuseTooManyCells } from '#xlsx/edit/cells/too-many-cells.ts';
import { pasteRules } from '#xlsx/edit/data/rules/copy-rules.ts';
import { clearNotes, notesOf, pasteNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { pasteReports } from '#xlsx/edit/pivots/copies/paste-reports.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import {
  cellCount,
  commonRange,
  isWithin,
  movedBy,
  type Range,
  rangeHolds,
  rangesMeet,
} from '#xlsx/model/address.ts';
import { emptied } from '#xlsx/model/blank-cell.ts';
import { type ArrayFormula, type Cell, type DataTable, isBlank } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import { copiedArray } from '#xlsx/model/copied-array.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { moveFilter } from './belongings/move-filter.ts';
import { pasteLines } from './belongings/paste-lines.ts';
import { pastePlaces } from './belongings/paste-places.ts';
import { pasteTables } from './belongings/paste-tables.ts';
import { type CopiedCells, fromSheet, pastedWay, sourceSheet } from './copied-cells.ts';
import { CoveredPlaces } from './covered-places.ts';
import { lookElsewhere, pastingBlankLooks } from './paste-looks.ts';
import {
  type PasteArea,
  type Placement,
  pastedArea,
  placedRanges,
  placementIn,
  wholeLandings,
} from './placement.ts';
import { cellsLeaveTables } from './references/bring-formulas.ts';
import { followMoved } from './references/follow-moved.ts';
import { readingCopies } from './references/own-row.ts';
import { spanningMerges } from './spanning-merges.ts';

/** Gives the area that was written. A selection that is a multiple of what was copied is filled with it. */
export function pasteCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  selected: Range,
  copied: CopiedCells,
): Range {
  return editor.transact(tr('Paste'), () => finished(pastingCells(editor, ref, selected, copied)));
}

/** The same with pauses, within a step. */
export function* pastingCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  selected: Range,
  copied: CopiedCells,
): Paced<Range> {
  // Taken before a cut clears the old place, since the content is read from it afterwards.
  const source = sourceSheet(copied);
  const { range, cut } = copied;
  const area = pastedArea(editor.sheet(ref), selected, range, pastedWay(copied));
  const placement = placementIn(area, range);
  // Merges are judged on the sheet as it still is, before the steps below part them.
  const keepsMerges = staysMerged(editor.sheet(ref), area.range, source, copied);
  const spanning = keepsMerges ? [] : spanningMerges(editor.sheet(ref), area.range, copied, placement);
  // Counted before the first change, so a paste that is too large is turned down with nothing
  // written.
  refuseTooManyCells(writtenCells(source.cells, range, area));
  const arrays = copiedArrays(source, range, cut);
  const notes = notesOf(editor, copied);
  // The old place is cleared before anything is written. Where source and target overlap, clearing
  // later would remove cells that had just landed.
  if (cut) yield* leave(editor, copied, spanning);
  // The state after the cut and before the target is emptied; `extendTotals` gets it at the end to
  // compare with.
  const old = editor.sheet(ref).cells.fork();
  for (const target of placedRanges(placement)) {
    yield* emptyTarget(editor, ref, target);
    if (!keepsMerges) partMerged(editor, ref, target, spanning);
  }
  // Runs after the content is written, on a protected sheet too. It reads `home` when it is
  // called, so that it sees the sheet with the cells in it.
  const follow = () => {
    if (!cut) return;
    const move = { source, home: editor.sheet(ref), range, target: area.range };
    cellsLeaveTables(editor, move);
    followMoved(editor, move);
  };
  const makesTables = !copied.gathered && !editor.sheet(ref).protection;
  // A table counts as coming along when it lies wholly within the copied range, no lines were left
  // out of the copy and the target isn't protected.
  const inTarget = readingCopies(
    editor,
    copied,
    editor.sheet(ref),
    area.range,
    table => makesTables && isWithin(table.range, range),
  );
  const how = { cut, arrays, keepsMerges, inTarget };
  // On a protected sheet, who pastes may only write into open cells, which stay open.
  if (editor.sheet(ref).protection) {
    // Looks, merges, rules, notes and the other belongings below are skipped here; the cells keep
    // the styles that `emptyCell` left them.
    yield* pasteContent(editor, ref, source, placement, how);
    follow();
    return area.range;
  }
  yield* pastingBlankLooks(editor, ref, source, range, placement);
  yield* pasteContent(editor, ref, source, placement, how);
  // Has to follow `pasteContent`: it empties what has just landed under the merges that reach into
  // the area. Each of them meets the area, or `commonRange` would give nothing.
  for (const merge of spanning) clearContents(editor, ref, commonRange(merge, area.range)!);
  pasteTables(editor, ref, copied, placement);
  pasteReports(editor, ref, copied, placement);
  // After `pasteTables`, because merges that meet a table of the sheet are dropped, and that
  // includes tables made just now.
  pasteMerges(editor, ref, copied, placement);
  pasteLines(editor, ref, copied, placement);
  // With `passes`, rules and places are treated as in a copy, although the cells themselves were
  // cut. The filter isn't moved then either.
  const left = copied.passes ? { ...copied, cut: false } : copied;
  pasteRules(editor, ref, left, placement);
  pastePlaces(editor, ref, left, placement);
  // Old notes go before the new ones come; in the other order, an overlap would lose pasted notes.
  if (cut && notes.length > 0) clearNotes(editor, copied.sheet, range);
  pasteNotes(editor, ref, notes, fromSheet(copied, placement), placedRanges(placement));
  follow();
  if (cut && !copied.passes)
    moveFilter(editor, { source, home: editor.sheet(ref), range, target: area.range });
  if (!cut) extendTotals(editor, ref, old, area.range);
  return area.range;
}

/**
 * Merged cells stay when each takes one of the copied ones, as they do on a protected sheet. A single cell can be put into
 * many of them.
 */
function staysMerged(target: Sheet, area: Range, source: Sheet, { range, cut }: CopiedCells): boolean {
  if (target.protection) return true;
  if (cut || source.merges.some(merge => rangesMeet(merge, range))) return false;
  if (cellCount(range) === 1) return true;
  // A merge may stay if the area misses it or takes just its first cell. With B2:C2 merged, an
  // area A1:B2 takes B2 alone and the merge stays; A1:C2 takes both cells, so it has to go.
  return target.merges.every(merge => {
    const taken = commonRange(merge, area);
    return !taken || (cellCount(taken) === 1 && taken.top === merge.top && taken.left === merge.left);
  });
}

/** How many cells come to an area that repeats what was copied. */
function writtenCells(cells: CellGrid, copied: Range, area: PasteArea): number {
  // An estimate from the used bounds, not a count. If A1:B10 is copied and cells reach down to B5,
  // half of it is used; 30 target rows of two columns then count as 60 × 10/20 = 30. Rows are
  // summed by span, so those that a filter left out don't count.
  const bounds = cells.bounds();
  const used = bounds && commonRange(copied, bounds);
  if (!used) return 0;
  const rows = area.rows.reduce((sum, { from, to }) => sum + to - from + 1, 0);
  const columns = area.range.right - area.range.left + 1;
  return rows * columns * (cellCount(used) / cellCount(copied));
}

function* pasteContent(
  editor: WorkbookEditor,
  ref: SheetRef,
  source: Sheet,
  { rows, columns }: Placement,
  how: Pick<Landing, 'cut' | 'arrays'> & {
    readonly keepsMerges: boolean;
    readonly inTarget: (cell: Cell) => Cell;
  },
): Paced<void> {
  const sheet = editor.sheet(ref);
  // Whole columns may be copied; nothing is read beyond the last row that holds cells.
  const end = source.cells.rowsEnd;
  const covered = new CoveredPlaces(how.keepsMerges ? sheet.merges : []);
  for (const [at, down] of rows.entries()) {
    const last = Math.min(down.from + down.count - 1, end);
    for (const across of columns) {
      const [left, right] = [across.from, across.from + across.count - 1];
      // Offsets from source to target: a block from row 3 that lands on row 10 has `down` 7.
      const landing = { ...how, down: down.to - down.from, across: across.to - across.from };
      for (let top = down.from; top <= last; top += pauseEvery) {
        const part = { top, left, bottom: Math.min(top + pauseEvery - 1, last), right };
        // Formulas are fitted to the target while the cell still has its old place; only then is
        // it moved. Cells that a kept merge would hide are left out, and `covered` takes note of
        // them for the check at the end.
        const landed = cellsIn(source.cells, part).flatMap(cell => {
          const made = landedCell(how.inTarget(cell), landing);
          return made && !covered.hides(made, cell, made) ? [made] : [];
        });
        // Each part is checked before its cells are written.
        if (sheet.protection) assertPlacesEditable(editor, ref, landed);
        for (const cell of landed) {
          const styleIndex = sheet.protection
            ? cellOrBlank(editor, ref, cell.row, cell.column).styleIndex
            : lookElsewhere(editor, cell.styleIndex);
          // Index and style describe the same look and must change together, so a new index brings
          // its own style along.
          const isSame = styleIndex === cell.styleIndex;
          editor.putCell(
            ref,
            isSame ? cell : { ...cell, styleIndex, style: editor.book.formats.style(styleIndex) },
          );
        }
        // Pauses after parts of more than 100 cells and otherwise now and then, so that many tiny
        // copies don't pause one by one. Half way through the second of four blocks it gives (1 +
        // 0.5) / 4 = 0.375.
        if (landed.length > 0 && (landed.length > 100 || at % pauseEvery === 0)) {
          yield (at + (top - down.from) / down.count) / rows.length;
        }
      }
    }
  }
  covered.refuseLoss();
}

/** What is pasted doesn't unlock the cells that it comes to. */
function assertPlacesEditable(editor: WorkbookEditor, ref: SheetRef, cells: readonly Cell[]): void {
  // Places without a cell are checked as well, as blank ones: they may be locked too.
  const places = cells.map(({ row, column }) => cellOrBlank(editor, ref, row, column));
  assertCellsEditable(editor.sheet(ref), places, editor.openedRanges(ref));
}

/**
 * How one block of cells moves: its offsets, whether formulas keep their text (`cut`), and the
 * arrays that stay whole.
 */
interface Landing {
  readonly down: number;
  readonly across: number;
  readonly cut: boolean;
  readonly arrays: readonly FilledArea[];
}

/**
 * Collected into a list first, so that callers can remove or replace cells of the grid while they
 * go through them.
 */
function cellsIn(cells: CellGrid, range: Range): readonly Cell[] {
  const found: Cell[] = [];
  cells.forEachIn(range, cell => found.push(cell));
  return found;
}

type FilledArea = ArrayFormula | DataTable;

/** The arrays and tables that come along whole: the cells that they fill belong to them. */
function copiedArrays({ cells }: Sheet, copied: Range, cut: boolean): readonly FilledArea[] {
  const found: FilledArea[] = [];
  cells.forEachFilling(({ array, dataTable, row, column }) => {
    // Copies of a data table are plain numbers.
    const area = array ?? (cut ? dataTable : undefined);
    if (!area || !rangeHolds(copied, row, column)) return;
    const { bottom, right } = area.range;
    // The first cell is within the copy already, so the last corner decides. Of an array in C1:C3,
    // copying C1:C2 doesn't take it along. A dynamic one comes anyway, as its formula fills its
    // cells anew.
    if (array?.dynamic || rangeHolds(copied, bottom, right)) found.push(area);
  });
  return found;
}

/** Nothing for a cell that an array fills by itself. */
function landedCell(cell: Cell, { down, across, cut, arrays }: Landing): Cell | undefined {
  const [row, column] = [cell.row + down, cell.column + across];
  // What is taken out here doesn't land by itself; the branches below put back what still holds at
  // the new place.
  const { array, dataTable, sharedString, spilled, formula, uncached, ...plain } = cellAt(cell, row, column);
  const landed = (range: Range) => movedBy(range, down, across);
  // Compared by identity: it must be the very object that `copiedArrays` found.
  if (dataTable && arrays.includes(dataTable)) {
    return { ...plain, dataTable: { ...dataTable, range: landed(dataTable.range) } };
  }
  if (formula === undefined) {
    // A filled cell whose array isn't complete in the copy becomes a plain value. With a whole
    // fixed array it stays part of it; with a dynamic one nothing lands.
    const owner = spilled && arrays.find(each => rangeHolds(each.range, cell.row, cell.column));
    if (!owner) return plain;
    return 'dynamic' in owner && owner.dynamic ? undefined : { ...plain, spilled: true };
  }
  // A cut keeps the formula's text. A copy shifts relative references: `A1` pasted two rows
  // further down becomes `A3`.
  const moved = cut ? formula : formulaTranslator(formula)(down, across);
  // What can't be calculated here, such as a cube's number, keeps its result where it says the same as before.
  const result = moved === formula ? {} : ({ value: null, valueType: 'n' } as const);
  const made: Cell = { ...plain, ...result, formula: moved, uncached: true };
  if (array?.dynamic) return { ...made, ...copiedArray(cell, row, column) };
  // The first cell of an array that was cut short lands as an ordinary formula of its own.
  if (!array || !arrays.includes(array)) return made;
  return { ...made, array: { dynamic: false, range: landed(array.range) } };
}

/** On a protected sheet a cell keeps its look, by which it can be written into again. */
function emptyCell(editor: WorkbookEditor, ref: SheetRef, cell: Cell): void {
  if (editor.sheet(ref).protection) editor.putCell(ref, emptied(cell));
  else editor.removeCell(ref, cell.row, cell.column);
}

/** Blank cells of what was copied make the target blank too. */
function* emptyTarget(editor: WorkbookEditor, ref: SheetRef, target: Range): Paced<void> {
  const sheet = editor.sheet(ref);
  const bottom = Math.min(target.bottom, sheet.cells.rowsEnd);
  // Stops at the last row in use, yet not above the target's first row: for rows 50 to 60 on a
  // sheet that ends at row 20, the range is row 50 alone and not upside down.
  const cells = cellsIn(sheet.cells, { ...target, bottom: Math.max(bottom, target.top) });
  // Checked before the first cell is removed. Blank cells are exempt, since emptying them loses no
  // content.
  assertCellsEditable(
    sheet,
    cells.filter(cell => !isBlank(cell)),
    editor.openedRanges(ref),
  );
  for (const [at, cell] of cells.entries()) {
    emptyCell(editor, ref, cell);
    if (at % pauseEvery === 0) yield 0;
  }
}

function partMerged(editor: WorkbookEditor, ref: SheetRef, area: Range, kept: readonly Range[]): void {
  const sheet = editor.sheet(ref);
  // `kept` is matched by identity, so it has to hold the sheet's own merge objects; equal ranges
  // built elsewhere would be parted.
  const merges = sheet.merges.filter(merge => kept.includes(merge) || !rangesMeet(merge, area));
  if (!sheet.protection && merges.length !== sheet.merges.length) editor.changeSheet(ref, { merges });
}

/** Merged areas come along as far as they lie within what was copied. In tables no cells are merged. */
export function pasteMerges(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  const moves = fromSheet(copied, placement);
  const { merges, tables } = editor.sheet(ref);
  const moved = sourceSheet(copied)
    .merges.flatMap(merge => wholeLandings(merge, moves))
    .filter(merge => !tables.some(({ range }) => rangesMeet(merge, range)));
  // Added without a look at overlaps: `pastingCells` has parted the old merges by then, or kept
  // them because the copy had none.
  if (moved.length > 0) editor.changeSheet(ref, { merges: [...merges, ...moved] });
}

/** The place that cells leave is as new. */
function* leave(
  editor: WorkbookEditor,
  { sheet: id, range }: CopiedCells,
  kept: readonly Range[],
): Paced<void> {
  const sheet = editor.sheet(id);
  const cells = cellsIn(sheet.cells, range);
  // Unlike in `emptyTarget`, blank cells count here too, for their look is taken away as well.
  assertCellsEditable(sheet, cells, editor.openedRanges(id));
  for (const cell of cells) emptyCell(editor, id, cell);
  // Gives the whole range style 0, also where no cell is left.
  if (!sheet.protection) yield* restylingArea(editor, id, range, () => 0);
  partMerged(editor, id, range, kept);
}
