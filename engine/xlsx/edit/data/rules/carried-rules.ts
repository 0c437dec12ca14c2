// Conditional formats on their way to another workbook, with the formats that they refer to.
import type { CarriedRules } from '#xlsx/edit/clipboard/belongings.ts';
import { type CopiedCells, sheetRange } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteDifferential } from '#xlsx/edit/data/formats/differential-formats.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences, sheetGone } from '#xlsx/formula/language/map-references.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { commonRange } from '#xlsx/model/address.ts';
import {
  elementChildren,
  keepChildren,
  localName,
  type RawElement,
  rawChild,
  rawChildren,
  renamedRaw,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** References to other sheets lead nowhere in the new workbook. */
export function carriedRules(copied: CopiedCells): readonly CarriedRules[] {
  const { book, sheet: id } = copied;
  const range = sheetRange(copied);
  const source = book.package;
  const sheet = book.sheets.find(each => each.id === id);
  if (!sheet || !source.has(sheet.part)) return [];
  const { root } = sheetMarkup(source.partPeekBytes(sheet.part));
  const blocks = rawChildren(root, 'conditionalFormatting').filter(block =>
    rangesIn(block.attrs.get('sqref') ?? '').some(each => commonRange(each, range)),
  );
  if (blocks.length === 0) return [];
  const styles = source.related(book.part, 'styles');
  const stored = styles && rawChild(parseRawXml(source.partPeek(styles)).root, 'dxfs');
  const known = elementChildren(stored || undefined);
  return blocks.map(each => {
    const block = renamedRaw(each, localName);
    block.attrs.delete('pivot');
    for (const rule of rawChildren(block, 'cfRule')) {
      // What completes a rule in newer programs stays behind.
      keepChildren(rule, ({ name }) => name !== 'extLst');
    }
    changeFormulas(block, withoutOtherSheets);
    const formats = rawChildren(block, 'cfRule').map(({ attrs }) => {
      const format = known[Number(attrs.get('dxfId') ?? -1)];
      return format && renamedRaw(format, localName);
    });
    return { block, formats };
  });
}

function withoutOtherSheets(formula: string): string {
  try {
    return mapReferences(formula, reference =>
      reference.sheet === undefined || reference.sheet.includes('[') ? reference : sheetGone,
    );
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}

/** The rules as a sheet of this workbook holds them, whose root is given. Call it within a step. */
export function arrivedRules(
  editor: WorkbookEditor,
  root: RawElement,
  rules: readonly CarriedRules[],
): readonly RawElement[] {
  return rules.map(({ block, formats }) => {
    const arrived = renamedRaw(block, name => sameNamespace(root, name));
    for (const [at, { attrs }] of rawChildren(arrived, 'cfRule').entries()) {
      const format = formats[at];
      if (format) attrs.set('dxfId', String(pasteDifferential(editor, format)));
      else attrs.delete('dxfId');
    }
    return arrived;
  });
}
