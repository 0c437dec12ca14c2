// The rules of a worksheet for what may be entered into its cells.
import {
  attr,
  booleanAttr,
  child,
  children,
  descendants,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';

const types = ['whole', 'decimal', 'list', 'date', 'time', 'textLength', 'custom'] as const;
const operators = [
  'between',
  'notBetween',
  'equal',
  'notEqual',
  'greaterThan',
  'lessThan',
  'greaterThanOrEqual',
  'lessThanOrEqual',
] as const;

export type ValidationType = (typeof types)[number] | 'any';
export type ValidationOperator = (typeof operators)[number];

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

const none: readonly ValidationRule[] = [];
const known = new WeakMap<XmlNode, readonly ValidationRule[]>();

/** The rules of the old list first, then those that newer programs add. */
export function validationRules({ package: source }: Workbook, sheet: Sheet): readonly ValidationRule[] {
  const shell = storedShell(source, sheet.part);
  if (!shell) return none;
  let rules = known.get(shell);
  if (!rules) {
    const added = children(child(shell, 'extLst'), 'ext').flatMap(each =>
      descendants(each, 'dataValidation'),
    );
    rules = [...children(child(shell, 'dataValidations'), 'dataValidation'), ...added].map(readRule);
    known.set(shell, rules);
  }
  return rules;
}

export function validationAt(
  book: Workbook,
  sheet: Sheet,
  row: number,
  column: number,
): ValidationRule | undefined {
  return validationRules(book, sheet).find(rule => rule.ranges.some(range => rangeHolds(range, row, column)));
}

function readRule(node: XmlNode): ValidationRule {
  const formula = (name: string) => {
    const own = child(node, name) ?? child(child(child(node, 'AlternateContent'), 'Fallback'), name);
    return textContent(child(own, 'f') ?? own).trim();
  };
  const style = attr(node, 'errorStyle');
  return {
    type: types.find(type => type === attr(node, 'type')) ?? 'any',
    operator: operators.find(operator => operator === attr(node, 'operator')) ?? 'between',
    formula1: formula('formula1'),
    formula2: formula('formula2'),
    allowsBlank: booleanAttr(node, 'allowBlank') ?? false,
    hasArrow: !booleanAttr(node, 'showDropDown'),
    ...(booleanAttr(node, 'showInputMessage') && {
      prompt: { title: attr(node, 'promptTitle'), text: attr(node, 'prompt') },
    }),
    ...(booleanAttr(node, 'showErrorMessage') && {
      alert: {
        style: style === 'warning' || style === 'information' ? style : 'stop',
        title: attr(node, 'errorTitle'),
        text: attr(node, 'error'),
      },
    }),
    ranges: rangesIn(attr(node, 'sqref') || textContent(child(node, 'sqref'))),
  };
}
