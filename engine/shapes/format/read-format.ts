// Reads how a drawn object looks, from the markup of any kind of document.
import { attrIfAny, booleanAttr, child, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import { readEffects } from '#drawing/effects/read-effects.ts';
import { readThreeD } from '#drawing/effects/read-three-d.ts';
import { readCrop } from '#drawing/fills/read-crop.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { outlineOver, readOutline } from '#drawing/fills/read-outline.ts';
import { readRecolor } from '#drawing/fills/read-recolor.ts';
import { readAdjustments, readGeometry, unitPaths } from '#drawing/geometry/custom-geometry.ts';
import { type FormatScheme, styleEffects, styleFill, styleOutline } from '#drawing/theme/format-scheme.ts';
import { emuPerPoint } from '#types/units.ts';
import type { ObjectFormat, ObjectIdentity, SizeAndTurn, TextBodyFormat } from './object-format.ts';
import { readPictureRoom } from './picture-room.ts';
import { readTextBody } from './read-text-body.ts';

/**
 * `colors` and `formats` can serve many objects, but `identity` and `size` belong to one, so a
 * reading that has them mustn't be reused for another.
 */
export interface FormatReading {
  /** How the part calls the theme's colors. */
  readonly colors: ColorContext;
  /** The theme's styles, to which objects refer. */
  readonly formats: FormatScheme;
  /** What carries the object's name and texts where it isn't the object itself. */
  readonly identity?: XmlNode;
  /** The size where the object's own transform doesn't tell the one that is shown. */
  readonly size?: Required<Pick<SizeAndTurn, 'widthPt' | 'heightPt'>>;
}

/**
 * The format of a shape, picture, line or group by its element (`p:sp`, `xdr:pic`, `wps:wsp` …): what it states, and
 * what the theme's styles give it. Pictures of fills are named by their relationships.
 */
export function readFormat(object: XmlNode, reading: FormatReading): ObjectFormat {
  // A size from the caller is spread last and wins, while rotation and flips stay the object's
  // own. It is settled before `readForm` runs, which measures the geometry by it.
  const sizeAndTurn = { ...readSizeAndTurn(object), ...reading.size };
  // The readers leave undefined where nothing is stated, and `stated` drops those keys, so whoever
  // gets the record can go by which fields are there.
  return stated({
    ...readIdentity(object, reading.identity),
    ...sizeAndTurn,
    ...readForm(object, sizeAndTurn),
    ...readPaint(object, reading),
    ...readBody(object, reading.colors),
  });
}

/** The record without fields that say nothing. */
const stated = (format: ObjectFormat): ObjectFormat =>
  Object.fromEntries(Object.entries(format).filter(([, value]) => value !== undefined));

/**
 * Groups keep their properties under a name of their own. Objects with neither element give
 * undefined, which is passed on to the readers.
 */
const propertiesOf = (object: XmlNode) => child(object, 'spPr') ?? child(object, 'grpSpPr');

const pictureFillOf = (object: XmlNode) =>
  child(object, 'blipFill') ?? child(child(object, 'spPr'), 'blipFill');

/**
 * The counterpart of `identityHolder` for nodes that are only read. `nvSpPr` and `nvPicPr` match;
 * `cNvPr` doesn't, so where nothing wraps it the object itself is the holder.
 */
const holderOf = (object: XmlNode) =>
  childElements(object).find(each => /^nv\w+Pr$/.test(each.name)) ?? object;

/**
 * `readIdentity` and `readPaint` both ask here, so the name and the picture's room come from the
 * same element.
 */
const identityOf = (object: XmlNode, given: XmlNode | undefined) => given ?? child(holderOf(object), 'cNvPr');

function readIdentity(object: XmlNode, given: XmlNode | undefined): ObjectIdentity {
  const holder = holderOf(object);
  const identity = identityOf(object, given);
  // Locks lie two levels below the holder, as in `nvSpPr`, `cNvSpPr`, `spLocks`. They are sought
  // there even if the caller gave another element for the name.
  const flags = childElements(holder).flatMap(childElements);
  const locks = flags.find(each => each.name.endsWith('Locks'));
  // A flag that is false becomes undefined and so drops out of the record. `locked` needs both
  // `noMove` and `noResize`; one of them alone doesn't count.
  return {
    name: attrIfAny(identity, 'name'),
    altText: attrIfAny(identity, 'descr'),
    altTextTitle: attrIfAny(identity, 'title'),
    decorative: booleanAttr(descendants(identity, 'decorative')[0], 'val') || undefined,
    hidden: booleanAttr(identity, 'hidden') || undefined,
    locked: (booleanAttr(locks, 'noMove') && booleanAttr(locks, 'noResize')) || undefined,
    aspectRatioLocked: booleanAttr(locks, 'noChangeAspect') || undefined,
  };
}

function readSizeAndTurn(object: XmlNode): SizeAndTurn {
  // Frames have their transform directly beneath them, shapes within their properties.
  const transform = child(object, 'xfrm') ?? child(propertiesOf(object), 'xfrm');
  const extent = child(transform, 'ext');
  const points = (name: string) => {
    const emu = attrIfAny(extent, name);
    // At 12,700 EMU to a point, a `cx` of 914400 gives 72. A missing length stays undefined, but
    // one that isn't a number ends as 0 rather than NaN.
    return emu === undefined ? undefined : Number(emu) / emuPerPoint || 0;
  };
  // Angles are stored in 60,000ths of a degree: 5400000 gives 90. No turn at all becomes
  // undefined.
  return {
    widthPt: points('cx'),
    heightPt: points('cy'),
    rotation: Number(attrIfAny(transform, 'rot') ?? 0) / 60_000 || undefined,
    flipH: booleanAttr(transform, 'flipH') || undefined,
    flipV: booleanAttr(transform, 'flipV') || undefined,
  };
}

function readForm(object: XmlNode, { widthPt = 0, heightPt = 0 }: SizeAndTurn): ObjectFormat {
  const properties = propertiesOf(object);
  // Back to EMU, the unit of the geometry's own markup. A size that isn't known counts as 0.
  const [width, height] = [widthPt * emuPerPoint, heightPt * emuPerPoint];
  const geometry = readGeometry(properties, width, height, emuPerPoint);
  // A form is either paths of its own or a preset with adjustments, so the record never has both
  // `geometryPaths` and `autoShapeType`.
  if (geometry.kind === 'none') return {};
  if (geometry.kind === 'custom') return { geometryPaths: unitPaths(geometry, width, height) };
  return {
    autoShapeType: geometry.preset,
    shapeAdjustments: readAdjustments(child(properties, 'prstGeom')),
  };
}

function readPaint(object: XmlNode, { colors, formats, identity }: FormatReading): ObjectFormat {
  const properties = propertiesOf(object);
  const style = child(object, 'style');
  // The theme's line is handed over even where the object has its own; fill, effects and `threeD`
  // ask the theme only if the object yields nothing.
  const outline = outlineOver(
    readOutline(child(properties, 'ln'), colors),
    styleOutline(child(style, 'lnRef'), formats, colors),
  );
  const styled = styleEffects(child(style, 'effectRef'), formats, colors);
  // Effects aren't mixed: once the object yields a set of its own, none of the theme's are added.
  const effects = readEffects(properties, colors) ?? styled.effects;
  // `ShapeLook` has no fields for these two, so they are taken out before the rest is spread into
  // the record.
  const { blurRadiusPt: _, fillOverlay: _overlay, ...shown } = effects ?? {};
  const picture = pictureFillOf(object);
  return {
    fill: readFill(properties, colors) ?? styleFill(child(style, 'fillRef'), formats, colors),
    outline: Object.keys(outline).length > 0 ? outline : undefined,
    ...shown,
    threeD: readThreeD(properties, colors) ?? styled.threeD,
    imageCrop: readCrop(picture),
    pictureRoom: readPictureRoom(identityOf(object, identity)),
    ...readRecolor(child(picture, 'blip'), colors),
  };
}

function readBody(object: XmlNode, colors: ColorContext): TextBodyFormat {
  // Slides and worksheets keep `bodyPr` within `txBody`, Word beside the paint; without a `txBody`
  // the object itself is searched.
  const properties = child(child(object, 'txBody') ?? object, 'bodyPr');
  if (properties === undefined) return {};
  // Only the object's own `bodyPr` is handed over. `useParagraphSpacing` is left out because
  // `TextBodyFormat` doesn't know it.
  const { useParagraphSpacing: _spacing, ...body } = readTextBody([properties], { colors });
  return body;
}
