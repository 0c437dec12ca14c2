// New rows and columns of a table look and calculate like those beside them.
import { child, children, textContent } from '#core/xml/node.ts';
import { isCalendarFormat, isDateFormat } from '#formats/number-format/format-number.ts';
import { numberFormatter, patchedFormat } from '#xlsx/edit/cells/looks/style-patch.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import type { Range } from '#xlsx/model/address.ts';
import { blankCell, inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { copiedArray } from '#xlsx/model/copied-array.ts';
import type { Formats } from '#xlsx/model/formats.ts';
import { bodyOf, type Sheet, type SheetRef, type Table } from '#xlsx/model/sheet.ts';

/** Formats of another row, the one above without `from`, and the formulas of columns that calculate. */
export function fillRow(step: WorkbookStep, ref: SheetRef, table: Table, row: number, from = row - 1): void {
  const { left, right } = table.range;
  const calculated = calculatedColumns(step, table);
  for (let column = left; column <= right; column++) {
    const sheet = step.sheet(ref);
    const model = sheet.cells.at(from, column);
    const now = sheet.cells.at(row, column);
    const formula =
      calculated[column - left] && isBlank(now)
        ? formulaFor(step, sheet, table, { row, from, column })
        : undefined;
    const own = now ?? blankCell(sheet, row, column);
    const cell = likeNeighbor(step, sheet, own, model, givenBelow(sheet, own));
    if (formula) step.putCell(ref, { ...cell, ...formula, uncached: true });
    else if (cell !== now) step.putCell(ref, cell);
  }
}

/** How far rows with a value of their own are passed over, to find one that still calculates. */
const passedRows = 1000;

/** Where somebody typed a value over the formula of the row beside, other rows tell what the column calculates. */
function formulaFor(
  step: WorkbookStep,
  { cells }: Sheet,
  table: Table,
  { row, from, column }: { readonly row: number; readonly from: number; readonly column: number },
): Pick<Cell, 'formula' | 'array'> | undefined {
  const likeThat = (cell: Cell | undefined) =>
    cell?.formula === undefined
      ? undefined
      : { formula: formulaTranslator(cell.formula)(row - cell.row, 0), ...copiedArray(cell, row, column) };
  const beside = likeThat(cells.at(from, column));
  if (beside) return beside;
  const stored = columnFormula(step, table, column);
  if (stored === undefined) return undefined;
  const { top, bottom } = bodyOf(table);
  const formulaAt = formulaTranslator(stored);
  const by = from < row ? -1 : 1;
  for (let other = from + by, left = passedRows; other >= top && other <= bottom && left > 0; other += by) {
    const cell = cells.at(other, column);
    if (cell?.formula === formulaAt(other - top, 0)) return likeThat(cell);
    left--;
  }
  return undefined;
}

/** As the table's first row has it. */
function columnFormula({ book }: WorkbookStep, { part, range }: Table, column: number): string | undefined {
  const list = child(book.package.xml(part), 'tableColumns');
  const formula = child(children(list, 'tableColumn')[column - range.left], 'calculatedColumnFormula');
  return formula && textContent(formula).trim();
}

/** Which columns have a formula that new rows get, too. */
export function calculatedColumns({ book }: WorkbookStep, { part }: Table): readonly boolean[] {
  const columns = book.package.xml(part).children.find(each => each.name === 'tableColumns')?.children ?? [];
  return columns
    .filter(each => each.name === 'tableColumn')
    .map(each => each.children.some(child => child.name === 'calculatedColumnFormula'));
}

/**
 * A format that somebody chose stays: it is none of `given`, by their numbers. What typing made a date takes the dates'
 * look, and General is no number format.
 */
export function likeNeighbor(
  step: WorkbookStep,
  sheet: Sheet,
  cell: Cell,
  neighbor: Cell | undefined,
  given: readonly number[] = [inheritedStyle(sheet, cell.row, cell.column)],
): Cell {
  if (!neighbor || neighbor.styleIndex === cell.styleIndex) return cell;
  const { formats, theme } = step.book;
  const [own, { numberFormat }] = [cell.style.numberFormat, neighbor.style];
  const isTyped = isDateFormat(own) && isSameKind(own, numberFormat);
  const look = isTyped && besideNumbers(formats, cell.styleIndex);
  const isPlain =
    given.includes(cell.styleIndex) || (look && given.some(each => besideNumbers(formats, each) === look));
  if (isPlain) return { ...cell, styleIndex: neighbor.styleIndex, style: neighbor.style };
  if (!(isTyped || own === 'General') || own === numberFormat) return cell;
  const styleIndex = patchedFormat(formats, cell.styleIndex, { numberFormat }, theme);
  return { ...cell, styleIndex, style: formats.style(styleIndex) };
}

/** Tells formats apart that differ in more than their number format. */
function besideNumbers(formats: Formats, index: number): string {
  const { base, patch } = formats.madeFrom(index) ?? { base: index, patch: {} };
  const { numberFormat: _, numberFormatBuiltin: __, ...others } = patch;
  return JSON.stringify([base, others]);
}

/** Templates often give all rows below a table one look: nobody chose it for the row that comes to the table. */
function givenBelow(sheet: Sheet, { row, column }: Cell): readonly number[] {
  const below = sheet.cells.at(row + 1, column);
  const inherited = inheritedStyle(sheet, row, column);
  return below && isBlank(below) ? [inherited, below.styleIndex] : [inherited];
}

/** Both show days, or both times alone. */
const isSameKind = (one: string, other: string) =>
  isDateFormat(other) && isCalendarFormat(one) === isCalendarFormat(other);

/**
 * Formats of the column before. Its numbers may have come with some digits more or less each: all get the first one's.
 * Beside texts the new column is no column of texts, which would keep formulas from calculating, and beside dates sums
 * would be shown as days of 1900; dates that are typed get their format by themselves.
 */
export function fillColumn(step: WorkbookStep, ref: SheetRef, range: Range, column: number): void {
  const first = step.sheet(ref).cells.at(range.top + 1, column - 1)?.style.numberFormat;
  const numberFormat = first === undefined || first === '@' || isDateFormat(first) ? 'General' : first;
  const formatted = numberFormatter(step.book, numberFormat);
  const modelAt = (sheet: Sheet, row: number): Cell | undefined => {
    const model = sheet.cells.at(row, column - 1);
    return model && row > range.top ? formatted(model) : model;
  };
  for (let row = range.top; row <= range.bottom; row++) {
    const sheet = step.sheet(ref);
    const now = sheet.cells.at(row, column);
    const cell = likeNeighbor(step, sheet, now ?? blankCell(sheet, row, column), modelAt(sheet, row));
    if (cell !== now) step.putCell(ref, cell);
  }
}
