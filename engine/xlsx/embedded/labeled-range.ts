// Where linked cells are now: a link names them by their numbers, and rows may have come before or between them since.
import { labelSeparator, type RangeLabels, rowLabel } from '#core/linked-files/range-labels.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import { isSingleCell, movedBy, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { CellSigns } from './cell-signs.ts';
import { cellWithLabels, type LabeledCell, labelsBeside, movesFrom } from './labeled-cell.ts';
import { rangeOfUnnamed, unnamedCells } from './unnamed-range.ts';

/** Rows or columns that are looked through for a label. */
const farthest = 1000;

/** So many empty rows may part a total from its list. */
const widestGap = 2;

const textOf = ({ cells }: Sheet, row: number, column: number, look: CellLook): string => {
  const cell = cells.at(row, column);
  return cell ? formatCell(cell, look).trim() : '';
};

export function labelsOf(sheet: Sheet, range: Range, look: CellLook): RangeLabels {
  if (isSingleCell(range)) return labelsBeside(sheet, range.top, range.left);
  const unnamed = unnamedCells(sheet, range);
  return {
    first: textOf(sheet, range.top, range.left, look),
    last: labelOfRow(sheet, range, range.bottom, look),
    end: textOf(sheet, range.top, range.right, look),
    above: headingOf(sheet, range),
    ...(unnamed && { unnamed }),
  };
}

function labelOfRow(sheet: Sheet, { left, right }: Range, row: number, look: CellLook): string {
  const texts: string[] = [];
  for (let column = left; column <= right; column++) texts.push(textOf(sheet, row, column, look));
  return rowLabel(texts);
}

const headingOf = (sheet: Sheet, { top, right }: Range): string =>
  new CellSigns(sheet, right).headingAbove(top) ?? '';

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
  if (labels.unnamed) return rangeOfUnnamed(sheet, range, labels.unnamed);
  const [name = ''] = labels.last.split(labelSeparator);
  // Beside the name of the last row, others may tell how far it is.
  for (const last of new Set([labels.last, name])) {
    const search = { sheet, labels: { ...labels, last }, look };
    const found = ownBlock(search, range);
    if (found) return found;
  }
  return { range: mostAlike({ sheet, labels, look }, range), isSure: true };
}

/** Whether a sheet has such cells there or nearby. */
export function holdsLabels(sheet: Sheet, range: Range, labels: RangeLabels, look: CellLook): boolean {
  if (labels.unnamed) return rangeOfUnnamed(sheet, range, labels.unnamed).isSure;
  if (isSingleCell(range))
    return labels.last + labels.end !== '' && cellWithLabels(sheet, range, labels).isSure;
  return labels.last !== '' && ownBlock({ sheet, labels, look }, range) !== undefined;
}

/** The cells with all labels, below the same heading where several have them. */
function ownBlock(search: Search, range: Range): LabeledCell | undefined {
  const { sheet, labels } = search;
  if (labels.last === '' || labels.first + labels.end === '') return undefined;
  let nearest: Range | undefined;
  let isOnly = true;
  for (const found of blocksWithLabels(search, range)) {
    if (labels.above && headingOf(sheet, found) === labels.above) return { range: found, isSure: true };
    isOnly = nearest === undefined;
    nearest ??= found;
  }
  // Others may have the same labels while one of these cells' own was changed.
  if (!nearest || (nearest.top !== range.top && isAlike(search, range))) return undefined;
  return { range: nearest, isSure: isOnly || !labels.above };
}

/** Whether most labels are still in their places. */
function isAlike(search: Search, range: Range): boolean {
  const { sheet, labels, look } = search;
  const kept = [
    textOf(sheet, range.top, range.left, look) === labels.first,
    textOf(sheet, range.top, range.right, look) === labels.end,
    isNamed(search, range, range.bottom),
  ];
  return kept.filter(Boolean).length > 1;
}

