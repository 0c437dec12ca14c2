// Fill, lines, corners and shadow of a box, as shapes have them.
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import type { OuterShadow } from '#drawing/model/effects.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { colorOf, colorOpacity, normalizeColor } from '#pptx/generate/css/colors.ts';
import { dataUrlImage, numericCss, pxToPptx, type StyleMap } from '#pptx/generate/css/declarations.ts';
import { type Box, borderWidth, lengthIn } from './layout/box.ts';

/**
 * What decorationOf finds out about one box. The painter takes lineWidthPx out to shrink the frame
 * and hands the rest on as fields of the shape.
 */
export interface Decoration {
  readonly fill: Fill;
  readonly outline: Outline;
  readonly shadow?: OuterShadow;
  readonly autoShapeType: string;
  /**
   * The adj of a rounded rectangle, in 100,000ths of the shorter side.
   */
  readonly shapeAdjustments?: Readonly<Record<string, number>>;
  /** Its line lies on the edge here, and within the box in a browser. */
  readonly lineWidthPx: number;
}

/** The fill of a box; nothing when what lies behind it shows. */
export function fillOf(css: StyleMap, opacity = 1): Fill | undefined {
  // Tried in this order: picture, gradient, plain color. What can't be read as one falls through
  // to the next, so a box with an unreadable gradient still gets its background-color.
  const background = css['background-image'] ?? css.background ?? '';
  const picture = dataUrlImage(/url\(\s*["']?([^"')]+)["']?\s*\)/.exec(background)?.[1]);
  if (picture)
    return { type: 'picture', imageData: picture.imageBase64, imageContentType: picture.imageContentType };
  const gradient = gradientOf(background, opacity);
  if (gradient) return gradient;
  const color = colorOf(css['background-color'] ?? css.background, opacity);
  return color === undefined ? undefined : { type: 'solid', color };
}

/**
 * In degrees as CSS counts them: 0 points up, and they grow clockwise.
 */
const sides: Readonly<Record<string, number>> = {
  'to top': 0,
  'to top right': 45,
  'to right': 90,
  'to bottom right': 135,
  'to bottom': 180,
  'to bottom left': 225,
  'to left': 270,
  'to top left': 315,
};

function gradientOf(background: string, opacity: number): Fill | undefined {
  // Lets one pair of parentheses stand within the gradient's own, so that a stop such as
  // rgba(0,0,0,.5) doesn't end it early.
  const [, kind, list] = /(linear|radial)-gradient\(((?:[^()]|\([^()]*\))*)\)/.exec(background) ?? [];
  if (!kind || !list) return undefined;
  // Splits at commas outside of parentheses: “90deg, rgba(0,0,0,.5) 0%, #fff” gives three pieces,
  // not six.
  const pieces = list.match(/(?:[^,(]|\([^)]*\))+/g)!.map(piece => piece.trim());
  // The direction is no color and drops out here. With fewer than two colors left there is no
  // gradient, and fillOf goes on to the plain color.
  const colors = pieces.filter(piece => normalizeColor(piece) || /transparent/.test(piece));
  if (colors.length < 2) return undefined;
  const stops = colors.map((piece, index) => {
    const place = /([\d.]+)%\s*$/.exec(piece)?.[1];
    const isClear = /^transparent/.test(piece);
    // A clear stop borrows the color of the one before it, or of the second when it comes first.
    // From transparent to red thus runs from clear red to red and doesn't pass through another
    // color on the way.
    const color = isClear ? (normalizeColor(colors[index === 0 ? 1 : index - 1]) ?? '#FFFFFF') : piece;
    // Stops without a percentage are spread evenly by their index: three of them lie at 0, 0.5 and
    // 1.
    return {
      position: place === undefined ? index / (colors.length - 1) : Number(place) / 100,
      color:
        colorOf(color, opacity) && !isClear
          ? colorOf(color, opacity)!
          : `${normalizeColor(color) ?? '#FFFFFF'}|alpha=0`,
    };
  });
  if (kind === 'radial') return { type: 'gradient', gradientStops: stops, gradientPath: 'circle' };
  // May be a color when no direction is given; then neither pattern fits and the 180 of “to
  // bottom” holds.
  const [first = ''] = pieces;
  const turn = /^(-?[\d.]+)deg/.exec(first)?.[1];
  // A browser counts from the bottom up, a shape from left to right.
  const angle = (turn === undefined ? (sides[first.replace(/\s+/g, ' ')] ?? 180) : Number(turn)) - 90;
  // The second remainder keeps the angle from being negative: “to top” gives 0 − 90 = −90 and so
  // 270, “to bottom” 180 − 90 = 90.
  return { type: 'gradient', gradientStops: stops, gradientAngle: ((angle % 360) + 360) % 360 };
}

const sideNames = ['top', 'right', 'bottom', 'left'] as const;
export type Side = (typeof sideNames)[number];

/**
 * From the most specific declaration to the least; the first that is there wins, whatever the
 * others say.
 */
const borderColor = (css: StyleMap, side: Side): string | undefined =>
  css[`border-${side}-color`] ?? css[`border-${side}`] ?? css['border-color'] ?? css.border;

