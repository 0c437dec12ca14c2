// The shapes of a diagram in a Word document or a worksheet, as the shared painter draws them.

import { child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { ThreeD } from '#drawing/model/effects.ts';
import { type DrawingHost, layoutDrawing, uprightBox } from '#objects/placed/placed-drawing.ts';
import { onFace } from '#painting/space/solid.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';

export interface DiagramHost extends Pick<DrawingHost, 'theme' | 'measure' | 'picture'> {
  /** Of the diagram, to which all its shapes belong. */
  readonly source: SceneSource;
  /** From where it is seen, where it doesn't lie flat. */
  readonly scene?: ThreeD | undefined;
  /** The frame for which its shapes were placed, where it has another size here. */
  readonly madeFor?: Pick<Box, 'width' | 'height'> | undefined;
}

/** In the units of files. */
const fullTurn = 360 * 60_000;

/** `tree` is the `spTree` that was saved for the diagram, or its layout; `part` is where that or its data is stored. */
export function drawnDiagram(
  part: string,
  tree: XmlNode | undefined,
  frame: Box,
  { source, scene, madeFor = frame, ...host }: DiagramHost,
): readonly Primitive[] {
  const stretch = { x: frame.width / (madeFor.width || 1), y: frame.height / (madeFor.height || 1) };
  const shapes = (tree?.children ?? [])
    .flatMap(splitTextRectangle)
    .flatMap(shape => anchored(shape, frame, stretch));
  const anchors: XmlNode = { name: 'wsDr', attributes: {}, children: shapes, text: '' };
  const drawn = layoutDrawing(part, anchors, { ...host, marker: () => undefined });
  const flat = drawn.flatMap(each => each.primitives.map(primitive => ({ ...primitive, source })));
  return onFace(flat, frame, scene);
}

/** A shape where the shared painter looks for it: anchored at a point of the page, by the box that it covers there. */
function anchored(shape: XmlNode, frame: Box, by: { readonly x: number; readonly y: number }): XmlNode[] {
  const xfrm = child(child(shape, 'spPr'), 'xfrm');
  const offset = child(xfrm, 'off');
  const extent = child(xfrm, 'ext');
  if (!offset || !extent) return [];
  const own = {
    x: frame.x * emuPerPoint + numberAttr(offset, 'x', 0) * by.x,
    y: frame.y * emuPerPoint + numberAttr(offset, 'y', 0) * by.y,
    width: numberAttr(extent, 'cx', 0) * by.x,
    height: numberAttr(extent, 'cy', 0) * by.y,
  };
  const { x, y, width, height } = uprightBox(own, (numberAttr(xfrm, 'rot', 0) / fullTurn) * 360);
  const place = element('pos', [], { x: String(x), y: String(y) });
  const size = element('ext', [], { cx: String(width), cy: String(height) });
  return [element('absoluteAnchor', [place, size, shape])];
}

const element = (
  name: string,
  nodes: readonly XmlNode[] = [],
  attributes: XmlNode['attributes'] = {},
): XmlNode => ({ name, attributes, children: nodes, text: '' });

/** A shape whose text has a rectangle of its own as two: the painted shape, and a box that holds the text. */
function splitTextRectangle(shape: XmlNode): readonly XmlNode[] {
  const rectangle = child(shape, 'txXfrm');
  const text = child(shape, 'txBody');
  if (shape.name !== 'sp' || !rectangle || !text) return [shape];
  const painted = shape.children.filter(each => each !== rectangle && each !== text);
  const { xmlns: _, ...attributes } = rectangle.attributes;
  // The text is turned with its shape, and once more by its own rectangle: mostly back again.
  const turn = numberAttr(child(child(shape, 'spPr'), 'xfrm'), 'rot', 0) + numberAttr(rectangle, 'rot', 0);
  const properties = element('spPr', [
    element('xfrm', rectangle.children, { ...attributes, rot: String(turn % fullTurn) }),
    element('prstGeom', [element('avLst')], { prst: 'rect' }),
    element('noFill'),
    element('ln', [element('noFill')]),
  ]);
  const box = [...painted.filter(each => each.name !== 'spPr'), properties, text];
  return [
    { ...shape, children: painted },
    { ...shape, children: box },
  ];
}
