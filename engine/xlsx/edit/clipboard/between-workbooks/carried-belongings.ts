// Gathers what lies on copied cells for another workbook.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { renamedTree } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, withoutPrefix } from '#core/lossless/node.ts';
import type { CarriedBelongings } from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { rangesOfCheck } from '#xlsx/edit/clipboard/belongings/paste-checks.ts';
import { copiedLinks } from '#xlsx/edit/clipboard/belongings/paste-links.ts';
import {
  type CopiedCells,
  sheetRange,
  sourceMarkup,
  sourceSheet,
} from '#xlsx/edit/clipboard/copied-cells.ts';
import { carriedRules } from '#xlsx/edit/data/rules/carried-rules.ts';
import { carriedSparklines } from '#xlsx/edit/data/sparklines/carried-sparklines.ts';
import { extensionLists } from '#xlsx/edit/markup/extension-lists.ts';
import { copyNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { carriedReports } from '#xlsx/edit/pivots/copies/carried-reports.ts';
import type { EditorOptions } from '#xlsx/edit/workbook-editor.ts';
import { rangesTouch } from '#xlsx/model/address.ts';
import { carriedTables } from './carried-tables.ts';
import { listWithValues, withValues } from './formulas-with-values.ts';

/** Formulas among it may name what only their own workbook knows: `arrivedBelongings` decides about them. */
export function carriedBelongings(copied: CopiedCells, options: EditorOptions): CarriedBelongings {
  const range = sheetRange(copied);
  const source = sourceMarkup(copied);
  // Checks stand either in the sheet's own list or in its extension lists, so both are searched;
  // the ordinary ones come first.
  const lists = [...elements(source, 'dataValidations'), ...extensionLists(source, 'dataValidations')];
  // Touching is enough: a check on A1:A10 comes along when only A5 is copied, and it still names
  // all of A1:A10 here. Prefixes go before `inPlainWords` looks for its elements by their plain
  // names.
  const checks = lists
    .flatMap(list => elements(list, 'dataValidation'))
    .filter(check => rangesTouch(rangesOfCheck(check), range))
    .map(check => inPlainWords(renamedTree(withoutChoices(check), withoutPrefix)));
  const rules = carriedRules(copied);
  // Both forms travel because only the receiving workbook shows which formulas still mean
  // something. `withValues` is mapped from the same arrays, so its entries keep the order and
  // number of the originals, and a missing twin keeps its place. List checks get their items as
  // quoted text, such as "Yes,No", unless these are empty, not plain or over 255 letters; then the
  // check stays as it was.
  return {
    rules,
    checks,
    withValues: {
      rules: rules.map(rule => ({
        ...rule,
        block: withValues(rule.block, copied),
        twins: rule.twins.map(twin => twin && withValues(twin, copied)),
      })),
      checks: checks.map(check =>
        attribute(check, 'type') === 'list' ? listWithValues(check, copied) : withValues(check, copied),
      ),
    },
    sparklines: carriedSparklines(copied),
    links: copiedLinks(copied),
    notes: copyNotes({ book: copied.book, options }, sourceSheet(copied), range),
    tables: carriedTables(copied),
    reports: carriedReports(copied),
  };
}

/** What newer programs can say in better words stands there for the older ones too. */
const withoutChoices = (element: LosslessNode): LosslessNode => ({
  ...element,
  children: element.children.flatMap(node =>
    typeof node !== 'string' && localName(node) === 'AlternateContent'
      ? (first(node, 'Fallback')?.children ?? [])
      : [node],
  ),
});

/** A check from the extensions of a sheet, which name its cells and formulas in elements of their own. */
function inPlainWords(check: LosslessNode): LosslessNode {
  // Only the extension form has this element; an ordinary check already has its cells in an
  // attribute and returns untouched.
  const cells = first(check, 'sqref');
  if (!cells) return check;
  setAttribute(check, 'sqref', textContent(cells));
  // The text has to be read before this, since the element goes away here.
  removeChildren(check, 'sqref');
  // A formula1 that wraps its text in an f element then holds the text directly; one without f
  // keeps its children.
  for (const formula of elements(check)) formula.children = first(formula, 'f')?.children ?? formula.children;
  return check;
}
