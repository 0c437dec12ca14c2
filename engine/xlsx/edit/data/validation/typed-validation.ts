// Rules for entries as people write them in a dialog, and as sheets store them.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import { ruleFormula } from '#xlsx/entry/rule-formula.ts';
import { shownFormula } from '#xlsx/entry/typed-formula.ts';
import { formulaSeparators } from '#xlsx/formula/localized/separators.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import type { Position } from '#xlsx/model/address.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { typedRange } from '#xlsx/read/referenced-range.ts';
import { literalItems, literalSource } from '#xlsx/validation/check-input.ts';
import type { ValidationOperator, ValidationRule, ValidationType } from '#xlsx/validation/stored-rules.ts';

/** Limits are numbers and dates as the person's region writes them, or formulas behind an equals sign. */
export interface TypedValidation {
  readonly type: ValidationType;
  readonly operator: ValidationOperator;
  /** Of a list its entries, or the cells that hold them behind an equals sign. */
  readonly first: string;
  /**
   * Read only if `hasTwoLimits` holds; otherwise it is ignored and stored as an empty text.
   */
  readonly second: string;
  readonly allowsBlank: boolean;
  readonly hasArrow: boolean;
  readonly prompt?: ValidationRule['prompt'];
  readonly alert?: ValidationRule['alert'];
}

class ValidationError extends UserFacingError {
  override name = 'ValidationError';
}

/**
 * Counts the two quotes around the stored list, which leaves 255 characters for the items and the
 * commas between them.
 */
const longestList = 257;
const longestTitle = 32;
const longestText = 255;

/**
 * The type counts as well as the operator: a list may carry "between" as a mere default and still
 * has no second limit.
 */
export const hasTwoLimits = ({ type, operator }: Pick<TypedValidation, 'type' | 'operator'>): boolean =>
  !['any', 'list', 'custom'].includes(type) && (operator === 'between' || operator === 'notBetween');

/** Fails with what has to be changed. `from` is the cell that formulas are written for, `first` the rule's own one. */
export function storedValidation(
  editor: WorkbookEditor,
  sheet: Sheet,
  typed: TypedValidation,
  from: Position,
  first: Position,
): Omit<ValidationRule, 'ranges'> {
  const { type, operator, allowsBlank, hasArrow, prompt, alert } = typed;
  const limit = (text: string) => storedLimit(editor, sheet, type, text.trim(), from, first);
  const empty = (isSource: boolean) =>
    isSource ? tr('You must enter a value in the Source box.') : tr('You must enter a value.');
  // Blanks alone count as nothing entered. Lists and custom rules have a box with another name,
  // hence the two messages.
  if (type !== 'any' && typed.first.trim() === '')
    throw new ValidationError(empty(type === 'list' || type === 'custom'));
  if (hasTwoLimits(typed) && typed.second.trim() === '') throw new ValidationError(empty(false));
  // Whatever was typed for a rule of type "any" is dropped without being read, so it can't fail
  // here.
  const formula1 = type === 'any' ? '' : limit(typed.first);
  // A second limit left over from another operator is dropped too. The comparison that follows
  // concerns plain numbers: `Number('C2+1.5')` is NaN, which is greater than nothing, so limits
  // with such formulas pass.
  const formula2 = hasTwoLimits(typed) ? limit(typed.second) : '';
  // Else no entry would do.
  if (formula2 !== '' && Number(formula1) > Number(formula2))
    throw new ValidationError(tr('The maximum must be at least as large as the minimum.'));
  // Checks the stored form, in which typed items stand in quotes and a reference has lost its
  // equals sign.
  if (type === 'list' && !isListSource(editor.book, formula1)) {
    throw new ValidationError(
      tr('The list source must be a delimited list, or a reference to single row or column.'),
    );
  }
  // `length` counts UTF-16 units, so an emoji takes at least two of the characters allowed.
  for (const { title, text } of [prompt, alert].filter(each => each !== undefined)) {
    if (title.length > longestTitle) throw new ValidationError(tr('A title can have at most 32 characters.'));
    if (text.length > longestText)
      throw new ValidationError(tr('A message can have at most 255 characters.'));
  }
  const told = { ...(prompt && { prompt }), ...(alert && { alert }) };
  return { type, operator, formula1, formula2, allowsBlank, hasArrow, ...told };
}

