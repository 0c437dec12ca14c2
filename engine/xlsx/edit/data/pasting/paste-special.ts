// Paste Special: a part of the copied cells, turned, without blanks, or calculated into what is there.
import { finished, type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { tr } from '#types/tr.ts';
import { conditionalRules } from '#xlsx/conditional/read-rules.ts';
import { cellOrBlank, restyled } from '#xlsx/edit/cells/enter.ts';
import { extendTotals } from '#xlsx/edit/cells/extend-totals.ts';
import { lookLikeList } from '#xlsx/edit/cells/go-on-with-list.ts';
import { restylingArea } from '#xlsx/edit/cells/looks/restyle-area.ts';
import { refuseTooManyCells } from '#xlsx/edit/cells/too-many-cells.ts';
import { pasteChecks } from '#xlsx/edit/clipboard/belongings/paste-checks.ts';
import { pastePlaces } from '#xlsx/edit/clipboard/belongings/paste-places.ts';
import { type CopiedCells, fromSheet, pastedWay, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { CoveredPlaces } from '#xlsx/edit/clipboard/covered-places.ts';
import { pasteMerges, pastingCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { pastingLooks } from '#xlsx/edit/clipboard/paste-looks.ts';
import {
  type PasteArea,
  type Placement,
  pastedArea,
  placedRanges,
  placementIn,
  turnedPlacementIn,
} from '#xlsx/edit/clipboard/placement.ts';
import { readingCopies } from '#xlsx/edit/clipboard/references/own-row.ts';
import { pasteRules } from '#xlsx/edit/data/rules/copy-rules.ts';
import { joinedRanges } from '#xlsx/edit/markup/range-lists.ts';
import { notesOf, pasteNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { turnedFormula } from '#xlsx/formula/rewrite/turn-formula.ts';
import { mergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import {
  cellCount,
  commonRange,
  isSingleCell,
  type Position,
  type Range,
  rangesTouch,
} from '#xlsx/model/address.ts';
import { blankCell, emptied, inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import { copiedArray, withoutResults } from '#xlsx/model/copied-array.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/**
 * Puts one chosen part of copied cells into a selection, if asked turned, without blanks, or
 * calculated into the cells there. A plain paste of everything goes to the ordinary paste, and one
 * look for a whole area may go there at once. Widths, validation and notes have branches of their
 * own; for the rest, a new cell is mostly built from the one that was there and the copied one.
 * The cells are written first, then the covered places are asked about losses, and only then do
 * conditional rules, merges, places and notes follow.
 */
export type PastedPart =
  | 'all'
  | 'formulas'
  | 'values'
  | 'formats'
  | 'allButBorders'
  | 'widths'
  /** The checks of what may be entered. */
  | 'validation'
  | 'formulasAndNumberFormats'
  | 'valuesAndNumberFormats'
  /** Notes and comments. */
  | 'notes'
  /** Formulas that show the copied cells. */
  | 'links';

/**
 * With 'none' the copied content replaces what is there. The others take the old value first and
 * the copied one second: 'subtract' with 5 there and 2 copied gives 3.
 */
export type PasteOperation = 'none' | 'add' | 'subtract' | 'multiply' | 'divide';

export interface PasteSpecialOptions {
  readonly part: PastedPart;
  readonly operation: PasteOperation;
  readonly skipBlanks: boolean;
  readonly transpose: boolean;
}

/**
 * Written between the two terms when either cell holds a formula, so that the result is a formula
 * too.
 */
const signs = { add: '+', subtract: '-', multiply: '*', divide: '/' } as const;

/** Gives the area that was written: a multiple of what was copied, where the selection is one. */
export function pasteSpecial(
  editor: WorkbookEditor,
  ref: SheetRef,
  selected: Range,
  copied: CopiedCells,
  options: PasteSpecialOptions,
): Range {
  // The paced work is run to its end without stopping, and all of it counts as one step.
  return editor.transact(tr('Paste Special'), () =>
    finished(pastingSpecial(editor, ref, selected, copied, options)),
  );
}

/** The same with pauses, within a step. */
export function* pastingSpecial(
  editor: WorkbookEditor,
  ref: SheetRef,
  selected: Range,
  copied: CopiedCells,
  options: PasteSpecialOptions,
): Paced<Range> {
  const source = sourceSheet(copied);
  const { range } = copied;
  const { transpose, part, operation, skipBlanks } = options;
  // The shortcuts below take no options, so they serve only where nothing is turned, combined or
  // skipped.
  const isPlain = !transpose && operation === 'none' && !skipBlanks;
  if (part === 'all' && isPlain) return yield* pastingCells(editor, ref, selected, copied);
  // Turning swaps the sides: 2 rows by 3 columns take up 3 rows by 2 columns. The rows may come in
  // several runs, while area.range spans them all.
  const area = pastedArea(editor.sheet(ref), selected, range, transpose ? 'turned' : pastedWay(copied));
  // On a protected sheet each cell is asked whether it may change.
  const takesLooks = part === 'formats' && isPlain && !editor.sheet(ref).protection;
  if (takesLooks && isOneLook(editor, ref, copied)) {
    // A copied cell that isn't stored has a look as well, so a blank cell stands in for it.
    const { styleIndex } = source.cells.at(range.top, range.left) ?? blankCell(source, range.top, range.left);
    // Each run of rows is restyled by itself, so that rows lying between two runs keep their look.
    for (const { from, to } of area.rows) {
      yield* restylingArea(editor, ref, { ...area.range, top: from, bottom: to }, () => styleIndex);
    }
    return area.range;
  }
  const placement = transpose ? turnedPlacementIn(area, range) : placementIn(area, range);
  // These three branches don't write cell contents, and neither the operation nor skipBlanks has a
  // say in them.
  if (part === 'widths') pasteWidths(editor, ref, source, range, area.range);
  else if (part === 'validation') pasteChecks(editor, ref, copied, placement);
  else if (part === 'notes') pasteCopiedNotes(editor, ref, copied, placement);
  else {
    const isWhole = part === 'all' || part === 'formats' || part === 'allButBorders';
    // A calculation leaves the cells their own look, and a protected sheet lets only single cells
    // be asked. In both cases rules, merges and places of the target stay as they are.
    const isReplaced = operation === 'none' && !editor.sheet(ref).protection;
    const mergesAnew = isWhole && isReplaced && !transpose;
    // Merges count as filled in one piece only where they are pasted too; otherwise each cell
    // stands for itself.
    const filled = skipBlanks ? filledParts(source, range, mergesAnew ? source.merges : []) : undefined;
    const landing = filled ? { ...placement, only: filled } : placement;
    // Merges that are about to be replaced hide nothing, and a pasted format can't lose a value.
    // In the other cases the merges of the target decide which places are hidden.
    const covered = new CoveredPlaces(mergesAnew || part === 'formats' ? [] : editor.sheet(ref).merges);
    if (takesLooks) yield* pastingLooks(editor, ref, source, range, placement);
    else {
      // Kept from before the first write, because lists and totals are continued by comparing with
      // the cells as they were.
      const old = editor.sheet(ref).cells.fork();
      yield* pasteParts(editor, ref, copied, area, options, { covered, filled });
      if (part === 'values') lookLikeList(editor, ref, old, area.range);
      if (part !== 'formats') extendTotals(editor, ref, old, area.range);
    }
    // Has to come after the cells, since covered learns of hidden places only while they are
    // walked.
    covered.refuseLoss();
    if (isWhole && isReplaced) pasteRules(editor, ref, copied, landing);
    if (mergesAnew) mergeAsCopied(editor, ref, copied, landing);
    // From here on only 'all' and 'allButBorders' are left; the other parts bring neither places
    // nor notes.
    if (!isWhole || part === 'formats') return area.range;
    if (isReplaced) pastePlaces(editor, ref, copied, landing);
    // Notes follow the full placement, so one on a blank copied cell comes even with skipBlanks.
    // Old notes are given up only where cells were replaced.
    pasteCopiedNotes(editor, ref, copied, placement, isReplaced ? placedRanges(landing) : []);
  }
  return area.range;
}

/** One cell gives whole columns its format at once, where neither side has rules or merged cells to look after. */
function isOneLook(editor: WorkbookEditor, ref: SheetRef, copied: CopiedCells): boolean {
  const { range, book, carried } = copied;
  const isCell = isSingleCell(range);
  const isPlain = (home: Workbook, sheet: Sheet) =>
    sheet.merges.length === 0 && conditionalRules(home, sheet).length === 0;
  // Carried cells are ruled out because their rules come with them and not from a sheet that could
  // be looked at here.
  return isCell && !carried && isPlain(book, sourceSheet(copied)) && isPlain(editor.book, editor.sheet(ref));
}

/** Other cells than the `replaced` ones keep the note that they have, where none comes to them. */
function pasteCopiedNotes(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
  replaced: readonly Range[] = [],
): void {
  const notes = notesOf(editor, copied);
  // Runs without any copied note as well when ranges were replaced, since the old notes there have
  // to go.
  if (notes.length + replaced.length > 0)
    pasteNotes(editor, ref, notes, fromSheet(copied, placement), replaced);
}

function mergeAsCopied(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  const { merges } = editor.sheet(ref);
  const targets = placedRanges(placement);
  // A merge that only partly lies under the paste is dropped as a whole. This comes before the
  // copied merges are added, so that the two can't overlap.
  const kept = merges.filter(merge => !rangesTouch(targets, merge));
  if (kept.length < merges.length) editor.changeSheet(ref, { merges: kept });
  pasteMerges(editor, ref, copied, placement);
}

/** The parts of the copied area that hold something. Merged cells are one. */
function filledParts({ cells }: Sheet, range: Range, merges: readonly Range[]): readonly Range[] {
  const merged = mergeIndex(merges);
  const parts: Range[] = [];
  cells.forEachIn(range, cell => {
    if (isBlank(cell)) return;
    const { row, column } = cell;
    // A filled cell A1 in a merge A1:B2 gives all four cells, cut to the copied range. Without a
    // merge it gives just itself. The cell lies in both ranges, so they always have a common part.
    const own = merged.at(row, column) ?? { top: row, bottom: row, left: column, right: column };
    parts.push(commonRange(own, range)!);
  });
  return joinedRanges(parts);
}

/**
 * Handed from pastingSpecial to pasteParts. The same covered object is questioned again
 * afterwards, and filled is counted in places of the copied sheet, not of the target.
 */
interface PastedCells {
  readonly covered: CoveredPlaces;
  /** Nothing where blank cells come, too. */
  readonly filled: readonly Range[] | undefined;
}

/**
 * Walks the used part of the copied range once for each copy that fits into the area, and writes
 * only the cells that change.
 */
function* pasteParts(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  area: PasteArea,
  options: PasteSpecialOptions,
  { covered, filled }: PastedCells,
): Paced<void> {
  const source = sourceSheet(copied);
  const { range, carried } = copied;
  const { transpose, part } = options;
  const coming = filled && mergeIndex(filled);
  const used = commonRange(range, usedArea(source, range, part));
  if (!used) return;
  const [height, width] = [range.bottom - range.top + 1, range.right - range.left + 1];
  // The size of one copy as it lands, which is also the distance from one copy to the next.
  const [tall, wide] = transpose ? [width, height] : [height, width];
  // Counted over the runs, because area.range also includes the rows between them.
  const rows = area.rows.reduce((sum, { from, to }) => sum + to - from + 1, 0);
  const columns = area.range.right - area.range.left + 1;
  const sheet = editor.sheet(ref);
  const rowAt = lineFinder(area.rows);
  // Without another sheet to point back to, links and turned formulas need no prefix.
  const oldSheet = carried || source.id === sheet.id ? undefined : sheetPrefixText(source.name);
  // Without turning, a formula moves by the distance between its cells: from B1 to C3 that is 2
  // rows and 1 column.
  const formulaAt = (formula: string, from: Position, to: Position) =>
    transpose
      ? turnedFormula(formula, { block: range, from, to, oldSheet })
      : formulaTranslator(formula)(to.row - from.row, to.column - from.column);
  // Only the used share is counted: if 50 of 100 copied rows are used and the area has 200 rows by
  // 2 columns, count is 200. Whole columns thus aren't refused for their empty rest, and a refusal
  // comes before anything is written.
  const share = cellCount(used) / (height * width);
  const count = rows * columns * share;
  refuseTooManyCells(count);
  const ownOf = holdsValues(part) ? (cell: Cell) => cell : withoutResults(source.cells, range);
  const inTarget = readingCopies(editor, copied, sheet, area.range, () => false);
  let done = 0;
  for (let top = 0; top < rows; top += tall) {
    for (let left = 0; left < columns; left += wide) {
      for (let row = used.top; row <= used.bottom; row++) {
        for (let column = used.left; column <= used.right; column++) {
          const [y, x] = [row - range.top, column - range.left];
          // When turned, the cell 0 down and 2 across lands 2 down and 0 across.
          const [down, across] = transpose ? [x, y] : [y, x];
          const cell = ownOf(inTarget(source.cells.at(row, column) ?? blankCell(source, row, column)));
          // Counted before any cell is passed over, so that long stretches of skipped cells pause
          // as well.
          if (++done % pauseEvery === 0) yield Math.min(done / count, 1);
          if (coming && !coming.at(row, column)) continue;
          const before = cellOrBlank(editor, ref, rowAt(top + down), area.range.left + left + across);
          if (covered.hides(before, cell, cell)) continue;
          const next = pastedCell(editor, before, cell, {
            ...options,
            oldSheet,
            formulaAt,
          });
          // A blank that stays blank with the same look is no change. Leaving here, before
          // protection is asked, lets blanks pass over locked blank cells without a refusal.
          if (next === before || (isBlank(next) && isBlank(before) && next.styleIndex === before.styleIndex))
            continue;
          if (sheet.protection) assertCellsEditable(sheet, [before], editor.openedRanges(ref));
          // A blank that looks as its row and column isn't stored.
          if (isBlank(next) && next.styleIndex === inheritedStyle(sheet, next.row, next.column))
            editor.removeCell(ref, next.row, next.column);
          else editor.putCell(ref, next);
        }
      }
    }
  }
}

/** The row that is the given one of the area, counted from 0. */
function lineFinder(rows: PasteArea['rows']): (index: number) => number {
  if (rows.length === 1) return index => rows[0].from + index;
  // With the runs 3 to 4 and 8 to 9, index 2 gives row 8.
  const all = rows.flatMap(({ from, to }) => Array.from({ length: to - from + 1 }, (_, at) => from + at));
  return index => all[index];
}

/**
 * Ranges up to this size are walked as they are, without asking for the bounds of the sheet.
 */
const fewCells = 10_000;

/** Whole columns are only looked at as far as something is in them. */
function usedArea({ cells }: Sheet, range: Range, part: PastedPart): Range {
  const count = cellCount(range);
  if (count <= fewCells) return range;
  const { rows, columns } = cells.usedBounds();
  // Values and formulas need no cells that are stored merely for their look; the other parts do,
  // so the area grows to hold them.
  const stored = part === 'values' || part === 'formulas' ? undefined : cells.bounds();
  // At least A1, so that an empty sheet doesn't give a range that ends before it begins.
  return {
    top: 1,
    left: 1,
    bottom: Math.max(rows, stored?.bottom ?? 0, 1),
    right: Math.max(columns, stored?.right ?? 0, 1),
  };
}

/**
 * Made once for a whole paste, since it depends on the two sheets and the copied range but not on
 * the single cell.
 */
interface CellSource {
  /** What stands before cells of the sheet that was copied from, where that is another one. */
  readonly oldSheet: string | undefined;
  /** A formula as it has to read in its new cell. */
  readonly formulaAt: (formula: string, from: Position, to: Position) => string;
}

/**
 * The content is first brought to the row and column of the cell that was there and combined with
 * it; the part then decides whose look it gets.
 */
function pastedCell(
  editor: WorkbookEditor,
  before: Cell,
  cell: Cell,
  { part, operation, oldSheet, formulaAt }: PasteSpecialOptions & CellSource,
): Cell {
  const { row, column, style, styleIndex } = before;
  if (part === 'formats') return { ...before, style: cell.style, styleIndex: cell.styleIndex };
  if (part === 'links') {
    // Gives A1 on the same sheet, and the prefix, an exclamation mark and A1 from another one.
    const formula = oldSheet === undefined ? cell.address : `${oldSheet}!${cell.address}`;
    return { ...emptied(before), formula, uncached: true };
  }
  const content = holdsValues(part) ? heldBy(cell, row, column) : contentOf(cell, { row, column }, formulaAt);
  const calculated = operation === 'none' ? content : combined(before, content, operation);
  switch (part) {
    case 'all':
      return operation === 'none' ? calculated : { ...calculated, style, styleIndex };
    case 'allButBorders': {
      // The content carries the copied look here. All four sides are therefore set from the
      // target, a missing one as null, so that no copied border remains.
      const { left, right, top, bottom } = style.borders;
      const borders = { left: left ?? null, right: right ?? null, top: top ?? null, bottom: bottom ?? null };
      return restyled(editor, calculated, { borders });
    }
    case 'valuesAndNumberFormats':
    case 'formulasAndNumberFormats':
      // The target's look comes first and only the number format is taken over, even where a text
      // was left alone by the operation.
      return restyled(
        editor,
        { ...calculated, style, styleIndex },
        { numberFormat: cell.style.numberFormat },
      );
    default:
      return { ...calculated, style, styleIndex };
  }
}

/**
 * Asked both when cells are read and when their content is made; the two have to agree, or results
 * would get lost on the way.
 */
const holdsValues = (part: PastedPart) => part === 'values' || part === 'valuesAndNumberFormats';

/**
 * The value stays, while all that computes it or ties it to an array or table is taken off.
 */
function heldBy(cell: Cell, row: number, column: number): Cell {
  const { formula, array, dataTable, spilled, uncached, sharedString, ...plain } = cellAt(cell, row, column);
  return plain;
}

function contentOf(cell: Cell, to: Position, formulaAt: CellSource['formulaAt']): Cell {
  const { row, column } = to;
  const plain = heldBy(cell, row, column);
  if (cell.formula === undefined) return plain;
  const formula = formulaAt(cell.formula, cell, to);
  const array = copiedArray(cell, row, column);
  // The old result belongs to the old place, so the value is emptied and the cell marked as not
  // calculated yet.
  return { ...plain, ...array, formula, value: null, valueType: 'n', uncached: true };
}

/** Formulas stay formulas, with the other part written behind them; texts are left alone. */
function combined(before: Cell, content: Cell, operation: Exclude<PasteOperation, 'none'>): Cell {
  // Blanks count as 0, and a formula counts whatever its result is.
  const isNumeric = ({ value, formula }: Cell) =>
    formula !== undefined || value === null || typeof value === 'number';
  if (!isNumeric(before) || !isNumeric(content)) return before;
  // The brackets keep a formula together: A1+1 multiplied by 2 becomes (A1+1)*2.
  const term = ({ formula, value }: Cell) => (formula === undefined ? String(value ?? 0) : `(${formula})`);
  if (before.formula !== undefined || content.formula !== undefined) {
    return {
      ...emptied(before),
      ...copiedArray(before.array ? before : content, before.row, before.column),
      formula: `${term(before)}${signs[operation]}${term(content)}`,
      uncached: true,
    };
  }
  const [one, other] = [Number(before.value ?? 0), Number(content.value ?? 0)];
  // A blank divisor counts as 0 and gives the error too. Only this operation is caught, as the
  // table below works out all four results and picks one.
  if (operation === 'divide' && other === 0) {
    return { ...emptied(before), value: '#DIV/0!', valueType: 'e' };
  }
  const value = {
    add: one + other,
    subtract: one - other,
    multiply: one * other,
    divide: one / other,
  }[operation];
  // Fifteen digits take away the remainder of binary fractions: 0.1 and 0.2 give 0.3, not
  // 0.30000000000000004.
  return { ...emptied(before), value: Number(value.toPrecision(15)) };
}

function pasteWidths(
  editor: WorkbookEditor,
  ref: SheetRef,
  source: Sheet,
  range: Range,
  target: Range,
): void {
  const count = range.right - range.left + 1;
  // The widths repeat across a wider target: with A and B copied to D through G, D and F get the
  // width of A, E and G that of B.
  const runs = Array.from({ length: target.right - target.left + 1 }, (_, at) => ({
    from: target.left + at,
    to: target.left + at,
    value: source.columnWidths.get(range.left + (at % count)),
  }));
  editor.changeSheet(ref, { columnWidths: editor.sheet(ref).columnWidths.patch(runs) });
}
