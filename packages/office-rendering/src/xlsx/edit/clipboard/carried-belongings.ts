// What lies on copied cells beside their content, on its way to another workbook: plain data without anything that only
// the old workbook knows.
import { linkId } from '#xlsx/edit/cells/hyperlinks.ts';
import { carriedRules } from '#xlsx/edit/data/rules/carried-rules.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { type CopiedNote, copyNotes } from '#xlsx/edit/notes/copied-notes.ts';
import type { EditorOptions } from '#xlsx/edit/workbook-editor.ts';
import { standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { rangesTouch } from '#xlsx/model/address.ts';
import { elementChildren, localName, type RawElement, rawChild, renamedRaw } from '#xlsx/raw-xml/element.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { type CopiedCells, sheetRange, sourceSheet } from './copied-cells.ts';

/** Rules that share their cells, without the prefixes of their part; `formats` holds that of each rule. */
export interface CarriedRules {
  readonly block: RawElement;
  readonly formats: readonly (RawElement | undefined)[];
}

/** A link, with the address that its sheet keeps elsewhere. */
export interface CarriedLink {
  readonly entry: RawElement;
  readonly address?: string;
}

/** All in terms of the sheet that it comes from. */
export interface CarriedBelongings {
  readonly rules: readonly CarriedRules[];
  /** Checks of what may be entered. */
  readonly checks: readonly RawElement[];
  readonly links: readonly CarriedLink[];
  readonly notes: readonly CopiedNote[];
}

/** Checks that need other cells of their workbook stay behind. */
export function carriedBelongings(copied: CopiedCells, options: EditorOptions): CarriedBelongings {
  const { package: source } = copied.book;
  const sheet = sourceSheet(copied);
  const range = sheetRange(copied);
  const notes = copyNotes({ book: copied.book, options }, sheet, range);
  const rules = carriedRules(copied);
  if (!source.has(sheet.part)) return { rules, checks: [], links: [], notes };
  const { root } = sheetMarkup(source.partPeekBytes(sheet.part));
  const entriesOf = (list: string, place: string) =>
    elementChildren(rawChild(root, list))
      .filter(entry => rangesTouch(rangesIn(entry.attrs.get(place) ?? ''), range))
      .map(entry => renamedRaw(entry, localName));
  const links = source.relationships(sheet.part);
  return {
    rules,
    notes,
    checks: entriesOf('dataValidations', 'sqref').filter(meansTheSame),
    links: entriesOf('hyperlinks', 'ref').map(entry => {
      const id = linkId(entry);
      const address = links.find(each => each.id === id)?.target;
      for (const name of entry.attrs.keys()) if (name.endsWith(':id')) entry.attrs.delete(name);
      return { entry, ...(address !== undefined && { address }) };
    }),
  };
}

function meansTheSame(check: RawElement): boolean {
  let isFree = true;
  changeFormulas(check, formula => {
    isFree &&= standsAlone(formula);
    return formula;
  });
  return isFree;
}
