// Conditional formats of the sheet in front.
import { punctuationOf } from '#formats/locale/punctuation.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { changeRule, type RuleChange } from '#xlsx/edit/data/rules/change-rule.ts';
import { type ListedRule, listedRules } from '#xlsx/edit/data/rules/listed-rules.ts';
import type { GraphicRule, NewRule } from '#xlsx/edit/data/rules/new-rule.ts';
import {
  addRule,
  deleteRules,
  editRule,
  setRuleOrder,
  setRuleStops,
} from '#xlsx/edit/data/rules/rule-commands.ts';
import { shownFormula } from '#xlsx/entry/typed-formula.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** With their values and formulas as the person would type them. */
export function rules({ book, sheet, editor }: SheetSession): readonly ListedRule[] {
  const decimal = punctuationOf(editor.options.locale ?? 'en-US').decimal;
  // Tells three kinds of stored text apart: with a decimal comma 1.5 becomes 1,5, a quoted "say
  // ""hi""" becomes say "hi", and the rest is shown as a formula with an equals sign in front.
  const typed = (stored: string): string => {
    // Number('') is 0, so the first test keeps an empty text from counting as a number.
    if (stored !== '' && Number.isFinite(Number(stored))) return stored.replace('.', decimal);
    // The quotes must enclose the whole text: "a"&"b" has single quotes inside, doesn't match and
    // stays a formula.
    const text = /^"((?:[^"]|"")*)"$/s.exec(stored);
    return text ? text[1].replaceAll('""', '"') : `=${shownFormula(stored, book, editor.options)}`;
  };
  // A leading equals sign is cut off first because `typed` adds its own to formulas; otherwise =A1
  // would get two. Stops without a text keep it that way.
  const withStops = <Rule extends GraphicRule>(graphic: Rule): Rule => ({
    ...graphic,
    stops: graphic.stops.map(stop => ({ ...stop, text: stop.text && typed(stop.text.replace(/^=/, '')) })),
  });
  return listedRules(book, sheet).map(rule => {
    const isFormula = rule.type === 'expression';
    // An expression rule is a formula even if it's only a number or a quoted text, so it skips
    // `typed`: 5 is shown as =5.
    const formulas = rule.formulas.map(each =>
      isFormula ? `=${shownFormula(each, book, editor.options)}` : typed(each),
    );
    const { graphic } = rule;
    return { ...rule, formulas, ...(graphic && { graphic: withStops(graphic) }) };
  });
}

/** The selected cells as a dialog shows them. */
export const selectedText = ({ selection }: SheetSession): string =>
  selection.ranges.map(rangeText).join(' ');

/** Formulas of a new rule are typed for the active cell, where that is among the cells. */
export function putRule(
  session: SheetSession,
  cells: string,
  rule: NewRule,
  edited: number | undefined,
): void {
  const { editor, sheet, selection } = session;
  // Read before any rule is touched, so a text that names no cells throws and leaves the rules as
  // they were.
  const ranges = typedRanges(cells);
  // Index 0 is a rule too, hence the comparison with undefined. For a new rule, the active cell is
  // passed on only if the text still equals `selectedText` exactly.
  if (edited !== undefined) editRule(editor, sheet, edited, ranges, rule);
  else if (cells === selectedText(session)) addRule(editor, sheet, ranges, rule, selection.active);
  else addRule(editor, sheet, ranges, rule);
}

/** What a person changed of a stored rule; all else stays as the file has it. */
export function changeStoredRule(
  { editor, sheet }: SheetSession,
  index: number,
  { cells, ...change }: Omit<RuleChange, 'ranges'> & { readonly cells?: string },
): void {
  // Without `cells` the key `ranges` is left out altogether, not passed as undefined.
  changeRule(editor, sheet, index, { ...change, ...(cells !== undefined && { ranges: typedRanges(cells) }) });
}

/**
 * Takes spaces, commas and semicolons as separators and ignores dollar signs and case: "$a$1:$b$3;
 * d5" is read as A1:B3 D5.
 */
function typedRanges(text: string): readonly Range[] {
  const words = text
    .replaceAll('$', '')
    .toUpperCase()
    .split(/[\s,;]+/)
    .filter(Boolean);
  const ranges = rangesIn(words.join(' '));
  // Fewer ranges than words means that some word wasn't read, and then the whole text is refused.
  // Without any words only the first test can catch it.
  if (ranges.length === 0 || ranges.length < words.length) {
    throw new UserFacingError(tr('“{text}” doesn’t name cells. Write them like A1:C10.', { text }));
  }
  return ranges;
}

export function orderRules({ editor, sheet }: SheetSession, order: readonly number[]): void {
  setRuleOrder(editor, sheet, order);
}

export function stopAtRule({ editor, sheet }: SheetSession, index: number, stops: boolean): void {
  setRuleStops(editor, sheet, index, stops);
}

export function deleteRule({ editor, sheet }: SheetSession, index: number): void {
  // The command takes several indexes, so a single rule goes in as a list of one.
  deleteRules(editor, sheet, [index]);
}
