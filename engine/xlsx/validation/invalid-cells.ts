// The cells that hold what their rules don't take.
import { rememberedPairs } from '#core/lists/remembered.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { keepsRule } from './check-input.ts';
import { validationAt, validationRules } from './stored-rules.ts';

/** The first of them, at most 255. Found once for each version of the workbook. */
export const invalidCells = (book: Workbook, sheet: Sheet, locale?: string): readonly Position[] =>
  invalidIn(book, sheet.id, sheet, locale);

/**
 * The id in the second place isn't used by the search, which works on the sheet that follows it.
 */
const invalidIn = rememberedPairs((book: Workbook, _sheet: number, sheet: Sheet, locale?: string) =>
  search(book, sheet, locale),
);

const most = 255;

function search(book: Workbook, sheet: Sheet, locale?: string): readonly Position[] {
  const found: Position[] = [];
  for (const rule of validationRules(book, sheet)) {
    // A rule that takes anything can't be broken, so its ranges needn't be walked.
    if (rule.type === 'any') continue;
    for (const range of rule.ranges) {
      const cells: Cell[] = [];
      // The cells are gathered first because a callback couldn't end the search once the list is
      // full.
      sheet.cells.forEachIn(range, cell => cells.push(cell));
      for (const cell of cells) {
        if (found.length === most) return found;
        const { row, column, value } = cell;
        // Where rules overlap, only the first one that holds the cell judges it. A later rule
        // passes the cell over, even when that first rule is of type 'any'. The test compares
        // objects, so both lookups must give the same rule object.
        if (isBlank(cell) || value === null || validationAt(book, sheet, row, column) !== rule) continue;
        if (!keepsRule(book, sheet, rule, { row, column }, value, locale)) found.push({ row, column });
      }
    }
  }
  return found;
}
