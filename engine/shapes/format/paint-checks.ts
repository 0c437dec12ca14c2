// Checks fills, lines and effects that come from outside.
import { namedAs } from '#core/checks/file-names.ts';
import { listOf, numberRecord, record } from '#core/checks/list-checks.ts';
import {
  all,
  booleanOrNull,
  type Check,
  isNumber,
  isRecord,
  must,
  nonNegativeOrNull,
  numberOrNull,
  numberRange,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  orNull,
  requireNumber,
  requireString,
  StrictFaults,
  strictly,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import type { ThreeD } from '#drawing/model/effects.ts';
import type { PictureRecolor } from '#drawing/model/paint.ts';
import { colorOrNull, requireColor } from '#drawing/write/color-checks.ts';
import { isReadablePath } from './write-geometry.ts';

/**
 * `relativeInsets` and `imageCrop` both build their records from this list, so a side added here
 * is asked for in both.
 */
const sides = ['left', 'top', 'right', 'bottom'] as const;
/**
 * Tiles, outer shadows and reflections share these nine anchors: `pictureTile` takes them
 * directly, the other two through `placement`.
 */
const alignments = ['tl', 't', 'tr', 'l', 'ctr', 'r', 'bl', 'b', 'br'] as const;
const objectOrNull = 'must be an object or null';

/** Insets of a box, as fractions of its size. */
export const relativeInsets = orNull(
  record(Object.fromEntries(sides.map(side => [side, requireNumber])), objectOrNull),
);

/** A crop must be writable as a percentage of the picture. */
const cropOffset = must(
  value => isNumber(value) && Math.abs(value * 100_000) <= 2_147_483_647,
  'must be a finite signed DrawingML percentage',
);
/**
 * The number test looks at each side's size without its sign: 0.25 becomes 25,000 and passes, and
 * so does -0.1. The bound is the largest signed 32-bit integer after scaling by 100,000, so a side
 * may reach about 21,474.
 */
export const imageCrop = orNull(
  record(Object.fromEntries(sides.map(side => [side, cropOffset])), objectOrNull),
);

const size = { width: requireNumber, height: requireNumber };
/**
 * The outer pair is the whole room and `given` the part the picture got, in points as in
 * `PictureRoom`. `readPictureRoom` drops a room whose width or height isn't above zero.
 */
export const pictureRoom = orNull(record({ ...size, given: record(size, objectOrNull) }, objectOrNull));

/** How a picture fill is tiled. */
export const pictureTile = orNull(
  record(
    {
      tx: requireNumber,
      ty: requireNumber,
      sx: requireNumber,
      sy: requireNumber,
      algn: optional(oneOf(...alignments)),
      flip: optional(oneOf('none', 'x', 'y', 'xy')),
    },
    objectOrNull,
  ),
);

/**
 * Here a color only has to be a string; whether it can be read as one is left to `colorOrNull` in
 * `stops`, which can name the stop at fault.
 */
const isStop = (value: unknown) =>
  isRecord(value) && isNumber(value.position) && typeof value.color === 'string';
/**
 * Makes a check with two passes: the first judges the list as a whole with `words`, the second
 * each color under its own path, so a bad second stop is reported at `[1].color`. Fills ask for
 * one stop at least, outlines for two.
 */
const stops = (least: number, words: string): Check => {
  const areStops = must(value => Array.isArray(value) && value.length >= least && value.every(isStop), words);
  return orNull((errors, value, path) => {
    areStops(errors, value, path);
    // `areStops` has already judged a value that isn't a list, and `entries()` would throw on it.
    if (!Array.isArray(value)) return;
    // A failed first pass doesn't end the check, so an entry may still be null here; hence
    // `stop?.color`.
    for (const [index, stop] of value.entries()) colorOrNull(errors, stop?.color, `${path}[${index}].color`);
  });
};

/** What a model or a script meant to show would be nothing. */
const isVisible: Check = (errors, value, path) => {
  // These demands hold only where faults are gathered in a `StrictFaults`; with any other
  // collector a solid fill without a color gets past this check. Values that aren't records are
  // left to the record check in `fill`.
  if (!(errors instanceof StrictFaults) || !isRecord(value)) return;
  const { type, color, gradientStops: given, imageData } = value;
  // A missing color, null and an empty string all count as none.
  if (type === 'solid' && !color)
    errors.push(`${path} needs a color, such as { type: "solid", color: "#1F4E79" }`);
  // The record check in `fill` is content with one stop, so a gradient with a single stop is
  // stopped only here.
  if (type === 'gradient' && !(Array.isArray(given) && given.length > 1))
    errors.push(
      `${path} needs two gradientStops or more, such as { position: 0, color: "#1F4E79" } and { position: 1, color: "#9DC3E6" }`,
    );
  // `imageFallbackData` alone isn't enough, since it merely stands in for the drawing in
  // `imageData`.
  if (type === 'picture' && !imageData) errors.push(`${path} needs the picture, as imageData`);
};

/** Any fill of a shape, a background or a cell. */
export const fill = all(
  orNull(
    record(
      {
        type: oneOf('none', 'solid', 'gradient', 'pattern', 'picture'),
        color: colorOrNull,
        gradientStops: stops(1, 'must be { position, color } stops or null'),
        gradientAngle: numberOrNull,
        gradientPath: orNull(oneOf('circle', 'rect', 'shape')),
        gradientFillToRect: relativeInsets,
        gradientTileRect: relativeInsets,
        gradientRotateWithShape: booleanOrNull,
        patternPreset: all(stringOrNull, namedAs('PresetPatternVal')),
        patternForeground: colorOrNull,
        patternBackground: colorOrNull,
        imageData: stringOrNull,
        imageContentType: stringOrNull,
        imageFallbackData: stringOrNull,
        imageOpacity: numberRange(0, 1),
        imageFit: orNull(oneOf('cover', 'stretch')),
        imageSize: orNull(record({ width: requireNumber, height: requireNumber }, objectOrNull)),
        imageTile: pictureTile,
        imageTileMode: orNull(oneOf('tile', 'stretch')),
        imageStretchInsets: relativeInsets,
        imageCrop,
        imageRotateWithShape: booleanOrNull,
      },
      objectOrNull,
    ),
  ),
  isVisible,
);

/**
 * Serves both ends of an outline. Kind, width and length are each optional, so a change can name
 * just one of them.
 */
const lineEnd = orNull(
  record(
    {
      type: optional(oneOf('none', 'triangle', 'stealth', 'diamond', 'oval', 'arrow')),
      w: optional(oneOf('sm', 'med', 'lg')),
      len: optional(oneOf('sm', 'med', 'lg')),
    },
    objectOrNull,
  ),
);

/**
 * `as const` keeps the literal names for `oneOf`. They are spelled as the file format spells them,
 * so `lgDash` passes and `longDash` doesn't.
 */
const dashes = [
  'solid',
  'dot',
  'dash',
  'lgDash',
  'dashDot',
  'lgDashDot',
  'lgDashDotDot',
  'sysDash',
  'sysDot',
  'sysDashDot',
  'sysDashDotDot',
] as const;

/** The dash of a line by DrawingML's names. */
export const dashStyle = orNull(oneOf(...dashes));

/** A line; null takes it away. */
export const outline = orNull(
  record(
    {
      none: booleanOrNull,
      color: colorOrNull,
      widthPt: nonNegativeOrNull,
      dashStyle,
      lineCap: orNull(oneOf('flat', 'rnd', 'sq')),
      lineJoin: orNull(oneOf('round', 'bevel', 'miter')),
      compound: orNull(oneOf('sng', 'dbl', 'thickThin', 'thinThick', 'tri')),
      headEnd: lineEnd,
      tailEnd: lineEnd,
      gradientStops: stops(2, 'must be two or more { position, color } stops or null'),
      gradientAngle: numberOrNull,
      miterLimit: orNull(
        must(
          value => Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) <= 2_147_483_647,
          'must be a non-negative integer or null',
        ),
      ),
    },
    objectOrNull,
  ),
);

