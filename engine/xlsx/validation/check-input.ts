// Whether an entry keeps to the rule of its cell, and what a rule's list offers.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import { evaluateAreas, evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { formulaSeparators } from '#xlsx/formula/localized/separators.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { Arr, scalarOf } from '#xlsx/formula/values/arr.ts';
import { compareNumbers } from '#xlsx/formula/values/compare.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { type ValidationRule, validationAt } from './stored-rules.ts';

export interface ListItem {
  readonly value: CellValue;
  /** As it is offered. */
  readonly label: string;
}

const mostItems = 32_767;

/** A rule at one cell: its formulas are written for the first cell of its first range. */
class RuleAtCell {
  readonly rule: ValidationRule;
  readonly #book: Workbook;
  readonly #host: WorkbookHost;
  readonly #site: { readonly sheet: number; readonly row: number; readonly column: number };
  readonly #look: CellLook;

  constructor(
    book: Workbook,
    sheet: Sheet,
    rule: ValidationRule,
    row: number,
    column: number,
    locale?: string,
  ) {
    this.rule = rule;
    this.#book = book;
    this.#host = new WorkbookHost(book, locale === undefined ? {} : { locale });
    this.#site = { sheet: sheet.id, row, column };
    this.#look = { date1904: book.date1904, ...(locale && { locale, builtinDateLocale: locale }) };
  }

