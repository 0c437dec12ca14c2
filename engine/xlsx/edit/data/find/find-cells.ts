// Finds cells by their text, and by what kind of content they have.
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';
import { type Sheet, sheetColumnHidden, sheetRowFiltered, sheetRowHidden } from '#xlsx/model/sheet.ts';
import { hasFilteredRows } from '#xlsx/model/shown-ranges.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { sheetNotes } from '#xlsx/read/notes.ts';
import type { TextPattern } from './text-pattern.ts';

export interface FoundCell {
  readonly sheet: number;
  readonly row: number;
  readonly column: number;
}

/** The text that is searched and replaced: that of the formula bar, which doesn't show guarded formulas. */
export function searchedText(editor: WorkbookEditor, sheet: Sheet, cell: Cell): string {
  if (isFormulaHidden(sheet, cell)) return '';
  return inputText(editor, cell, sheet);
}

export interface CellSearch {
  readonly pattern: TextPattern;
  /** Only in these cells. */
  readonly within?: readonly Range[];
  /** Results and formatted numbers as the cells show them count, and not what the formula bar has. */
  readonly shownOnly?: boolean;
  /** Not in the rows that a filter leaves out: a replacement would change them unseen. */
  readonly unfiltered?: boolean;
  /** Each column from top to bottom; else each row. */
  readonly byColumns?: boolean;
  readonly most: number;
}

/** Sheet by sheet. Texts as the cells show them are found too. */
export function findCells(
  editor: WorkbookEditor,
  sheets: readonly Sheet[],
  { pattern, within, shownOnly = false, unfiltered = false, byColumns = false, most }: CellSearch,
): readonly FoundCell[] {
  const found: FoundCell[] = [];
  const look = lookFor(editor.book, editor.options);
  for (const sheet of sheets) {
    const first = found.length;
    const leavesOut = unfiltered && hasFilteredRows(sheet, 1);
    for (const cell of sheet.cells.values()) {
      const { row, column } = cell;
      if (isBlank(cell) || (leavesOut && sheetRowFiltered(sheet, row))) continue;
      if (within && !within.some(range => rangeHolds(range, row, column))) continue;
      const looksDifferent = isShownOtherwise(cell);
      const isMatch =
        ((!looksDifferent || !shownOnly) && pattern.matches(searchedText(editor, sheet, cell))) ||
        (looksDifferent && pattern.matches(formatCell(cell, look)));
      if (isMatch) found.push({ sheet: sheet.id, row, column });
      if (found.length === most) break;
    }
    if (byColumns) {
      const ofSheet = found.splice(first);
      found.push(...ofSheet.sort((one, other) => one.column - other.column || one.row - other.row));
    }
    if (found.length === most) break;
  }
  return found;
}

/** Results, dates and the like don't show what the formula bar does. */
const isShownOtherwise = ({ formula, value, style }: Cell) =>
  formula !== undefined ||
  (typeof value === 'number' && style.numberFormat !== 'General') ||
  typeof value === 'boolean';

export type SpecialCells = 'blanks' | 'constants' | 'formulas' | 'notes' | 'visible';

/** The cells of that kind as areas that are as high as they can be; blanks only as far as the sheet is used. */
export function specialCells(
  book: Workbook,
  sheet: Sheet,
  ranges: readonly Range[],
  kind: SpecialCells,
): readonly Range[] {
  if (kind === 'visible') return visibleParts(sheet, ranges);
  if (kind === 'notes') {
    return [...sheetNotes(book, sheet).values()]
      .filter(({ row, column }) => ranges.some(range => rangeHolds(range, row, column)))
      .map(({ row, column }) => ({ top: row, bottom: row, left: column, right: column }));
  }
  return cellsOfKind(sheet, ranges, kind);
}

/** Without hidden rows and columns, whoever hid them. */
function visibleParts(sheet: Sheet, ranges: readonly Range[]): readonly Range[] {
  const spans = (first: number, last: number, isHidden: (line: number) => boolean) => {
    const found: { from: number; to: number }[] = [];
    for (let line = first; line <= last; line++) {
      if (isHidden(line)) continue;
      const open = found.at(-1);
      if (open?.to === line - 1) open.to = line;
      else found.push({ from: line, to: line });
    }
    return found;
  };
  return ranges.flatMap(({ top, left, bottom, right }) => {
    const across = spans(left, right, column => sheetColumnHidden(sheet, column));
    return spans(top, bottom, row => sheetRowHidden(sheet, row)).flatMap(rows =>
      across.map(columns => ({ top: rows.from, bottom: rows.to, left: columns.from, right: columns.to })),
    );
  });
}

function cellsOfKind(
  { cells }: Sheet,
  ranges: readonly Range[],
  kind: 'blanks' | 'constants' | 'formulas',
): readonly Range[] {
  const used = cells.usedBounds();
  const areas: Range[] = [];
  for (const range of ranges) {
    const bottom = Math.min(range.bottom, used.rows);
    const right = Math.min(range.right, used.columns);
    const above = new Map<number, Range>();
    for (let row = range.top; row <= bottom; row++) {
      for (let column = range.left; column <= right; column++) {
        const cell = cells.at(row, column);
        const is = isBlank(cell) ? 'blanks' : cell!.formula === undefined ? 'constants' : 'formulas';
        const open = above.get(column);
        if (is === kind)
          above.set(column, { top: open?.top ?? row, bottom: row, left: column, right: column });
        else if (open) {
          areas.push(open);
          above.delete(column);
        }
      }
    }
    areas.push(...above.values());
  }
  return areas;
}
