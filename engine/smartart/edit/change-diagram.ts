// Changes a stored diagram: its items first, then which shapes show them, then its saved drawing.

import { attribute } from '#core/lossless/attributes.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { chosenSizes, resizedPlaces } from '#smartart/data/chosen-sizes.ts';
import { StoredItems } from '#smartart/data/stored-items.ts';
import { writePresentation } from '#smartart/data/write-presentation.ts';
import { drawDiagram } from '#smartart/drawing/draw-diagram.ts';
import { drawingNamespaces } from '#smartart/drawing/drawing-part.ts';
import { seededIds } from '#smartart/model/model-ids.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { applyEdit, type DiagramEdit } from './diagram-edit.ts';
import type { Draft } from './draft.ts';
import type { FrameSize } from './refit-drawing.ts';
import { ensureDrawing } from './saved-drawing.ts';
import { diagramParts, type StoredDiagram } from './stored-diagram.ts';
import { updateDrawing } from './update-drawing.ts';

export interface EditSurroundings {
  /** In which the diagram is seen. */
  readonly frame: FrameSize;
  /** Of new texts, where the diagram has none. */
  readonly language?: string | undefined;
}

/**
 * Carries out one edit; answers the id of a new item. Parts that it doesn't change stay byte for byte. Fails with a
 * message for the person, and may have changed some parts by then.
 */
export const changeDiagram = (
  diagram: StoredDiagram,
  edit: DiagramEdit,
  surroundings: EditSurroundings,
): string | undefined =>
  reviseDiagram(diagram, JSON.stringify(edit), draft => applyEdit(draft, edit), surroundings);

/** The same for an edit that is no record. `seed` tells it from others: the ids of what it makes come from that. */
export function reviseDiagram<T>(
  diagram: StoredDiagram,
  seed: string,
  edit: (draft: Draft) => T,
  { frame, language }: EditSurroundings,
): T {
  const { parts } = diagram;
  const draw = () => {
    const stored = diagramParts(diagram);
    const tree = stored && drawDiagram(stored, frame);
    return stored && tree && { tree, layout: stored.layout };
  };
  const before = draw();
  const stored = serialize(parts.read(diagram.data));
  const data = parts.write(diagram.data);
  const root = first(data)!;
  const newId = seededIds(`${idsIn(root)}\n${seed}`);
  const sizes = chosenSizes(root);
  const items = new StoredItems(root, newId, language);
  const made = edit({ diagram, root, items, laidOut: before?.tree });
  items.write();
  if (serialize(data) === stored) return made;
  declarePrefixes(root, drawingNamespaces, {});
  const layout = diagramParts(diagram)?.layout;
  if (!layout) throw unknownLayout();
  writePresentation(root, layout, newId);
  const after = draw();
  if (!after) throw unknownLayout();
  const drawing = ensureDrawing(diagram);
  const drawn = first(parts.write(drawing))!;
  updateDrawing(drawn, {
    before: before?.tree,
    after: after.tree,
    frame,
    linkName: sharedLinks(diagram, drawing),
    resized: resizedPlaces(root, sizes),
  });
  declarePrefixes(drawn, drawingNamespaces, {});
  return made;
}

/** What tells one state of a diagram from the next. */
const idsIn = (root: LosslessNode) =>
  walk(root, 'pt')
    .map(point => attribute(point, 'modelId'))
    .join('');

const unknownLayout = () =>
  new UserFacingError(tr('This diagram can’t be changed: its layout is missing or damaged.'));

/** The drawing has links of its own to the pictures and addresses that the data names. */
function sharedLinks({ parts, data }: StoredDiagram, drawing: string) {
  return (id: string): string => {
    const link = parts.relationships(data).find(each => each.id === id);
    if (!link) return id;
    const { type, target, external } = link;
    return external ? parts.relateOutside(drawing, type, target) : parts.relate(drawing, type, target);
  };
}
