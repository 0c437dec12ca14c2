// References of old formulas as A1 texts.
import { u16 } from '#legacy/shared/bytes.ts';
import { columnName } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { type FormulaContext, type RelativeBase, type SupBook, UnsupportedFormula } from './context.ts';

/** Row and column count from 0. */
export interface CellPart {
  readonly row: number;
  readonly col: number;
  readonly rowAbs: boolean;
  readonly colAbs: boolean;
}

/**
 * The two top bits of the column field say whether row and column are relative; the rest is the
 * column. Without a base the fields are positions even for relative parts. With one, relative
 * parts are distances from the base, and absolute parts stay positions.
 */
export function cellPart(rowField: number, colField: number, relative?: RelativeBase): CellPart {
  const rowAbs = (colField & 0x8000) === 0;
  const colAbs = (colField & 0x4000) === 0;
  if (!relative) return { row: rowField, col: colField & 0x3fff, rowAbs, colAbs };
  const { base, rows, cols } = relative;
  // In JavaScript the remainder of a negative number is negative, hence the addition and the
  // second remainder: -1 among 256 columns becomes 255.
  const round = (value: number, size: number) => ((value % size) + size) % size;
  // Shifting up and back down restores the sign, so a row field of 0xffff is -1. Of a relative
  // column only the low byte counts, from -128 to 127.
  return {
    row: rowAbs ? rowField : round(base.row + ((rowField << 16) >> 16), rows),
    col: colAbs ? colField & 0x3fff : round(base.col + ((colField << 24) >> 24), cols),
    rowAbs,
    colAbs,
  };
}

/**
 * Stored rows count from 0 and shown rows from 1.
 */
const rowText = ({ row, rowAbs }: CellPart) => `${rowAbs ? '$' : ''}${row + 1}`;
const columnText = ({ col, colAbs }: CellPart) => `${colAbs ? '$' : ''}${columnName(col + 1)}`;

export const cellText = (part: CellPart): string => columnText(part) + rowText(part);

/** Of the 8 bytes of an area: whole rows and columns are told as such, so that they reach as far as new sheets do. */
export function areaText(data: Uint8Array, at: number, relative?: RelativeBase): string {
  const [top, bottom, left, right] = [0, 2, 4, 6].map(offset => u16(data, at + offset)) as [
    number,
    number,
    number,
    number,
  ];
  const first = cellPart(top, left, relative);
  const last = cellPart(bottom, right, relative);
  // Tests the stored fields, before a base is applied. Rows 0 to 4 over columns 0 to 255 become
  // $1:$5. An area that covers the whole old sheet passes this test first and is told as rows.
  if ((left & 0xff) === 0 && (right & 0xff) === 255) return `${rowText(first)}:${rowText(last)}`;
  if (top === 0 && bottom === 65_535) return `${columnText(first)}:${columnText(last)}`;
  return `${cellText(first)}:${cellText(last)}`;
}

/**
 * Marks in place of a sheet's index. They have to be tested before an index is looked up in a list
 * of sheets.
 */
const deletedSheet = 0xffff;
const wholeBook = 0xfffe;

/** What stands before a reference to other sheets, with its "!". */
export function sheetPrefix(ixti: number, { xtis, supBooks, sheetNames }: FormulaContext): string {
  const span = xtis[ixti];
  const book = span && supBooks[span.supBook];
  if (!book) throw new UnsupportedFormula('external reference');
  // Comes before the kind of book is looked at. The text ends with its own exclamation mark, so a
  // cell can follow directly, as in #REF!$A$1.
  if (span.first === deletedSheet || span.last === deletedSheet) return '#REF!';
  if (book.kind === 'book') return otherBookPrefix(book, span.first, span.last);
  if (book.kind !== 'self') throw new UnsupportedFormula('external reference');
  if (span.first === wholeBook) return '';
  const [first, last] = [sheetNames[span.first], sheetNames[span.last]];
  // An index beyond the known sheets is treated like a deleted sheet.
  if (first === undefined || last === undefined) return '#REF!';
  return `${span.first === span.last ? sheetPrefixText(first) : sheetPrefixText(first, last)}!`;
}

function otherBookPrefix({ link, sheets = [] }: SupBook, firstIndex: number, lastIndex: number): string {
  if (firstIndex === wholeBook) return `[${link}]!`;
  const [first, last] = [sheets[firstIndex], sheets[lastIndex]];
  if (first === undefined || last === undefined) return '#REF!';
  const text = firstIndex === lastIndex ? sheetPrefixText(first) : sheetPrefixText(first, last);
  // The link goes inside the quotes when the sheet's name has them: 'Q1 data' becomes '[1]Q1
  // data'!, while Old becomes [1]Old!.
  return text.startsWith("'") ? `'[${link}]${text.slice(1)}!` : `[${link}]${text}!`;
}
