// Puts a diagram in the place of a text: each paragraph becomes an item, and those below it stay below it.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { playAtOnce } from '#pptx/edit/animations/play-at-once.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { newDiagram } from '#smartart/edit/new-diagram.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { diagramFrame } from './diagram-frame.ts';

/**
 * The frame takes over the shape's id, name, box and placeholder. The old markup is read once into
 * `before`; the offsets from `spanOf` fit that text and no other, so both the splice and the
 * release use it.
 */
export function diagramOfText(scope: EditScope, slide: string, shapeId: string, layoutId: string): void {
  const before = scope.text(slide);
  const id = scope.shapeId(slide, shapeId);
  const owner = shapeWithId(before, id);
  const shape = parseElement(owner.frame.xml);
  // Paragraphs without words make no item. If none is left, the error comes before anything is
  // written.
  const paragraphs = elements(first(shape, 'txBody') ?? shape, 'p').filter(saysSomething);
  if (paragraphs.length === 0) throw new UserFacingError(tr('This shape has no text for a diagram.'));
  const view = readShapeView(scope.parts, slide, before, owner);
  const box = boxOfView(view);
  const frame = { width: box.cx, height: box.cy };
  const items = paragraphs.map(paragraph => ({ level: levelOf(paragraph), paragraph }));
  const graphic = changeDeckParts(scope.parts, parts =>
    newDiagram(parts, slide.slice(1), { layoutId, items }, { frame, language: deckLanguage(scope.builder) }),
  );
  const ph = placeholderOf(shape);
  // The placeholder is cloned, so that the old tree and the new frame don't share a node.
  const made = diagramFrame({ id, name: view.name, placeholder: ph && cloneTree(ph), box }, graphic);
  const gap = spanOf(owner);
  const text = scopeNativeFragment(serialize(made), nativeShapeTree(before)!.namespaces);
  // Effects that played paragraph by paragraph have nothing to point at in a frame, so they are
  // made to play on it as a whole.
  const after = playAtOnce(spliced(before, [{ ...gap, text }]), id);
  scope.write(slide, before, after);
  // Comes after the write: a link goes if the old shape named it and the new slide text doesn't.
  releaseDeletedShapeRelationships(scope.parts, slide, before.slice(gap.start, gap.end), after);
}

/**
 * Blank runs don't count, so a paragraph of spaces is passed over.
 */
const saysSomething = (paragraph: LosslessNode) =>
  walk(paragraph, 't').some(text => textContent(text).trim() !== '');

/**
 * `lvl` counts from 0, and a paragraph without it, or with something that is no number, stands at
 * the top: `lvl="1"` gives 1, nothing gives 0.
 */
const levelOf = (paragraph: LosslessNode) => Number(attribute(first(paragraph, 'pPr'), 'lvl') ?? 0) || 0;
