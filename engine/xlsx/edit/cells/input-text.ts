// What stands in the formula bar while a cell is edited.
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { isDateFormat, unshowable } from '#formats/number-format/format-number.ts';
import { numberToText } from '#formats/number-format/general-text.ts';
import { tr } from '#types/tr.ts';
import { withIntersections } from '#xlsx/calculation/spills/implicit-intersection.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { shownFormula } from '#xlsx/entry/typed-formula.ts';
import { localValueName } from '#xlsx/formula/localized/value-names.ts';
import type { Cell, DataTable } from '#xlsx/model/cell.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import { pictureIn } from '#xlsx/read/cells/cell-pictures.ts';

/**
 * What the formula bar shows of a cell, and what typed again leaves the cell as it is. With its sheet, formulas in tables
 * name the table's columns alone.
 */
export function inputText(editor: WorkbookEditor, cell: Cell | undefined, sheet?: Sheet): string {
  if (cell?.formula === undefined) return cell ? valueText(editor, cell) : '';
  const { formula, row, column, array } = cell;
  const table = sheet && tableAt(sheet, row, column);
  const place = { book: editor.book, sheet: (sheet ?? editor.book.sheets[0]).id, row, column };
  const typed = array || cell.dataTable ? formula : withIntersections(formula, place);
  return `=${shownFormula(typed, editor.book, editor.options, table?.name)}`;
}

/** What the formula bar shows of a data table, between its braces. */
export function dataTableText({ book, options }: WorkbookEditor, table: DataTable): string {
  const { twoInputs, rowInput, firstInput = '#REF!', secondInput = '#REF!' } = table;
  const inputs = twoInputs ? [firstInput, secondInput] : rowInput ? [firstInput, ''] : ['', firstInput];
  return `=${shownFormula(`TABLE(${inputs.join(',')})`, book, options)}`;
}

/** Dates as dates, percents as percents, and all other numbers with all their digits. */
function valueText(editor: WorkbookEditor, cell: Cell): string {
  const { value, valueType, style } = cell;
  const { locale, formulaLanguage } = editor.options;
  // Other programs find an error in the cell of a picture.
  if (pictureIn(editor.book, cell) !== undefined) return tr('Picture');
  if (valueType === 'e') return localValueName(String(value), formulaLanguage);
  if (typeof value === 'string') return style.quotePrefix ? `'${value}` : value;
  if (value === null) return '';
  if (typeof value === 'boolean') return localValueName(value ? 'TRUE' : 'FALSE', formulaLanguage);
  const decimal = punctuationOf(locale ?? 'en-US').decimal;
  const plain = (number: number) => numberToText(number).replace('.', decimal);
  if (isPercent(cell)) return `${plain(value * 100)}%`;
  if (!isDateFormat(style.numberFormat)) return plain(value);
  const { date, time } = regionalDate(locale ?? 'en-US');
  // Parts of a second would be lost when somebody looks into the cell and leaves it with Enter.
  const clock = Math.round(value * 86_400_000) % 1000 === 0 ? time : time.replace('ss', 'ss.000');
  const code = value < 1 ? clock : value % 1 === 0 ? date : `${date} ${clock}`;
  const shown = formatNumberValueWithFill(value, code, { locale, date1904: editor.book.date1904 });
  return shown === unshowable ? plain(value) : shown;
}

/** Whether the cell's format shows percents: a plain number that is typed into it means percents too. */
export function isPercent({ style }: Cell): boolean {
  return style.numberFormat.replace(/"[^"]*"/g, '').includes('%');
}
