// Calculated fields of older forms: a text field with a formula in its code.
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { markRun, resultStart, withResult } from '#docx/edit/references/fields/write-result.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { computeFormula, FormulaError, numberReader, numberText } from '#docx/read/fields/values/formula.ts';
import { type FormField, formFields } from './form-fields.ts';
import { calculationIn } from './formula-code.ts';

/** The number that a form field stands for in the formulas of others. */
function fieldNumber(
  { kind, shown, checked, selected, entries }: FormField,
  read: (text: string) => number | undefined,
): number {
  if (kind === 'checkbox') return Number(checked);
  return read(kind === 'dropdown' ? (entries[selected] ?? shown) : shown) ?? 0;
}

/** What a calculated field shows, which may be what is wrong with it. `decimal` is the sign before a fraction. */
export function calculatedText(
  formula: string,
  format: string,
  fields: readonly FormField[],
  decimal?: string,
): string {
  const [own = '', ...switches] = formula.split('\\');
  const asked = switches
    .find(each => each.startsWith('#'))
    ?.slice(1)
    .trim();
  const picture = format || asked?.replace(/^"([^"]*).*$/s, '$1');
  const { read, isShare } = numberReader(decimal);
  const named = (name: string) => {
    const field = fields.find(each => each.name.toUpperCase() === name);
    return field && fieldNumber(field, read);
  };
  try {
    const names = { named, ...(decimal && { decimal }) };
    const value = computeFormula(own.trim().replace(/^=/, ''), names);
    return numberText(picture?.includes('%') && isShare() ? value * 100 : value, picture, decimal);
  } catch (error) {
    if (error instanceof FormulaError) return error.message;
    throw error;
  }
}

/** The parts of a text field with this formula in its code, or without any for an empty one. */
export function withCalculation(item: InlineItem, formula: string, prefix: string): InlineItem {
  const parts = [...item.parts!];
  const old = calculationIn(parts);
  if (old) parts.splice(old.begin, old.end - old.begin + 1);
  if (formula === '') return { ...item, parts };
  const at = (resultStart(parts) ?? parts.length) - 1;
  const like = parts[0]!;
  const added = [
    markRun(undefined, 'begin', prefix),
    codeRun(` ${formula} `, prefix),
    markRun(undefined, 'separate', prefix),
    markRun(undefined, 'end', prefix),
  ];
  parts.splice(at, 0, ...added.map(node => ({ node, wrappers: like.wrappers, text: '' })));
  return { ...item, parts };
}

const codeRun = (code: string, prefix: string): LosslessNode =>
  create(`${prefix}:r`, {}, [create(`${prefix}:instrText`, { 'xml:space': 'preserve' }, [escapeText(code)])]);

/** Computes all calculated fields in their order, so that each finds the results of those before it. */
export function recalculate(edit: WordEdit): void {
  const { document, prefix } = edit;
  const current = (index: number) => formFields(edit.current(document.paragraph(index)!.node));
  const all = () =>
    document.paragraphs.flatMap((_, paragraph) => current(paragraph).map(field => ({ ...field, paragraph })));
  for (const { paragraph, item: at } of all().filter(({ formula }) => formula !== undefined)) {
    const fields = all();
    const field = current(paragraph).find(({ item }) => item === at);
    if (field?.formula === undefined) continue;
    const text = calculatedText(field.formula, field.format, fields, document.model.decimalSymbol);
    if (text === field.shown) continue;
    const node = edit.paragraph(paragraph);
    const items = flattenInline(node);
    items[at] = withResult(withInnerResult(items[at]!, text, prefix), text, prefix);
    rebuildInline(node, items, edit.nextId);
  }
}

/** The formula's own field keeps its result as code of the field around it. */
function withInnerResult(item: InlineItem, text: string, prefix: string): InlineItem {
  const parts = [...item.parts!];
  const { separate, end } = calculationIn(parts)!;
  if (separate < 0) return item;
  const { wrappers } = parts[separate]!;
  const kept = parts.slice(separate + 1, end).filter(({ node }) => !isText(node));
  parts.splice(separate + 1, end - separate - 1, ...kept, {
    node: codeRun(text, prefix),
    wrappers,
    text: '',
  });
  return { ...item, parts };
}

const isText = (node: LosslessNode) =>
  localName(node) === 'r' && elements(node).some(each => /^(?:instrText|t)$/.test(localName(each)));