/**
 * Spread into the outer and the inner shadow. `innerShadow` sets `color` after the spread, and
 * that order matters: the later key wins and makes its color dispensable.
 */
const shadow = {
  color: requireColor,
  opacity: numberRange(0, 1),
  blurPt: nonNegativeOrNull,
  distPt: nonNegativeOrNull,
  dirDeg: numberOrNull,
};
/**
 * Null and undefined pass, unlike in `cropOffset`, so a shadow or reflection can leave its scale
 * out. A scale of 1.5 counts as 150,000 against the limit; negative scales, which mirror, pass
 * too.
 */
const scale = must(
  value => value == null || (isNumber(value) && Math.abs(value * 100_000) <= 2_147_483_647),
  'must be a number that fits a percentage',
);
/**
 * Both bounds are excluded: 89.9 passes and 90 fails, as the tangent of a right angle has no
 * finite value.
 */
const skew = must(
  value => value == null || (isNumber(value) && Math.abs(value) < 90),
  'must be between -90 and 90 degrees',
);
const placement = {
  scaleX: scale,
  scaleY: scale,
  skewXDeg: skew,
  skewYDeg: skew,
  alignment: orNull(oneOf(...alignments)),
  rotateWithShape: booleanOrNull,
};

/** A shadow may also say what it is, as it does where it was read. */
const isCalled = (kind: string) => ({ kind: optional(oneOf(kind)) });
/**
 * Of the three shadows this one alone takes `placement`; the inner and the preset one have no
 * scale, skew or alignment.
 */
