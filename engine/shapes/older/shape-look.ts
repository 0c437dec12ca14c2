// An older shape as the DrawingML properties that the shared painter takes.
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import type { GradientStop } from '#drawing/model/paint.ts';
import { emuPerPoint } from '#types/units.ts';
import { vmlAlpha, vmlColor } from './colors.ts';
import { element } from './elements.ts';
import { type VmlLineBox, vmlGeometry } from './geometry.ts';
import { linearOfOlder, uprightWithin } from './gradients.ts';
import { vmlStrokeDetails } from './strokes.ts';
import { vmlFlag, vmlFraction, vmlLength, vmlStyleOf } from './style.ts';
import { turnOfOlder } from './turn.ts';

type Maybe = XmlNode | undefined;

/**
 * Without an alpha the colour element stays empty, so the painter gets no transparency statement
 * at all instead of a full one.
 */
const color = (hex: string, alpha: number | undefined): XmlNode =>
  element('srgbClr', { val: hex }, alpha === undefined ? [] : [element('alpha', { val: String(alpha) })]);

const solid = (hex: string, alpha?: number): XmlNode => element('solidFill', {}, [color(hex, alpha)]);
const nothing = element('noFill');

/** An attribute of the shape or of its type. */
const inherited = (shape: XmlNode, type: Maybe, name: string) =>
  attrIfAny(shape, name) ?? attrIfAny(type, name);

/** Geometry, fill and line of a shape in a frame of that size in points. */
export function vmlShapeProperties(
  shape: XmlNode,
  shapetype: Maybe,
  width: number,
  height: number,
  line?: VmlLineBox,
): XmlNode {
  // The frame size goes along because the geometry is worked out for it; when no geometry comes
  // back, the element is left out and the other properties still stand.
  const geometry = vmlGeometry(shape, shapetype, { width, height });
  // A flip is written only when it is set, so a shape without a line box gets an xfrm with no
  // attributes. No offset or size is written here.
  const flips = { ...(line?.flipH && { flipH: '1' }), ...(line?.flipV && { flipV: '1' }) };
  return element('spPr', {}, [
    element('xfrm', flips),
    ...(geometry ? [geometry] : []),
    vmlFill(shape, shapetype),
    vmlLine(shape, shapetype),
    ...vmlShadow(shape),
  ]);
}

/**
 * The shape's own fill element replaces the type's as a whole, attribute by attribute nothing is
 * merged: if it names no colour, the fillcolor attributes are asked next, not the type's fill
 * element.
 */
function vmlFill(shape: XmlNode, shapetype: Maybe): XmlNode {
  const fill = child(shape, 'fill') ?? child(shapetype, 'fill');
  // The shape's flag overrules the type's, which counts as on when missing. The fill element can
  // only switch off: filled="f" with on="t" still gives no fill.
  const filled = vmlFlag(shape, 'filled', vmlFlag(shapetype, 'filled', true)) && vmlFlag(fill, 'on', true);
  const named = attrIfAny(fill, 'color') ?? inherited(shape, shapetype, 'fillcolor');
  // This comes before the colour is read, since "none" would otherwise end in the white that
  // stands for a missing or unreadable colour.
  if (!filled || shape.name === 'line' || named?.trim().toLowerCase() === 'none') return nothing;
  const first = vmlColor(named) ?? 'FFFFFF';
  const alpha = vmlAlpha(attrIfAny(fill, 'opacity'));
  const type = attrIfAny(fill, 'type')?.toLowerCase();
  // Other kinds of fill, such as tile or pattern, are painted in the first colour alone. Past this
  // line the fill element must exist, as the type was read from it.
  if (type !== 'gradient' && type !== 'gradientradial') return solid(first, alpha);
  return gradient(shape, fill!, first, alpha);
}

function gradient(shape: XmlNode, fill: XmlNode, first: string, alpha: number | undefined): XmlNode {
  const last = vmlColor(attrIfAny(fill, 'color2')) ?? 'FFFFFF';
  // Each entry is a place and a colour with space between, entries parted by semicolons; "32768f"
  // as a place gives 0.5. An entry with either half unreadable is dropped, which also clears the
  // one empty entry that a missing attribute leaves.
  const listed = (attrIfAny(fill, 'colors') ?? '').split(';').flatMap(each => {
    const [place, named] = each.trim().split(/\s+/);
    const [position, hex] = [vmlFraction(place), vmlColor(named)];
    return position === undefined || hex === undefined ? [] : [{ position, color: hex }];
  });
  const ends = [
    { position: 0, color: first },
    { position: 1, color: last },
  ];
  // Listed stops replace the two end colours, but only from two on, as a single stop makes no
  // gradient. The focus goes on in percent: "50%" is read as 0.5 and passed as 50. An angle that
  // can't be read counts as 0.
  const drawn = linearOfOlder({
    stops: listed.length > 1 ? listed : ends,
    angle: Number.parseFloat(attrIfAny(fill, 'angle') ?? '0') || 0,
    focus: (vmlFraction(attrIfAny(fill, 'focus')) ?? 0) * 100,
    turns: vmlFlag(fill, 'rotate', false),
  });
  // Stops and angle below come from this result, which takes account of the shape's turn and
  // mirroring, while rotWithShape still comes from the gradient as first drawn.
  const upright = uprightWithin(drawn, turnOfOlder(vmlStyleOf(shape)));
  // Places count in 100000ths, so 0.5 becomes 50000. The fill's one opacity goes on every stop.
  const stop = ({ position, color: hex }: GradientStop) =>
    element('gs', { pos: String(Math.round(position * 100_000)) }, [color(hex, alpha)]);
  // Angles count in 60000ths of a degree: 90 degrees become 5400000.
  return element('gradFill', { rotWithShape: drawn.gradientRotateWithShape ? '1' : '0' }, [
    element('gsLst', {}, upright.gradientStops!.map(stop)),
    element('lin', { ang: String(Math.round(upright.gradientAngle! * 60_000)), scaled: '1' }),
  ]);
}

