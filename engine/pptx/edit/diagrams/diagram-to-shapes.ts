// Puts a group of plain shapes in the place of a diagram: what it shows, to be changed freely.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { parseElement, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { drawnAgain } from './write-diagram.ts';

/** The group keeps the diagram's id, and with it its animations. */
export function diagramToShapes(scope: EditScope, slide: string, shapeId: string): void {
  const { parts } = scope;
  // The text that the offsets, the free ids and the namespaces below are taken from; it stays
  // unchanged until the write.
  const before = scope.text(slide);
  const owner = shapeWithId(before, scope.shapeId(slide, shapeId));
  const view = readShapeView(parts, slide, before, owner);
  if (!view.diagram) throw new Error(`Shape ${shapeId} is no diagram`);
  const { drawingPart, dataPart = slide } = view.diagram;
  // The part against which link ids in the shapes are looked up. The saved drawing is preferred if
  // it exists, then the data part, and the slide if the view names neither.
  const source = drawingPart && parts.has(drawingPart) ? drawingPart : dataPart;
  const saved = source === drawingPart ? shapesIn(scope.text(source)) : [];
  // A drawing that is missing or has no shapes is laid out again. If that shows nothing either,
  // the conversion stops before the slide is written.
  const drawn = saved.length > 0 ? saved : shapesIn(drawnAgain(scope, view));
  if (drawn.length === 0) throw new Error(`Diagram ${shapeId} shows nothing`);
  const gap = spanOf(owner);
  // Gives out ids that the slide doesn't use yet. The group needs none, as it takes over that of
  // the frame.
  const allocate = makeInsertedShapeIdAllocator(before);
  const shapes = drawn.flatMap(shape => {
    // Links are counted per part, so an id from the drawing would mean something else on the
    // slide. The relationships are copied over and the markup comes back with ids that hold there.
    const copied = copyReferencedRelationships(serialize(shape), {
      parts,
      destination: slide,
      sourceParts: parts,
      source,
      samePresentation: true,
    });
    // Touches tag names alone: `<dsp:sp>` becomes `<p:sp>` and `</dsp:sp>` becomes `</p:sp>`,
    // while words that happen to contain “dsp:” stay.
    return plainShapes(parseElement(copied.replace(/(<\/?)dsp:/g, '$1p:')), allocate);
  });
  const group = scopeNativeFragment(
    serialize(groupOf(shapes, owner.id, view.name, boxOfView(view))),
    nativeShapeTree(before)!.namespaces,
  );
  const after = spliced(before, [{ ...gap, text: group }]);
  scope.write(slide, before, after);
  // Has to follow the write, with the cut-out frame and the new text side by side, to see which
  // links are no longer named.
  releaseDeletedShapeRelationships(parts, slide, before.slice(gap.start, gap.end), after);
}

/**
 * Takes the shapes directly under the tree, in drawing order; a drawing without a tree gives an
 * empty list.
 */
function shapesIn(drawing: string): readonly LosslessNode[] {
  const tree = first(parseElement(drawing), 'spTree');
  return tree ? elements(tree).filter(each => localName(each) === 'sp') : [];
}