/** The lines on single sides, where not all four are the same. */
export function edgesOf({ style: { css }, width, height }: Box, opacity: number) {
  const lines = sideNames.map(side => ({
    side,
    thickness: borderWidth(css, side),
    color: colorOf(borderColor(css, side), opacity),
  }));
  const [first] = lines as [(typeof lines)[number]];
  // Four equal lines give an empty list, which tells decorationOf to draw them as the outline of
  // the shape.
  if (lines.every(({ thickness, color }) => thickness === first.thickness && color === first.color))
    return [];
  return lines.flatMap(({ side, thickness, color }) => {
    if (thickness === 0 || !color) return [];
    const isLevel = side === 'top' || side === 'bottom';
    // Places count from the box's own corner, and lines lie inside of it: a right line of 4 on a
    // box of 200 by 100 starts at 196 and is 4 wide and 100 high.
    return {
      color,
      left: side === 'right' ? width - thickness : 0,
      top: side === 'bottom' ? height - thickness : 0,
      width: isLevel ? width : thickness,
      height: isLevel ? thickness : height,
    };
  });
}

/** What makes a box a shape; nothing when it only holds others. */
export function decorationOf(box: Box, opacity: number): Decoration | undefined {
  const { css } = box.style;
  const fill = fillOf(css, opacity);
  // Lines that differ are drawn one by one by the painter, so the shape gets none, or they would
  // show twice. Otherwise the top line speaks for all four.
  const lineWidthPx = edgesOf(box, opacity).length > 0 ? 0 : borderWidth(css, 'top');
  const lineColor = lineWidthPx > 0 ? colorOf(borderColor(css, 'top'), opacity) : undefined;
  // A shadow alone doesn't make a shape: without fill and outline the box counts as a mere holder
  // of others.
  if (!fill && !lineColor) return undefined;
  const shadow = shadowOf(css, opacity);
  const dashed = /\b(dashed|dotted)\b/.exec(`${css.border} ${css['border-style']}`)?.[1];
  return {
    fill: fill ?? { type: 'none' },
    outline: lineColor
      ? {
          color: lineColor,
          widthPt: pxToPptx(lineWidthPx),
          ...(dashed && { dashStyle: dashed === 'dotted' ? 'sysDot' : 'dash' }),
        }
      : { none: true },
    ...(shadow && { shadow }),
    ...formOf(css, box),
    lineWidthPx: lineColor ? lineWidthPx : 0,
  };
}

function formOf(
  css: StyleMap,
  { width, height }: Box,
): Pick<Decoration, 'autoShapeType' | 'shapeAdjustments'> {
  const shorter = Math.min(width, height);
  // The first radius stands for all corners.
  const [first] = (css['border-radius'] ?? '').split(/\s+/);
  const radius = lengthIn(first, shorter) ?? 0;
  if (radius <= 0 || shorter <= 0) return { autoShapeType: 'rect' };
  // Half a pixel is allowed for rounding. With 50% a box becomes an ellipse whatever its sides;
  // with 20px one of 40 by 40 does, while one of 100 by 40 stays a roundRect with an adj of
  // 50,000. A radius of 8px on that box gives 8 / 40, so 20,000.
  const isRound = radius >= shorter / 2 - 0.5;
  if (isRound && (first!.endsWith('%') || Math.abs(width - height) < 1)) return { autoShapeType: 'ellipse' };
  return {
    autoShapeType: 'roundRect',
    shapeAdjustments: { adj: Math.round((Math.min(radius, shorter / 2) / shorter) * 100_000) },
  };
}

/** The first shadow that falls outward. */
function shadowOf(css: StyleMap, opacity: number): OuterShadow | undefined {
  const text = css['box-shadow'] ?? '';
  if (text === '' || text === 'none' || text.includes('inset')) return undefined;
  const [first = ''] = text.match(/(?:[^,(]|\([^)]*\))+/) ?? [];
  // Colors go before numbers are looked for, or the digits of rgba(0,0,0,.2) would be taken for
  // lengths. “0 4px 12px rgba(0,0,0,.2)” leaves 0, 4 and 12; a fourth length, the spread, isn't
  // used.
  const lengths = first.replace(/(?:rgb|hsl)a?\([^)]*\)|#[\da-f]+/gi, '').match(/-?[\d.]+(?:px)?/g) ?? [];
  const [x = 0, y = 0, blur = 0] = lengths.map(length => numericCss(length));
  // CSS counts y downward, and so does the angle here: an offset of 0 and 4 falls straight down at
  // 90 degrees, one of −3 and −4 gives a distance of 5 at 233 degrees.
  return {
    ...evenShadow,
    color: normalizeColor(first) ?? '#000000',
    opacity: colorOpacity(first) * opacity,
    blurPt: pxToPptx(blur),
    distPt: pxToPptx(Math.hypot(x, y)),
    dirDeg: Math.round(((Math.atan2(y, x) * 180) / Math.PI + 360) % 360),
    alignment: 'ctr',
  };
}
