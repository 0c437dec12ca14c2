// Conditional formats on their way to another workbook, with the formats that they refer to.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren, renamedTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, withoutPrefix } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import type { CarriedRules } from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { type CopiedCells, sheetRange } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteDifferential } from '#xlsx/edit/data/formats/differential-formats.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import { commonRange } from '#xlsx/model/address.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

export function carriedRules(copied: CopiedCells): readonly CarriedRules[] {
  const { book, sheet: id } = copied;
  const range = sheetRange(copied);
  const source = book.package;
  const sheet = book.sheets.find(each => each.id === id);
  if (!sheet || !source.has(sheet.part)) return [];
  const { root } = sheetMarkup(source.partPeekBytes(sheet.part));
  const blocks = elements(root, 'conditionalFormatting').filter(block =>
    rangesIn(attribute(block, 'sqref') ?? '').some(each => commonRange(each, range)),
  );
  if (blocks.length === 0) return [];
  const styles = source.related(book.part, 'styles');
  const stored = styles && first(storedRoot(source, styles), 'dxfs');
  const known = elements(stored || undefined);
  return blocks.map(each => {
    const block = renamedTree(each, withoutPrefix);
    removeAttribute(block, 'pivot');
    for (const rule of elements(block, 'cfRule')) {
      // What completes a rule in newer programs stays behind.
      keepChildren(rule, ({ name }) => name !== 'extLst');
    }
    const formats = elements(block, 'cfRule').map(entry => {
      const format = known[Number(attribute(entry, 'dxfId') ?? -1)];
      return format && renamedTree(format, withoutPrefix);
    });
    return { block, formats };
  });
}

/** The rules as a sheet of this workbook holds them, whose root is given. Call it within a step. */
export function arrivedRules(
  editor: WorkbookEditor,
  root: LosslessNode,
  rules: readonly CarriedRules[],
): readonly LosslessNode[] {
  return rules.map(({ block, formats }) => {
    const arrived = renamedTree(block, name => sameNamespace(root, name));
    for (const [at, each] of elements(arrived, 'cfRule').entries()) {
      const format = formats[at];
      setAttribute(each, 'dxfId', format ? pasteDifferential(editor, format) : undefined);
    }
    return arrived;
  });
}
