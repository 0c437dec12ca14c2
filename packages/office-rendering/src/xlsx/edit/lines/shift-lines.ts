// Inserting and deleting whole rows and columns: everything that names cells of the sheet follows.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { assertAllowed, assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { shiftFormula } from '#xlsx/formula/rewrite/shift-formula.ts';
import { type Shift, shiftRange } from '#xlsx/formula/rewrite/shift-range.ts';
import { cellAddress, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import { movedCells, shiftedColumn, shiftedRows } from '#xlsx/model/moved-cells.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { shiftStoredParts, shiftTables } from './shift-stored-parts.ts';
import type { LineSpan } from './sizes.ts';

/**
 * Moves all that a sheet holds when lines are inserted or deleted. Both commands check first, then
 * open one step and describe the change as a Shift, whose count is positive for new lines and
 * negative for deleted ones. shiftSheet carries it out: stored parts, cells, merges, tables and
 * the properties of lines are all worked out from the sheet as it was before, and formulas are
 * rewritten last. Lines count from 1.
 */
type Axis = 'row' | 'column';

/** New lines before line `at`, with the format of the one before them. */
export function insertLines(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: Axis,
  at: number,
  count: number,
): void {
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, axis === 'row' ? 'insertRows' : 'insertColumns');
  const used = sheet.cells.usedBounds();
  const fits = axis === 'row' ? used.rows + count <= lastRow : used.columns + count <= lastColumn;
  // Too little room matters only if used cells lie at or after the new lines; an insertion below
  // or right of them all pushes nothing off.
  if (!fits && (axis === 'row' ? used.rows : used.columns) >= at) {
    throw new UserFacingError(tr('There is no room: cells with content would be pushed off the sheet.'));
  }
  editor.transact(axis === 'row' ? tr('Insert Rows') : tr('Insert Columns'), () => {
    shiftSheet(editor, ref, { axis, at, count });
  });
}

/** Spans in ascending order that don't meet; formulas that named only deleted cells show #REF!. */
export function deleteLines(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: Axis,
  spans: readonly LineSpan[],
): void {
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, axis === 'row' ? 'deleteRows' : 'deleteColumns');
  // On a protected sheet the cells of every span are checked before the step begins, so a refusal
  // leaves nothing half deleted.
  if (sheet.protection) {
    for (const { from, to } of spans) {
      const cells: Cell[] = [];
      const range =
        axis === 'row'
          ? { top: from, bottom: to, left: 1, right: lastColumn }
          : { top: 1, bottom: lastRow, left: from, right: to };
      sheet.cells.forEachIn(range, cell => cells.push(cell));
      assertCellsEditable(sheet, cells, editor.openedRanges(ref));
    }
  }
  editor.transact(axis === 'row' ? tr('Delete Rows') : tr('Delete Columns'), () => {
    // From the last span to the first, so that the places of those still to come stay true. Going
    // forwards, deleting row 2 would turn a later span 5 to 6 into 4 to 5.
    for (const { from, to } of spans.toReversed()) {
      // The count is negative: for 3 to 5 it is 3 - 5 - 1 = -3.
      shiftSheet(editor, ref, { axis, at: from, count: from - to - 1 });
    }
  });
}

function shiftSheet(editor: WorkbookEditor, ref: SheetRef, shift: Shift): void {
  // Read once, before anything moves; the functions below need the old places.
  const sheet = editor.sheet(ref);
  shiftStoredParts(editor, sheet, shift);
  editor.changeSheet(ref, {
    cells: shiftedCells(sheet, shift),
    merges: sheet.merges.flatMap(merge => {
      const moved = shiftRange(merge, shift);
      // A merge that shrinks to one cell is none any more: A1:A2 without row 2 is dropped.
      const isMerge = moved && (moved.top !== moved.bottom || moved.left !== moved.right);
      return isMerge ? [moved] : [];
    }),
    tables: shiftTables(editor, sheet, shift),
    ...shiftedLines(sheet, shift),
    shifts: [...(sheet.shifts ?? []), shift],
  });
  rewriteFormulas(editor, (formula, home) => shiftFormula(formula, home?.name ?? '', sheet.name, shift));
}

