// How the drawn objects of old files look, as the record from which today's documents are written.
import type { Fill, GradientStop, LineEnd, Outline } from '#drawing/model/paint.ts';
import { withOpacity } from '#drawing/write/color.ts';
import { i32 } from '#legacy/shared/bytes.ts';
import type { FormatChange, TextBodyFormat } from '#shapes/format/object-format.ts';
import { linearOfOlder, turnedAround, uprightWithin } from '#shapes/older/gradients.ts';
import { luminanceOfOlder } from '#shapes/older/picture-colors.ts';
import { presetBySpt } from '#shapes/older/standard-types.ts';
import { emuPerPoint } from '#types/units.ts';
import { adjustmentsOf, type ShapeSize } from './adjustments.ts';
import { artColor, type FormatColor } from './colors.ts';
import { freeformPaths, isFreeform } from './paths.ts';
import { fraction, listElements, signedValue, switchOf, textValue } from './properties.ts';
import type { ArtProperties, ArtShape } from './shape.ts';
import { threeDOf } from './three-d.ts';

/** What a format says of its objects' looks. */
export interface LookContext {
  readonly color: FormatColor;
  /** The id of the relationship by which the part shows a picture of the file; nothing when it can't be read. */
  readonly picture: (number: number) => string | undefined;
  /** Whether objects that say nothing of it are filled, or have a line. */
  readonly isFilled?: boolean;
  /**
   * Left out, both count as true. They are only the usual case: a switch stated by the object goes
   * before them.
   */
  readonly isLined?: boolean;
  /** Handles of some shapes count from its sides: those that it has on its page before it is turned. */
  readonly size?: ShapeSize;
}

const PICTURE_FRAME = 75;
/**
 * Types from here up to 175 have no preset of their own here; `formOf` gives them a plain
 * rectangle.
 */
const WORD_ART = 136;

/** Of a group only what it is called, and how it is turned. */
export function lookOf(shape: ArtShape, context: LookContext): FormatChange {
  const { properties } = shape;
  const fill = shape.members ? undefined : fillOf(properties, context, isFilled(shape, context));
  const outline = shape.members ? undefined : lineOf(properties, context, isLined(shape, context));
  // Unlike fill, line and depth, the shadow is read for groups, too.
  const shadow = shadowOf(properties, context);
  // Needed before the record is put together, because `uprightWithin` changes the gradient by the
  // turn and the mirrors found here.
  const turn = turnOf(shape);
  const threeD = shape.members ? undefined : threeDOf(properties, context.color);
  // What isn't known is left out as a key, and not set to undefined. Without a size the handles
  // are reckoned in a square of 1 by 1.
  return {
    ...identityOf(properties),
    ...turn,
    ...(isPicture(shape) && pictureLookOf(properties, context)),
    ...(!shape.members && formOf(shape, context.size ?? { width: 1, height: 1 })),
    ...(fill && { fill: uprightWithin(fill, turn) }),
    ...(outline && { outline }),
    ...(shadow && { shadow }),
    ...(threeD && { threeD }),
  };
}

/**
 * A picture number of its own makes an object of another type a picture as well.
 */
const isPicture = ({ type, properties }: ArtShape) => type === PICTURE_FRAME || properties.has(0x104);
const isLine = ({ type }: ArtShape) => type === 20 || (type >= 32 && type <= 40);
/**
 * Only the default that `fillOf` gets: a picture or a line whose own switch says that it is filled
 * still has a fill.
 */
const isFilled = (shape: ArtShape, { isFilled: usual = true }: LookContext) =>
  usual && !isPicture(shape) && !isLine(shape);
const isLined = (shape: ArtShape, { isLined: usual = true }: LookContext) => usual && !isPicture(shape);

function identityOf(properties: ArtProperties): FormatChange {
  const [name, altText] = [textValue(properties, 0x380), textValue(properties, 0x381)];
  // Empty texts are left out like missing ones, and an object that is stated as visible looks the
  // same as one that says nothing.
  return {
    ...(name && { name }),
    ...(altText && { altText }),
    ...(switchOf(properties, 0x3bf, 1) && { hidden: true }),
  };
}

