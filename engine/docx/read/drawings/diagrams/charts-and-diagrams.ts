// Charts and diagrams that stand in a document.
import { attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import type { DrawingFrame } from '#docx/read/drawings/drawing-frame.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import type { ReaderState } from '#docx/read/reader-state.ts';
import { drawDiagram } from '#smartart/drawing/draw-diagram.ts';
import { diagramPoints } from './smartart-shapes.ts';

/** The chart or diagram, or the message that tells why it isn't shown. */
export function readGraphic(
  state: ReaderState,
  content: XmlNode,
  frame: DrawingFrame,
): DrawingImage | string {
  if (content.name === 'chart') return readChart(state, content, frame);
  if (content.name === 'relIds') return readDiagram(state, content, frame);
  return `Drawing content ${content.name} is not shown`;
}

/**
 * A chart is only named here by its part; `drawingPrimitives` later hands that part to the `chart`
 * tool. The empty `dataUri` matters, since a filled one would make it draw a picture instead.
 */
function readChart(state: ReaderState, content: XmlNode, frame: DrawingFrame): DrawingImage | string {
  const { pkg, storyPart } = state.story;
  const part = relationshipOf(pkg, storyPart, attrIfAny(content, 'id'))?.target;
  if (part === undefined || !pkg.has(part)) return 'Chart has no part';
  state.lookUp('part', part);
  // Shapes drawn on top of a chart are in a part of their own, related to the chart's part and not
  // to the story's, so it is looked up separately.
  const drawing = pkg.related(part, 'chartUserShapes');
  if (drawing !== undefined) state.lookUp('part', drawing);
  return { ...frame, dataUri: '', graphic: { kind: 'chart', part } };
}

/**
 * Prefers the drawing that was saved with the diagram and lays the diagram out from its data only
 * when there is none to use. Both ways give the same kind of graphic: `drawing` is set in the
 * first, `laidOut` in the second if a layout was found.
 */
function readDiagram(state: ReaderState, content: XmlNode, frame: DrawingFrame): DrawingImage | string {
  const { pkg, storyPart } = state.story;
  const data = relationshipOf(pkg, storyPart, attrIfAny(content, 'dm'))?.target;
  if (data === undefined || !pkg.has(data)) return 'Diagram has no data';
  state.lookUp('part', data);
  const model = pkg.xml(data);
  // The data names its saved drawing by a relationship id, but that id belongs to the story's
  // part, not to the data part.
  const saved = descendants(model, 'dataModelExt')[0];
  const drawing = relationshipOf(pkg, storyPart, attrIfAny(saved, 'relId'))?.target;
  const tree = drawing !== undefined && pkg.has(drawing) ? child(pkg.xml(drawing), 'spTree') : undefined;
  const style = relationshipOf(pkg, storyPart, attrIfAny(content, 'qs'))?.target;
  // Is `false` without a usable style part, and spreading `false` below adds no `quickStyle` key.
  const look = style !== undefined && pkg.has(style) && { quickStyle: style };
  if (look) state.lookUp('part', look.quickStyle);
  // A saved drawing counts only if its tree directly holds at least one shape; an empty one is
  // passed over and the diagram is laid out anew.
  if (drawing !== undefined && tree && child(tree, 'sp')) {
    state.lookUp('part', drawing);
    return {
      ...frame,
      dataUri: '',
      graphic: { kind: 'diagram', data, drawing, ...look, points: diagramPoints(model, tree) },
    };
  }
  // Stays undefined when the diagram has no layout part. The diagram is still returned then,
  // without `laidOut`.
  const laidOut = layOut(state, content, model, frame);
  const points = diagramPoints(model, laidOut);
  return {
    ...frame,
    dataUri: '',
    graphic: { kind: 'diagram', data, ...look, ...(laidOut && { laidOut }), points },
  };
}

/** The shapes of a diagram that was saved without a drawing. */
function layOut(
  state: ReaderState,
  content: XmlNode,
  data: XmlNode,
  frame: DrawingFrame,
): XmlNode | undefined {
  const { pkg, storyPart } = state.story;
  // Finds a part by the attribute of `content` that holds its relationship id, and reports it to
  // `state` only if the package has it.
  const part = (id: string) => {
    const path = relationshipOf(pkg, storyPart, attrIfAny(content, id))?.target;
    if (path === undefined || !pkg.has(path)) return undefined;
    state.lookUp('part', path);
    return pkg.xml(path);
  };
  const layout = part('lo');
  // The frame is in points and the layout works in EMU, 12,700 to the point: a width of 100
  // becomes 1,270,000.
  const size = { width: frame.width * 12_700, height: frame.height * 12_700 };
  // Only the layout is required; style and colours may be undefined. Without a layout those two
  // aren't even looked up here.
  return layout && drawDiagram({ data, layout, quickStyle: part('qs'), colors: part('cs') }, size);
}
