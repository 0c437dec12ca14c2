// A diagram as the drawing that was saved for it, or its layout, shows it.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import type { DrawingGraphic } from '#docx/model/drawing.ts';
import { relatedUri } from '#docx/read/drawings/pictures/picture-data.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { layoutDrawing } from '#objects/placed/placed-drawing.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { emuPerPoint } from '#types/units.ts';
import { splitTextRectangle } from './smartart-shapes.ts';

interface DiagramTools {
  readonly package: OfficePackage;
  readonly measure: TextMeasurer;
}

/** The diagram's shapes in its frame. */
export function diagramPrimitives(
  { data, drawing, laidOut }: Extract<DrawingGraphic, { kind: 'diagram' }>,
  frame: Box,
  { package: pkg, measure }: DiagramTools,
  source: SceneSource,
): readonly Primitive[] {
  const tree = laidOut ?? (drawing && pkg.has(drawing) ? child(pkg.xml(drawing), 'spTree') : undefined);
  const part = drawing ?? data;
  const shapes = (tree?.children ?? []).flatMap(splitTextRectangle).flatMap(shape => anchored(shape, frame));
  const anchors: XmlNode = { name: 'wsDr', attributes: {}, children: shapes, text: '' };
  const main = pkg.related('', 'officeDocument') ?? 'word/document.xml';
  const drawn = layoutDrawing(part, anchors, {
    theme: relatedRoot(pkg, main, 'theme'),
    measure,
    marker: () => undefined,
    picture: id => relatedUri(pkg, relationshipOf(pkg, part, id)),
  });
  return drawn.flatMap(each => each.primitives.map(primitive => ({ ...primitive, source })));
}

/** A shape where the shared painter looks for it: anchored at a point of the page. */
function anchored(shape: XmlNode, frame: Box): XmlNode[] {
  const xfrm = child(child(shape, 'spPr'), 'xfrm');
  const offset = child(xfrm, 'off');
  const extent = child(xfrm, 'ext');
  if (!offset || !extent) return [];
  const at = (name: 'x' | 'y') => String(frame[name] * emuPerPoint + Number(attr(offset, name, '0')));
  const place = { ...offset, name: 'pos', attributes: { x: at('x'), y: at('y') } };
  return [{ name: 'absoluteAnchor', attributes: {}, children: [place, extent, shape], text: '' }];
}
