// Conditional formats and checks of entries follow the rows of a table.
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { findDescendants, isElement, type RawElement, rawText, setChildren } from '#xlsx/raw-xml/element.ts';
import { firstCell, rangesIn } from '#xlsx/read/ranges.ts';

/** `placed` gives the cells that a rule is to have instead. Call it within a step. */
export function placeRules(step: WorkbookStep, ref: SheetRef, placed: (range: Range) => Range): void {
  const places = (text: string) => rangesIn(text).map(placed).map(rangeText).join(' ');
  editSheetMarkup(step, ref, root => {
    const rules = [
      ...findDescendants(root, 'conditionalFormatting'),
      ...findDescendants(root, 'dataValidation'),
    ];
    return rules.filter(rule => placeRule(rule, places)).length > 0;
  });
}

function placeRule(rule: RawElement, places: (text: string) => string): boolean {
  const stored = rule.attrs.get('sqref');
  const list = rule.children.find(node => isElement(node) && node.name.endsWith(':sqref')) as
    | RawElement
    | undefined;
  const text = stored ?? rawText(list);
  const next = text && places(text);
  if (!next || next === text) return false;
  if (stored !== undefined) rule.attrs.set('sqref', next);
  else setChildren(list!, [next]);
  translateFormulas(rule, firstCell(rangesIn(next)).row - firstCell(rangesIn(text)).row);
  return true;
}

/** Formulas are written for the first cell of their rule. */
function translateFormulas(rule: RawElement, rows: number): void {
  if (rows === 0) return;
  for (const name of ['formula', 'formula1', 'formula2', 'f']) {
    for (const formula of findDescendants(rule, name)) {
      if (!formula.children.some(isElement))
        setChildren(formula, [formulaTranslator(rawText(formula))(rows, 0)]);
    }
  }
}
