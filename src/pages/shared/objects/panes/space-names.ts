// What people call the cameras, lights, surfaces and edges of shapes in space.
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import { tr } from '#types/tr.ts';

/**
 * Choices in the order in which they are offered.
 */
export type Names = readonly { readonly value: string; readonly label: string }[];

/**
 * `Object.entries` gives word-like keys in the order they are written, so the order of each table
 * below is the order on screen.
 */
const named = (names: Readonly<Record<string, string>>): Names => choicesOf(Object.entries(names));

/**
 * Stands for an object that names no camera, both in the camera field and where its rotation is
 * worked out. That is why its label is None.
 */
export const frontCamera = 'orthographicFront';

/**
 * The keys are the values written as `cameraPreset` and looked up in `presetAngles`, so they can't
 * be renamed freely. Their beginnings matter too: `turnSection` offers a field of view only for
 * those that start with 'perspective'.
 */
export const cameras = named({
  [frontCamera]: tr('None'),
  isometricLeftDown: tr('Isometric: Left Down'),
  isometricRightUp: tr('Isometric: Right Up'),
  isometricTopUp: tr('Isometric: Top Up'),
  isometricBottomDown: tr('Isometric: Bottom Down'),
  isometricOffAxis1Left: tr('Off Axis 1: Left'),
  isometricOffAxis1Right: tr('Off Axis 1: Right'),
  isometricOffAxis1Top: tr('Off Axis 1: Top'),
  isometricOffAxis2Left: tr('Off Axis 2: Left'),
  isometricOffAxis2Right: tr('Off Axis 2: Right'),
  isometricOffAxis2Top: tr('Off Axis 2: Top'),
  perspectiveFront: tr('Perspective: Front'),
  perspectiveLeft: tr('Perspective: Left'),
  perspectiveRight: tr('Perspective: Right'),
  perspectiveBelow: tr('Perspective: Below'),
  perspectiveAbove: tr('Perspective: Above'),
  perspectiveRelaxedModerately: tr('Perspective: Relaxed Moderately'),
  perspectiveRelaxed: tr('Perspective: Relaxed'),
  perspectiveContrastingLeftFacing: tr('Perspective: Contrasting Left'),
  perspectiveContrastingRightFacing: tr('Perspective: Contrasting Right'),
  perspectiveHeroicExtremeLeftFacing: tr('Perspective: Extreme Left'),
  perspectiveHeroicExtremeRightFacing: tr('Perspective: Extreme Right'),
  obliqueTopLeft: tr('Oblique: Top Left'),
  obliqueTopRight: tr('Oblique: Top Right'),
  obliqueBottomLeft: tr('Oblique: Bottom Left'),
  obliqueBottomRight: tr('Oblique: Bottom Right'),
});

/**
 * Exists only as a choice in the pane: `edgeFields` writes null in its place, and shows it where
 * an object has no bevel.
 */
export const noBevel = 'none';

/**
 * One list for both top and bottom. The keys are written as the bevel's `preset`.
 */
export const bevels = named({
  [noBevel]: tr('No Bevel'),
  circle: tr('Round'),
  relaxedInset: tr('Relaxed Inset'),
  cross: tr('Cross'),
  coolSlant: tr('Cool Slant'),
  angle: tr('Angle'),
  softRound: tr('Soft Round'),
  convex: tr('Convex'),
  slope: tr('Slope'),
  divot: tr('Divot'),
  riblet: tr('Riblet'),
  hardEdge: tr('Hard Edge'),
  artDeco: tr('Art Deco'),
});

/**
 * Shown where an object names no material. Unlike `noBevel`, it is written as it is when someone
 * chooses it.
 */
export const usualMaterial = 'warmMatte';

/**
 * The computed key ties the default to its entry, so the two can't drift apart.
 */
export const materials = named({
  matte: tr('Matte'),
  [usualMaterial]: tr('Warm Matte'),
  plastic: tr('Plastic'),
  metal: tr('Metal'),
  dkEdge: tr('Dark Edge'),
  softEdge: tr('Soft Edge'),
  flat: tr('Flat'),
  powder: tr('Powder'),
  translucentPowder: tr('Translucent Powder'),
  clear: tr('Clear'),
  softmetal: tr('Soft Metal'),
});

/**
 * Shown where an object names no light; choosing it writes it like any other.
 */
export const usualLight = 'threePt';

/**
 * The keys are written as `lightRig`. 'flat' is also a key among the materials, but the lists are
 * used apart, so the two don't meet.
 */
export const lights = named({
  [usualLight]: tr('Three Point'),
  balanced: tr('Balanced'),
  soft: tr('Soft'),
  harsh: tr('Harsh'),
  flood: tr('Flood'),
  contrasting: tr('Contrasting'),
  morning: tr('Morning'),
  sunrise: tr('Sunrise'),
  sunset: tr('Sunset'),
  chilly: tr('Chilly'),
  freezing: tr('Freezing'),
  flat: tr('Flat'),
  twoPt: tr('Two Point'),
  glow: tr('Glow'),
  brightRoom: tr('Bright Room'),
});

/** With a name of another program's choice where the list has none for it. */
export const withOwn = (names: Names, value: string | undefined): Names =>
  value === undefined || names.some(each => each.value === value)
    ? names
    : [...names, { value, label: value }];