/** The line around a shape or around stretched letters: black and thin unless it says otherwise. */
export function vmlStroke(
  shape: XmlNode,
  shapetype: Maybe,
): { readonly width: number; readonly hex: string } | undefined {
  // As with fills, the shape's own stroke element hides the type's entirely. vmlLine picks the
  // element the same way, so both must change together.
  const stroke = child(shape, 'stroke') ?? child(shapetype, 'stroke');
  const isDrawn =
    vmlFlag(shape, 'stroked', vmlFlag(shapetype, 'stroked', true)) && vmlFlag(stroke, 'on', true);
  if (!isDrawn) return undefined;
  // The first attribute present is the one that is read: an unreadable weight on the stroke
  // element ends at 0.75 without a look at strokeweight. A bare "1" counts as a pixel and gives
  // 0.75 points.
  return {
    hex: vmlColor(attrIfAny(stroke, 'color') ?? inherited(shape, shapetype, 'strokecolor')) ?? '000000',
    width: vmlLength(attrIfAny(stroke, 'weight') ?? inherited(shape, shapetype, 'strokeweight')) ?? 0.75,
  };
}

function vmlLine(shape: XmlNode, shapetype: Maybe): XmlNode {
  const drawn = vmlStroke(shape, shapetype);
  // A missing line is stated as a line without fill, not left out.
  if (!drawn) return element('ln', {}, [nothing]);
  const stroke = child(shape, 'stroke') ?? child(shapetype, 'stroke');
  const details = vmlStrokeDetails(stroke);
  // The default of 0.75 points becomes 9525 EMU. The fill has to come first among the children,
  // with dash, join and line ends behind it, as DrawingML sets their order.
  return element('ln', { w: String(Math.round(drawn.width * emuPerPoint)), ...details.attributes }, [
    solid(drawn.hex, vmlAlpha(attrIfAny(stroke, 'opacity'))),
    ...details.children,
  ]);
}

/** The shadow that a shape casts, and how far it lies beside the shape. */
function shadowOf(shape: XmlNode) {
  // Only the shape itself is asked, not its type, and unlike fill and stroke a shadow is off until
  // its flag says on.
  const shadow = child(shape, 'shadow');
  if (!shadow || !vmlFlag(shadow, 'on', false)) return undefined;
  // Each part falls back to 2 points by itself: "5pt" gives 5 across and 2 down.
  const [x = 2, y = 2] = (attrIfAny(shadow, 'offset') ?? '2pt,2pt').split(',').map(vmlLength);
  return { shadow, x, y };
}

function vmlShadow(shape: XmlNode): XmlNode[] {
  const cast = shadowOf(shape);
  if (!cast) return [];
  const { shadow, x, y } = cast;
  // An offset of 2 and 2 points is 2.83 points long, or 35921 EMU.
  const distance = Math.round(Math.hypot(x, y) * emuPerPoint);
  // With y counting downwards the angle runs clockwise from the right. Adding 360 lifts negative
  // angles: a shadow straight up has -90, which becomes 270 and is written as 16200000.
  const direction = ((((Math.atan2(y, x) * 180) / Math.PI) % 360) + 360) % 360;
  return [
    element('effectLst', {}, [
      element(
        'outerShdw',
        { dist: String(distance), dir: String(Math.round(direction * 60000)), algn: 'ctr' },
        [color(vmlColor(attrIfAny(shadow, 'color')) ?? '808080', vmlAlpha(attrIfAny(shadow, 'opacity')))],
      ),
    ]),
  ];
}

/**
 * Empty places stay undefined instead of being dropped, so later numbers keep their position and
 * the defaults of the callers fill the gaps.
 */
const numbers = (shape: string | undefined): (number | undefined)[] =>
  (shape ?? '').split(',').map(each => (each.trim() === '' ? undefined : Number.parseFloat(each)));

/** In points, on each side of a frame. */
export interface Overhang {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** How far a shape's shadow reaches beyond its frame: in a line of text it has room of its own. */
export function vmlShadowExtent(shape: XmlNode, width: number, height: number): Overhang | undefined {
  const cast = shadowOf(shape);
  if (!cast) return undefined;
  const { shadow, x, y } = cast;
  const [across = 0, down = 0] = numbers(attrIfAny(shadow, 'origin'));
  // Only the first and fourth numbers count, the scales across and down; the skipped ones don't
  // affect the extent.
  const [wider = 1, , , higher = 1] = numbers(attrIfAny(shadow, 'matrix'));
  // The shadow grows from its origin, which counts from the middle in shares of the frame.
  const left = x + (0.5 + across) * width * (1 - wider);
  const top = y + (0.5 + down) * height * (1 - higher);
  // A frame 100 wide with x = 2, scale 1.2 and its origin in the middle: left is 2 + 50 * -0.2 =
  // -8, so the shadow sticks out 8 on the left and -8 + 120 - 100 = 12 on the right. A side that
  // ends within the frame gives 0, never less.
  return {
    left: Math.max(0, -left),
    top: Math.max(0, -top),
    right: Math.max(0, left + width * wider - width),
    bottom: Math.max(0, top + height * higher - height),
  };
}
