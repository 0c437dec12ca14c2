// Where linked cells are now: a link names them by their numbers, and rows may have come before or between them since.
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { cellWithLabels, labelsBeside, movesFrom } from './labeled-cell.ts';

/** Rows or columns that are looked through for a label. */
const farthest = 1000;

const textOf = ({ cells }: Sheet, row: number, column: number, look: CellLook): string => {
  const cell = cells.at(row, column);
  return cell ? formatCell(cell, look).trim() : '';
};

export const labelsOf = (sheet: Sheet, range: Range, look: CellLook): RangeLabels =>
  isSingle(range)
    ? labelsBeside(sheet, range.top, range.left)
    : {
        first: textOf(sheet, range.top, range.left, look),
        last: textOf(sheet, range.bottom, range.left, look),
        end: textOf(sheet, range.top, range.right, look),
      };

const isSingle = ({ top, left, bottom, right }: Range) => top === bottom && left === right;

/** The range that has these labels at its corners now; the same one where they can't be found. */
export function rangeWithLabels(sheet: Sheet, range: Range, labels: RangeLabels, look: CellLook): Range {
  if (isSingle(range)) return cellWithLabels(sheet, range, labels);
  const alongRow = (from: Range): Range => {
    const text = (column: number) => textOf(sheet, from.top, column, look);
    const [left, right] = runBetween([from.left, from.right], [labels.first, labels.end], text);
    return { ...from, left, right };
  };
  const alongColumn = (from: Range): Range => {
    const text = (row: number) => textOf(sheet, row, from.left, look);
    const [top, bottom] = runBetween([from.top, from.bottom], [labels.first, labels.last], text);
    return { ...from, top, bottom };
  };
  // Rows above hide the labels of columns until they are passed over.
  const found = alongRow(alongColumn(alongRow(range)));
  const isWhole = (each: Range) => {
    const { first, last, end } = labelsOf(sheet, each, look);
    return first === labels.first && last === labels.last && end === labels.end;
  };
  if (labels.first !== '' || !labels.last || !labels.end || isWhole(found)) return found;
  // An empty corner looks like any empty cell: only the other labels tell where it is now.
  for (const { rows, columns } of movesFrom(range)) {
    const moved = {
      top: range.top + rows,
      bottom: range.bottom + rows,
      left: range.left + columns,
      right: range.right + columns,
    };
    if (textOf(sheet, moved.top, moved.right, look) !== labels.end) continue;
    const grown = alongColumn(moved);
    if (isWhole(grown)) return grown;
  }
  return found;
}

type Run = readonly [from: number, to: number];

/**
 * The nearest lines behind with both labels; where the first one is still in its place, only the last one has moved. A list
 * never shrinks, and ends where a line has no label.
 */
function runBetween(
  [from, to]: Run,
  [first, last]: readonly [string, string],
  text: (line: number) => string,
): Run {
  const most = text(from) === first ? 0 : farthest;
  for (let moved = 0; moved <= most; moved++) {
    if (text(from + moved) !== first) continue;
    for (let added = 0; added <= farthest; added++) {
      const found = text(to + moved + added);
      if (found === last) return [from + moved, to + moved + added];
      if (found === '') break;
    }
  }
  return [from, to];
}
