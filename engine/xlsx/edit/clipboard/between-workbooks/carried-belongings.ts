// Gathers what lies on copied cells for another workbook, without anything that only their own one knows.
import { renamedTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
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
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { copyNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { carriedReports } from '#xlsx/edit/pivots/copies/carried-reports.ts';
import type { EditorOptions } from '#xlsx/edit/workbook-editor.ts';
import { standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { rangesTouch } from '#xlsx/model/address.ts';
import { carriedTables } from './carried-tables.ts';

/** Checks that need other cells of their workbook stay behind. */
export function carriedBelongings(copied: CopiedCells, options: EditorOptions): CarriedBelongings {
  const range = sheetRange(copied);
  const checks = elements(first(sourceMarkup(copied), 'dataValidations'))
    .filter(check => rangesTouch(rangesOfCheck(check), range))
    .map(check => renamedTree(withoutChoices(check), withoutPrefix));
  return {
    rules: carriedRules(copied),
    checks: checks.filter(meansTheSame),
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

function meansTheSame(check: LosslessNode): boolean {
  let isFree = true;
  changeFormulas(check, formula => {
    isFree &&= standsAlone(formula);
    return formula;
  });
  return isFree;
}