/** Items as they are typed, one row or column, or whatever a formula gives. */
function isListSource(book: Workbook, formula: string): boolean {
  // A leading quote marks typed items, where just the length matters.
  if (formula.startsWith('"')) return formula.length <= longestList;
  const cells = typedRange(book, book.sheets[0], formula)?.range;
  // A formula that names no range directly is accepted, since its shape isn't known here. A1:A9
  // passes as one column, while A1:B9 is refused.
  return !cells || cells.top === cells.bottom || cells.left === cells.right;
}

function storedLimit(
  editor: WorkbookEditor,
  sheet: Sheet,
  type: ValidationType,
  text: string,
  from: Position,
  first: Position,
): string {
  const { book, options } = editor;
  // A custom rule is a formula even without the equals sign. Just the first sign is taken off,
  // because the stored form has none.
  if (text.startsWith('=') || type === 'custom') {
    const formula = ruleFormula(text.replace(/^=/, ''), book, options, sheet, from);
    // Moves the references from the cell the formula was typed for to the rule's first one. Typed
    // for B4 in a rule that starts at B2, =C4 is stored as C2.
    return formulaTranslator(formula)(first.row - from.row, first.column - from.column);
  }
  if (type === 'list') {
    // Items are split and their decimals read by the region: under de-DE, 0,5; 1; 2,5% is stored
    // as "0.5,1,2.5%".
    return literalSource(text, options.locale);
  }
  const read = parseCellInput(text, book.date1904, options.locale);
  // Dates arrive as serial numbers, so 01.02.2025 under de-DE is stored as 45689. Texts and truth
  // values aren't limits and end in the error below.
  if (read.kind === 'value' && typeof read.value === 'number') return String(read.value);
  throw new ValidationError(
    tr('“{text}” is neither a number nor a date. A formula begins with an equals sign.', { text }),
  );
}

/** The rule as the dialog shows it for the cell `at`. */
export function typedValidation(
  editor: WorkbookEditor,
  sheet: Sheet,
  rule: ValidationRule,
  at: Position,
): TypedValidation {
  const { ranges, formula1, formula2, ...same } = rule;
  // Stored formulas are relative to this cell. Showing them for `at` moves them the opposite way
  // from `storedLimit`, so a rule can be shown and stored again for the same cell without
  // shifting.
  const home = firstCell(ranges);
  const shown = (stored: string) => shownLimit(editor, sheet, rule.type, stored, home, at);
  return { ...same, first: shown(formula1), second: shown(formula2) };
}

/**
 * A stored limit is a bare number, so the type has to tell that it is to be shown as a date or a
 * time. Other types use General.
 */
const limitFormats: Readonly<Partial<Record<ValidationType, string>>> = { date: 'm/d/yyyy', time: 'h:mm' };

function shownLimit(
  editor: WorkbookEditor,
  sheet: Sheet,
  type: ValidationType,
  stored: string,
  home: Position,
  at: Position,
): string {
  // Has to come first: `Number('')` is 0, so a missing limit would be shown as 0.
  if (stored === '') return '';
  const { book, options } = editor;
  const items = type === 'list' ? literalItems(stored, options.locale) : undefined;
  // The items are joined with the region's own list separator, so that `storedLimit` can take them
  // apart again. A list that refers to cells has no literal items and goes on to the formula
  // below.
  if (items) return items.map(({ label }) => label).join(`${formulaSeparators(options.locale).list} `);
  const value = Number(stored);
  // A custom rule whose formula is just a number still has to appear as a formula, so it skips
  // this branch.
  if (type !== 'custom' && Number.isFinite(value)) {
    // The blank cell only lends its style and shape, so that the limit is written as it would be
    // for editing in a cell. The copy with the limit's value isn't put into the sheet.
    const cell = blankCell(sheet, 1, 1);
    const style = { ...cell.style, numberFormat: limitFormats[type] ?? 'General' };
    return inputText(editor, { ...cell, value, style });
  }
  // For a rule that starts at B2, the stored C2+1.5 is shown at B4 as =C4+1,5 under de-DE.
  const formula = formulaTranslator(stored.replace(/^=/, ''))(at.row - home.row, at.column - home.column);
  return `=${shownFormula(formula, book, options)}`;
}
