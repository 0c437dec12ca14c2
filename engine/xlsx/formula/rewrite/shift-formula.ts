// Formulas follow inserted and deleted rows, columns and cells.
import { deleted, mapReferences } from '#xlsx/formula/language/map-references.ts';
import type { FormulaReference, RefPart } from '#xlsx/formula/language/reference.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { shiftPlainRows } from './shift-plain-rows.ts';
import { type Shift, shiftRange } from './shift-range.ts';

/**
 * The formula after rows, columns or cells of `changedSheet` were inserted or deleted; `sheet` is the one that it stands
 * on. Absolute references follow too, and what is deleted becomes #REF!. A formula that can't be read stays.
 *
 * A span of sheets names the same cells on all of them: it follows once all of them shifted. `together` are those beside
 * each other that did. `instead` gives what stands in the place of a reference that doesn't follow.
 */
export function shiftFormula(
  formula: string,
  sheet: string,
  changedSheet: string,
  shift: Shift,
  together: readonly string[] = [],
  instead?: (reference: FormulaReference) => FormulaReference | undefined,
): string {
  const changed = changedSheet.toLowerCase();
  const own = sheet.toLowerCase() === changed;
  if (!own && !formula.includes('!')) return formula;
  const isPlain = own && shift.axis === 'row' && !shift.band && !shift.coming && !instead;
  const plain = isPlain ? shiftPlainRows(formula, sheet, shift) : undefined;
  if (plain !== undefined) return plain;
  try {
    let touched = false;
    const shifted = mapReferences(formula, reference => {
      if (!(reference.sheet === undefined ? own : readsSheet(reference.sheet, changed, together)))
        return reference;
      const given = instead?.(reference);
      if (given) {
        touched = true;
        return given;
      }
      const next = shiftReference(reference, shift);
      if (next !== reference) touched = true;
      return next ?? deleted;
    });
    return touched ? shifted : formula;
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}

function readsSheet(prefix: string, changed: string, together: readonly string[]): boolean {
  if (isExternalPrefix(prefix)) return false;
  const [first, last] = prefixSheets(prefix);
  if (last === undefined) return first.toLowerCase() === changed;
  const placeOf = (wanted: string) => together.findIndex(name => name.toLowerCase() === wanted.toLowerCase());
  const [from, to, at] = [first, last, changed].map(placeOf);
  return Math.min(from, to) >= 0 && (at - from) * (at - to) <= 0;
}

/** The reference after the shift: the same object where nothing changes, nothing where its cells are gone. */
function shiftReference(reference: FormulaReference, shift: Shift): FormulaReference | undefined {
  const { start, end = start } = reference;
  const byRow = shift.axis === 'row';
  if ((byRow ? start.row : start.column) === undefined) return reference;
  const rows = [start.row ?? 1, end.row ?? lastRow];
  const columns = [start.column ?? 1, end.column ?? lastColumn];
  const before = {
    top: Math.min(...rows),
    bottom: Math.max(...rows),
    left: Math.min(...columns),
    right: Math.max(...columns),
  };
  const after = shiftRange(before, shift);
  if (!after || after === before) return after && reference;
  const crossed = byRow
    ? after.left !== before.left || after.right !== before.right
    : after.top !== before.top || after.bottom !== before.bottom;
  const place = (part: RefPart, row: number, column: number): RefPart => ({
    ...part,
    row: byRow || crossed ? row : part.row,
    column: !byRow || crossed ? column : part.column,
  });
  return {
    sheet: reference.sheet,
    start: place(start, after.top, after.left),
    end: reference.end && place(reference.end, after.bottom, after.right),
  };
}