function shiftedCells({ cells }: Sheet, shift: Shift): Sheet['cells'] {
  const { axis, at, count } = shift;
  // Array formulas and data tables name their own range in the cell, which has to move along with
  // it. If that range is gone altogether, the old one is kept.
  const follow = (moved: Cell): Cell => {
    const { array, dataTable } = moved;
    if (!array && !dataTable) return moved;
    const place = (range: Range) => shiftRange(range, shift) ?? range;
    return {
      ...moved,
      ...(array && { array: { ...array, range: place(array.range) } }),
      ...(dataTable && { dataTable: { ...dataTable, range: place(dataTable.range) } }),
    };
  };
  const moved =
    axis === 'row'
      ? movedCells(cells, shiftedRows(cells, at, count), undefined, follow)
      : movedCells(cells, allRows(cells), column => shiftedColumn(column, at, count), follow);
  // There is a line to take the format from only when lines are inserted, and not before the first
  // one.
  if (count > 0 && at > 1) inheritFormats(cells, moved, shift);
  return moved;
}

/**
 * Moving columns leaves each row where it is, so every row maps to itself.
 */
function* allRows(cells: Sheet['cells']) {
  for (let row = 1; row < cells.rowsEnd; row++) yield { from: row, to: row };
}

/** New cells look like those in the line before them. */
function inheritFormats(before: Sheet['cells'], cells: Sheet['cells'], { axis, at, count }: Shift): void {
  const source =
    axis === 'row'
      ? { top: at - 1, bottom: at - 1, left: 1, right: lastColumn }
      : { top: 1, bottom: before.rowsEnd, left: at - 1, right: at - 1 };
  before.forEachIn(source, ({ row, column, style, styleIndex }) => {
    // Style 0 needs no cell of its own, so the new place stays empty.
    if (styleIndex === 0) return;
    for (let step = 0; step < count; step++) {
      // Rows inserted at 5 with count 2 take the styles of row 4 into rows 5 and 6, column by
      // column.
      const [toRow, toColumn] = axis === 'row' ? [at + step, column] : [row, at + step];
      const place = { address: cellAddress(toRow, toColumn), row: toRow, column: toColumn };
      cells.set({ ...place, value: null, valueType: 'n', style, styleIndex });
    }
  });
}

/**
 * The fields of Sheet that are kept by line. A map that isn't named here stays in place while its
 * lines move.
 */
const lineMaps = {
  row: ['rowHeights', 'customHeights', 'rowStyles', 'hiddenRows', 'rowOutline', 'collapsedRows'],
  column: ['columnWidths', 'columnStyles', 'hiddenColumns', 'columnOutline', 'collapsedColumns'],
} as const;
/**
 * New lines copy these from the line before. Hidden and collapsed marks aren't among them, so
 * lines inserted after a hidden one can be seen.
 */
const inherited = new Set<string>([
  'rowHeights',
  'customHeights',
  'rowStyles',
  'columnWidths',
  'columnStyles',
]);

function shiftedLines(sheet: Sheet, { axis, at, count }: Shift): Partial<Sheet> {
  const entries = lineMaps[axis].map(name => {
    const map = sheet[name] as LineMap<number | true>;
    // removed takes the number of lines as a positive count.
    const moved =
      count > 0
        ? map.inserted(at, count, inherited.has(name) ? map.get(at - 1) : levelBetween(name, map, at))
        : map.removed(at, -count);
    return [name, moved];
  });
  return Object.fromEntries(entries);
}

/** Lines that are inserted into an outline group belong to it. */
function levelBetween(name: string, map: LineMap<number | true>, at: number): number | undefined {
  if (!name.endsWith('Outline')) return undefined;
  const [above, below] = [map.get(at - 1), map.get(at)];
  // The lower level wins: between 2 and 1 the new lines get 1. Next to a line without a level they
  // get none, so a group doesn't grow at its edge.
  return typeof above === 'number' && typeof below === 'number' ? Math.min(above, below) : undefined;
}
