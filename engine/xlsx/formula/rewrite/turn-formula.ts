// A formula in cells whose rows become columns.
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import type { FormulaReference, RefPart } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { lastColumn, lastRow, type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';

interface Turn {
  /** The cells that are turned together. */
  readonly block: Range;
  /** Where the formula stood, and where it goes. */
  readonly from: Position;
  readonly to: Position;
  /** What has to stand before references to the old sheet; nothing where the formula stays on it. */
  readonly oldSheet?: string | undefined;
}

/**
 * References to cells that are turned along lead to these in their new place. All others, and fixed ones, go on naming
 * the cells that they name, so that the formula keeps its result.
 */
export function turnedFormula(formula: string, turn: Turn): string {
  try {
    return mapReferences(formula, reference => turnedReference(reference, turn));
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}

function turnedReference(reference: FormulaReference, turn: Turn): FormulaReference {
  if (reference.sheet !== undefined) return reference;
  const parts = [reference.start, reference.end ?? reference.start];
  const isFixed = parts.every(({ absRow, absColumn }) => absRow && absColumn);
  const isAlong = parts.every(({ row, column }) => row && column && rangeHolds(turn.block, row, column));
  const [start, end] = isAlong && !isFixed ? parts.map(part => turnedPart(part, turn)) : [];
  if (start && end) return { start, ...(reference.end && { end }) };
  return turn.oldSheet === undefined ? reference : { ...reference, sheet: turn.oldSheet };
}

function turnedPart({ row, column, absRow, absColumn }: RefPart, { from, to }: Turn): RefPart | undefined {
  const turned = { row: to.row + column! - from.column, column: to.column + row! - from.row };
  const isThere = turned.row <= lastRow && turned.column <= lastColumn;
  return isThere ? { ...turned, absRow: absColumn, absColumn: absRow } : undefined;
}
