// What objects do with their sheet: whether its protection holds them, and whether they come onto paper with it.

import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { tr } from '#types/tr.ts';
import type { CellsFollowed } from '#xlsx/drawings/object-list.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { followCells } from './anchors/follow-cells.ts';
import { anchorsOf, contentOf, editDrawing } from './drawing-edit.ts';
import { boxesOf, idOf } from './group-objects.ts';

/** What is missing stays. */
export interface ObjectDuties {
  /**
   * For both flags true removes the attribute, false writes 0, and undefined leaves what the
   * drawing holds.
   */
  readonly locked?: boolean;
  readonly printed?: boolean;
  readonly follows?: CellsFollowed;
}

const attributes = { locked: 'fLocksWithSheet', printed: 'fPrintsWithSheet' } as const;

/**
 * Works on the anchors of the given ids within one step. The flags go onto the clientData of each
 * anchor, while the way it follows cells changes the anchor itself and so needs the box and the
 * geometry.
 */
export function setDuties(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  duties: ObjectDuties,
  geometry: SheetGeometry,
): void {
  const { follows } = duties;
  // Measured before the edit begins, and just when an anchor may have to be rewritten.
  const boxes = follows ? boxesOf(editor.book, editor.sheet(ref), geometry) : undefined;
  editDrawing(editor, ref, tr('Format Object'), root => {
    for (const anchor of anchorsOf(root, new Set(ids))) {
      const box = boxes?.get(idOf(contentOf(anchor)!));
      // An object without a known box keeps its way of following, but its flags below are still
      // written.
      if (follows && box) followCells(anchor, follows, box, geometry);
      const data = ensure(anchor, sameNamespace(anchor, 'clientData'));
      for (const duty of ['locked', 'printed'] as const) {
        // The format takes a missing flag as true, so removing it is enough.
        if (duties[duty] === true) removeAttribute(data, attributes[duty]);
        if (duties[duty] === false) setAttribute(data, attributes[duty], '0');
      }
    }
  });
}
