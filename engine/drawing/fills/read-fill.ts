// Reads the fill that stands in shape properties, text properties, table cells and styles.
import {
  attrIfAny,
  booleanAttr,
  child,
  children,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { oneOf, percentAttr, readRelativeRect } from '#drawing/model/attribute-values.ts';
import type { Fill, GradientPath, GradientStop, PictureTile } from '#drawing/model/paint.ts';
import { readRecolor } from './read-recolor.ts';

/**
 * `grpFill` belongs here although `readFill` gives nothing for it: it is still found as the
 * element's fill.
 */
const fillNames = new Set(['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill', 'grpFill']);

/** The fill element among an element's children, or the element itself when it is one. */
export function fillElementOf(parent: XmlNode | undefined): XmlNode | undefined {
  if (parent === undefined) return undefined;
  // The first fill in document order wins. Testing the parent's own name lets callers such as
  // `readPaint` hand over a fill element that they have already found.
  return fillNames.has(parent.name) ? parent : parent.children.find(each => fillNames.has(each.name));
}

/**
 * The fill below an element; nothing when it states none, or one that can't be told. A picture is named by its
 * relationship. The group's fill (`grpFill`) isn't known here and gives nothing.
 */
export function readFill(parent: XmlNode | undefined, context: ColorContext = {}): Fill | undefined {
  const element = fillElementOf(parent);
  // With no fill element the name is undefined and the default branch answers, as it does for
  // `grpFill`.
  switch (element?.name) {
    case 'noFill':
      return { type: 'none' };
    case 'solidFill': {
      // A solid fill whose color can't be read counts as not stated; it doesn't turn black as a
      // pattern's foreground does.
      const color = readColor(element, context);
      return color === undefined ? undefined : { type: 'solid', color };
    }
    case 'gradFill':
      return readGradient(element, context);
    case 'pattFill':
      return {
        type: 'pattern',
        patternPreset: attrIfAny(element, 'prst') ?? 'pct5',
        patternForeground: readColor(child(element, 'fgClr'), context) ?? '#000000',
        patternBackground: readColor(child(element, 'bgClr'), context) ?? '#ffffff',
      };
    case 'blipFill':
      return readPictureFill(element, context);
    default:
      return undefined;
  }
}

/** The stops of a gradient in rising order; those without a color are left out. */
export function readGradientStops(gradient: XmlNode, context: ColorContext): GradientStop[] {
  // The stops may stand in a `gsLst` or directly below the node that is passed. A stop is also
  // left out when it has no position.
  const stops: GradientStop[] = [];
  for (const stop of children(child(gradient, 'gsLst') ?? gradient, 'gs')) {
    const color = readColor(stop, context);
    const position = percentAttr(stop, 'pos');
    if (color !== undefined && position !== undefined) stops.push({ position, color });
  }
  // Sorting is stable, so two stops at the same position keep their file order and with it the
  // direction of a hard change of color. It works in place, on an array made here.
  return stops.sort((one, other) => one.position - other.position);
}

function readGradient(element: XmlNode, context: ColorContext): Fill | undefined {
  const gradientStops = readGradientStops(element, context);
  // A gradient without a usable stop counts as not stated, so callers never get an empty list of
  // stops in a fill.
  if (gradientStops.length === 0) return undefined;
  // Undefined is kept apart from false, so that the key appears only when the file states it.
  const rotates = booleanAttr(element, 'rotWithShape');
  const tile = child(element, 'tileRect');
  return {
    type: 'gradient',
    gradientStops,
    ...readGradientDirection(element),
    ...(tile && { gradientTileRect: readRelativeRect(tile) }),
    ...(rotates !== undefined && { gradientRotateWithShape: rotates }),
  };
}

/** Angle of a linear gradient, or path and focus of one that spreads from within. */
export function readGradientDirection(
  element: XmlNode,
): Pick<Fill, 'gradientAngle' | 'gradientAngleScaled' | 'gradientPath' | 'gradientFillToRect'> {
  // A path takes precedence over a line, and its result has no angle at all; `readPaint` in the
  // outline reader checks for that.
  const path = child(element, 'path');
  if (path !== undefined) {
    const kind = attrIfAny(path, 'path');
    const focus = child(path, 'fillToRect');
    // A kind that is neither 'rect' nor 'shape', or is missing, is taken as 'circle'.
    return {
      gradientPath: (kind === 'rect' || kind === 'shape' ? kind : 'circle') satisfies GradientPath,
      ...(focus && { gradientFillToRect: readRelativeRect(focus) }),
    };
  }
  // This also answers for a gradient with neither path nor line, which gets the angle 0. A stated
  // 5400000 becomes 90 degrees.
  const line = child(element, 'lin');
  const scaled = booleanAttr(line, 'scaled');
  return {
    gradientAngle: numberAttr(line, 'ang', 0) / 60_000,
    ...(scaled !== undefined && { gradientAngleScaled: scaled }),
  };
}

function readPictureFill(element: XmlNode, context: ColorContext): Fill {
  const blip = child(element, 'blip');
  const embed = attrIfAny(blip, 'embed');
  // The vector version may lie deeper inside the `blip`, so all levels below are searched and the
  // first match is taken.
  const svg = descendants(blip, 'svgBlip')[0];
  // The cut and the insets of the frame are kept apart here, as the file has them, while
  // `readCrop` works both into one crop. A rectangle with only zeros is left out, as it changes
  // nothing.
  const crop = child(element, 'srcRect');
  const tile = child(element, 'tile');
  const stretch = child(child(element, 'stretch'), 'fillRect');
  const rotates = booleanAttr(element, 'rotWithShape');
  // The presence of a `tile` element alone decides the mode; without it the picture counts as
  // stretched, even if no `stretch` is stated.
  return {
    type: 'picture',
    ...(embed && { imageRelationshipId: embed }),
    ...(svg && { svgRelationshipId: attrIfAny(svg, 'embed') }),
    ...readRecolor(blip, context),
    ...(crop && hasInsets(crop) && { imageCrop: readRelativeRect(crop) }),
    imageTileMode: tile ? 'tile' : 'stretch',
    ...(tile && { imageTile: readTile(tile) }),
    ...(stretch && hasInsets(stretch) && { imageStretchInsets: readRelativeRect(stretch) }),
    ...(rotates !== undefined && { imageRotateWithShape: rotates }),
  };
}

/**
 * The offsets are passed on as the file's plain numbers, without turning them into points. Scales
 * fall back to 1, so an unstated one leaves the tile's size alone.
 */
function readTile(tile: XmlNode): PictureTile {
  return {
    tx: numberAttr(tile, 'tx', 0),
    ty: numberAttr(tile, 'ty', 0),
    sx: percentAttr(tile, 'sx') ?? 1,
    sy: percentAttr(tile, 'sy') ?? 1,
    flip: oneOf(attrIfAny(tile, 'flip'), ['none', 'x', 'y', 'xy']) ?? 'none',
    algn: oneOf(attrIfAny(tile, 'algn'), ['tl', 't', 'tr', 'l', 'ctr', 'r', 'bl', 'b', 'br']) ?? 'tl',
  };
}

/**
 * Negative sides count as insets too, since a rectangle may reach beyond its frame. A missing side
 * counts as 0.
 */
function hasInsets(rect: XmlNode): boolean {
  return ['l', 't', 'r', 'b'].some(side => (percentAttr(rect, side) ?? 0) !== 0);
}
