// The numbered styles, 1 to 48, by which charts take from the theme what they leave unstated. Every eight of them
// have the same weight; their place among the eight says which colors the series get (`series-colors.ts`).
import { type ChartStyle, seriesColorName } from '#charts/model/chart.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import { type FormatScheme, numberedFill } from '#drawing/theme/format-scheme.ts';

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

/** That of a number from 1 to 48; any other counts as 2. */
export function classicStyle(
  stated: number,
  formats: FormatScheme | undefined,
  colors: ColorContext,
): ChartStyle {
  const number = stated >= 1 && stated <= 48 ? Math.trunc(stated) : 2;
  const { fill: index, ...weight } = weights[Math.floor((number - 1) / 8)]!;
  const fill = seriesFill(index, formats, colors);
  return { number, ...weight, ...(fill && { fill }) };
}

/** Nothing where the series' plain color is all that the theme gives. */
function seriesFill(
  index: number,
  formats: FormatScheme | undefined,
  colors: ColorContext,
): ChartStyle['fill'] {
  const fill = formats && numberedFill(index, seriesColorName, formats, colors);
  return fill?.type === 'solid' && fill.color === seriesColorName ? undefined : fill;
}