/** What is cut away from a picture, and how its colors were changed. */
function pictureLookOf(properties: ArtProperties, context: LookContext): FormatChange {
  const cut = (number: number) => fraction(properties, number) ?? 0;
  // The numbers run top, bottom, left, right, in another order than the keys.
  const crop = { left: cut(0x102), top: cut(0x100), right: cut(0x103), bottom: cut(0x101) };
  const imageLuminance = luminanceOfOlder(fraction(properties, 0x108), fraction(properties, 0x109));
  const clear = properties.get(0x107)?.value;
  // Compared with undefined because 0 is a color, too: black.
  const imageTransparentColor = clear === undefined ? undefined : artColor(clear, properties, context.color);
  return {
    ...(Object.values(crop).some(side => side !== 0) && { imageCrop: crop }),
    ...(imageLuminance && { imageLuminance }),
    ...(imageTransparentColor && { imageTransparentColor }),
    ...grayOf(properties),
  };
}

/** Pictures in black and white say that they are gray, too. */
function grayOf(properties: ArtProperties): FormatChange {
  if (switchOf(properties, 0x13f, 1)) return { imageBiLevelThreshold: 0.5 };
  return switchOf(properties, 0x13f, 2) ? { imageGrayscale: true } : {};
}

/** Old trapezoids are wide above, those of today below. Their text stays upright. */
const TRAPEZOID = 8;

/** Old objects are mirrored after they were turned, those of today before: mirrored once, they take the opposite turn. */
function turnOf({ type, properties, flipH, flipV: isFlipped }: ArtShape): FormatChange {
  const stated = fraction(properties, 0x04);
  // Compares the mirrors as the file states them, before a trapezoid gets its extra one below. 30
  // mirrored once becomes −30, mirrored both ways it stays 30. A turn of 0 is dropped with the
  // missing ones.
  const rotation = stated && (flipH === isFlipped ? stated : -stated);
  // A trapezoid takes the opposite of what is stated: unmirrored it gets `flipV`, mirrored it
  // loses it. Only in the first case does its text need the half turn.
  const flipV = isFlipped !== (type === TRAPEZOID);
  return {
    ...(rotation && { rotation }),
    ...(flipH && { flipH }),
    ...(flipV && { flipV }),
    ...(flipV && type === TRAPEZOID && { textRotation: 180 }),
  };
}

function formOf(shape: ArtShape, size: ShapeSize): FormatChange {
  const { type, properties } = shape;
  // When no paths can be made of the points, the object goes on to the form of its type.
  const geometryPaths = isFreeform(properties) ? freeformPaths(shape) : undefined;
  if (geometryPaths) return { geometryPaths };
  const shapeAdjustments = adjustmentsOf(type, properties, size);
  // Numbers without a preset become rectangles, so there is a form in any case.
  const autoShapeType = type >= WORD_ART && type < 176 ? 'rect' : (presetBySpt.get(type) ?? 'rect');
  return { autoShapeType, ...(shapeAdjustments && { shapeAdjustments }) };
}

/**
 * The usual color stands in both for a property that is missing and for a value that `artColor`
 * can't resolve.
 */
const color = (properties: ArtProperties, number: number, usual: string, { color: format }: LookContext) => {
  const value = properties.get(number)?.value;
  return (value === undefined ? undefined : artColor(value, properties, format)) ?? usual;
};

/** An opacity below 1; nothing when the object is as solid as usual. */
const opacity = (properties: ArtProperties, number: number): number | undefined => {
  // In parts of 65536: 32768 gives 0.5, while 65536 gives 1 and so nothing. Values outside the
  // range are ignored, too.
  const value = fraction(properties, number);
  return value !== undefined && value >= 0 && value < 1 ? value : undefined;
};

/** The fill; nothing when neither the object nor its kind says anything of it. */
export function fillOf(
  properties: ArtProperties,
  context: LookContext,
  usuallyFilled: boolean,
): Fill | undefined {
  // False and undefined differ here: a stated "off" gives no fill even where objects are usually
  // filled, and only undefined falls back to the usual case.
  const stated = switchOf(properties, 0x1bf, 4);
  if (!(stated ?? usuallyFilled)) return { type: 'none' };
  const first = withOpacity(color(properties, 0x181, '#FFFFFF', context), opacity(properties, 0x182));
  const kind = properties.get(0x180)?.value ?? 0;
  // Also what a picture fill becomes when its picture can't be found, and what kinds outside 2 to
  // 8 get.
  const solid: Fill = { type: 'solid', color: first };
  if (kind === 2 || kind === 3) return pictureFill(properties, context, kind === 2) ?? solid;
  if (kind >= 4 && kind <= 8) return gradientOf(properties, context, first, kind);
  return solid;
}

