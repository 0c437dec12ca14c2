// How large notes pages and handouts are. What stands on their masters goes along.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { withRootChild } from '#pptx/edit/presentation/root-children.ts';
import { editPart, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { notesSize } from './ensure-master.ts';

/** In EMU. */
export interface NotesSize {
  /**
   * Width of the page; cy is its height.
   */
  readonly cx: number;
  readonly cy: number;
}

export function setNotesSize(scope: EditScope, { cx, cy }: NotesSize): void {
  const { builder, parts } = scope;
  // Must be read before the new size is written, or both factors below would come out as 1.
  const { width, height } = notesSize(builder);
  const written = `<p:notesSz cx="${cx}" cy="${cy}"/>`;
  builder.setPresentationXml(withRootChild(builder.getPresentationXml(), 'notesSz', written));
  for (const kind of ['notesMaster', 'handoutMaster']) {
    const master = linkedPart(parts, builder.presentationPartPath, kind);
    // A deck may lack either master; the size is set all the same.
    if (master === undefined) continue;
    editPart(scope, master, root => {
      for (const shape of walk(root, 'sp')) scaleShape(shape, cx / width, cy / height);
    });
  }
}

function scaleShape(shape: LosslessNode, across: number, down: number): void {
  const place = first(first(shape, 'spPr') ?? shape, 'xfrm');
  const [offset, extent] = [first(place, 'off'), first(place, 'ext')];
  // A shape without its own position and extent has nothing to scale.
  if (!offset || !extent) return;
  // A missing or unreadable number counts as 0.
  const read = (node: LosslessNode, name: string) => Number(attribute(node, name)) || 0;
  const write = (node: LosslessNode, name: string, value: number) =>
    setAttribute(node, name, String(Math.round(value)));
  const [width, height] = [read(extent, 'cx'), read(extent, 'cy')];
  // The picture of the slide keeps its form, in the middle of its room.
  const isPicture = attribute(placeholderOf(shape), 'type') === 'sldImg';
  // If the page gets twice as wide at the same height, a picture 100 wide keeps factor 1. Its x
  // doubles and moves by 100 * (2 - 1) / 2 = 50, which centers it in the 200 that it would have
  // filled. For other shapes the added term is 0.
  const [byWidth, byHeight] = isPicture ? Array(2).fill(Math.min(across, down)) : [across, down];
  write(offset, 'x', read(offset, 'x') * across + (width * (across - byWidth)) / 2);
  write(offset, 'y', read(offset, 'y') * down + (height * (down - byHeight)) / 2);
  write(extent, 'cx', width * byWidth);
  write(extent, 'cy', height * byHeight);
}
