// Whether an object moves with the cells below it, and grows with them.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, renamed } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import type { Box } from '#types/scene.ts';
import type { CellsFollowed } from '#xlsx/drawings/object-list.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { placeAnchor } from './place-anchor.ts';

/**
 * Moving and sizing is what an anchor does without `editAs`, so the attribute is removed for it.
 */
const modes = { moveAndSize: undefined, move: 'oneCell', nothing: 'absolute' } as const;

/** The anchor names both cells then, whatever it was before, since it may follow them later. */
export function followCells(
  anchor: LosslessNode,
  follows: CellsFollowed,
  box: Box,
  geometry: SheetGeometry,
): void {
  if (localName(anchor) !== 'twoCellAnchor') {
    // All four children must be there from the start, as `writeMarker` fills in only those it
    // finds.
    const marker = (name: string) =>
      create(
        sameNamespace(anchor, name),
        {},
        ['col', 'colOff', 'row', 'rowOff'].map(each => create(sameNamespace(anchor, each), {}, ['0'])),
      );
    // Only direct children are dropped, so an `ext` deeper within the object stays.
    const content = elements(anchor).filter(each => !/^(?:from|pos|ext)$/.test(localName(each)));
    // Changes the node in place, so that the tree that holds it has the new anchor, too.
    Object.assign(anchor, renamed(anchor, 'twoCellAnchor'), {
      children: [marker('from'), marker('to'), ...content],
    });
    placeAnchor(anchor, nowhere, box, geometry);
  }
  const mode = modes[follows];
  if (mode) setAttribute(anchor, 'editAs', mode);
  else removeAttribute(anchor, 'editAs');
}

/**
 * NaN equals no number, so no side of this box can pass for one that is already right.
 */
const nowhere: Box = { x: Number.NaN, y: Number.NaN, width: Number.NaN, height: Number.NaN };
