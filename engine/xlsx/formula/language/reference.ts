// A1 references as formulas write them.
import { columnName, lastColumn, lastRow } from '#xlsx/model/address.ts';

/** One end of a reference. A row without a column stands for the whole row, and the other way round. */
export interface RefPart {
  readonly column?: number;
  readonly row?: number;
  readonly absColumn: boolean;
  readonly absRow: boolean;
}

export interface FormulaReference {
  /** What stands before the last "!", quotes and brackets included; nothing for the formula's own sheet. */
  readonly sheet?: string;
  readonly start: RefPart;
  /** Missing for a single cell. The ends keep the order in which they were written. */
  readonly end?: RefPart;
}

const dollar = 36;
const colon = 58;

const isDigit = (code: number) => code >= 48 && code <= 57;
const isLetter = (code: number) => (code | 32) >= 97 && (code | 32) <= 122;

/** The cell written at the position, and where it ends; nothing when none stands there. */
export function cellAt(text: string, from: number): { part: RefPart; end: number } | undefined {
  let at = from;
  const absColumn = text.charCodeAt(at) === dollar;
  if (absColumn) at++;
  let column = 0;
  const letters = at;
  while (at < letters + 3 && isLetter(text.charCodeAt(at))) {
    column = column * 26 + (text.charCodeAt(at++) | 32) - 96;
  }
  if (column === 0 || column > lastColumn) return undefined;
  const absRow = text.charCodeAt(at) === dollar;
  if (absRow) at++;
  const digits = at;
  let row = 0;
  while (isDigit(text.charCodeAt(at)) && row <= lastRow) row = row * 10 + text.charCodeAt(at++) - 48;
  if (at === digits || row < 1 || row > lastRow) return undefined;
  return { part: { column, row, absColumn, absRow }, end: at };
}

/** Whether a reference may end before this character: it begins no longer word, sheet name or call. */
export function endsReference(code: number): boolean {
  if (Number.isNaN(code)) return true;
  if (code > 127 || isDigit(code) || isLetter(code)) return false;
  // $ ( . ! : ? [ \ _
  return ![dollar, 40, 46, 33, colon, 63, 91, 92, 95].includes(code);
}

/** A cell or a range of cells without sheet at the position: the common case, found without a pattern. */
export function plainReferenceAt(
  formula: string,
  from: number,
): { text: string; reference: FormulaReference } | undefined {
  const start = cellAt(formula, from);
  if (!start) return undefined;
  const end = formula.charCodeAt(start.end) === colon ? cellAt(formula, start.end + 1) : undefined;
  if (!end && formula.charCodeAt(start.end) === colon) return undefined;
  const stop = end?.end ?? start.end;
  if (!endsReference(formula.charCodeAt(stop))) return undefined;
  const reference = end ? { start: start.part, end: end.part } : { start: start.part };
  return { text: formula.slice(from, stop), reference };
}

const partForm = /^(\$?)([A-Za-z]{0,3})(\$?)(\d*)$/;

/** One end of a reference: a cell, a column or a row; nothing for other text. */
function parsePart(text: string): RefPart | undefined {
  const found = partForm.exec(text);
  if (!found || (!found[2] && !found[4])) return undefined;
  const [, first, letters, second, digits] = found;
  let column: number | undefined;
  if (letters) {
    column = 0;
    for (const letter of letters.toLowerCase()) column = column * 26 + letter.charCodeAt(0) - 96;
    if (column > lastColumn) return undefined;
  }
  const row = digits ? Number(digits) : undefined;
  if (row !== undefined && (row < 1 || row > lastRow)) return undefined;
  return {
    column,
    row,
    absColumn: column !== undefined && first === '$',
    absRow: row !== undefined && (second === '$' || (column === undefined && first === '$')),
  };
}

/** The reference that the text is, or nothing. */
export function parseReference(text: string): FormulaReference | undefined {
  const mark = text.lastIndexOf('!');
  const sheet = mark < 0 ? undefined : text.slice(0, mark);
  const ends = text.slice(mark + 1).split(':');
  const start = parsePart(ends[0]);
  if (!start || ends.length > 2) return undefined;
  if (ends.length === 1) {
    return start.column !== undefined && start.row !== undefined ? { sheet, start } : undefined;
  }
  const end = parsePart(ends[1]);
  const alike =
    end &&
    (start.column === undefined) === (end.column === undefined) &&
    (start.row === undefined) === (end.row === undefined);
  return alike ? { sheet, start, end } : undefined;
}

function formatPart({ column, row, absColumn, absRow }: RefPart): string {
  const letters = column === undefined ? '' : (absColumn ? '$' : '') + columnName(column);
  return row === undefined ? letters : `${letters}${absRow ? '$' : ''}${row}`;
}

export function formatReference({ sheet, start, end }: FormulaReference): string {
  const prefix = sheet === undefined ? '' : `${sheet}!`;
  return prefix + formatPart(start) + (end ? `:${formatPart(end)}` : '');
}

/**
 * The reference with its relative parts moved; nothing when one would leave the sheet. With `wrap` they come in again
 * at the opposite edge instead, as in defined names, whose references are stored as seen from A1.
 */
export function moveReference(
  reference: FormulaReference,
  rows: number,
  columns: number,
  wrap = false,
): FormulaReference | undefined {
  const start = movePart(reference.start, rows, columns, wrap);
  const end = reference.end && movePart(reference.end, rows, columns, wrap);
  if (!start || (reference.end && !end)) return undefined;
  return { sheet: reference.sheet, start, end };
}

function movePart(part: RefPart, rows: number, columns: number, wrap: boolean): RefPart | undefined {
  const column = moved(part.column, part.absColumn ? 0 : columns, lastColumn, wrap);
  const row = moved(part.row, part.absRow ? 0 : rows, lastRow, wrap);
  if (column === 0 || row === 0) return undefined;
  return { ...part, column, row };
}

/** The moved line, 0 when it leaves the sheet. */
function moved(line: number | undefined, by: number, last: number, wrap: boolean): number | undefined {
  if (line === undefined || by === 0) return line;
  const to = line + by;
  if (to >= 1 && to <= last) return to;
  return wrap ? ((((to - 1) % last) + last) % last) + 1 : 0;
}

/** Whether it means the same rows, or columns, wherever its formula is read. */
export const isFixedAlong =
  (axis: 'row' | 'column') =>
  ({ start, end = start }: FormulaReference): boolean =>
    [start, end].every(part =>
      axis === 'row' ? part.absRow || part.row === undefined : part.absColumn || part.column === undefined,
    );

/** Whether it means the same cells wherever its formula is read. */
export const isFixed = (reference: FormulaReference): boolean =>
  isFixedAlong('row')(reference) && isFixedAlong('column')(reference);
