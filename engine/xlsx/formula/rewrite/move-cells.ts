// References follow cells that were cut and pasted.
import { externalPlace } from '#xlsx/formula/language/book-names.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import {
  type FormulaReference,
  isFixed,
  moveReference,
  type RefPart,
} from '#xlsx/formula/language/reference.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { lastColumn, lastRow, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';

export interface MovedCells {
  /** The name of their sheet. */
  readonly source: string;
  readonly range: Range;
  /** The name of the sheet on which they are now. */
  readonly home: string;
  readonly target: Range;
}

/**
 * A reference follows when all its cells were moved; where its whole edge moved away from the rest, it reaches as far.
 * `sheet` is that of the formula, before it moved itself. A formula that can't be read stays.
 */
export function moveCellsInFormula(
  formula: string,
  sheet: string | undefined,
  move: MovedCells,
  isFollowing: (reference: FormulaReference) => boolean = () => true,
): string {
  return mapped(formula, reference =>
    isFollowing(reference) ? movedReference(reference, sheet, move) : reference,
  );
}

/**
 * A formula that came along to another sheet goes on reading the same cells: those that came, too, beside it, and all
 * others on the sheet that it left.
 */
export const leaveSheetInFormula = (formula: string, move: MovedCells): string =>
  mapped(formula, reference => leftReference(reference, move));

/**
 * The same for a rule that came along, wherever it went. Its formula is written for the first of its cells, in their new
 * place: relative references go on meaning another cell for each.
 */
export function bringRuleFormula(formula: string, move: MovedCells): string {
  const { source, home, range, target } = move;
  return mapped(formula, reference => {
    if (isFixed(reference)) return isSame(home, source) ? reference : leftReference(reference, move);
    const before = moveReference(reference, range.top - target.top, range.left - target.left);
    const isAlong = reference.sheet === undefined && before && isWithin(before, range);
    return isAlong ? placedReference(before, move) : reference;
  });
}

/**
 * The same for cells that went to another workbook, which reads the one that they left by the number of a link. They read it
 * by the number `here` until now.
 */
export const leaveBookInFormula = (formula: string, move: MovedCells, link: number, here?: string): string =>
  mapped(formula, reference => {
    const { sheet = sheetPrefixText(move.source) } = reference;
    if (isExternalPrefix(sheet)) {
      const place = externalPlace(sheet);
      if (!place || place.book !== here) return reference;
      return {
        ...reference,
        sheet: isSame(place.sheet, move.home) ? undefined : sheetPrefixText(place.sheet),
      };
    }
    const sheets = prefixSheets(sheet);
    if (sheets.length === 1 && isSame(sheets[0], move.source) && isWithin(reference, move.range))
      return { ...placedReference(reference, move), sheet: undefined };
    return { ...reference, sheet: sheetPrefixText(`[${link}]${sheets.join(':')}`) };
  });

/** Formulas of that workbook that read the cells by the link find them in their own now. */
export const joinCellsInFormula = (formula: string, move: MovedCells, link: number): string =>
  mapped(formula, reference => {
    const place = externalPlace(reference.sheet ?? '');
    const isMoved =
      place?.book === String(link) && isSame(place.sheet, move.source) && isWithin(reference, move.range);
    return isMoved ? { ...placedReference(reference, move), sheet: sheetPrefixText(move.home) } : reference;
  });

function leftReference(reference: FormulaReference, move: MovedCells): FormulaReference {
  if (reference.sheet !== undefined) return reference;
  if (isWithin(reference, move.range)) return placedReference(reference, move);
  return { ...reference, sheet: sheetPrefixText(move.source) };
}

function mapped(formula: string, change: (reference: FormulaReference) => FormulaReference): string {
  try {
    return mapReferences(formula, change);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}

const isSame = (one: string | undefined, other: string) => one?.toLowerCase() === other.toLowerCase();

function movedReference(
  reference: FormulaReference,
  sheet: string | undefined,
  move: MovedCells,
): FormulaReference {
  const { source, home, range } = move;
  const named = reference.sheet === undefined ? sheet : prefixSheets(reference.sheet)[0];
  if (!isSame(named, source)) return reference;
  if (!isWithin(reference, range))
    return isSame(home, source) ? stretchedReference(reference, move) : reference;
  const moved = placedReference(reference, move);
  return isSame(home, source) ? moved : { ...moved, sheet: sheetPrefixText(home) };
}

function isWithin({ start, end = start }: FormulaReference, range: Range): boolean {
  const isFirst = rangeHolds(range, start.row ?? 1, start.column ?? 1);
  return isFirst && rangeHolds(range, end.row ?? lastRow, end.column ?? lastColumn);
}

/** A reference to moved cells, in their new place. */
function placedReference(reference: FormulaReference, { range, target }: MovedCells): FormulaReference {
  const [down, across] = [target.top - range.top, target.left - range.left];
  const placed = ({ row, column, ...part }: RefPart): RefPart => ({
    ...part,
    row: row && row + down,
    column: column && column + across,
  });
  const { start, end } = reference;
  return { ...reference, start: placed(start), ...(end && { end: placed(end) }) };
}

/** A range whose first or last line moved on, away from the others, takes it in at its new place. */
function stretchedReference(reference: FormulaReference, { range, target }: MovedCells): FormulaReference {
  const { start, end } = reference;
  const [down, across] = [target.top - range.top, target.left - range.left];
  if (!end || (down !== 0 && across !== 0)) return reference;
  const lines = { row: [range.top, range.bottom], column: [range.left, range.right] } as const;
  const [axis, crossing, by] =
    down !== 0 ? (['row', 'column', down] as const) : (['column', 'row', across] as const);
  const isMoved = ({ [axis]: line = 0 }: RefPart) => line >= lines[axis][0] && line <= lines[axis][1];
  const isWide = ({ [crossing]: line = 0 }: RefPart) =>
    line >= lines[crossing][0] && line <= lines[crossing][1];
  const isAtEnd = by > 0 === (start[axis] ?? 0) <= (end[axis] ?? 0);
  const edge = isAtEnd ? end : start;
  if (!isWide(start) || !isWide(end) || !isMoved(edge)) return reference;
  const moved = { ...edge, [axis]: edge[axis]! + by };
  return { ...reference, ...(isAtEnd ? { end: moved } : { start: moved }) };
}
