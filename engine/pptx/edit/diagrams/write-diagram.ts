// Puts diagrams on slides, and other items into them. A slide names five parts of each: its items, how they are laid out,
// its style, its colors, and the drawing that most programs show.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { SlideDiagram, SlideShape } from '#pptx/deck-model/shape.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { addRelationship, nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { type DiagramItem, withItems } from '#smartart/create/diagram-items.ts';
import { drawingPart } from '#smartart/create/drawing-part.ts';
import { type DiagramLayout, diagramLayouts } from '#smartart/create/layouts.ts';
import { colorsPart, quickStylePart } from '#smartart/create/looks.ts';
import { diagramData } from '#smartart/create/new-data.ts';
import { drawDiagram } from '#smartart/draw-diagram.ts';

/** In EMU. */
export interface FrameBox {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

export function diagramLayout(id: string): DiagramLayout {
  // The search is by exact id. As an unknown one throws, callers look the layout up before they
  // write anything.
  const layout = diagramLayouts.find(each => each.id === id);
  if (layout) return layout;
  throw new Error(`There is no diagram layout ${id}`);
}

const office = 'application/vnd.openxmlformats-officedocument.drawingml';
const contentTypes = {
  data: `${office}.diagramData+xml`,
  layout: `${office}.diagramLayout+xml`,
  quickStyle: `${office}.diagramStyle+xml`,
  colors: `${office}.diagramColors+xml`,
  drawing: 'application/vnd.ms-office.drawingml.diagramDrawing+xml',
} as const;
/**
 * The keys are the same as those of `contentTypes`, because `addPart` looks up both with one
 * `Part`. A new kind of part needs an entry in each.
 */
const links = {
  data: 'diagramData',
  layout: 'diagramLayout',
  quickStyle: 'diagramQuickStyle',
  colors: 'diagramColors',
  drawing: 'diagramDrawing',
} as const;
type Part = keyof typeof links;

function addPart({ builder, parts }: EditScope, slide: string, part: Part, text: string) {
  // The path is settled first, as the text, the content type and the relationship all hang on it.
  // For `data` the search starts from `/ppt/diagrams/data0.xml`.
  const path = nextRelatedPartPath(parts, `/ppt/diagrams/${part}0.xml`);
  builder.setPartXml(path, text);
  ensureContentTypeOverride(parts, path, contentTypes[part]);
  // Callers need both: the id to name the part in markup, and the path to write the part again
  // later.
  return { path, id: addRelationship(parts, slide, RELATIONSHIP_TYPE[links[part]], path) };
}

/** The frame's content: the diagram with all its parts. */
export function newDiagram(
  scope: EditScope,
  slide: string,
  layout: DiagramLayout,
  items: readonly DiagramItem[],
  size: Pick<FrameBox, 'width' | 'height'>,
): LosslessNode {
  // Data and drawing need each other: the data names the drawing's relationship, and the drawing
  // is computed from the data. So the part is first added without a tree, just to get its id, and
  // is filled further down.
  const drawing = addPart(scope, slide, 'drawing', drawingPart(undefined));
  const options = { lang: deckLanguage(scope.builder), layoutId: layout.id, category: layout.category };
  const data = diagramData(items, { ...options, drawing: drawing.id });
  const ids = {
    'r:dm': addPart(scope, slide, 'data', data).id,
    'r:lo': addPart(scope, slide, 'layout', layout.definition).id,
    'r:qs': addPart(scope, slide, 'quickStyle', quickStylePart).id,
    'r:cs': addPart(scope, slide, 'colors', colorsPart).id,
  };
  // Works on the same four texts that were just written as parts, so the stored drawing agrees
  // with them. A text changed for one use has to be changed for the other.
  const tree = drawDiagram(
    {
      data: parseXmlText(data),
      layout: parseXmlText(layout.definition),
      quickStyle: parseXmlText(quickStylePart),
      colors: parseXmlText(colorsPart),
    },
    size,
  );
  // Overwrites the part made at the start under the same path, so the id that the data already
  // holds stays right.
  scope.builder.setPartXml(drawing.path, drawingPart(tree));
  const uri = 'http://schemas.openxmlformats.org/drawingml/2006/diagram';
  // Only four ids stand in the frame. The fifth, of the drawing, was handed to `diagramData`
  // instead.
  return create('a:graphic', {}, [
    create('a:graphicData', { uri }, [create('dgm:relIds', { 'xmlns:dgm': uri, ...ids })]),
  ]);
}

/** Gives a diagram other items, and another layout where one is named. */
export function changeDiagram(
  scope: EditScope,
  slide: string,
  shapeId: string,
  items: readonly DiagramItem[],
  layoutId: string | undefined,
): void {
  const text = scope.text(slide);
  const view = readShapeView(scope.parts, slide, text, shapeWithId(text, scope.shapeId(slide, shapeId)));
  // A shape without a diagram gives an empty object here, so it ends in the same error as a
  // diagram that lacks its data or layout part.
  const { dataPart, layoutPart, drawingPart: drawn } = view.diagram ?? ({} as SlideDiagram);
  if (!dataPart || !layoutPart) throw new Error(`Shape ${shapeId} is no diagram that can be changed`);
  // Looked up before the first write, so an unknown layout fails with the diagram unchanged.
  // Without an id the diagram keeps the layout it has.
  const layout = layoutId === undefined ? undefined : diagramLayout(layoutId);
  // The new definition takes the place of the old one under the same path, so the slide's
  // relationships need no change.
  if (layout) scope.builder.setPartXml(layoutPart, layout.definition);
  const lang = deckLanguage(scope.builder);
  const before = scope.text(dataPart);
  // The data names its layout, too, and has to follow the new definition. Without the `g` flag
  // each pattern changes just its first match, and data that lacks the attribute stays as it is.
  // The leading `\s` keeps longer names that merely end the same way from matching.
  const named = layout
    ? before
        .replace(/\sloTypeId="[^"]*"/, ` loTypeId="${layout.id}"`)
        .replace(/\sloCatId="[^"]*"/, ` loCatId="${layout.category}"`)
    : before;
  // Only another layout makes `forgetsShapes` true. With new items alone it is false.
  const next = withItems(named, items, { lang, forgetsShapes: layout !== undefined });
  scope.builder.setPartXml(dataPart, next);
  // A diagram without a drawing part is done once its data is written, as there is no stored
  // picture to bring up to date.
  if (!drawn) return;
  // Order matters twice. `drawnAgain` reads data and layout through the scope, so both must be
  // written by now. The old drawing is read as an argument, before `setPartXml` replaces it,
  // because its looks are carried over.
  scope.builder.setPartXml(drawn, withKnownLooks(drawnAgain(scope, view), scope.text(drawn)));
}

/** The drawing of a diagram, laid out anew from its other parts. */
export function drawnAgain(scope: EditScope, view: SlideShape): string {
  // A part that isn't named or isn't in the deck counts as absent and doesn't fail.
  const part = (path: string | undefined) =>
    path && scope.parts.has(path) ? parseXmlText(scope.text(path)) : undefined;
  // The caller must make sure that the view has a diagram, as `changeDiagram` does by its check
  // for a data part.
  const { dataPart, layoutPart, quickStylePart: style, colorsPart: colors } = view.diagram!;
  const [data, layout] = [part(dataPart), part(layoutPart)];
  const { cx: width, cy: height } = boxOfView(view);
  const looks = { quickStyle: part(style), colors: part(colors) };
  // Without data or layout there is nothing to lay out, and the part gets no tree, just as
  // `newDiagram` starts it. Missing style or colors don't stop the drawing.
  return drawingPart(data && layout && drawDiagram({ data, layout, ...looks }, { width, height }));
}

/** Shapes that were there before keep their fills, pictures and lines. */
function withKnownLooks(next: string, before: string): string {
  // Shapes are matched by `modelId`, not by their order, since other items can move them. If two
  // share an id, the later one counts.
  const known = new Map(
    walk(parseLossless(before), 'sp').map(shape => [attribute(shape, 'modelId') ?? '', shape]),
  );
  const document = parseLossless(next);
  for (const shape of walk(document, 'sp')) {
    const old = known.get(attribute(shape, 'modelId') ?? '');
    // A shape that is new, or that has no properties on either side, is skipped and keeps what the
    // layout gave it.
    const [own, look] = [first(shape, 'spPr'), old && first(old, 'spPr')];
    // A line that runs around a corner has another one now.
    if (!own || !old || !look || first(own, 'custGeom') || first(look, 'custGeom')) continue;
    const place = elements(own, 'xfrm');
    // Only `xfrm`, the place and size, comes from the new layout. All else in `spPr` comes from
    // the old shape, its preset outline included. A box that was moved and had been filled with a
    // picture ends up with the new `xfrm` followed by the old outline and the picture. `xfrm` has
    // to stand first, as the format fixes the order.
    own.children = [...place, ...elements(look).filter(each => localName(each) !== 'xfrm')];
    const style = first(old, 'style');
    // A shape that had no style before keeps the one from the new drawing.
    if (style) setChild(shape, style);
  }
  return serialize(document);
}
