// The rules of a worksheet for what may be entered into its cells.
import { remembered } from '#core/lists/remembered.ts';
import {
  attr,
  booleanAttr,
  child,
  children,
  descendants,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { firstCell, rangesIn } from '#xlsx/read/ranges.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';

export const validationTypes = ['whole', 'decimal', 'list', 'date', 'time', 'textLength', 'custom'] as const;
export const validationOperators = [
  'between',
  'notBetween',
  'equal',
  'notEqual',
  'greaterThan',
  'lessThan',
  'greaterThanOrEqual',
  'lessThanOrEqual',
] as const;

export type ValidationType = (typeof validationTypes)[number] | 'any';
export type ValidationOperator = (typeof validationOperators)[number];

export interface ValidationRule {
  readonly type: ValidationType;
  readonly operator: ValidationOperator;
  /** As stored, for the first cell. */
  readonly formula1: string;
  readonly formula2: string;
  readonly allowsBlank: boolean;
  /** A list shows its arrow. */
  readonly hasArrow: boolean;
  readonly prompt?: { readonly title: string; readonly text: string };
  /** What happens to an entry that breaks the rule; without it, nothing. */
  readonly alert?: {
    readonly style: 'stop' | 'warning' | 'information';
    readonly title: string;
    readonly text: string;
  };
  readonly ranges: readonly Range[];
}

/**
 * One shared empty list, so sheets without a stored shell get the same array at each call.
 */
const none: readonly ValidationRule[] = [];

/** The rules of the old list first, then those that newer programs add. */
export function validationRules({ package: source }: Workbook, sheet: Sheet): readonly ValidationRule[] {
  const shell = storedShell(source, sheet.part);
  return shell ? rulesIn(shell) : none;
}

/**
 * Remembering by shell keeps the rule objects the same between calls. The search for invalid cells
 * counts on that: it compares a rule from the list with the one validationAt finds by identity,
 * and with freshly read objects it would pass over every cell.
 */
const rulesIn = remembered((shell: XmlNode): readonly ValidationRule[] => {
  // The newer rules may lie at any depth inside an extension, hence the search through descendants
  // and not only through children.
  const added = children(child(shell, 'extLst'), 'ext').flatMap(each => descendants(each, 'dataValidation'));
  return [...children(child(shell, 'dataValidations'), 'dataValidation'), ...added].map(readRule);
});

export function validationAt(
  book: Workbook,
  sheet: Sheet,
  row: number,
  column: number,
): ValidationRule | undefined {
  // The first rule whose ranges hold the cell wins, so the order of the list decides where ranges
  // overlap. A cell outside all ranges gives undefined.
  return validationRules(book, sheet).find(rule => rule.ranges.some(range => rangeHolds(range, row, column)));
}

/** Whether two rules ask the same, whatever cells they lie on. */
export function sameValidation(one: ValidationRule, other: ValidationRule): boolean {
  if (one === other) return true;
  // Formulas are written for the first cell of their ranges, so equal rules can differ in text.
  // D1>H1 on a rule starting at D1 asks the same as D3>H3 on one starting at D3: moved by 2 rows
  // and 0 columns, the first becomes the second.
  const [from, to] = [firstCell(one.ranges), firstCell(other.ranges)];
  const moved = (formula: string) => formulaTranslator(formula)(to.row - from.row, to.column - from.column);
  // The ranges are taken out of both sides, as they are the part that may differ.
  const { ranges: _, ...asked } = one;
  const { ranges: __, ...wanted } = other;
  const placed = { ...asked, formula1: moved(one.formula1), formula2: moved(one.formula2) };
  // The text comparison depends on the order of the properties. Rules from readRule share one
  // order, and overwriting the two formulas in the spread copy leaves them in their places. A rule
  // built elsewhere with another order would count as different.
  return JSON.stringify(placed) === JSON.stringify(wanted);
}

function readRule(node: XmlNode): ValidationRule {
  const formula = (name: string) => {
    // A formula that isn't a direct child is looked for in the fallback of an AlternateContent
    // element.
    const own = child(node, name) ?? child(child(child(node, 'AlternateContent'), 'Fallback'), name);
    // Some formulas wrap their text in an inner f element; the others hold it directly.
    return textContent(child(own, 'f') ?? own).trim();
  };
  const style = attr(node, 'errorStyle');
  const text = (name: string) => decodeXstring(attr(node, name));
  // Unknown or absent values fall back: the type to 'any', the operator to 'between', the alert
  // style to 'stop'. The showDropDown attribute works backwards, so setting it takes the arrow
  // away. Prompt and alert exist only when their show attributes are set, whatever texts are
  // stored. Ranges come from the sqref attribute, or from a child element of that name when the
  // attribute is empty.
  return {
    type: validationTypes.find(type => type === attr(node, 'type')) ?? 'any',
    operator: validationOperators.find(operator => operator === attr(node, 'operator')) ?? 'between',
    formula1: formula('formula1'),
    formula2: formula('formula2'),
    allowsBlank: booleanAttr(node, 'allowBlank') ?? false,
    hasArrow: !booleanAttr(node, 'showDropDown'),
    ...(booleanAttr(node, 'showInputMessage') && {
      prompt: { title: text('promptTitle'), text: text('prompt') },
    }),
    ...(booleanAttr(node, 'showErrorMessage') && {
      alert: {
        style: style === 'warning' || style === 'information' ? style : 'stop',
        title: text('errorTitle'),
        text: text('error'),
      },
    }),
    ranges: rangesIn(attr(node, 'sqref') || textContent(child(node, 'sqref'))),
  };
}
