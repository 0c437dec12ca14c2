// New fields that are calculated from the sums of others.
import { setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { changeCache } from '#xlsx/edit/pivots/cache/change-cache.ts';
import { mapFields } from '#xlsx/edit/pivots/cache/map-fields.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { evaluatorOf } from '#xlsx/edit/pivots/calculated-values.ts';
import { assertDataEditable } from '#xlsx/edit/pivots/limits.ts';
import { arrangementOf, arrangeReport } from '#xlsx/edit/pivots/report/arrange.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { FormulaToken } from '#xlsx/formula/language/token.ts';
import { tokenize } from '#xlsx/formula/language/tokenize.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { calculatedValue, fieldsNamed } from '#xlsx/pivots/layout/calculated-fields.ts';
import type { CacheField } from '#xlsx/pivots/model/cache.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { englishFieldFormula } from './written-formula.ts';

/** Blanks before operators go, and those at the start move behind the first operand: so other programs write it. */
function storedFieldFormula(formula: string): string {
  // With "  Price * 2" the two leading blanks are cut off, the one before the asterisk is dropped,
  // and the result is "Price  * 2". If there is no operand, the leading blanks are lost.
  const lead = /^ */.exec(formula)![0];
  const tokens = fieldTokens(formula.slice(lead.length));
  const operands = ['name', 'ref', 'number', 'string', 'boolean'];
  const firstOperand = tokens.findIndex(({ type }) => operands.includes(type));
  return tokens
    .map(({ text: written }, at) => {
      // Only the first sign of the next token is tested, which covers <= and <> as well. Blanks
      // before anything else, such as a closing bracket, stay.
      const isDropped = written.trim() === '' && /^[-+*/^&=<>]/.test(tokens[at + 1]?.text ?? '');
      return (isDropped ? '' : written) + (at === firstOperand ? lead : '');
    })
    .join('');
}

/** Names of fields may hold blanks and signs between apostrophes, which nothing in a cell's formula does: each is one word. */
function fieldTokens(formula: string): readonly FormulaToken[] {
  // A quoted name becomes as many underscores as it has characters, so the tokenizer sees one
  // name: 'Net Price' gives 11. Strings are matched first and kept, so that apostrophes within
  // them start no name.
  const masked = formula.replace(/"(?:[^"]|"")*"|'(?:[^']|'')*'/g, text =>
    text.startsWith("'") ? '_'.repeat(text.length) : text,
  );
  let at = 0;
  // Cuts the real text back out by length, which works because masking keeps every position: after
  // 'Net Price' the next token starts at 11. The start is read before `at` moves on.
  return tokenize(masked).map(({ type, text }) => ({ type, text: formula.slice(at, (at += text.length)) }));
}

/**
 * A calculated field of that name gets the formula, or is made and shows among the values; without a formula it goes. Call it
 * within a step.
 */
export function calculateField(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  formula: string | null,
  mayCover = false,
): void {
  assertDataEditable(editor.book, part);
  const cachePart = editor.book.package.related(part, 'pivotCacheDefinition')!;
  const { fields } = cacheOf(editor.book, cachePart);
  // Names are compared without regard to case. If none matches, `at` is -1 and `known` is false.
  const at = fields.findIndex(each => each.name.toLowerCase() === name.toLowerCase());
  const known = fields[at]?.formula !== undefined;
  if (formula === null) {
    if (!known) throw new PivotTableError(tr('There is no calculated field of that name.'));
    removeField(editor, cachePart, at);
    return;
  }
  // Only a calculated field may be overwritten; the name of a field with data is taken.
  if (name.trim() === '' || (at >= 0 && !known))
    throw new PivotTableError(tr('PivotTable field name already exists.'));
  const stored = storedFieldFormula(englishFieldFormula(formula, editor.options));
  // A known field is passed in its stored spelling, because assertCalculable leaves out its old
  // version by exact name: with "tax" for "Tax", both would be in the list.
  assertCalculable(editor, fields, known ? fields[at]!.name : name, stored);
  if (!known) {
    addField(editor, ref, part, cachePart, name, stored, mayCover);
    return;
  }
  changeCache(editor, cachePart, () => {
    editPart(editor, cachePart, root => {
      const field = elements(first(root, 'cacheFields'))[at]!;
      setAttribute(field, 'formula', escapedText(stored));
      return true;
    });
  });
}

