// Charts and diagrams that stand in a document.
import { attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import { relationshipOf } from '#docx/read/caches/relationships.ts';
import type { ReaderState } from '#docx/read/reader-state.ts';
import type { DrawingFrame } from './read-drawing.ts';
import { diagramPoints } from './smartart-shapes.ts';

/** The chart or diagram, or the message that tells why it isn't shown. */
export function readGraphic(
  state: ReaderState,
  content: XmlNode,
  frame: DrawingFrame,
): DrawingImage | string {
  // Dispatches on the element's local name; a string result is always a message for the caller,
  // never a picture.
  if (content.name === 'chart') return readChart(state, content, frame);
  if (content.name === 'relIds') return readDiagram(state, content, frame);
  return `Drawing content ${content.name} is not shown`;
}

function readChart(state: ReaderState, content: XmlNode, frame: DrawingFrame): DrawingImage | string {
  const { pkg, storyPart } = state.story;
  // The id is looked up among the relationships of the story's own part, so the same id in a
  // header and in the body may lead to different targets.
  const part = relationshipOf(pkg, storyPart, attrIfAny(content, 'id'))?.target;
  if (part === undefined || !pkg.has(part)) return 'Chart has no part';
  state.lookUp('part', part);
  // Only the name of the chart's part goes into the model; its XML isn't parsed here, and
  // `dataUri` stays empty because `graphic` carries the content.
  return { ...frame, dataUri: '', graphic: { kind: 'chart', part } };
}

function readDiagram(state: ReaderState, content: XmlNode, frame: DrawingFrame): DrawingImage | string {
  const { pkg, storyPart } = state.story;
  const data = relationshipOf(pkg, storyPart, attrIfAny(content, 'dm'))?.target;
  if (data === undefined || !pkg.has(data)) return 'Diagram has no data';
  state.lookUp('part', data);
  const model = pkg.xml(data);
  // The data part names the saved drawing by a relationship id, but that id is resolved against
  // the story's part, not against the data part.
  const saved = descendants(model, 'dataModelExt')[0];
  const drawing = relationshipOf(pkg, storyPart, attrIfAny(saved, 'relId'))?.target;
  if (drawing === undefined || !pkg.has(drawing)) {
    // A missing drawing isn't a failure: the diagram keeps its frame and data, with no points and
    // no `drawing` field.
    return { ...frame, dataUri: '', graphic: { kind: 'diagram', data, points: [] } };
  }
  state.lookUp('part', drawing);
  const points = diagramPoints(model, child(pkg.xml(drawing), 'spTree'));
  return { ...frame, dataUri: '', graphic: { kind: 'diagram', data, drawing, points } };
}
