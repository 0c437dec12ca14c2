// Where linked cells are now: a link names them by their numbers, and rows may have come before or between them since.
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import { isSingleCell, movedBy, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { cellWithLabels, type LabeledCell, labelsBeside, movesFrom } from './labeled-cell.ts';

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
        last: nameOfRow(sheet, range, range.bottom, look),
        end: textOf(sheet, range.top, range.right, look),
      };

/** A total may have its name behind empty cells. */
function nameOfRow(sheet: Sheet, { left, right }: Range, row: number, look: CellLook): string {
  for (let column = left; column <= right; column++) {
    const text = textOf(sheet, row, column, look);
    if (text !== '') return text;
  }
  return '';
}

interface Search {
  readonly sheet: Sheet;
  readonly labels: RangeLabels;
  readonly look: CellLook;
}

/** The range that has these labels at its corners now, and the same cells where they can't be found. */
export function rangeWithLabels(
  sheet: Sheet,
  range: Range,
  labels: RangeLabels,
  look: CellLook,
): LabeledCell {
  if (isSingleCell(range)) return cellWithLabels(sheet, range, labels);
  return { range: blockWithLabels(sheet, range, labels, look), isSure: true };
}

function blockWithLabels(sheet: Sheet, range: Range, labels: RangeLabels, look: CellLook): Range {
  const search = { sheet, labels, look };
  // Rows above hide the labels of columns until they are passed over.
  const found = alongRow(search, alongColumn(search, alongRow(search, range)));
  if (labels.first !== '' || !labels.last || !labels.end || hasLabels(search, found)) return found;
  return besideEmptyCorner(search, range) ?? found;
}

/** Whether a sheet has such cells there or nearby. */
export function holdsLabels(sheet: Sheet, range: Range, labels: RangeLabels, look: CellLook): boolean {
  if (isSingleCell(range))
    return labels.last + labels.end !== '' && cellWithLabels(sheet, range, labels).isSure;
  if (labels.last === '') return false;
  return hasLabels({ sheet, labels, look }, blockWithLabels(sheet, range, labels, look));
}

function alongRow({ sheet, labels, look }: Search, range: Range): Range {
  const text = (column: number) => textOf(sheet, range.top, column, look);
  const [left, right] = runBetween([range.left, range.right], [labels.first, labels.end], [text, text]);
  return { ...range, left, right };
}

function alongColumn({ sheet, labels, look }: Search, range: Range): Range {
  const corner = (row: number) => textOf(sheet, row, range.left, look);
  const name = (row: number) => nameOfRow(sheet, range, row, look);
  const texts = [corner, labels.last === '' ? corner : name] as const;
  const [top, bottom] = runBetween([range.top, range.bottom], [labels.first, labels.last], texts);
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
type TextOfLine = (line: number) => string;

/**
 * The nearest lines behind with both labels; where the first one is still in its place, only the last one has moved. A list
 * ends where a line has no label, and is shorter only if nothing follows its last one.
 */
function runBetween(
  [from, to]: Run,
  [first, last]: readonly [string, string],
  [firstText, lastText]: readonly [TextOfLine, TextOfLine],
): Run {
  const most = firstText(from) === first ? 0 : farthest;
  for (let moved = 0; moved <= most; moved++) {
    if (firstText(from + moved) !== first) continue;
    for (let end = to + moved; end <= to + moved + farthest; end++) {
      const found = lastText(end);
      if (found === last) return [from + moved, end];
      if (found === '') break;
    }
    for (let end = to + moved - 1; last !== '' && end > from + moved; end--)
      if (lastText(end) === last && lastText(end + 1) === '') return [from + moved, end];
  }
  return [from, to];
}
