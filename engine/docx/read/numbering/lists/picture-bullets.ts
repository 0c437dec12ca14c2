// Pictures that stand as list labels.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, attrIfAny, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { inlineVmlImageData } from '#docx/read/drawings/pictures/picture-data.ts';
import { pictureUri } from '#painting/pictures/named-pictures.ts';
import { vmlLength, vmlStyleOf } from '#shapes/older/style.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * Sizes are in points, and `decodePictureBullet` gives out only those above 0.
 */
export interface PictureBullet {
  readonly dataUri: string;
  readonly width: number;
  readonly height: number;
}

/** The picture of a bullet by its id, in its stored size; nothing where it can't be shown. `part` is the numbering part. */
export function decodePictureBullet(pkg: OfficePackage, part: string, id: string): PictureBullet | undefined {
  const bullet = children(pkg.xml(part), 'numPicBullet').find(each => attr(each, 'numPicBulletId') === id);
  if (bullet === undefined) return undefined;
  const shape = descendants(bullet, 'shape')[0];
  const blip = attrIfAny(descendants(bullet, 'blip')[0], 'embed');
  // Wraps the relationship id of a DrawingML `blip` in a VML-like node, so that one reader serves
  // both kinds of picture.
  const data: XmlNode = { name: 'imagedata', attributes: { id: blip ?? '' }, children: [], text: '' };
  // A VML shape takes precedence over a `blip`; with neither, the reader gets the bullet as it is.
  const picture = inlineVmlImageData(pkg, part, shape || !blip ? bullet : data);
  const extent = descendants(bullet, 'extent')[0];
  const styles = vmlStyleOf(shape);
  // The size comes from the shape's style, or else from the extent in EMU: a `cx` of 114300 is 9
  // points.
  const [width, height] = shape
    ? [vmlLength(styles.get('width')) ?? 0, vmlLength(styles.get('height')) ?? 0]
    : [numberAttr(extent, 'cx', 0) / emuPerPoint, numberAttr(extent, 'cy', 0) / emuPerPoint];
  // Missing lengths have become 0 by now, and the negated test also turns away `NaN`.
  if (picture.dataUri === undefined || !(width > 0 && height > 0)) return undefined;
  return { dataUri: pictureUri(picture.dataUri), width, height };
}