function* blocksWithLabels(search: Search, range: Range): Iterable<Range> {
  const { sheet, labels, look } = search;
  const { rows: lastRow, columns: lastColumn } = sheet.cells.usedBounds();
  for (const { rows, columns } of movesFrom(range)) {
    const moved = movedBy(range, rows, columns);
    if (moved.top > lastRow || moved.left > lastColumn) continue;
    if (textOf(sheet, moved.top, moved.left, look) !== labels.first) continue;
    // An empty corner looks like any empty cell: only the other labels tell where it is now.
    const isPlain = labels.first === '' && (rows !== 0 || columns !== 0);
    if (isPlain && textOf(sheet, moved.top, moved.right, look) !== labels.end) continue;
    const grown = alongColumn(search, isPlain ? moved : alongRow(search, moved));
    const isShorter = grown.bottom - grown.top < range.bottom - range.top;
    // What was its first row may have been sorted among the others.
    if (isShorter && hasNumbers(sheet, grown, grown.top - 1)) continue;
    if (hasLabels(search, grown)) yield grown;
  }
}

/** Where some label is gone: the others may still tell how far the cells have moved. */
function mostAlike(search: Search, range: Range): Range {
  const hasFirst = textOf(search.sheet, range.top, range.left, search.look) === search.labels.first;
  if (!hasFirst && isAlike(search, range)) return range;
  // Rows above hide the labels of columns until they are passed over.
  return alongRow(search, alongColumn(search, alongRow(search, range)));
}

function alongRow({ sheet, labels, look }: Search, range: Range): Range {
  const text = (column: number) => textOf(sheet, range.top, column, look);
  const [left, right] = runBetween([range.left, range.right], {
    isFirst: column => text(column) === labels.first,
    isLast: column => text(column) === labels.end,
    isEmpty: column => text(column) === '',
    endsAt: column => text(column) === '',
  });
  return { ...range, left, right };
}

function alongColumn(search: Search, range: Range): Range {
  const { sheet, labels, look } = search;
  const isEmpty = (row: number) => labelOfRow(sheet, range, row, look) === '';
  const [top, bottom] = runBetween([range.top, range.bottom], {
    isFirst: row => textOf(sheet, row, range.left, look) === labels.first,
    isLast: row => isNamed(search, range, row),
    isEmpty,
    endsAt(row) {
      if (!isEmpty(row)) return false;
      // Behind a gap the list goes on with numbers, and another one begins with words.
      let next = row;
      while (next <= row + widestGap && isEmpty(next)) next++;
      return !hasNumbers(sheet, range, next);
    },
  });
  return { ...range, top, bottom };
}

function hasNumbers({ cells }: Sheet, { left, right }: Range, row: number): boolean {
  for (let column = left; column <= right; column++)
    if (typeof cells.valueAt(row, column) === 'number') return true;
  return false;
}

/** Whether the row has all the words that named the last one. */
function isNamed({ sheet, labels, look }: Search, range: Range, row: number): boolean {
  const [name, ...others] = labelOfRow(sheet, range, row, look).split(labelSeparator);
  const [wanted, ...words] = labels.last.split(labelSeparator);
  return name === wanted && words.every(word => others.includes(word));
}

const hasLabels = (search: Search, range: Range): boolean =>
  textOf(search.sheet, range.top, range.left, search.look) === search.labels.first &&
  textOf(search.sheet, range.top, range.right, search.look) === search.labels.end &&
  isNamed(search, range, range.bottom);

type Run = readonly [from: number, to: number];

interface RunLabels {
  isFirst(line: number): boolean;
  isLast(line: number): boolean;
  isEmpty(line: number): boolean;
  /** Whether what begins before the line is over there. */
  endsAt(line: number): boolean;
}

/**
 * The nearest lines behind with both labels; where the first one is still in its place, only the last one has moved. A list is
 * shorter only if nothing follows its last line.
 */
function runBetween([from, to]: Run, { isFirst, isLast, isEmpty, endsAt }: RunLabels): Run {
  const most = isFirst(from) ? 0 : farthest;
  for (let moved = 0; moved <= most; moved++) {
    if (!isFirst(from + moved)) continue;
    for (let end = to + moved; end <= to + moved + farthest; end++) {
      if (isLast(end)) return [from + moved, end];
      if (endsAt(end)) break;
    }
  }
  for (let end = to - 1; end > from && most === 0; end--)
    if (isLast(end) && isEmpty(end + 1)) return [from, end];
  return [from, to];
}
