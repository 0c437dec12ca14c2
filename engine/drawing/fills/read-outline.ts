// Reads a line: around a shape, along a path or around letters.
import { attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { oneOf, percentAttr } from '#drawing/model/attribute-values.ts';
import type { DashStop, LineEnd, Outline } from '#drawing/model/paint.ts';
import { emuPerPoint } from '#types/units.ts';
import { fillElementOf, readFill, readGradientDirection, readGradientStops } from './read-fill.ts';

/** What a line element (`ln`, `lnL` …) states; an empty record for one that states nothing. */
export function readOutline(line: XmlNode | undefined, context: ColorContext = {}): Outline {
  if (line === undefined) return {};
  // Checked against undefined below, so a stated width of 0 is kept and can override a wider line
  // beneath.
  const width = numberAttr(line, 'w');
  const cap = oneOf(attrIfAny(line, 'cap'), ['flat', 'rnd', 'sq']);
  const compound = oneOf(attrIfAny(line, 'cmpd'), ['sng', 'dbl', 'thickThin', 'thinThick', 'tri']);
  const alignment = oneOf(attrIfAny(line, 'algn'), ['ctr', 'in']);
  const dashes = readDashes(child(line, 'custDash'));
  const dashStyle = attrIfAny(child(line, 'prstDash'), 'val');
  // Passed on as the file's raw number, neither turned into points nor into a share.
  const miterLimit = numberAttr(child(line, 'miter'), 'lim');
  // Should several joins be stated, round comes before bevel and bevel before miter. With none the
  // result is undefined, and no key is written.
  const join = child(line, 'round')
    ? 'round'
    : child(line, 'bevel')
      ? 'bevel'
      : child(line, 'miter') && 'miter';
  const headEnd = readEnd(child(line, 'headEnd'));
  const tailEnd = readEnd(child(line, 'tailEnd'));
  // Only what the line states gets a key. `outlineWith` depends on this, as each key present here
  // hides the one below it.
  return {
    ...readPaint(line, context),
    ...(width !== undefined && { widthPt: width / emuPerPoint }),
    ...(dashStyle && { dashStyle }),
    ...(dashes && { customDash: dashes }),
    ...(cap && { lineCap: cap }),
    ...(join && { lineJoin: join }),
    ...(miterLimit !== undefined && { miterLimit }),
    ...(compound && { compound }),
    ...(alignment && { alignment }),
    ...(headEnd && { headEnd }),
    ...(tailEnd && { tailEnd }),
  };
}

/**
 * Gives keys from `paintKeys` only, or none when no paint can be read, so that the paint of a line
 * below can show through.
 */
function readPaint(line: XmlNode, context: ColorContext): Outline {
  const paint = fillElementOf(line);
  switch (paint?.name) {
    case 'noFill':
      return { none: true };
    case 'solidFill': {
      const color = readColor(paint, context);
      return color === undefined ? {} : { color };
    }
    case 'gradFill': {
      const gradientStops = readGradientStops(paint, context);
      const { gradientAngle } = readGradientDirection(paint);
      // The stops come sorted, so this is the color at the lowest position. It stands in for the
      // gradient wherever only a single color is used.
      const color = gradientStops[0]?.color;
      return {
        ...(color && { color, gradientStops }),
        ...(gradientAngle !== undefined && { gradientAngle }),
      };
    }
    case 'pattFill': {
      // The whole pattern is kept, with its foreground beside it as the single color.
      const pattern = readFill(paint, context);
      return { ...(pattern && { pattern, color: pattern.patternForeground }) };
    }
    default:
      return {};
  }
}

function readDashes(list: XmlNode | undefined): DashStop[] | undefined {
  if (list === undefined) return undefined;
  const stops = children(list, 'ds').map(each => ({
    dash: percentAttr(each, 'd') ?? 0,
    space: percentAttr(each, 'sp') ?? 0,
  }));
  // A list without stops counts as no custom dashes. A stop's missing dash or space becomes 0.
  return stops.length > 0 ? stops : undefined;
}

function readEnd(end: XmlNode | undefined): LineEnd | undefined {
  // An end without a known type is dropped along with its width and length. 'none' is a type of
  // its own and is kept, so a line can take away an arrowhead that the line below has.
  const type = oneOf(attrIfAny(end, 'type'), ['none', 'triangle', 'stealth', 'diamond', 'oval', 'arrow']);
  if (type === undefined) return undefined;
  const width = oneOf(attrIfAny(end, 'w'), ['sm', 'med', 'lg']);
  const length = oneOf(attrIfAny(end, 'len'), ['sm', 'med', 'lg']);
  return { type, ...(width && { w: width }), ...(length && { len: length }) };
}

/**
 * These keys describe one paint together. If any is set on the upper line, all are removed from
 * the lower one; otherwise a solid color laid over a gradient would keep the gradient's stops. So
 * `{ color }` over `{ gradientStops, widthPt: 2 }` keeps only the width from below.
 */
const paintKeys = ['none', 'color', 'gradientStops', 'gradientAngle', 'pattern'] as const;

/** One line over another: what `own` states wins, and its paint replaces the other's paint as a whole. */
export const outlineWith = (own: Outline, below: Outline): Outline => ({
  ...(paintKeys.some(key => own[key] !== undefined) ? withoutPaint(below) : below),
  ...own,
});

/** The same over the line of a style: `styleKeys` names what that gave. */
export function outlineOver(own: Outline, below: Outline | undefined): Outline {
  // With no style line there is nothing to name, and the line comes back as it is.
  if (below === undefined) return own;
  const whole = outlineWith(own, below);
  // Keys of the merged line that `own` lacks must come from below. With `{ widthPt: 2 }` over `{
  // color, widthPt: 1 }` that is `color` alone. `styleKeys` itself is left out because it is a
  // record about the line, not a property of it.
  const styleKeys = Object.keys(whole).filter(key => !Object.hasOwn(own, key) && key !== 'styleKeys');
  return { ...whole, ...(styleKeys.length > 0 && { styleKeys }) };
}

function withoutPaint(outline: Outline): Outline {
  // Builds a new record, so the style's line, which other shapes may share, isn't changed.
  return Object.fromEntries(
    Object.entries(outline).filter(([key]) => !(paintKeys as readonly string[]).includes(key)),
  );
}
