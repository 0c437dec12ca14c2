// Where a click on an object leads.
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { create } from '#core/lossless/edit.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { inStrictEdition, isStrictEdition } from '#core/package/edition.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { ownIdentity } from '#shapes/format/object-parts.ts';
import { tr } from '#types/tr.ts';
import type { LinkTarget } from '#xlsx/edit/cells/hyperlinks.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { DrawingError, editDrawing, objectsWithin } from './drawing-edit.ts';
import { dropUnnamedLinks } from './object-commands.ts';
import { refreshOlderCopy } from './text/older-copy.ts';

/** Gives all of the objects one link in place of their own; nothing takes these away. */
export function linkObjects(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  target: LinkTarget | undefined,
): void {
  // Thrown before the step opens, so the drawing stays untouched. To remove links, pass undefined
  // and not an empty target.
  if (target && !target.address && !target.location)
    throw new DrawingError(tr('A link needs an address, or a place in this workbook.'));
  editDrawing(editor, ref, target ? tr('Hyperlink') : tr('Remove Hyperlink'), (root, parts, part) => {
    // One relationship serves all of the objects; without a target there is no id, and the loop
    // removes links instead.
    const id = target && relationshipTo(parts, part, target);
    const prefixes = prefixesIn(parts);
    for (const { anchor, object } of objectsWithin(root, new Set(ids))) {
      const identity = ownIdentity(object)!;
      if (id)
        setChild(
          identity,
          create('a:hlinkClick', { 'r:id': id, ...(target.tip && { tooltip: target.tip }) }),
        );
      else removeChildren(identity, 'hlinkClick');
      refreshOlderCopy(anchor);
      // The new element uses the prefixes a and r, which the drawing may not have bound, so the
      // anchor gets them.
      declarePrefixes(anchor, prefixes, bindingsAt(root));
    }
    // Must follow the loop: only then do the replaced links have no object naming them.
    dropUnnamedLinks(root, parts, part);
  });
}

/** Places in the workbook are written as addresses within the drawing itself. */
function relationshipTo(parts: StagedParts, drawing: string, { address, location = '' }: LinkTarget): string {
  // The address wins where both are given.
  if (address) return parts.relateOutside(drawing, 'hyperlink', address);
  const folder = drawing.slice(0, drawing.lastIndexOf('/') + 1);
  // Escapes percent signs and white space. For xl/drawings/drawing1.xml the place 'My %2 sheet'!B2
  // becomes xl/drawings/#'My%20%252%20sheet'!B2.
  return parts.relate(drawing, 'hyperlink', `${folder}#${location.replace(/[%\s]/g, encodeURIComponent)}`);
}

function prefixesIn(parts: StagedParts) {
  const usual = {
    a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
    r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
  };
  // The two editions of the format use different namespaces, and the relationships of the package
  // tell which one applies.
  return isStrictEdition(parts.relationships(''))
    ? { a: inStrictEdition(usual.a), r: inStrictEdition(usual.r) }
    : usual;
}
