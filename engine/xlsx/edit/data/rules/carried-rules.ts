// Conditional formats on their way to another workbook, with the formats that they refer to.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, keepChildren, renamedTree } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, withoutPrefix } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import type { CarriedRules } from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { type CopiedCells, sheetRange, sourceMarkup } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteDifferential } from '#xlsx/edit/data/formats/differential-formats.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { rangesTouch } from '#xlsx/model/address.ts';
import { type CopiedBlock, copiedBlocks } from './copied-blocks.ts';
import { linkTwin } from './newer-bars.ts';
import { rangesOf, twinLink } from './stored-rules.ts';

/**
 * Takes conditional formats out of the workbook they were copied from and later rebuilds them in
 * the markup of another. On the way, ordinary blocks lose their namespace prefixes and carry their
 * differential formats and twins beside them, in the order of their rules. Blocks from the
 * extension travel unchanged with both lists empty. On arrival the formats are stored anew, so
 * each rule gets an index that holds in the new workbook.
 */
export function carriedRules(copied: CopiedCells): readonly CarriedRules[] {
  const range = sheetRange(copied);
  const blocks = copiedBlocks(sourceMarkup(copied)).filter(entry => rangesTouch(rangesOf(entry), range));
  if (blocks.length === 0) return [];
  const { book } = copied;
  const styles = book.package.related(book.part, 'styles');
  const stored = styles && first(storedRoot(book.package, styles), 'dxfs');
  // The dxfId of a rule is a position in this list, so the order must stay as stored.
  const known = elements(stored || undefined);
  return blocks.map(({ block, isExtension, twins }) => {
    if (isExtension) return { block, isExtension, formats: [], twins: [] };
    const plain = renamedTree(block, withoutPrefix);
    removeAttribute(plain, 'pivot');
    // The link to a twin is dropped here, because the twin travels in its own list and is linked
    // again on arrival.
    for (const rule of elements(plain, 'cfRule')) keepChildren(rule, ({ name }) => name !== 'extLst');
    const rules = elements(block, 'cfRule');
    const formats = rules.map(rule => {
      // A rule without a dxfId looks at -1, finds nothing and travels without a format.
      const format = known[Number(attribute(rule, 'dxfId') ?? -1)];
      return format && renamedTree(format, withoutPrefix);
    });
    return {
      block: plain,
      isExtension,
      formats,
      twins: rules.map(rule => twins?.get(textContent(twinLink(rule)))),
    };
  });
}

/** The rules as a sheet of this workbook holds them, whose root is given. Call it within a step. */
export function arrivedRules(
  editor: WorkbookEditor,
  root: LosslessNode,
  carried: readonly CarriedRules[],
): readonly CopiedBlock[] {
  return carried.map(({ block, isExtension, formats, twins }) => {
    const arrived = isExtension ? cloneTree(block) : renamedTree(block, name => sameNamespace(root, name));
    const rules = elements(arrived, 'cfRule');
    const known = new Map<string, LosslessNode>();
    if (!isExtension)
      for (const [at, rule] of rules.entries()) {
        const [format, twin] = [formats[at], twins[at]];
        // Without a format the attribute is taken off, since the old number would point at some
        // other format of this workbook.
        setAttribute(rule, 'dxfId', format ? pasteDifferential(editor, format) : undefined);
        const id = attribute(first(twin, 'cfRule'), 'id');
        // A twin can be tied to its rule only by its id, so one without an id is left behind.
        if (!twin || id === undefined) continue;
        linkTwin(rule, id);
        known.set(id, twin);
      }
    return { rule: rules[0]!, block: arrived, parent: arrived, isExtension, twins: known };
  });
}
