// Diagrams on worksheets: as the drawing that was saved for them shows them or, without one, as their layout does.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, descendants, type XmlNode } from '#core/xml/node.ts';
import { type DiagramHost, drawnDiagram } from '#objects/diagrams/drawn-diagram.ts';
import { withBackground } from '#smartart/drawing/background.ts';
import { drawDiagram } from '#smartart/drawing/draw-diagram.ts';
import { diagramScene } from '#smartart/drawing/scene.ts';
import type { Box, Primitive } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';
import { pictureDataUri } from './picture-data.ts';

/** The diagram of a frame in a sheet's drawing part, `home`; nothing for a frame that holds none. */
export function sheetDiagram(
  source: OfficePackage,
  home: string,
  frame: XmlNode,
  box: Box,
  host: Omit<DiagramHost, 'picture' | 'scene'>,
): readonly Primitive[] | undefined {
  // `relIds` names the data (`dm`), layout (`lo`), quick style (`qs`) and colors (`cs`) by
  // relationships of `home`, the part that holds the frame.
  const parts = descendants(frame, 'relIds')[0];
  const data = parts && partBehind(source, home, attr(parts, 'dm'));
  if (!data) return undefined;
  const model = source.xml(data);
  // The id stands in the data model but is looked up among the relationships of `home`, not those
  // of the data part.
  const saved = partBehind(source, home, attr(descendants(model, 'dataModelExt')[0], 'relId'));
  const tree = saved ? child(source.xml(saved), 'spTree') : undefined;
  // A saved tree without an `sp` directly in it counts as none, and the layout takes its place.
  const isDrawn = tree !== undefined && child(tree, 'sp') !== undefined;
  // Relationship ids mean something just within their own part, so pictures are looked up in the
  // part that the shapes came from.
  const part = isDrawn && saved ? saved : data;
  const picture = (id: string) => {
    const target = partBehind(source, part, id);
    return target && pictureDataUri(source, target);
  };
  // On paper `madeFor` is the box on screen: the diagram is laid out for that size and then drawn
  // into `box`. Where the host gives none, both are the same.
  const { madeFor = box } = host;
  const shapes = isDrawn ? tree : laidOut(source, home, parts, model, madeFor);
  const size = { width: madeFor.width * emuPerPoint, height: madeFor.height * emuPerPoint };
  const whole = shapes && withBackground(shapes, model, size, !isDrawn);
  const style = partBehind(source, home, attr(parts, 'qs'));
  const scene = diagramScene(style ? source.xml(style) : undefined);
  return drawnDiagram(part, whole, box, { ...host, picture, scene });
}

type FrameSize = Pick<Box, 'width' | 'height'>;

/**
 * Gives nothing without a layout part, while quick style and colors may be missing. The size goes
 * in as EMUs: 100 points become 1,270,000.
 */
function laidOut(source: OfficePackage, home: string, parts: XmlNode, data: XmlNode, box: FrameSize) {
  const root = (name: string) => {
    const part = partBehind(source, home, attr(parts, name));
    return part === undefined ? undefined : source.xml(part);
  };
  const layout = root('lo');
  const size = { width: box.width * emuPerPoint, height: box.height * emuPerPoint };
  return layout && drawDiagram({ data, layout, quickStyle: root('qs'), colors: root('cs') }, size);
}

/**
 * An empty or unknown id, an external link and a target that the package lacks all give undefined,
 * so callers can read the part without asking again.
 */
function partBehind(source: OfficePackage, part: string, id: string): string | undefined {
  const link = id ? source.relationships(part).find(each => each.id === id) : undefined;
  return link && !link.external && source.has(link.target) ? link.target : undefined;
}
