// The numbered styles, 1 to 48, by which charts take from the theme what they leave unstated. Every eight of them
// have the same weight; their place among the eight says which colors the series get (`#charts/marks/series-colors.ts`).
import { type ChartStyle, seriesColorName } from '#charts/chart.ts';
import { child, type XmlNode } from '#core/xml/node.ts';
import { type FormatScheme, numberedFill } from '#drawing/theme/format-scheme.ts';
import { numberOf, type ReadContext } from './looks.ts';

interface Weight {
  /** Which of the theme's fills series have. */
  readonly fill: number;
  readonly seriesLinePt: number;
  readonly axisLinePt: number;
  readonly markerSize: number;
}

const plain: Weight = { fill: 1, seriesLinePt: 2.25, axisLinePt: 0.75, markerSize: 5 };
const firm: Weight = { fill: 1, seriesLinePt: 3.75, axisLinePt: 0.75, markerSize: 9 };
const shaded: Weight = { fill: 3, seriesLinePt: 3.75, axisLinePt: 2, markerSize: 9 };
const heavy: Weight = { ...shaded, seriesLinePt: 5.25, markerSize: 13 };

const weights: readonly Weight[] = [plain, firm, shaded, heavy, firm, shaded];

/** Newer programs write a second number, a hundred higher, beside the one that counts. */
const styleNumber = (root: XmlNode): number =>
  numberOf(root, 'style') ?? numberOf(child(child(root, 'AlternateContent'), 'Fallback'), 'style') ?? 2;

export function readClassicStyle(root: XmlNode, context: ReadContext): ChartStyle {
  const stated = styleNumber(root);
  const number = stated >= 1 && stated <= 48 ? stated : 2;
  const { fill: index, ...weight } = weights[Math.floor((number - 1) / 8)]!;
  const fill = seriesFill(index, context.formats, context);
  return { number, ...weight, ...(fill && { fill }) };
}

/** Nothing where the series' plain color is all that the theme gives. */
function seriesFill(
  index: number,
  formats: FormatScheme | undefined,
  { colors }: ReadContext,
): ChartStyle['fill'] {
  const fill = formats && numberedFill(index, seriesColorName, formats, colors);
  return fill?.type === 'solid' && fill.color === seriesColorName ? undefined : fill;
}
