// Finds cells by their text, and by what kind of content they have.
import { formatCell } from '#xlsx/display/cell-text.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { TextPattern } from './text-pattern.ts';

export interface FoundCell {
  readonly sheet: number;
  readonly row: number;
  readonly column: number;
}

/** The text that is searched and replaced: that of the formula bar, which doesn't show guarded formulas. */
export function searchedText(editor: WorkbookEditor, sheet: Sheet, cell: Cell): string {
  if (sheet.protection && cell.style.protection.hidden) return '';
  return inputText(editor, cell);
}

/** Row by row, sheet by sheet. Texts as the cells show them are found too. */
export function findCells(
  editor: WorkbookEditor,
  sheets: readonly Sheet[],
  pattern: TextPattern,
  within: readonly Range[] | undefined,
  most: number,
): readonly FoundCell[] {
  const found: FoundCell[] = [];
  const look = { date1904: editor.book.date1904, locale: editor.options.locale };
  for (const sheet of sheets) {
    for (const cell of sheet.cells.values()) {
      if (isBlank(cell)) continue;
      const { row, column } = cell;
      if (within && !within.some(range => rangeHolds(range, row, column))) continue;
      const isMatch =
        pattern.matches(searchedText(editor, sheet, cell)) ||
        (isShownOtherwise(cell) && pattern.matches(formatCell(cell, look)));
      if (isMatch) found.push({ sheet: sheet.id, row, column });
      if (found.length === most) return found;
    }
  }
  return found;
}

/** Results, dates and the like don't show what the formula bar does. */
const isShownOtherwise = ({ formula, value }: Cell) => formula !== undefined || typeof value !== 'string';

export type SpecialCells = 'blanks' | 'constants' | 'formulas';

/** The cells of that kind as areas that are as high as they can be; blanks only as far as the sheet is used. */
export function specialCells(
  { cells }: Sheet,
  ranges: readonly Range[],
  kind: SpecialCells,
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
