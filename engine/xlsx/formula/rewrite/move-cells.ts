// References follow cells that were cut and pasted.
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { type FormulaReference, moveReference, type RefPart } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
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
export function leaveSheetInFormula(
  formula: string,
  move: MovedCells,
  isFollowing: (reference: FormulaReference) => boolean = () => true,
): string {
  return mapped(formula, reference => {
    if (reference.sheet !== undefined || !isFollowing(reference)) return reference;
    const { sheet, ...place } = movedReference(reference, move.source, move);
    return sheet === undefined ? { ...place, sheet: sheetPrefixText(move.source) } : place;
  });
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
  const { source, home, range, target } = move;
  const named = reference.sheet === undefined ? sheet : prefixSheets(reference.sheet)[0];
  if (!isSame(named, source)) return reference;
  const { start, end = start } = reference;
  const isInside =
    rangeHolds(range, start.row ?? 1, start.column ?? 1) &&
    rangeHolds(range, end.row ?? lastRow, end.column ?? lastColumn);
  if (!isInside) return isSame(home, source) ? stretchedReference(reference, move) : reference;
  const relative = (part: typeof start) => ({ ...part, absRow: false, absColumn: false });
  const loose = { ...reference, start: relative(start), ...(reference.end && { end: relative(end) }) };
  const moved = moveReference(loose, target.top - range.top, target.left - range.left);
  if (!moved) return reference;
  return {
    ...moved,
    ...(!isSame(home, source) && { sheet: sheetPrefixText(home) }),
    start: { ...moved.start, absRow: start.absRow, absColumn: start.absColumn },
    ...(moved.end && { end: { ...moved.end, absRow: end.absRow, absColumn: end.absColumn } }),
  };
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
