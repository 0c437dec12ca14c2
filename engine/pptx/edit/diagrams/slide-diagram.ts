// A diagram on a slide: its frame, its parts, and the size in which it is seen.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { dropAnimationsOfParts } from '#pptx/edit/animations/drop-targets.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { editShape, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { seenSize } from '#pptx/edit/shapes/update/resized-diagrams.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { reviseDiagram } from '#smartart/edit/change-diagram.ts';
import { applyEdit, type DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { Draft } from '#smartart/edit/draft.ts';
import { ownDiagram } from '#smartart/edit/own-parts.ts';
import { diagramIn, type StoredDiagram } from '#smartart/edit/stored-diagram.ts';

/** Fails for a shape that is no diagram, or one of an older program. */
export function diagramOf(parts: StagedParts, slide: string, text: string, id: string): StoredDiagram {
  // This tree is parsed from the shape's text, so it is a copy. Whatever is changed in it doesn't
  // reach the slide by itself.
  const frame = parseElement(shapeWithId(text, id).frame.xml);
  // Part names go in here without their leading slash: `/ppt/slides/slide1.xml` becomes
  // `ppt/slides/slide1.xml`.
  const diagram = diagramIn(parts, slide.slice(1), frame);
  if (!diagram) throw new Error(`Shape ${id} is no diagram that can be changed`);
  return diagram;
}

export const editDiagram = (scope: EditScope, slide: string, shapeId: string, edit: DiagramEdit): void =>
  reviseSlideDiagram(scope, slide, shapeId, JSON.stringify(edit), draft => void applyEdit(draft, edit));

/** `seed` tells the edit from others. */
export function reviseSlideDiagram(
  scope: EditScope,
  slide: string,
  shapeId: string,
  seed: string,
  edit: (draft: Draft) => void,
): void {
  const id = scope.shapeId(slide, shapeId);
  // Has to come before the edit, or a change to parts that another frame shows too would change
  // that frame as well. It may rewrite the slide, which is why the text is read again below and
  // not kept from before.
  ownParts(scope, slide, id);
  const surroundings = { frame: seenSize(scope, slide, id), language: deckLanguage(scope.builder) };
  const places = changeDeckParts(scope.parts, parts => {
    const diagram = diagramOf(parts, slide, scope.text(slide), id);
    reviseDiagram(diagram, seed, edit, surroundings);
    // The ids are gathered after the edit, so points that it took away are missing and points that
    // it added are there.
    return new Set(walk(parts.read(diagram.data), 'pt').map(point => attribute(point, 'modelId')));
  });
  scope.rewrite(slide, text => dropAnimationsOfParts(text, id, part => places.has(part)));
}

/** Slides of some programs show one diagram in several frames. */
function ownParts(scope: EditScope, slide: string, id: string): void {
  const frame = parseElement(shapeWithId(scope.text(slide), id).frame.xml);
  const [before] = walk(frame, 'relIds');
  // Taken before `ownDiagram` runs, since that may write new ids into this very `frame`. The
  // comparison below goes by position: `r:dm` with `rId2` before and `rId7` after counts as
  // changed.
  const names = before && attributeEntries(before);
  changeDeckParts(scope.parts, parts => ownDiagram(parts, slide.slice(1), frame));
  const changed = before
    ? attributeEntries(before).filter(([name, value], at) => names![at]![1] !== value && name)
    : [];
  // The diagram had its parts to itself, so the slide's text stays as it is.
  if (changed.length === 0) return;
  // The new ids stand only in the parsed copy so far. This carries them over to the slide itself.
  editShape(scope, slide, id, shape => {
    for (const [name, value] of changed) setAttribute(walk(shape, 'relIds')[0]!, name, value);
  });
}