function pictureFill(
  properties: ArtProperties,
  { picture }: LookContext,
  isTexture: boolean,
): Fill | undefined {
  const imageRelationshipId = picture(properties.get(0x186)?.value ?? 0);
  // Leaves it to `fillOf` to take the solid color instead.
  if (!imageRelationshipId) return undefined;
  return { type: 'picture', imageRelationshipId, imageTileMode: isTexture ? 'tile' : 'stretch' };
}

const SHADE_FROM_CENTER = 5;
const SHADE_BY_SHAPE = 6;

function gradientOf(properties: ArtProperties, context: LookContext, first: string, kind: number): Fill {
  const last = withOpacity(color(properties, 0x183, '#FFFFFF', context), opacity(properties, 0x184));
  // Eight bytes for a stop, the color and then the position in parts of 65536. Stops without a
  // usable color or outside 0 to 1 are left out.
  const own = listElements(properties.get(0x197)).flatMap(element => {
    const found = artColor(i32(element, 0), properties, context.color);
    const position = i32(element, 4) / 65536;
    return found && position >= 0 && position <= 1 ? [{ position, color: found }] : [];
  });
  // A gradient needs two stops. If only one of the list is usable, the list is dropped and the two
  // colors of the fill take its place.
  const stops: readonly GradientStop[] =
    own.length > 1
      ? own
      : [
          { position: 0, color: first },
          { position: 1, color: last },
        ];
  // When nothing is stated, the gradient stays upright while the object turns.
  const turns = switchOf(properties, 0x1bf, 5) ?? false;
  if (kind === SHADE_FROM_CENTER || kind === SHADE_BY_SHAPE) {
    const side = (number: number) => fraction(properties, number) ?? 0;
    // The old right and bottom count from the left and the top, today's from their own sides. With
    // 0.5 for all four, each side is 0.5 and the rectangle shrinks to the center.
    const gradientFillToRect = {
      left: side(0x18d),
      top: side(0x18e),
      right: 1 - side(0x18f),
      bottom: 1 - side(0x190),
    };
    // These run from the edges, those of today from the middle.
    const gradientStops = turnedAround(stops);
    const gradientPath = kind === SHADE_BY_SHAPE ? 'shape' : 'rect';
    const gradientRotateWithShape = turns;
    return { type: 'gradient', gradientStops, gradientPath, gradientFillToRect, gradientRotateWithShape };
  }
  const angle = fraction(properties, 0x18b) ?? 0;
  const focus = signedValue(properties, 0x18c) ?? 0;
  // Direction and focus are worked into the stops by `linearOfOlder`; kind 7 alone lets the angle
  // follow the proportions of the object.
  return { ...linearOfOlder({ stops, angle, focus, turns }), gradientAngleScaled: kind === 7 };
}

/**
 * The place in the list is the stored number. 0 and numbers past its end give undefined, and the
 * line is then written without a dash style. The lists below are read in the same way.
 */
const dashes = [
  undefined,
  'sysDash',
  'sysDot',
  'sysDashDot',
  'sysDashDotDot',
  'dot',
  'dash',
  'lgDash',
  'dashDot',
  'lgDashDot',
  'lgDashDotDot',
];
/**
 * 5, 6 and 7 all become the one open arrow.
 */
const ends = [undefined, 'triangle', 'stealth', 'diamond', 'oval', 'arrow', 'arrow', 'arrow'] as const;
const compounds = ['sng', 'dbl', 'thickThin', 'thinThick', 'tri'] as const;
const joins = ['bevel', 'miter', 'round'] as const;
const caps = ['rnd', 'sq', 'flat'] as const;
const sizes = ['sm', 'med', 'lg'] as const;
/**
 * 20116800 EMU are 1584 points; wider lines are cut to that.
 */
const mostWidth = 20116800;
/**
 * Three quarters of a point, for lines that don't state their width.
 */
const usualWidth = 9525;

