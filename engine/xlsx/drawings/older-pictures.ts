// Embedded objects and controls of other programs: what they show is kept as a picture, which only the older markup
// beside the sheet names.
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import type { DrawnObject } from '#objects/placed/placed-drawing.ts';
import type { Primitive } from '#types/scene.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { olderDrawing } from '#xlsx/read/note-shapes.ts';
import { olderShapes } from './older-places.ts';
import { pictureDataUri } from './picture-data.ts';
import type { ObjectsOptions } from './shown-object.ts';

/**
 * Pairs each shape of the older drawing with the picture part that it names. A shape that fails
 * one of the checks below is left out; the others keep their order.
 */
export function olderPictures(
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  options: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): readonly DrawnObject[] {
  const drawing = olderDrawing(source, part);
  if (!drawing) return [];
  // `relid` counts among the relationships of the older drawing's own part, not those of the
  // sheet.
  const links = new Map(source.relationships(drawing.part).map(link => [link.id, link]));
  return olderShapes(drawing.root, options).flatMap(({ shape, box }): DrawnObject[] => {
    const data = child(shape, 'ClientData');
    const link = links.get(attr(child(shape, 'imagedata'), 'relid'));
    const isHidden = /visibility\s*:\s*hidden/i.test(attr(shape, 'style'));
    if (attr(data, 'ObjectType') !== 'Pict' || isHidden || !link || link.external) return [];
    const dataUri = source.has(link.target) ? pictureDataUri(source, link.target) : undefined;
    // Asked as "not greater than zero" so that NaN fails, too: a member of a group with a
    // `coordsize` of 0 can get such a width.
    if (!dataUri || !(box.width > 0 && box.height > 0)) return [];
    return [{ anchor: shape, box, primitives: [...frameOf(shape, box), { kind: 'image', ...box, dataUri }] }];
  });
}

/**
 * Goes before the picture, so the picture paints over it. An attribute that is missing or doesn't
 * begin with "t" counts as off; with both off there is no rectangle.
 */
function frameOf(shape: XmlNode, box: DrawnObject['box']): Primitive[] {
  const isOn = (name: string) => /^t/i.test(attr(shape, name));
  if (!isOn('filled') && !isOn('stroked')) return [];
  return [
    {
      kind: 'rect',
      ...box,
      ...(isOn('filled') && { fill: '#FFFFFF' }),
      ...(isOn('stroked') && { stroke: '#000000', strokeWidth: 0.75 }),
    },
  ];
}
