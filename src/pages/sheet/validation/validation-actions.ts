// What may be entered into the active cell: its list, its prompt, and the check of what was typed.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { type TypedValidation, typedValidation } from '#xlsx/edit/data/validation/typed-validation.ts';
import { rangesBeside } from '#xlsx/edit/markup/range-lists.ts';
import { rangesTouch } from '#xlsx/model/address.ts';
import { brokenRule, listItems } from '#xlsx/validation/check-input.ts';
import { invalidCells } from '#xlsx/validation/invalid-cells.ts';
import { type ValidationRule, validationAt, validationRules } from '#xlsx/validation/stored-rules.ts';

/** What the page shows beside the active cell. */
export interface CellRule {
  readonly prompt?: ValidationRule['prompt'];
  readonly hasList: boolean;
}

/**
 * Whether entries of the sheet in which somebody types are checked before they are taken. The page asks this of the whole
 * sheet: which cell is active it may hear late.
 */
export function checksEntries({ book, sheet, editor, typing }: SheetSession): boolean {
  const home = typing ? editor.sheet(typing.sheet) : sheet;
  return validationRules(book, home).some(checksEntry);
}

const checksEntry = ({ type, alert }: ValidationRule) => alert !== undefined && type !== 'any';

export function activeRule({ book, sheet, selection }: SheetSession): CellRule | undefined {
  const rule = validationAt(book, sheet, selection.active.row, selection.active.column);
  if (!rule) return undefined;
  const { type, hasArrow, prompt } = rule;
  return {
    ...(prompt && (prompt.title || prompt.text) && { prompt }),
    hasList: type === 'list' && hasArrow,
  };
}

/** What the dialog begins with: the one rule of all selected cells, if there is one. */
export function validationHere(session: SheetSession): {
  readonly rule?: TypedValidation;
  readonly isMixed: boolean;
} {
  const { book, sheet, selection, editor } = session;
  const { active, ranges } = selection;
  const touched = validationRules(book, sheet).filter(rule =>
    rule.ranges.some(range => rangesTouch(ranges, range)),
  );
  const rule = validationAt(book, sheet, active.row, active.column);
  const isAlone =
    rule !== undefined && touched.length === 1 && rangesBeside(ranges, rule.ranges).length === 0;
  if (!isAlone) return { isMixed: touched.length > 0 };
  return { rule: typedValidation(editor, sheet, rule, active), isMixed: false };
}

/** Draws a line around cells whose rules don't take what they hold; tells how many there are. */
export function circleInvalid(session: SheetSession, shown: boolean): number {
  const { book, sheet, options } = session;
  const count = shown ? invalidCells(book, sheet, options.locale).length : 0;
  session.circled = count > 0 ? sheet.id : undefined;
  options.changed();
  return count;
}

/** How many rows are looked through on each side for what was entered before. */
const farthest = 10_000;

/** The entries of the cell's list, or else the texts of the filled cells above and below it. */
export function choicesForCell({ book, sheet, selection, options }: SheetSession): readonly string[] {
  const { row, column } = selection.active;
  const listed = listItems(book, sheet, row, column, options.locale);
  if (listed) return listed.map(item => item.label);
  const found = new Map<string, string>();
  for (const step of [-1, 1]) {
    for (let at = row + step; at >= 1 && Math.abs(at - row) <= farthest; at += step) {
      const value = sheet.cells.valueAt(at, column);
      if (value === null) break;
      const isText = typeof value === 'string' && value.trim() !== '';
      if (!isText || sheet.cells.at(at, column)?.valueType === 'e') continue;
      const key = value.toLocaleLowerCase();
      if (!found.has(key)) found.set(key, value);
    }
  }
  return [...found.values()].sort(new Intl.Collator('en', { sensitivity: 'base' }).compare);
}

export interface EntryAlert {
  readonly style: 'stop' | 'warning' | 'information';
  readonly title: string;
  readonly text: string;
}

/** What to tell whoever typed something that the active cell's rule doesn't take. */
export function checkEntry(session: SheetSession, text: string): EntryAlert | undefined {
  const { editor, options } = session;
  const {
    sheet: id,
    row,
    column,
  } = session.typing ?? { sheet: session.sheet.id, ...session.selection.active };
  const own = validationAt(session.book, editor.sheet(id), row, column);
  if (!own || !checksEntry(own)) return undefined;
  // A rule's own formula may look at the cell with the entry in it.
  const takeBack = editor.preview(tr('Typing'), () => setInput(editor, id, row, column, text));
  const { locale, formulaLanguage } = options;
  const rule = brokenRule(editor.book, editor.sheet(id), row, column, text, locale, formulaLanguage);
  takeBack?.();
  if (!rule?.alert) return undefined;
  const { style, title, text: told } = rule.alert;
  return {
    style,
    title: title || tr('Data Validation'),
    text: told || tr('This value doesn’t match the data validation restrictions defined for this cell.'),
  };
}
