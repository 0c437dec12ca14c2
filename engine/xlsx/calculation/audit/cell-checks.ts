// Finds cells that look like mistakes, such as a number that is stored as text or a formula unlike its neighbors.
import { remembered, rememberedPairs } from '#core/lists/remembered.ts';
import { attr, booleanAttr, child, children, textContent, type XmlNode } from '#core/xml/node.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { formatReference } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError, lex } from '#xlsx/formula/language/tokenize.ts';
import { relativeKey } from '#xlsx/formula/parser/program.ts';
import { type Position, type Range, rangeHolds, rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { isNumberName } from '#xlsx/model/number-names.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { reportsArea } from '#xlsx/pivots/reports.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { hasShortYear, numberInText } from './text-rules.ts';

/** By the names under which a file says where they are ignored. */
const checks = [
  'numberStoredAsText',
  'twoDigitTextYear',
  'evalError',
  'calculatedColumn',
  'formula',
  'formulaRange',
  'unlockedFormula',
] as const;

export type CellCheck = (typeof checks)[number];

interface Place {
  readonly book: Workbook;
  readonly sheet: Sheet;
  readonly locale: string;
}

/** What is wrong with the cell, unless somebody said that it is right so. */
export function failedCheck(place: Place, cell: Cell): CellCheck | undefined {
  if (cell.spilled || (cell.formula === undefined && cell.valueType !== 's')) return undefined;
  return checks.find(check => rules[check](cell, place) && !isIgnored(place, check, cell));
}

const rules: Readonly<Record<CellCheck, (cell: Cell, place: Place) => boolean>> = {
  numberStoredAsText: (cell, place) =>
    cell.formula === undefined &&
    numberInText(String(cell.value), place.locale) !== undefined &&
    !isInReport(cell, place),
  twoDigitTextYear: (cell, place) =>
    cell.formula === undefined && hasShortYear(String(cell.value), place.locale) && !isInReport(cell, place),
  evalError: ({ formula, valueType, value }) =>
    formula !== undefined && valueType === 'e' && value !== '#N/A',
  calculatedColumn: differsFromColumn,
  formula: (cell, { sheet }) => differsFromNeighbors(cell, sheet),
  formulaRange: (cell, { sheet }) => omitsNumbers(cell, sheet),
  unlockedFormula: ({ formula, style }) => formula !== undefined && !style.protection.locked,
};

/** PivotTables write years and the like as texts, and nobody can change them there. */
function isInReport({ row, column }: Cell, { book, sheet }: Place): boolean {
  return reportsOn(book, sheet.id, sheet).some(area => rangeHolds(area, row, column));
}

const reportsOn = rememberedPairs((book: Workbook, _sheet: number, sheet: Sheet) => reportsArea(book, sheet));

/** Two formulas have one key when they are copies of each other, whatever the case of their letters. */
const keyOf = (cell: Cell): string | undefined => (cell.formula === undefined ? undefined : formulaKey(cell));

const formulaKey = remembered(({ formula, row, column }: Cell) =>
  relativeKey(formula!.toUpperCase(), row, column),
);

function differsFromNeighbors(cell: Cell, { cells }: Sheet): boolean {
  const { row, column } = cell;
  const own = keyOf(cell);
  if (own === undefined) return false;
  const isBetween = (one: Cell | undefined, other: Cell | undefined) => {
    const key = one && other && keyOf(one);
    return key !== undefined && key !== own && key === keyOf(other!);
  };
  return (
    isBetween(cells.at(row - 1, column), cells.at(row + 1, column)) ||
    isBetween(cells.at(row, column - 1), cells.at(row, column + 1))
  );
}

/** Whether a number stands directly before or behind a line of cells that the formula reads. */
function omitsNumbers(cell: Cell, sheet: Sheet): boolean {
  if (!cell.formula?.includes(':')) return false;
  return linesIn(cell.formula).some(line => withNumbersBeside(line, cell, sheet) !== line);
}

/**
 * The line with the numbers directly before and behind it; dates there are a heading, unless it is one of dates, and so are
 * years side by side.
 */
function withNumbersBeside(line: Range, { row, column }: Position, sheet: Sheet): Range {
  const { cells } = sheet;
  const { top, left, bottom, right } = line;
  const isDate = (cell: Cell | undefined) => cell !== undefined && isDateFormat(cell.style.numberFormat);
  const ofDates = isDate(cells.at(top, left));
  const isOmitted = (r: number, c: number) => {
    const beyond = r < 1 || c < 1 || (r === row && c === column) ? undefined : cells.at(r, c);
    const isNumber = beyond?.formula === undefined && typeof beyond?.value === 'number';
    return (
      isNumber &&
      (ofDates || !isDate(beyond)) &&
      !isNumberName(sheet, r, c, left === right ? 'row' : 'column')
    );
  };
  const grown = { top, left, bottom, right };
  if (left === right) {
    while (isOmitted(grown.top - 1, left)) grown.top--;
    while (isOmitted(grown.bottom + 1, left)) grown.bottom++;
  } else {
    while (isOmitted(top, grown.left - 1)) grown.left--;
    while (isOmitted(top, grown.right + 1)) grown.right++;
  }
  return rangeText(grown) === rangeText(line) ? line : grown;
}

/** The cell's formula with the numbers that it leaves out beside the cells that it reads. */
export function includingNumbers(cell: Cell, sheet: Sheet): string {
  return mapReferences(cell.formula ?? '', reference => {
    const { start, end } = reference;
    const [line] = linesIn(formatReference(reference));
    if (!line || !end) return reference;
    const grown = withNumbersBeside(line, cell, sheet);
    const first = { ...start, row: grown.top, column: grown.left };
    return { ...reference, start: first, end: { ...end, row: grown.bottom, column: grown.right } };
  });
}

const mostFormulas = 5_000;
const lines = new Map<string, readonly Range[]>();

/** The formula's ranges on its own sheet that are one row or one column of several cells. */
function linesIn(formula: string): readonly Range[] {
  let found = lines.get(formula);
  if (!found) {
    if (lines.size >= mostFormulas) lines.clear();
    lines.set(formula, (found = readLines(formula)));
  }
  return found;
}

function readLines(formula: string): readonly Range[] {
  try {
    return lex(formula).references.flatMap((reference): Range[] => {
      const { sheet, start, end } = reference ?? {};
      if (sheet !== undefined || !start || !end) return [];
      const [rows, columns] = [
        [start.row, end.row],
        [start.column, end.column],
      ];
      if (rows.includes(undefined) || columns.includes(undefined)) return [];
      const [top, bottom] = (rows as number[]).toSorted((one, other) => one - other);
      const [left, right] = (columns as number[]).toSorted((one, other) => one - other);
      return (top === bottom) === (left === right) ? [] : [{ top, left, bottom, right }];
    });
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return [];
    throw error;
  }
}

/** Whether the column of a table has a formula of its own, and the cell another one. */
function differsFromColumn(cell: Cell, { book, sheet }: Place): boolean {
  if (cell.formula === undefined) return false;
  const { row, column } = cell;
  const table = tableAt(sheet, row, column);
  if (!table || !book.package.has(table.part)) return false;
  const { range, headerRows, totalsRows } = table;
  const first = range.top + headerRows;
  if (row < first || row > range.bottom - totalsRows) return false;
  const columns = children(child(book.package.xml(table.part), 'tableColumns'), 'tableColumn');
  const formula = textContent(child(columns[column - range.left], 'calculatedColumnFormula')).trim();
  return formula !== '' && relativeKey(formula.toUpperCase(), first, column) !== keyOf(cell);
}

function isIgnored({ book, sheet }: Place, check: CellCheck, { row, column }: Cell): boolean {
  const shell = storedShell(book.package, sheet.part);
  const areas = shell && ignoredAreas(shell).get(check);
  return areas?.some(range => rangeHolds(range, row, column)) ?? false;
}

const ignoredAreas = remembered((shell: XmlNode): ReadonlyMap<CellCheck, readonly Range[]> => {
  const errors = children(child(shell, 'ignoredErrors'), 'ignoredError');
  const areasOf = (check: CellCheck) =>
    errors.filter(error => booleanAttr(error, check)).flatMap(error => rangesIn(attr(error, 'sqref')));
  return new Map(checks.map(check => [check, areasOf(check)]));
});