function assertCalculable(
  { book }: WorkbookEditor,
  fields: readonly CacheField[],
  name: string,
  formula: string,
): void {
  const made = {
    name,
    formula,
    items: [],
    numberFormat: 0,
    hasText: false,
    isStored: false,
    group: undefined,
  };
  const others = fields.filter(each => each.name !== name);
  // A trial run in which every sum counts as 1, so Price*2 gives 2. Only undefined means that the
  // formula can't be worked out; a result of 0 is fine.
  if (calculatedValue([...others, made], others.length, () => 1, evaluatorOf(book)) !== undefined) return;
  throw new PivotTableError(
    tr('The formula can use the names of this PivotTable’s fields, numbers and functions.'),
  );
}

function addField(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  cachePart: string,
  name: string,
  formula: string,
  mayCover: boolean,
): void {
  // Read before the new field is added to the cache and the reports, and used at the end to place
  // it behind the other values.
  const arrangement = arrangementOf(definitionOf(editor.book, part), cacheOf(editor.book, cachePart));
  const append = (home: string, list: string, entry: string, attributes: Record<string, string | number>) =>
    editPart(editor, home, root => {
      const all = first(root, list)!;
      all.children.push(create(sameNamespace(root, entry), attributes));
      setAttribute(all, 'count', elements(all).length);
      return true;
    });
  // A databaseField of 0 marks a field that has no column in the source data.
  append(cachePart, 'cacheFields', 'cacheField', {
    name: escapedText(name),
    numFmtId: 0,
    formula: escapedText(formula),
    databaseField: 0,
  });
  const shown = { dragToRow: 0, dragToCol: 0, dragToPage: 0, showAll: 0, defaultSubtotal: 0 };
  // The fields of a report match those of its cache by position, so every report on this cache
  // needs the new entry, though only the given one shows it.
  for (const each of allReports(editor.book).filter(({ cache }) => cache === cachePart))
    append(each.part, 'pivotFields', 'pivotField', shown);
  const values = [...arrangement.values, { field: name }];
  arrangeReport(editor, ref, part, { ...arrangement, values }, mayCover);
}

/** No report shows it any more. */
function removeField(editor: WorkbookEditor, cachePart: string, at: number): void {
  const cache = cacheOf(editor.book, cachePart);
  const { name } = cache.fields[at]!;
  const needs = ({ formula }: CacheField) =>
    formula !== undefined && fieldsNamed(formula).has(name.toLowerCase());
  // Checked before anything is changed: if Margin is Tax*2, Tax can't go while Margin is there.
  if (cache.fields.some(needs))
    throw new PivotTableError(tr('Another calculated field needs this one. Delete that first.'));
  // Every report on this cache that shows the field is arranged again without it, before the field
  // itself goes. All its values go, even if it is shown more than once; reports that don't show it
  // are left as they are.
  for (const { sheet, part } of allReports(editor.book).filter(each => each.cache === cachePart)) {
    const arrangement = arrangementOf(definitionOf(editor.book, part), cache);
    const values = arrangement.values.filter(({ field }) => field !== name);
    if (values.length < arrangement.values.length)
      arrangeReport(editor, sheet, part, { ...arrangement, values }, true);
  }
  // Lists the old places that stay, in their order: without field 2 of four it is 0, 1, 3.
  const order = cache.fields.flatMap((_, place) => (place === at ? [] : [place]));
  mapFields(editor, cachePart, order, []);
}
