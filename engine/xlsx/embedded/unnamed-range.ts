// Where linked numbers are now that have no names among them: those beside and above them tell, as for a single cell.
import type { UnnamedCells } from '#core/linked-files/range-labels.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { CellSigns } from './cell-signs.ts';
import { cellWithLabels, type LabeledCell, labelsBeside } from './labeled-cell.ts';

/** So many words of a line tell it from most others. */
const countedWords = 2;

/** More lines aren't looked at: documents keep their names. */
const countedLines = 200;

/** Nothing where a word stands in the first row or the first column. */
export function unnamedCells(sheet: Sheet, range: Range): UnnamedCells | undefined {
  const { top, left, bottom, right } = range;
  const isWord = (row: number, column: number) => typeof sheet.cells.valueAt(row, column) === 'string';
  for (let row = top; row <= bottom; row++) if (isWord(row, left)) return undefined;
  for (let column = left; column <= right; column++) if (isWord(top, column)) return undefined;
  return {
    first: labelsBeside(sheet, top, left),
    last: labelsBeside(sheet, bottom, right),
    ...namesAround(sheet, range),
  };
}

/** From the first cell to the last one; in doubt where lines changed places. */
export function rangeOfUnnamed(sheet: Sheet, range: Range, known: UnnamedCells): LabeledCell {
  const { top, left, bottom, right } = range;
  const first = cellWithLabels(sheet, { ...range, bottom: top, right: left }, known.first);
  const last = cellWithLabels(sheet, { ...range, top: bottom, left: right }, known.last);
  const now = { ...first.range, bottom: last.range.bottom, right: last.range.right };
  if (now.top > now.bottom || now.left > now.right) return { range, isSure: false };
  const both = {
    top: Math.min(top, now.top),
    left: Math.min(left, now.left),
    bottom: Math.max(bottom, now.bottom),
    right: Math.max(right, now.right),
  };
  const names = namesAround(sheet, both, now.left);
  const isInOrder = isSameOrder(known.rows, names.rows) && isSameOrder(known.columns, names.columns);
  return { range: now, isSure: first.isSure && last.isSure && isInOrder };
}

/** The names of rows stand before the column `behind`. */
function namesAround(sheet: Sheet, { top, left, bottom, right }: Range, behind = left) {
  const signs = new CellSigns(sheet, right);
  const nameOf = (words: readonly string[]) => words.slice(0, countedWords).join(' ');
  return {
    rows: linesFrom(top, bottom).map(row => nameOf(signs.ofRow(row, behind))),
    columns: linesFrom(left, right).map(column => nameOf(signs.ofColumn(top, column))),
  };
}

const linesFrom = (from: number, to: number) =>
  Array.from({ length: Math.min(to - from + 1, countedLines) }, (_, at) => from + at);

function isSameOrder(before: readonly string[], now: readonly string[]): boolean {
  const stayed = before.filter(name => name !== '' && now.includes(name));
  return stayed.join('\n') === now.filter(name => name !== '' && before.includes(name)).join('\n');
}
