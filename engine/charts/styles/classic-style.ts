// The numbered styles, 1 to 48, by which charts take from the theme what they leave unstated. Every eight of them
// have the same weight; their place among the eight says which colors the series get (`series-colors.ts`).
import { type ChartStyle, seriesColorName } from '#charts/model/chart.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { type FormatScheme, numberedFill } from '#drawing/theme/format-scheme.ts';
import { changed } from './series-colors.ts';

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
  return { number, ...weight, lineColor: isDark(number) ? '#D9D9D9' : '#868686', ...(fill && { fill }) };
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

/** The last eight styles write in a light color on a dark ground. */
const isDark = (number: number): boolean => number > 40;

export interface StyleGround {
  readonly text: string;
  readonly area?: Fill;
  readonly plot?: Fill;
}

/** What a style writes with, and what it lays behind the chart and its plot; most lay nothing there. */
export function styleGround(number: number, slots: ColorsBySlot): StyleGround {
  const [dark = '#000000', light = '#FFFFFF'] = [slots.dk1, slots.lt1];
  const tinted = (color: string) => ({
    type: 'solid' as const,
    color: changed(color, { name: 'tint', value: 20_000 }),
  });
  if (isDark(number)) return { text: light, area: { type: 'solid', color: dark } };
  if (number <= 32) return { text: dark };
  const accent = slots[`accent${number - 34}`];
  return { text: dark, plot: tinted(accent ?? dark) };
}
