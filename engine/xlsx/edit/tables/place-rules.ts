// Conditional formats and checks of entries follow the rows of a table.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { firstCell, rangesIn } from '#xlsx/read/ranges.ts';

/** `placed` gives the cells that a rule is to have instead. Call it within a step. */
export function placeRules(step: WorkbookStep, ref: SheetRef, placed: (range: Range) => Range): void {
  // A rule can cover several ranges. Each is placed by itself and keeps its turn, so when A5:A9 is
  // to begin in row 4, "A5:A9 C1:C3" becomes "A4:A9 C1:C3".
  const places = (text: string) => rangesIn(text).map(placed).map(rangeText).join(' ');
  editSheetMarkup(step, ref, root => {
    const rules = [...walk(root, 'conditionalFormatting'), ...walk(root, 'dataValidation')];
    // A filter, not a search for the first hit, because every rule has to be visited for its
    // changes to happen.
    return rules.filter(rule => placeRule(rule, places)).length > 0;
  });
}

function placeRule(rule: LosslessNode, places: (text: string) => string): boolean {
  const stored = attribute(rule, 'sqref');
  // Rules in an extension hold their cells in a prefixed child element, such as xm:sqref, instead
  // of an attribute.
  const list = rule.children.find(node => typeof node !== 'string' && node.name.endsWith(':sqref')) as
    | LosslessNode
    | undefined;
  const text = stored ?? textContent(list);
  const next = text && places(text);
  if (!next || next === text) return false;
  if (stored !== undefined) setAttribute(rule, 'sqref', next);
  else list!.children = [escapeText(next)];
  // The formulas move as far as the first cell did: from A5:A9 to A4:A9 that is -1 row. Columns
  // never shift here.
  translateFormulas(rule, firstCell(rangesIn(next)).row - firstCell(rangesIn(text)).row);
  return true;
}

/** Formulas are written for the first cell of their rule. */
function translateFormulas(rule: LosslessNode, rows: number): void {
  if (rows === 0) return;
  for (const name of ['formula', 'formula1', 'formula2', 'f']) {
    for (const formula of walk(rule, name)) {
      // A formula1 with an element inside only wraps an f, which gets its own turn; writing text
      // into the wrapper would lose that element.
      if (!first(formula)) formula.children = [escapeText(formulaTranslator(textContent(formula))(rows, 0))];
    }
  }
}
