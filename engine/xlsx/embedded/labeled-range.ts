// Where linked cells are now: a link names them by their numbers, and rows may have come before or between them since.
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import { isSingleCell, movedBy, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { cellWithLabels, labelsBeside, movesFrom } from './labeled-cell.ts';

/** Rows or columns that are looked through for a label. */
const farthest = 1000;

const textOf = ({ cells }: Sheet, row: number, column: number, look: CellLook): string => {
  const cell = cells.at(row, column);
  return cell ? formatCell(cell, look).trim() : '';
};

export const labelsOf = (sheet: Sheet, range: Range, look: CellLook): RangeLabels =>
  isSingleCell(range)
    ? labelsBeside(sheet, range.top, range.left)
    : {
        first: textOf(sheet, range.top, range.left, look),
        last: textOf(sheet, range.bottom, range.left, look),
        end: textOf(sheet, range.top, range.right, look),
      };

interface Search {
  readonly sheet: Sheet;
  readonly labels: RangeLabels;
  readonly look: CellLook;
}

/** The range that has these labels at its corners now; of several cells the same ones where they can't be found. */
export function rangeWithLabels(
  sheet: Sheet,
  range: Range,
  labels: RangeLabels,
  look: CellLook,
): Range | undefined {
  if (isSingleCell(range)) return cellWithLabels(sheet, range, labels);
  const search = { sheet, labels, look };
  // Rows above hide the labels of columns until they are passed over.
  const found = alongRow(search, alongColumn(search, alongRow(search, range)));
  if (labels.first !== '' || !labels.last || !labels.end || hasLabels(search, found)) return found;
  return besideEmptyCorner(search, range) ?? found;
}

function alongRow({ sheet, labels, look }: Search, range: Range): Range {
  const text = (column: number) => textOf(sheet, range.top, column, look);
  const [left, right] = runBetween([range.left, range.right], [labels.first, labels.end], text);
  return { ...range, left, right };
}

function alongColumn({ sheet, labels, look }: Search, range: Range): Range {
  const text = (row: number) => textOf(sheet, row, range.left, look);
  const [top, bottom] = runBetween([range.top, range.bottom], [labels.first, labels.last], text);
  return { ...range, top, bottom };
}

function hasLabels({ sheet, labels, look }: Search, range: Range): boolean {
  const { first, last, end } = labelsOf(sheet, range, look);
  return first === labels.first && last === labels.last && end === labels.end;
}

/** An empty corner looks like any empty cell: only the other labels tell where it is now. */
function besideEmptyCorner(search: Search, range: Range): Range | undefined {
  const { sheet, labels, look } = search;
  for (const { rows, columns } of movesFrom(range)) {
    const moved = movedBy(range, rows, columns);
    if (textOf(sheet, moved.top, moved.right, look) !== labels.end) continue;
    const grown = alongColumn(search, moved);
    if (hasLabels(search, grown)) return grown;
  }
  return undefined;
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
