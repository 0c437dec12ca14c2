// Gathers what lies on copied cells for another workbook, without anything that only their own one knows.
import { carriedRules } from '#xlsx/edit/data/rules/carried-rules.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { copyNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { carriedReports } from '#xlsx/edit/pivots/copies/carried-reports.ts';
import type { EditorOptions } from '#xlsx/edit/workbook-editor.ts';
import { standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { rangesTouch } from '#xlsx/model/address.ts';
import {
  elementChildren,
  isElement,
  localName,
  type RawElement,
  rawChild,
  renamedRaw,
} from '#xlsx/raw-xml/element.ts';
import type { CarriedBelongings } from './belongings.ts';
import { carriedTables } from './carried-tables.ts';
import { type CopiedCells, sheetRange, sourceMarkup, sourceSheet } from './copied-cells.ts';
import { rangesOfCheck } from './paste-checks.ts';
import { copiedLinks } from './paste-links.ts';

/** Checks that need other cells of their workbook stay behind. */
export function carriedBelongings(copied: CopiedCells, options: EditorOptions): CarriedBelongings {
  const range = sheetRange(copied);
  const checks = elementChildren(rawChild(sourceMarkup(copied), 'dataValidations'))
    .filter(check => rangesTouch(rangesOfCheck(check), range))
    .map(check => renamedRaw(withoutChoices(check), localName));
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
const withoutChoices = (element: RawElement): RawElement => ({
  ...element,
  children: element.children.flatMap(node =>
    isElement(node) && localName(node.name) === 'AlternateContent'
      ? (rawChild(node, 'Fallback')?.children ?? [])
      : [node],
  ),
});

function meansTheSame(check: RawElement): boolean {
  let isFree = true;
  changeFormulas(check, formula => {
    isFree &&= standsAlone(formula);
    return formula;
  });
  return isFree;
}
