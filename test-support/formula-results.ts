// Formulas calculated on a small sheet, for tables of cases.
import assert from 'node:assert/strict';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { Arr, type FormulaValue } from '#xlsx/formula/values/arr.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import { position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { sheetFile } from './office-file.ts';

/** Arrays as rows of cells, errors as their texts. */
function plain(value: FormulaValue): unknown {
  if (value instanceof FormulaError) return value.code;
  if (!(value instanceof Arr)) return value;
  return Array.from({ length: value.rows }, (_, row) => value.rowAt(row).map(each => plain(each)));
}

/** Numbers other than whole ones are compared by 10 digits, so that a table may tell results as people know them. */
function rounded(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(rounded);
  if (typeof value !== 'number' || Number.isSafeInteger(value)) return value;
  return Number(value.toPrecision(10));
}

export interface FormulaSheet {
  /** What is typed into cells, by address. */
  readonly cells?: Readonly<Record<string, string>>;
  readonly date1904?: true;
  readonly locale?: string;
  /** Characters such as emoji count as two. */
  readonly olderRules?: true;
}

/** Checks what formulas give in a cell beside those of the sheet. */
export function checkFormulas(
  cases: readonly (readonly [formula: string, result: unknown])[],
  { cells = {}, date1904, locale, olderRules }: FormulaSheet = {},
): void {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Data: '<sheetData/>' })));
  for (const [address, text] of Object.entries(cells)) {
    const { row, column } = position(address);
    setInput(editor, editor.book.sheets[0], row, column, text);
  }
  const book = { ...editor.book, date1904: date1904 === true, wholeCharacters: !olderRules };
  const host = new WorkbookHost(book as typeof editor.book, { locale, random: () => 0.5 });
  const site = { sheet: book.sheets[0].id, row: 500, column: 50 };
  for (const [formula, result] of cases) {
    assert.deepEqual(rounded(plain(evaluateFormulaValue(formula, host, site))), rounded(result), formula);
  }
}
