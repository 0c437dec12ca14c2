// The sum that a cell of a table most likely asks for, written like the numbers that it adds.
import { textContent, walk } from '#core/lossless/find.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { numberIn } from '#docx/read/fields/values/formula.ts';
import { hasThousands, usualNumbers } from '#docx/read/fields/values/number-marks.ts';
import { columnLetters } from './column-letters.ts';
import { type TableLocation, tableAt } from './table-at.ts';

export interface ProposedSum {
  readonly formula: string;
  /** In the usual form, with a point before the fraction; empty where the numbers have no common one. */
  readonly picture: string;
}

/** Of the numbers above, without one that heads the column, or else of those beside the cell; nothing outside tables. */
export function proposedSum(document: WordEditingDocument, paragraph: number): ProposedSum | undefined {
  const location = tableAt(document, paragraph);
  if (!location) return undefined;
  const { decimalSymbol } = document.model;
  const { grid, cell } = location;
  const texts = textsOf(location);
  const rows = texts.slice(0, cell.rowIndex);
  const [first = [], ...others] = rows;
  const hasHeading = others.length > 0 && isHeading(first, decimalSymbol);
  const added = (hasHeading ? others : rows).map(row => row[cell.index] ?? '');
  const beside = texts[cell.rowIndex]!.slice(0, cell.index);
  const hasNumbers = (cells: readonly string[]) =>
    cells.some(each => numberIn(each, decimalSymbol) !== undefined);
  // Addresses count the cells of a row: merged ones would move them.
  const isEven = grid.every(row => row.length === grid[0]!.length);
  if (rows.length === 0 || (hasNumbers(beside) && !hasNumbers(added))) {
    const [year = '', ...values] = beside;
    const isHeaded = isEven && cell.index < 27 && isYear(year) && hasNumbers(values) && !values.every(isYear);
    const row = cell.rowIndex + 1;
    return {
      formula: isHeaded ? `=SUM(B${row}:${columnLetters(cell.index - 1)}${row})` : '=SUM(LEFT)',
      picture: pictureOf(isHeaded ? values : beside, decimalSymbol),
    };
  }
  const picture = pictureOf(added, decimalSymbol);
  const isCounted =
    hasHeading && isEven && cell.index < 26 && numberIn(first[cell.index]!, decimalSymbol) !== undefined;
  const column = columnLetters(cell.index);
  return { formula: isCounted ? `=SUM(${column}2:${column}${rows.length})` : '=SUM(ABOVE)', picture };
}

const isYear = (text: string) => /^(?:19|20)\d\d$/.test(text);

const textsOf = ({ grid }: TableLocation) =>
  grid.map(row => row.map(({ cell }) => walk(cell, 't').map(textContent).join('').trim()));

/** Numbers that head columns are years, or count on from one to the next. */
function isHeading(texts: readonly string[], decimal: string | undefined): boolean {
  const numbers = texts.filter(text => numberIn(text, decimal) !== undefined);
  if (!numbers.every(text => /^\d+$/.test(text))) return false;
  const isSeries = numbers.every(
    (text, at) => at === 0 || Math.abs(Number(text) - Number(numbers[at - 1])) === 1,
  );
  return numbers.length > 0 && ((isSeries && numbers.length > 1) || numbers.every(isYear));
}

/** Blank cells and words don't matter; numbers in different money have no common picture. */
function pictureOf(texts: readonly string[], decimal: string | undefined): string {
  const written = texts.map(text => usualNumbers(text, decimal)).filter(text => /\d/.test(text));
  const parts = written.map(text => /^\(?([^\w(.,-]*)[-−]?([\d,]+)(?:\.(\d+))?([^\w)]*)\)?$/.exec(text));
  const [first] = parts;
  if (!first || !parts.every(part => part?.[1] === first[1] && part?.[4] === first[4])) return '';
  const digits = Math.max(...parts.map(part => part![3]?.length ?? 0));
  const whole = texts.some(text => hasThousands(text, decimal)) ? '#,##0' : '0';
  const picture = `${first[1]}${whole}${digits > 0 ? `.${'0'.repeat(digits)}` : ''}${first[4]}`;
  return picture === '0' ? '' : picture;
}