export const outerShadow = orNull(
  record({ ...isCalled('outerShadow'), ...shadow, ...placement }, objectOrNull),
);
/** Without a color it keeps its own. */
export const innerShadow = orNull(
  record({ ...isCalled('innerShadow'), ...shadow, color: colorOrNull }, objectOrNull),
);
/**
 * The pattern admits `shdw1` to `shdw20`; `shdw0`, `shdw01` and `shdw21` fail. A missing preset
 * becomes the text "undefined" and fails as well, so a preset is required. Mind the unit: this
 * distance is in EMU, while the other shadows give theirs in points.
 */
export const presetShadow = orNull(
  record(
    {
      preset: must(value => /^shdw(?:[1-9]|1\d|20)$/.test(String(value)), 'must be a preset shadow'),
      color: colorOrNull,
      opacity: numberRange(0, 1),
      distEmu: numberOrNull,
      dirDeg: numberOrNull,
    },
    objectOrNull,
  ),
);
/**
 * The radius passes two checks because each bars something else: `requireNumber` a missing one,
 * `nonNegativeOrNull` a negative one. Zero is allowed.
 */
export const glow = orNull(
  record(
    { color: requireColor, radiusPt: all(requireNumber, nonNegativeOrNull), opacity: numberRange(0, 1) },
    objectOrNull,
  ),
);
/**
 * Opacities and positions are fractions from 0 to 1. `textEffects` uses this same check, so a
 * change here reaches reflections of text too.
 */
export const reflection = orNull(
  record(
    {
      blurPt: nonNegativeOrNull,
      distancePt: nonNegativeOrNull,
      startOpacity: numberRange(0, 1),
      endOpacity: numberRange(0, 1),
      startPosition: numberRange(0, 1),
      endPosition: numberRange(0, 1),
      directionDeg: numberOrNull,
      fadeDirectionDeg: numberOrNull,
      ...placement,
    },
    objectOrNull,
  ),
);

/** Shadow, glow, reflection and soft edge of text. */
export const textEffects = orNull(
  record({ glow, reflection, softEdgeRadiusPt: nonNegativeOrNull }, objectOrNull),
);

/** The bend of a text body, as in WordArt. */
export const textWarp = orNull(
  record(
    { preset: optional(all(requireString, namedAs('TextShapeType'))), adjustments: orNull(numberRecord) },
    objectOrNull,
  ),
);

/**
 * The name is tested for its letters only, not against a list: `lumMod` passes, `lum-mod` doesn't.
 */
const isTransform = (value: unknown) =>
  isRecord(value) && /^[A-Za-z]+$/.test(String(value.name)) && isNumber(value.val);

/** A color of a style reference: a slot of the theme or six hexadecimal digits, with transforms. */
export function validStyleRefColor(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const { scheme, srgb, transforms } = value;
  // A `scheme` that is a string decides alone, and `srgb` isn't looked at then. Without it `srgb`
  // must be six digits with no number sign: `1F4E79` passes, `#1F4E79` fails, and a missing one
  // becomes "undefined" and fails too.
  const isNamed =
    typeof scheme === 'string'
      ? /^[A-Za-z][A-Za-z0-9]*$/.test(scheme)
      : /^[0-9A-Fa-f]{6}$/.test(String(srgb));
  // Transforms may be left out or be an empty list, but null fails.
  return (
    isNamed && (transforms === undefined || (Array.isArray(transforms) && transforms.every(isTransform)))
  );
}

/**
 * `styleRefsShape` gives one verdict on the whole record, so its message has to spell out the
 * entire form.
 */
const styleRefsWords =
  'must be null or { line, fill, effect: { idx, color }, font: { idx: major | minor | none, color } }, with colors as { scheme: "accent1" } or { srgb: "1F4E79" }';

