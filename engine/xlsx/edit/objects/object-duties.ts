// What objects do with their sheet: whether its protection holds them, and whether they come onto paper with it.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, renamed } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { beside } from '#shapes/format/object-parts.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { CellsFollowed } from '#xlsx/drawings/object-list.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { anchorsOf, contentOf, editDrawing } from './drawing-edit.ts';
import { boxesOf, idOf } from './group-objects.ts';
import { placeAnchor } from './place-anchor.ts';

/** What is missing stays. */
export interface ObjectDuties {
  readonly locked?: boolean;
  readonly printed?: boolean;
  readonly follows?: CellsFollowed;
}

const modes = { moveAndSize: undefined, move: 'oneCell', nothing: 'absolute' } as const;

/** The anchor names both cells then, whatever it was before, since it may follow them later. */
function follow(anchor: LosslessNode, follows: CellsFollowed, box: Box, geometry: SheetGeometry): void {
  if (localName(anchor) !== 'twoCellAnchor') {
    const marker = (name: string) =>
      create(
        beside(anchor, name),
        {},
        ['col', 'colOff', 'row', 'rowOff'].map(each => create(beside(anchor, each), {}, ['0'])),
      );
    const content = elements(anchor).filter(each => !/^(?:from|pos|ext)$/.test(localName(each)));
    Object.assign(anchor, renamed(anchor, 'twoCellAnchor'), {
      children: [marker('from'), marker('to'), ...content],
    });
    placeAnchor(anchor, nowhere, box, geometry);
  }
  const mode = modes[follows];
  if (mode) setAttribute(anchor, 'editAs', mode);
  else removeAttribute(anchor, 'editAs');
}

const nowhere: Box = { x: Number.NaN, y: Number.NaN, width: Number.NaN, height: Number.NaN };

const attributes = { locked: 'fLocksWithSheet', printed: 'fPrintsWithSheet' } as const;

export function setDuties(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  duties: ObjectDuties,
  geometry: SheetGeometry,
): void {
  const { follows } = duties;
  const boxes = follows ? boxesOf(editor.book, editor.sheet(ref), geometry) : undefined;
  editDrawing(editor, ref, tr('Format Object'), root => {
    for (const anchor of anchorsOf(root, new Set(ids))) {
      const box = boxes?.get(idOf(contentOf(anchor)!));
      if (follows && box) follow(anchor, follows, box, geometry);
      const data = ensure(anchor, beside(anchor, 'clientData'));
      for (const duty of ['locked', 'printed'] as const) {
        if (duties[duty] === true) removeAttribute(data, attributes[duty]);
        if (duties[duty] === false) setAttribute(data, attributes[duty], '0');
      }
    }
  });
}
