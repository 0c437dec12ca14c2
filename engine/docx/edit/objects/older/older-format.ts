// The format of a drawn object in the older markup, which knows plain fills and gradients of two colors, lines and plain
// shadows. What it can't say comes as near as it can: for older programs, which show this version.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { setVmlStyle, vmlStyle } from '#docx/edit/objects/vml-style.ts';
import { hexOf } from '#drawing/colors/color-spaces.ts';
import { parseCssColor, resolveColorText } from '#drawing/colors/color-text.ts';
import type { OuterShadow } from '#drawing/model/effects.ts';
import type { ColorText, Fill, LineEnd, Outline } from '#drawing/model/paint.ts';
import type { ThemeColors } from '#drawing/theme/theme-scheme.ts';
import type { ObjectFormat } from '#shapes/format/object-format.ts';
import { olderGradient, uprightWithin } from '#shapes/older/gradients.ts';
import { turnOfOlder } from '#shapes/older/turn.ts';

/** Which sides of a format are written. */
export type FormatSide = 'fill' | 'outline' | 'shadow' | 'textBody';

/** Has a `v:` shape say of these sides what a format says. */
export function writeOlderFormat(
  shape: LosslessNode,
  format: ObjectFormat,
  colors: ThemeColors,
  sides: ReadonlySet<FormatSide>,
): void {
  // A line encloses no area, so its fill is passed over even when asked for. Sides that aren't in
  // the set keep what the shape already says.
  if (sides.has('fill') && !hasLocalName(shape, 'line')) writeFill(shape, format.fill, colors);
  if (sides.has('outline')) writeStroke(shape, format.outline, colors);
  if (sides.has('shadow')) writeShadow(shape, format.shadow, colors);
  if (sides.has('textBody')) writeTextBody(shape, format);
}

interface Paint {
  readonly color: string;
  /** Missing when opaque. */
  readonly opacity?: string;
}

const percent = (share: number) => `${Math.round(share * 100)}%`;

/**
 * Multiplies the color's own alpha by the opacity given: 0.5 and 0.5 make "25%". Gives undefined
 * when the color is missing or can't be resolved, and callers then leave out what depends on it.
 */
function paintOf(color: ColorText | undefined, colors: ThemeColors, opacity = 1): Paint | undefined {
  const css = parseCssColor(resolveColorText(color, colors) ?? '');
  if (css === undefined) return undefined;
  const shown = css.alpha * opacity;
  return { color: hexOf(css.rgb), ...(shown < 1 && { opacity: percent(shown) }) };
}

/** Puts the element that says more than the shape's attributes in the place of the one that was there. */
function putDetails(
  shape: LosslessNode,
  name: string,
  details: Readonly<Record<string, string | undefined>>,
): void {
  // Undefined details are dropped. When none remain, the old element goes and no new one is made,
  // so an empty record is the way to remove it.
  const said = Object.entries(details).filter((entry): entry is [string, string] => entry[1] !== undefined);
  const kept = shape.children.filter(each => typeof each === 'string' || !hasLocalName(each, name));
  const made = said.length > 0 ? [create(`v:${name}`, Object.fromEntries(said))] : [];
  // The new element goes in front of the other children, which keep their order, text between them
  // included.
  opened(shape).children = [...made, ...kept];
}

/** The color that a fill of any kind looks most like, and the other end of a gradient. */
function endsOf(fill: Fill): readonly (ColorText | undefined)[] {
  // With a single stop both ends are the same color; with none, both are undefined.
  if (fill.type === 'gradient') return [fill.gradientStops?.[0]?.color, fill.gradientStops?.at(-1)?.color];
  return [fill.type === 'pattern' ? fill.patternForeground : fill.color];
}

/**
 * Plain and pattern fills give only one end, so `last` is missing and no gradient is written. One
 * left from before goes with the old fill element.
 */
function writeFill(shape: LosslessNode, fill: Fill | undefined, colors: ThemeColors): void {
  const [first, last] = fill ? endsOf(fill).map(color => paintOf(color, colors)) : [];
  setAttribute(shape, 'filled', fill && fill.type !== 'none' ? 't' : 'f');
  if (first) setAttribute(shape, 'fillcolor', first.color);
  // The turn is read from the shape's style, so a new rotation has to be written there first. The
  // opacity comes last and overrides one from the gradient.
  putDetails(shape, 'fill', {
    ...(fill && last && olderGradient(uprightWithin(fill, turnOfOlder(vmlStyle(shape))), last.color)),
    opacity: first?.opacity,
  });
}

/**
 * A style that isn't listed gives undefined, and the attribute is left out.
 */
