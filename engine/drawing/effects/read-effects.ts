// Reads shadows, glows, reflections and soft edges from an effect list.
import { attrIfAny, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { hexOf } from '#drawing/colors/color-spaces.ts';
import { parseCssColor, withTransforms } from '#drawing/colors/color-text.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { oneOf, percentAttr } from '#drawing/model/attribute-values.ts';
import type { Effects, FillOverlay, OuterShadow, Reflection } from '#drawing/model/effects.ts';
import type { ColorText, RectAlignment } from '#drawing/model/paint.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * The names that `algn` may hold on a shadow or a reflection; `placed` falls back to 'b' when
 * `oneOf` finds no match here.
 */
const alignments: readonly RectAlignment[] = ['tl', 't', 'tr', 'l', 'ctr', 'r', 'bl', 'b', 'br'];

/**
 * The effects of an element that holds an effect list (shape or text properties, an effect style), or of the list
 * itself. Nothing when there is no list: then a style may give effects. An empty list switches them off.
 */
export function readEffects(parent: XmlNode | undefined, context: ColorContext = {}): Effects | undefined {
  // A node named `effectLst` is taken as the list itself; for other nodes the list is looked up
  // among what they hold.
  const list = parent?.name === 'effectLst' ? parent : child(parent, 'effectLst');
  // The contents of an `effectDag` aren't read, but its presence gives an empty record instead of
  // undefined. The element then counts as having stated its effects, so a style's effects stay
  // out.
  if (list === undefined) return child(parent, 'effectDag') && {};
  const outer = child(list, 'outerShdw');
  const inner = child(list, 'innerShdw');
  // The preset keeps its distance in EMU, unlike the outer and inner shadows. `presetShadowCopies`
  // divides by `emuPerPoint` later, so converting here as well would shrink the distance twice.
  const preset = child(list, 'prstShdw');
  const glow = child(list, 'glow');
  const reflection = child(list, 'reflection');
  // Soft edge and blur are bare radii: a missing element and a missing radius both come out as 0,
  // and the `> 0` checks below then leave the key out.
  const softEdge = points(child(list, 'softEdge'), 'rad');
  const blur = points(child(list, 'blur'), 'rad');
  const overlay = readOverlay(child(list, 'fillOverlay'), context);
  // Spreading undefined or false adds no key, so a key stands here only for an effect that was
  // found. An empty list thus gives an empty record, which callers must keep apart from undefined.
  return {
    ...(outer && { shadow: readOuterShadow(outer, context) }),
    ...(inner && { innerShadow: { kind: 'innerShadow', ...tinted(inner, context), ...thrown(inner) } }),
    ...(preset && {
      presetShadow: {
        preset: attrIfAny(preset, 'prst') ?? 'shdw1',
        ...tinted(preset, context),
        distEmu: numberAttr(preset, 'dist', 0),
        dirDeg: degrees(preset, 'dir'),
      },
    }),
    ...(glow && { glow: { ...tinted(glow, context), radiusPt: points(glow, 'rad') } }),
    ...(reflection && { reflection: readReflection(reflection) }),
    ...(softEdge > 0 && { softEdgeRadiusPt: softEdge }),
    ...(blur > 0 && { blurRadiusPt: blur }),
    ...(overlay && { fillOverlay: overlay }),
  };
}

const blends = ['over', 'mult', 'screen', 'darken', 'lighten'] as const;

/**
 * An overlay without a readable fill gives nothing, whatever its blend says. A blend that is
 * missing or not in `blends` becomes 'over'.
 */
function readOverlay(overlay: XmlNode | undefined, context: ColorContext): FillOverlay | undefined {
  const fill = readFill(overlay, context);
  return fill && { blend: oneOf(attrIfAny(overlay, 'blend'), blends) ?? 'over', fill };
}

/**
 * An outer shadow shares color and throw with the inner one and adds scale, skew and alignment
 * from `placed`, which it shares with reflections.
 */
function readOuterShadow(shadow: XmlNode, context: ColorContext): OuterShadow {
  return { kind: 'outerShadow', ...tinted(shadow, context), ...thrown(shadow), ...placed(shadow) };
}

/**
 * What the file leaves out describes a plain fade: from full opacity at position 0 to none at
 * position 1, in the direction of 90 degrees.
 */
function readReflection(reflection: XmlNode): Reflection {
  return {
    blurPt: points(reflection, 'blurRad'),
    startOpacity: percentAttr(reflection, 'stA') ?? 1,
    startPosition: percentAttr(reflection, 'stPos') ?? 0,
    endOpacity: percentAttr(reflection, 'endA') ?? 0,
    endPosition: percentAttr(reflection, 'endPos') ?? 1,
    distancePt: points(reflection, 'dist'),
    directionDeg: degrees(reflection, 'dir'),
    fadeDirectionDeg: degrees(reflection, 'fadeDir', 90),
    ...placed(reflection),
  };
}

const thrown = (shadow: XmlNode) => ({
  blurPt: points(shadow, 'blurRad'),
  distPt: points(shadow, 'dist'),
  dirDeg: degrees(shadow, 'dir'),
});

/**
 * Scales fall back to 1, the unchanged size, and not to 0, which would flatten the effect to
 * nothing; skews fall back to 0.
 */
const placed = (effect: XmlNode) => ({
  scaleX: percentAttr(effect, 'sx') ?? 1,
  scaleY: percentAttr(effect, 'sy') ?? 1,
  skewXDeg: degrees(effect, 'kx'),
  skewYDeg: degrees(effect, 'ky'),
  alignment: oneOf(attrIfAny(effect, 'algn'), alignments) ?? 'b',
  rotateWithShape: booleanAttr(effect, 'rotWithShape') ?? true,
});

/** Color and opacity apart, since painters treat them apart. */
function tinted(effect: XmlNode, context: ColorContext): { color: ColorText; opacity: number } {
  // An effect whose color can't be read is still kept, as black.
  return splitOpacity(readColor(effect, context) ?? '#000000');
}

/** An opaque color and the opacity that it had; references lose their alpha steps to the opacity. */
export function splitOpacity(color: ColorText): { color: ColorText; opacity: number } {
  // A color that parses as CSS is split at once. What doesn't parse, such as a theme reference,
  // goes on to be taken apart as text below.
  const plain = parseCssColor(color);
  if (plain !== undefined) return { color: hexOf(plain.rgb), opacity: plain.alpha };
  // A reference is a name followed by steps, parted by '|'. From
  // `theme:accent1|tint=45000|alpha=50000` the color keeps `theme:accent1|tint=45000`, and the
  // alpha step alone goes into the opacity. The other steps keep their order.
  const [name = '', ...steps] = color.split('|');
  // Testing the start of the step catches every step whose name begins with `alpha`, such as
  // `alphaMod`, and not just `alpha` itself.
  const isAlpha = (step: string) => step.startsWith('alpha');
  const alphaSteps = steps.filter(isAlpha).map(step => {
    const [stepName = '', value] = step.split('=');
    return { name: stepName, value: Number(value) };
  });
  // The alpha steps are applied to black so that the shared color code works out their joint
  // result; only its alpha is used and the black is dropped. The `!` relies on a transformed CSS
  // color being parseable again.
  const { alpha } = parseCssColor(withTransforms('#000000', alphaSteps))!;
  return { color: [name, ...steps.filter(step => !isAlpha(step))].join('|'), opacity: alpha };
}

/**
 * Lengths are stored in EMU, 12,700 to a point, so 38100 becomes 3. A missing node or attribute
 * gives 0.
 */
function points(node: XmlNode | undefined, name: string): number {
  return numberAttr(node, name, 0) / emuPerPoint;
}

/**
 * Angles are stored in 60,000ths of a degree, so 5400000 becomes 90. The fallback is already in
 * degrees and must not be divided, which is why it isn't passed to `numberAttr`.
 */
function degrees(node: XmlNode, name: string, fallback = 0): number {
  const value = numberAttr(node, name);
  return value === undefined ? fallback : value / 60_000;
}
