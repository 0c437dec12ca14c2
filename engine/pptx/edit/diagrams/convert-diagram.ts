// Puts plain shapes, or text, in the place of a diagram: to be changed freely from then on.
import { setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { playOnWhole } from '#pptx/edit/animations/drop-targets.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { seenSize } from '#pptx/edit/shapes/update/resized-diagrams.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { StoredItems } from '#smartart/data/stored-items.ts';
import { withBackground } from '#smartart/drawing/background.ts';
import { drawDiagram } from '#smartart/drawing/draw-diagram.ts';
import { storedShape } from '#smartart/drawing/drawing-part.ts';
import type { FrameSize } from '#smartart/edit/refit-drawing.ts';
import { diagramParts, type StoredDiagram } from '#smartart/edit/stored-diagram.ts';
import { textFacts } from '#smartart/text-fit/text-facts.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { diagramGroup, drawnShapes } from './diagram-group.ts';
import { diagramOf } from './slide-diagram.ts';

/**
 * Builds the replacement, then puts it over exactly the stretch of text that the frame took up.
 * The new shape or group is given the frame's id.
 */
export function convertDiagram(
  scope: EditScope,
  slide: string,
  shapeId: string,
  to: 'shapes' | 'text',
): void {
  // The offsets of `spanOf` hold for this text only, so cutting, splicing and the release at the
  // end all work with it, not with a later state.
  const before = scope.text(slide);
  const id = scope.shapeId(slide, shapeId);
  const owner = shapeWithId(before, id);
  const made = to === 'text' ? asText(scope, slide, id) : asShapes(scope, slide, id);
  const gap = spanOf(owner);
  // The new markup uses prefixes such as `a:` and `p:` without declaring them, so it is fitted to
  // the namespaces of the slide's shape tree.
  const text = scopeNativeFragment(serialize(made), nativeShapeTree(before)!.namespaces);
  const after = playOnWhole(spliced(before, [{ ...gap, text }]), id);
  scope.write(slide, before, after);
  // Comes after the write, with the cut-out markup and the finished slide, because the frame's
  // relationships can only be given up once the slide no longer holds it.
  releaseDeletedShapeRelationships(scope.parts, slide, before.slice(gap.start, gap.end), after);
}

function asShapes(scope: EditScope, slide: string, id: string): LosslessNode {
  const { parts } = scope;
  const text = scope.text(slide);
  const view = readShapeView(parts, slide, text, shapeWithId(text, id));
  const seen = seenSize(scope, slide, id);
  // The staged parts are only read here; the callback's result is handed through.
  const { shapes, source, sized } = changeDeckParts(parts, staged => {
    const diagram = diagramOf(staged, slide, text, id);
    const known = diagramParts(diagram);
    // Where `diagramParts` gives nothing there are no facts, and no shape counts as sized.
    const facts = known ? [...textFacts(known.data, known.layout)] : [];
    const sizedOnes = new Set(facts.flatMap(([shape, { isSized }]) => (isSized ? [shape] : [])));
    return { ...drawnIn(diagram, seen), sized: sizedOnes };
  });
  // Thrown before `convertDiagram` writes, so the slide keeps its diagram.
  if (shapes.length === 0) throw new UserFacingError(tr('This diagram is empty.'));
  // `source` names a staged part, without the leading slash that names in `parts` have. The
  // allocator is given the slide's text, so that the ids inside the group can avoid those in use.
  return diagramGroup(
    { id, name: view.name, box: boxOfView(view), seen, shapes, sized },
    { parts, slide, source: `/${source}` },
    makeInsertedShapeIdAllocator(text),
  );
}

/** What its file shows or, without a saved drawing, its layout; behind it the fill of the whole diagram. */
function drawnIn(diagram: StoredDiagram, seen: FrameSize) {
  const { parts, drawing, data } = diagram;
  // Links are kept as they are; `source` tells the caller which part they belong to.
  const stored = (shape: XmlNode) => storedShape(shape, link => link);
  const saved = drawing ? drawnShapes(serialize(first(parts.read(drawing))!)) : [];
  const isDrawn = saved.length > 0;
  const model = parseXmlText(serialize(parts.read(data)));
  // Starting from an empty tree leaves just the background's shapes, which go first in the result
  // and so lie behind the others.
  const behind = withBackground(parseXmlText('<spTree/>'), model, seen, !isDrawn).children.map(stored);
  if (isDrawn) return { shapes: [...behind, ...saved], source: drawing! };
  const known = diagramParts(diagram);
  const shapes = (known && drawDiagram(known, seen))?.children ?? [];
  // If the layout yields nothing, the background is dropped as well; a lone background would
  // otherwise hide from `asShapes` that the diagram is empty.
  return { shapes: shapes.length > 0 ? [...behind, ...shapes.map(stored)] : [], source: data };
}

/** The items as paragraphs with their levels, in the frame's placeholder or where it stood. */
function asText(scope: EditScope, slide: string, id: string): LosslessNode {
  const text = scope.text(slide);
  const frame = parseElement(shapeWithId(text, id).frame.xml);
  const view = readShapeView(scope.parts, slide, text, shapeWithId(text, id));
  const paragraphs = changeDeckParts(scope.parts, parts =>
    outline(first(parts.read(diagramOf(parts, slide, text, id).data))!),
  );
  const placeholder = placeholderOf(frame);
  const { x, y, cx, cy } = boxOfView(view);
  // In a placeholder the shape gets no position or outline of its own, so it takes them from the
  // layout; elsewhere it becomes a rectangle with the frame's box.
  const place = placeholder
    ? []
    : [
        create('a:xfrm', {}, [create('a:off', { x, y }), create('a:ext', { cx, cy })]),
        create('a:prstGeom', { prst: 'rect' }, [create('a:avLst')]),
      ];
  // The frame's placeholder is cloned into the new shape, which keeps its place in the layout and
  // is locked against grouping.
  return create('p:sp', {}, [
    create('p:nvSpPr', {}, [
      create('p:cNvPr', { id, name: view.name }),
      create('p:cNvSpPr', {}, placeholder ? [create('a:spLocks', { noGrp: 1 })] : []),
      create('p:nvPr', {}, placeholder ? [cloneTree(placeholder)] : []),
    ]),
    create('p:spPr', {}, place),
    create('p:txBody', {}, [create('a:bodyPr'), create('a:lstStyle'), ...paragraphs]),
  ]);
}

/** Items without text are left out, and those below them move up. */
function outline(data: LosslessNode): readonly LosslessNode[] {
  // Holds for each item the level of the items below it. If A has text, B below A has none and C
  // is below B, then A gets level 0 and passes on 1, B passes on the same 1, and C gets level 1.
  // This needs parents to come before their children.
  const depths = new Map<string, number>();
  const paragraphs = new StoredItems(data, () => '').all().flatMap(({ item }) => {
    // Paragraphs without a run are dropped, so an item with only empty ones counts as having no
    // text.
    const own = elements(first(item.point, 't') ?? item.point, 'p').filter(each => first(each, 'r'));
    const level = depths.get(item.parent?.id ?? '') ?? 0;
    depths.set(item.id, own.length > 0 ? level + 1 : level);
    return own.map(each => leveled(cloneTree(each), level));
  });
  // A text body needs at least one paragraph, so an empty diagram gives an empty one.
  return paragraphs.length > 0
    ? paragraphs
    : [create('a:p', {}, [create('a:endParaRPr', { lang: 'en-US', dirty: 0 })])];
}

function leveled(paragraph: LosslessNode, level: number): LosslessNode {
  const properties = create('a:pPr');
  // Level 0 is the default and is not written. DrawingML ends at 8, so deeper items share that
  // level: 11 becomes 8.
  if (level > 0) setAttribute(properties, 'lvl', String(Math.min(level, 8)));
  // The paragraph's old properties are replaced as a whole, so indents and bullets from the
  // diagram don't come along; the new ones stand first, where the format wants them.
  const others = paragraph.children.filter(each => each !== first(paragraph, 'pPr'));
  return { ...paragraph, children: [properties, ...others] };
}