/** A text that stands elsewhere than in the middle of its shape gets a box of its own. */
function plainShapes(shape: LosslessNode, allocate: () => string): LosslessNode[] {
  // Held on to before anything is removed, since the text's place and body are used again for the
  // box after they have left the shape.
  const [place, textPlace, body] = [
    first(first(shape, 'spPr') ?? shape, 'xfrm'),
    first(shape, 'txXfrm'),
    first(shape, 'txBody'),
  ];
  const isBeside = place && textPlace && body && holdsText(body) && !isCentered(textPlace, place);
  // The model id and the text's own transform belong to diagram drawings and have no place in a
  // slide's shape.
  removeAttribute(shape, 'modelId');
  removeChildren(shape, 'txXfrm', 'extLst');
  if (!isBeside) return [named(shape, allocate())];
  removeChildren(shape, 'txBody');
  // A text box at the text's own place. It comes after the shape in the result and so lies above
  // it. The id 0 and the empty name are filled in by `named`.
  const box = create('p:sp', {}, [
    create('p:nvSpPr', {}, [create('p:cNvPr', { id: 0, name: '' }), create('p:cNvSpPr', { txBox: 1 })]),
    create('p:spPr', {}, [
      {
        ...textPlace,
        name: 'a:xfrm',
        open: textPlace.open.replace('p:txXfrm', 'a:xfrm'),
        close: '</a:xfrm>',
      },
      create('a:prstGeom', { prst: 'rect' }, [create('a:avLst')]),
      create('a:noFill'),
      create('a:ln', {}, [create('a:noFill')]),
      create('a:effectLst'),
    ]),
    ...elements(shape, 'style'),
    body,
  ]);
  return [named(shape, allocate()), named(box, allocate())];
}

/**
 * An empty `a:t` doesn't count, so a shape with no words gets no box beside it.
 */
const holdsText = (body: LosslessNode) => walk(body, 't').some(each => each.children.length > 0);

/**
 * Compares the middles, not the edges: a text that is smaller than its shape but lies around the
 * same point stays in it. The tolerance is 3% of the shape's size, so for a width of 1,000,000 EMU
 * the middles may be 30,000 apart. Missing numbers count as 0.
 */
function isCentered(text: LosslessNode, shape: LosslessNode): boolean {
  const box = (place: LosslessNode) => {
    const number = (node: string, name: string) => Number(attribute(first(place, node), name)) || 0;
    const [width, height] = [number('ext', 'cx'), number('ext', 'cy')];
    return { x: number('off', 'x') + width / 2, y: number('off', 'y') + height / 2, width, height };
  };
  const [one, other] = [box(text), box(shape)];
  const isNear = (a: number, b: number, size: number) => Math.abs(a - b) <= size * 0.03;
  return isNear(one.x, other.x, other.width) && isNear(one.y, other.y, other.height);
}

/**
 * Makes the shape complete for a slide: a free id, a name if it has none, and the `p:nvPr` that a
 * slide's shape must have and a drawing's lacks. Id 9 gives “Shape 8”.
 */
function named(shape: LosslessNode, id: string): LosslessNode {
  const names = first(shape, 'nvSpPr')!;
  const [identity] = walk(names, 'cNvPr');
  setAttribute(identity!, 'id', id);
  if (!attribute(identity, 'name')) setAttribute(identity!, 'name', `Shape ${Number(id) - 1}`);
  if (!first(names, 'nvPr')) setChild(names, create('p:nvPr'));
  return shape;
}

/**
 * The inner size equals the outer one and the inner origin is 0, so members keep the coordinates
 * of the drawing at a scale of 1. In a group at x = 381,000, a member at 100,000 shows at 481,000.
 * Values are rounded because EMU are whole numbers.
 */
function groupOf(
  shapes: readonly LosslessNode[],
  id: string,
  name: string,
  { x, y, cx, cy }: ReturnType<typeof boxOfView>,
): LosslessNode {
  const place = (prefix: 'off' | 'chOff', left: number, top: number) =>
    create(`a:${prefix}`, { x: Math.round(left), y: Math.round(top) });
  const size = { cx: Math.round(cx), cy: Math.round(cy) };
  return create('p:grpSp', {}, [
    create('p:nvGrpSpPr', {}, [create('p:cNvPr', { id, name }), create('p:cNvGrpSpPr'), create('p:nvPr')]),
    create('p:grpSpPr', {}, [
      create('a:xfrm', {}, [
        place('off', x, y),
        create('a:ext', size),
        place('chOff', 0, 0),
        create('a:chExt', size),
      ]),
    ]),
    ...shapes,
  ]);
}