/** The line around an object, or along it. */
export function lineOf(
  properties: ArtProperties,
  context: LookContext,
  usuallyLined: boolean,
): Outline | undefined {
  const stated = switchOf(properties, 0x1ff, 3);
  // As with fills, only an unstated switch falls back to the usual case. A missing line is written
  // out as none.
  if (!(stated ?? usuallyLined)) return { none: true };
  const value = (number: number) => properties.get(number)?.value ?? 0;
  // The number of an end's length follows that of its width: the head has 0x1d2 and 0x1d3, the
  // tail 0x1d4 and 0x1d5. A size that isn't stated counts as 1, 'med'.
  const end = (kind: number, width: number): LineEnd | undefined => {
    const type = ends[value(kind)];
    const size = (number: number) => sizes[properties.get(number)?.value ?? 1] ?? 'med';
    return type && { type, w: size(width), len: size(width + 1) };
  };
  const [dashStyle, compound] = [dashes[value(0x1ce)], compounds[value(0x1cd)]];
  const [headEnd, tailEnd] = [end(0x1d0, 0x1d2), end(0x1d1, 0x1d4)];
  // Kept as entries and not read through `value`: a missing one would become 0 there, and so a
  // bevel or a round cap that nobody stated.
  const [join, cap] = [properties.get(0x1d6), properties.get(0x1d7)];
  const width = properties.get(0x1cb)?.value ?? usualWidth;
  return {
    color: withOpacity(color(properties, 0x1c0, '#000000', context), opacity(properties, 0x1c1)),
    widthPt: Math.min(width, mostWidth) / emuPerPoint,
    ...(dashStyle && { dashStyle }),
    ...(compound && compound !== 'sng' && { compound }),
    ...(join && joins[join.value] && { lineJoin: joins[join.value] }),
    ...(cap && caps[cap.value] && { lineCap: caps[cap.value] }),
    ...(headEnd && { headEnd }),
    ...(tailEnd && { tailEnd }),
  };
}

const usualOffset = 25400;

function shadowOf(properties: ArtProperties, context: LookContext): FormatChange['shadow'] {
  // Off and unstated both mean no shadow.
  if (!switchOf(properties, 0x23f, 1)) return undefined;
  // Unstated offsets are 2 points each to the right and down, which gives a distance of about 2.83
  // points at 45°.
  const [x, y] = [0x205, 0x206].map(number => signedValue(properties, number) ?? usualOffset) as [
    number,
    number,
  ];
  // `atan2` gives −180 to 180, and the sum with 360 brings it to 0 up to 360: an offset straight
  // up is −90 and becomes 270.
  return {
    kind: 'outerShadow',
    color: color(properties, 0x201, '#808080', context),
    opacity: opacity(properties, 0x204) ?? 1,
    blurPt: 0,
    distPt: Math.hypot(x, y) / emuPerPoint,
    dirDeg: ((((Math.atan2(y, x) * 180) / Math.PI) % 360) + 360) % 360,
    scaleX: 1,
    scaleY: 1,
    skewXDeg: 0,
    skewYDeg: 0,
    alignment: 'ctr',
    rotateWithShape: false,
  };
}

/**
 * The place in the list is the stored anchor. 3 to 5 repeat the first three and are centered
 * sideways as well, which `anchorCtr` says.
 */
const verticals = 'top middle bottom top middle bottom top bottom top bottom'.split(' ') as readonly (
  | 'top'
  | 'middle'
  | 'bottom'
)[];
const flows = ['horz', 'vert', 'vert270', 'vert', 'horz', 'eaVert'];
/**
 * Left, top, right and bottom in EMU: 7.2 points at the sides, 3.6 above and below.
 */
const usualInsets = [91440, 45720, 91440, 45720];

/** How text lies in an object. */
export function textBodyOf(properties: ArtProperties): TextBodyFormat {
  // The four numbers from 0x81 follow the order of `usualInsets`. A negative inset becomes 0.
  const inset = (index: number) =>
    Math.max(0, signedValue(properties, 0x81 + index) ?? usualInsets[index]!) / emuPerPoint;
  const place = properties.get(0x87)?.value ?? 0;
  const flow = properties.get(0x88)?.value ?? 0;
  // Horizontal text gets no direction, and wrapping is off for the value 2 only, so unstated text
  // wraps.
  return {
    marginLeftPt: inset(0),
    marginTopPt: inset(1),
    marginRightPt: inset(2),
    marginBottomPt: inset(3),
    verticalAlign: verticals[place] ?? 'top',
    ...(place >= 3 && place <= 5 && { anchorCtr: true }),
    ...(flow !== 0 && flows[flow] && { textDirection: flows[flow] }),
    wordWrap: properties.get(0x85)?.value !== 2,
    autoSize: switchOf(properties, 0xbf, 1) ? 'SHAPE_TO_FIT_TEXT' : 'NONE',
  };
}