const dashes: Readonly<Record<string, string>> = {
  sysDash: 'shortdash',
  sysDot: 'shortdot',
  sysDashDot: 'shortdashdot',
  sysDashDotDot: 'shortdashdotdot',
  dot: 'dot',
  dash: 'dash',
  lgDash: 'longdash',
  dashDot: 'dashdot',
  lgDashDot: 'longdashdot',
  lgDashDotDot: 'longdashdotdot',
};
/**
 * A single line needs no attribute. The triple one is handled in writeStroke.
 */
const compounds = {
  sng: undefined,
  dbl: 'thinThin',
  thickThin: 'thickThin',
  thinThick: 'thinThick',
} as const;
const arrows: Readonly<Record<string, string>> = {
  triangle: 'block',
  stealth: 'classic',
  diamond: 'diamond',
  oval: 'oval',
  arrow: 'open',
};
const widths = { sm: 'narrow', med: undefined, lg: 'wide' } as const;
const lengths = { sm: 'short', med: undefined, lg: 'long' } as const;
const caps = { flat: 'flat', sq: 'square', rnd: 'round' } as const;

/**
 * Example: a large triangle of medium length at the end gives endarrow "block" and endarrowwidth
 * "wide", and no length, since medium is left unsaid.
 */
const arrowDetails = (side: 'start' | 'end', end: LineEnd | undefined) => ({
  [`${side}arrow`]: end && arrows[end.type],
  [`${side}arrowwidth`]: end?.w && widths[end.w],
  [`${side}arrowlength`]: end?.len && lengths[end.len],
});

function writeStroke(shape: LosslessNode, line: Outline | undefined, colors: ThemeColors): void {
  if (!line || line.none) {
    // Only switches the line off. Its color, weight and details stay in the markup.
    setAttribute(shape, 'stroked', 'f');
    return;
  }
  const paint = paintOf(line.color ?? line.gradientStops?.[0]?.color, colors);
  // A shape is stroked unless it says otherwise, so an "f" from before has to go.
  removeAttribute(shape, 'stroked');
  if (paint) setAttribute(shape, 'strokecolor', paint.color);
  if (line.widthPt !== undefined) setAttribute(shape, 'strokeweight', `${line.widthPt}pt`);
  const { compound } = line;
  putDetails(shape, 'stroke', {
    dashstyle: line.dashStyle && dashes[line.dashStyle],
    linestyle: compound && (compound === 'tri' ? 'thickBetweenThin' : compounds[compound]),
    joinstyle: line.lineJoin,
    endcap: line.lineCap && caps[line.lineCap],
    ...arrowDetails('start', line.headEnd),
    ...arrowDetails('end', line.tailEnd),
    opacity: paint?.opacity,
  });
}

function writeShadow(shape: LosslessNode, shadow: OuterShadow | undefined, colors: ThemeColors): void {
  const paint = shadow && paintOf(shadow.color, colors, shadow.opacity);
  // Without a color that resolves there is no shadow to write, and an old one is removed.
  if (!shadow || !paint) {
    putDetails(shape, 'shadow', {});
    return;
  }
  const angle = (shadow.dirDeg * Math.PI) / 180;
  // Rounds to hundredths, which also turns the tiny remainder of a cosine at 90 degrees into 0.
  // Example: 3 points at 45 degrees give "2.12pt,2.12pt", right and down.
  const along = (share: number) => `${Math.round(shadow.distPt * share * 100) / 100}pt`;
  putDetails(shape, 'shadow', {
    on: 't',
    color: paint.color,
    opacity: paint.opacity,
    offset: `${along(Math.cos(angle))},${along(Math.sin(angle))}`,
  });
}

function writeTextBody(shape: LosslessNode, format: ObjectFormat): void {
  const box = shape.children.find(each => typeof each !== 'string' && hasLocalName(each, 'textbox'));
  // Without a text box neither the margins nor the alignment are written.
  if (typeof box !== 'object') return;
  const { marginLeftPt: left, marginTopPt: top, marginRightPt: right, marginBottomPt: bottom } = format;
  // A side that isn't given leaves its slot empty, so a left margin of 3 alone gives "3pt,,,". A
  // margin of 0 counts as given and is written as "0pt".
  const insets = [left, top, right, bottom].map(points => (points === undefined ? '' : `${points}pt`));
  if (insets.some(Boolean)) setAttribute(box, 'inset', insets.join(','));
  // The alignment belongs in the style of the shape, not of the box.
  if (format.verticalAlign) setVmlStyle(shape, { 'v-text-anchor': format.verticalAlign });
}