/** Where a model wrote them, the slots of the theme have to be those that there are. */
const themeSlots = strictly((errors, value, path) => {
  // Values of the wrong form are passed over here, since `styleRefsShape` judges them.
  if (!isRecord(value)) return;
  for (const [name, each] of Object.entries(value)) {
    const color = isRecord(each) ? each.color : undefined;
    // A font may have null for its color; the test for a record skips it.
    if (isRecord(color)) namedAs('SchemeColorVal')(errors, color.scheme, `${path}.${name}.color.scheme`);
  }
});

const styleRefsShape = must(value => {
  if (value === null || value === undefined) return true;
  // `font` is tested first because the lines below read its fields.
  if (!isRecord(value) || !isRecord(value.font)) return false;
  const { font } = value;
  // Line, fill and effect point into the theme by a whole number from 0 on, and each must bring a
  // color. The font is tested apart, as its `idx` is a word.
  const isMatrix = (each: unknown) =>
    isRecord(each) &&
    Number.isSafeInteger(each.idx) &&
    Number(each.idx) >= 0 &&
    validStyleRefColor(each.color);
  // Only the font's color may be null. Leaving it out isn't the same: undefined goes to
  // `validStyleRefColor` and fails.
  return (
    [value.line, value.fill, value.effect].every(isMatrix) &&
    ['major', 'minor', 'none'].includes(String(font.idx)) &&
    (font.color === null || validStyleRefColor(font.color))
  );
}, styleRefsWords);

/** The theme's styles that a shape refers to; null takes them away. */
export const styleRefs: Check = all(styleRefsShape, themeSlots);

/** The adjust values of a preset geometry. */
export const adjustments = orNull(numberRecord);

/** The paths of a shape's own geometry. */
export const geometryPaths = orNull(
  listOf(
    all(
      requireString,
      strictly(
        must(
          value => isReadablePath(String(value)),
          'must be a path in a box of 1 by 1, such as M 0 0 L 1 0 L 1 1 Z',
        ),
      ),
    ),
  ),
);

/**
 * Brightness and contrast are fractions with a sign: 0.4 and -0.4 pass, 40 doesn't.
 */
const signedUnit = numberRange(-1, 1);

/** What is done to the colors of a picture. */
export const recolor = {
  imageOpacity: orNull(numberRange(0, 1)),
  imageTransparentColor: colorOrNull,
  imageRecolor: colorOrNull,
  imageDuotone: orNull(record({ color1: requireColor, color2: requireColor }, objectOrNull)),
  imageGrayscale: booleanOrNull,
  imageBiLevelThreshold: orNull(numberRange(0, 1)),
  imageLuminance: orNull(record({ brightness: signedUnit, contrast: signedUnit }, objectOrNull)),
} satisfies { readonly [Key in keyof Required<PictureRecolor>]: Check };

/**
 * Built with `optional` and not `orNull`, in line with `FormatChange`, where `image` can't be
 * null: the way back to an earlier picture is `originalImage`.
 */
export const image = optional(
  record({ imageData: requireString, imageContentType: optionalString, keepsOriginal: optionalBoolean }),
);

/**
 * All three angles go together, for the camera as for the light: one that turns about a single
 * axis still states zero for the others.
 */
const rotation = orNull(
  record({ latDeg: requireNumber, lonDeg: requireNumber, revDeg: requireNumber }, objectOrNull),
);
/**
 * A bevel that is given must name its preset, whereas camera, light and material may be null.
 */
const bevel = orNull(
  record(
    {
      preset: all(requireString, namedAs('BevelPresetType')),
      widthPt: requireNumber,
      heightPt: requireNumber,
    },
    objectOrNull,
  ),
);

/** How a shape stands in space. */
export const threeD = orNull(
  record(
    {
      cameraPreset: all(stringOrNull, namedAs('PresetCameraType')),
      cameraFovDeg: numberOrNull,
      cameraZoom: nonNegativeOrNull,
      cameraRotation: rotation,
      lightRig: all(stringOrNull, namedAs('LightRigType')),
      lightRigDirection: orNull(oneOf('t', 'tl', 'tr', 'l', 'r', 'bl', 'b', 'br')),
      lightRigRotation: rotation,
      presetMaterial: all(stringOrNull, namedAs('PresetMaterialType')),
      extrusionHeightEmu: nonNegativeOrNull,
      extrusionColor: colorOrNull,
      contourWidthPt: nonNegativeOrNull,
      contourColor: colorOrNull,
      bevelTop: bevel,
      bevelBottom: bevel,
    } satisfies Record<keyof ThreeD, Check>,
    objectOrNull,
  ),
);