  #formula(stored: string): string {
    const first = firstCell(this.rule.ranges);
    const { row, column } = this.#site;
    return formulaTranslator(stored.replace(/^=/, ''))(row - first.row, column - first.column);
  }

  items(): readonly ListItem[] {
    const literal = literalItems(this.rule.formula1, this.#look.locale);
    if (literal) return literal;
    if (!this.rule.formula1) return [];
    try {
      const formula = this.#formula(this.rule.formula1);
      const areas = evaluateAreas(formula, this.#host, this.#site);
      if (areas) return areas.flatMap(area => this.#cells(area));
      const value = evaluateFormulaValue(formula, this.#host, this.#site);
      const values = value instanceof Arr ? value.data : [value];
      return values.flatMap(each =>
        each === null || typeof each === 'object' ? [] : [{ value: each, label: String(each) }],
      );
    } catch {
      // A source that can't be calculated offers nothing, and refuses nothing.
      return [];
    }
  }

  #cells(area: {
    readonly sheet: number;
    top: number;
    left: number;
    bottom: number;
    right: number;
  }): ListItem[] {
    const source = this.#book.sheets.find(sheet => sheet.id === area.sheet);
    const items: ListItem[] = [];
    if (!source) return items;
    const { rows, columns } = source.cells.usedBounds();
    for (let row = area.top; row <= Math.min(area.bottom, rows) && items.length < mostItems; row++) {
      for (let column = area.left; column <= Math.min(area.right, columns); column++) {
        const cell = source.cells.at(row, column);
        if (cell && cell.value !== null && cell.value !== '') {
          items.push({ value: cell.value, label: formatCell(cell, this.#look) });
        }
      }
    }
    return items;
  }

  /** Nothing for a limit that isn't set; not a number for one that refuses everything. */
  limit(stored: string): number | undefined {
    if (stored === '') return undefined;
    if (Number.isFinite(Number(stored))) return Number(stored);
    const value = this.evaluate(this.#formula(stored));
    if (value === '' || value === null || value === undefined) return undefined;
    if (typeof value === 'boolean') return Number(value);
    return typeof value === 'number' ? value : Number(value);
  }

  /** What a typed text becomes in a cell. */
  entered(text: string): CellValue {
    const input = parseCellInput(text, this.#book.date1904, this.#look.locale);
    return input.kind === 'value' ? input.value : null;
  }

  evaluate(formula: string): unknown {
    return scalarOf(evaluateFormulaValue(formula, this.#host, this.#site));
  }

  custom(): unknown {
    return this.evaluate(this.#formula(this.rule.formula1));
  }
}

/**
 * The items of a source that is one quoted text, with numbers as the region writes them; nothing for any other. The file
 * separates items by commas and decimals by points everywhere.
 */
export function literalItems(formula: string, locale?: string): readonly ListItem[] | undefined {
  if (!/^"(?:[^"]|"")*"$/.test(formula)) return undefined;
  const { decimal } = formulaSeparators(locale);
  return formula
    .slice(1, -1)
    .replaceAll('""', '"')
    .split(',')
    .flatMap(part => {
      const text = part.trimStart();
      const number = Number(text);
      const label = /^[-+]?\d*\.\d+\s*%?$/.test(text) ? text.replace('.', decimal) : text;
      return text === ''
        ? []
        : [{ value: text.trim() !== '' && Number.isFinite(number) ? number : label, label }];
    });
}

/** Typed items as `literalItems` reads them. Fails where it would read one of them as two. */
export function literalSource(typed: string, locale?: string): string {
  const { list, decimal } = formulaSeparators(locale);
  const items = typed.split(list).map(part => {
    const item = part.trim();
    return decimal === ',' && /^[-+]?\d*,\d+\s*%?$/.test(item) ? item.replace(',', '.') : item;
  });
  // Commas alone are taken for what they are elsewhere: the person writes them between the items.
  const divided = items.length > 1 && items.find(item => item.includes(','));
  if (divided) {
    throw new UserFacingError(
      tr(
        'The comma would make two items of “{item}”. Write the items into cells, and name these cells here.',
        {
          item: divided,
        },
      ),
    );
  }
  return `"${items.join(',').replaceAll('"', '""')}"`;
}

/** What the arrow of a cell offers; nothing for a cell without a list. */
export function listItems(
  book: Workbook,
  sheet: Sheet,
  row: number,
  column: number,
  locale?: string,
): readonly ListItem[] | undefined {
  const rule = validationAt(book, sheet, row, column);
  if (rule?.type !== 'list' || !rule.hasArrow) return undefined;
  return new RuleAtCell(book, sheet, rule, row, column, locale).items();
}

/**
 * The rule that an entry breaks, where somebody shall hear of it. `entered` is the workbook with the entry in its cell,
 * by which the rule's own formula is calculated.
 */
export function brokenRule(
  entered: Workbook,
  sheet: Sheet,
  row: number,
  column: number,
  text: string,
  locale?: string,
  formulaLanguage?: string,
): ValidationRule | undefined {
  const rule = validationAt(entered, sheet, row, column);
  if (!rule?.alert || rule.type === 'any') return undefined;
  const value = enteredValue(entered, sheet, { row, column }, text, locale, formulaLanguage);
  if (value === null) return rule.allowsBlank ? undefined : rule;
  return keepsRule(entered, sheet, rule, { row, column }, value, locale) ? undefined : rule;
}

/** Whether the rule takes the value in that cell. One that can't be calculated refuses nothing. */
export function keepsRule(
  book: Workbook,
  sheet: Sheet,
  rule: ValidationRule,
  { row, column }: Position,
  value: NonNullable<CellValue>,
  locale?: string,
): boolean {
  try {
    return keeps(new RuleAtCell(book, sheet, rule, row, column, locale), value);
  } catch {
    return true;
  }
}

function enteredValue(
  book: Workbook,
  sheet: Sheet,
  { row, column }: Position,
  text: string,
  locale?: string,
  formulaLanguage?: string,
): CellValue {
  const input = parseCellInput(text, book.date1904, locale, formulaLanguage);
  if (input.kind === 'value') return input.value;
  return input.kind === 'empty' ? null : sheet.cells.valueAt(row, column);
}

function keeps(at: RuleAtCell, value: NonNullable<CellValue>): boolean {
  const { type } = at.rule;
  switch (type) {
    case 'list':
      return isListed(at.items(), value, label => at.entered(label));
    case 'custom': {
      const result = at.custom();
      return result === true || (typeof result === 'number' && result !== 0);
    }
    case 'textLength':
      return isWithin(at, String(value).length);
    case 'whole':
      return typeof value === 'number' && Number.isInteger(value) && isWithin(at, value);
    default:
      return typeof value === 'number' && isWithin(at, value);
  }
}

/** A written item such as 10% stands for the number that it becomes once it is `entered`. */
function isListed(
  items: readonly ListItem[],
  value: NonNullable<CellValue>,
  entered: (label: string) => CellValue,
): boolean {
  if (items.length === 0) return true;
  const text = String(value).toLocaleLowerCase();
  return items.some(
    item =>
      item.value === value ||
      item.label.toLocaleLowerCase() === text ||
      String(item.value).toLocaleLowerCase() === text ||
      (typeof value === 'number' && typeof item.value === 'string' && entered(item.label) === value),
  );
}

function isWithin(at: RuleAtCell, value: number): boolean {
  const { operator, formula1, formula2 } = at.rule;
  const first = at.limit(formula1);
  if (operator === 'between' || operator === 'notBetween') {
    const second = at.limit(formula2);
    if (first === undefined || second === undefined) return false;
    if (Number.isNaN(first) || Number.isNaN(second)) return false;
    const isBetween = compareNumbers(value, first) >= 0 && compareNumbers(value, second) <= 0;
    return isBetween === (operator === 'between');
  }
  if (first === undefined) return true;
  const order = compareNumbers(value, first);
  switch (operator) {
    case 'equal':
      return order === 0;
    case 'notEqual':
      return !Number.isNaN(first) && order !== 0;
    case 'greaterThan':
      return order > 0;
    case 'lessThan':
      return order < 0;
    case 'greaterThanOrEqual':
      return order >= 0;
    default:
      return order <= 0;
  }
}
