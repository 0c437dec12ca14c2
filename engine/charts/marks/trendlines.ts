// Trendlines over the points of their series, with their equations.
import { fitTrend, movingAverage, type TrendFit } from '#charts/fits/trend-fit.ts';
import { trendPoints } from '#charts/layout/forecasts.ts';
import { reachOf, slotAt } from '#charts/layout/place-axis.ts';
import { lookOfLine, type TextLine, type TextPiece } from '#charts/model/looks.ts';
import type { ChartSeries, TrendLabel, Trendline } from '#charts/model/series.ts';
import type { Point } from '#charts/paint/brush.ts';
import { curve } from '#charts/paint/curve.ts';
import { paintBlock, textBlock } from '#charts/paint/text-block.ts';
import type { FormatValue } from '#charts/scales/number-text.ts';
import { boxesOverlap } from '#painting/scene/affine.ts';
import type { Box } from '#types/scene.ts';
import { type GroupFrame, type PaintTools, seriesName } from './group-painter.ts';

/** Curves are drawn in so many straight pieces. */
const pieces = 96;

/**
 * Fits and places each trendline at once, but leaves the painting to `later`, the line before its
 * label. Labels look for room among those placed earlier, so the order of these calls decides
 * where they land.
 */
export function paintTrendlines(series: ChartSeries, frame: GroupFrame, tools: PaintTools): void {
  if (series.trendlines.length === 0) return;
  const points = trendPoints(series, frame.across.dates?.slots);
  for (const [index, trend] of series.trendlines.entries()) {
    const fit = fitTrend(points, trend);
    // A moving average has points but no fit, hence no label either. Other kinds that can't be
    // fitted yield an empty way and are skipped below.
    const way = fit
      ? wayOf(fit, trend, frame)
      : trend.kind === 'movingAvg'
        ? movingAverage(points, trend.period)
        : [];
    // One test covers both numbers, since NaN or infinity in either leaves no finite sum.
    const places = way.map(({ x, y }) => placeOf(x, y, frame)).filter(({ x, y }) => Number.isFinite(x + y));
    if (places.length < 2) continue;
    const name = `${seriesName(series)}/trendline:${index}`;
    tools.later(() => paintTrend(trend, places, name, frame, tools));
    const { label } = trend;
    if (fit && label) {
      tools.later(() =>
        tools.brush.within(`${name}/label`, () => paintTrendLabel(label, fit, places.at(-1)!, tools)),
      );
    }
  }
}

/** Beyond the data as far as the forecast goes, in equal steps of the axis. */
function wayOf(fit: TrendFit, { kind, forward, backward }: Trendline, { across, values }: GroupFrame) {
  // With a fit from 1 to 5, half a step backward and 2 forward, the line runs from 0.5 to 7.
  const [from, end] = [fit.from - backward, fit.to + forward];
  const isLog = across.scale?.logBase !== undefined;
  // A logarithmic axis has no place for 0 or less, so the line starts at the axis minimum there.
  const start = isLog && from <= 0 ? across.scale.min : from;
  // Two ends are enough for a straight line, but only while both axes are linear; a logarithmic
  // one bends it.
  const steps = kind === 'linear' && !isLog && !values.scale?.logBase ? 1 : pieces;
  // Equal factors make equal distances on a logarithmic axis: halfway from 1 to 100 is 10, not
  // 50.5.
  const at = (part: number) => (isLog ? start * (end / start) ** part : start + (end - start) * part);
  return Array.from({ length: steps + 1 }, (_, step) => at(step / steps)).flatMap(x => {
    const y = fit.at(x);
    return y === undefined || (values.scale?.logBase && y <= 0) ? [] : [{ x, y }];
  });
}

/** Values beyond the axis keep their place: the line is cut at the edge of the plot. */
function placeOf(x: number, y: number, { across, values }: GroupFrame): Point {
  // Without a scale, x counts categories from 1 and slots count from 0, so 2.5 lies halfway
  // between slots 1 and 2.
  const along = across.scale ? reachOf(across, x) : slotAt(across, x - 1);
  const height = reachOf(values, y);
  return values.upright ? { x: along, y: height } : { x: height, y: along };
}

/** The line that a trendline has in the legend as well. */
const trendOutline = ({ line }: Trendline, { chart }: Pick<PaintTools, 'chart'>) => ({
  color: chart.font.color,
  ...line,
});

function paintTrend(
  trend: Trendline,
  places: readonly Point[],
  name: string,
  { box }: GroupFrame,
  tools: PaintTools,
): void {
  const { brush } = tools;
  // `placeOf` leaves points outside the plot where they are, so this clip is what keeps a steep
  // curve or a long forecast from running over the rest of the chart.
  brush.clipped(box, () =>
    brush.within(name, () => brush.path(curve(places, false), lookOfLine(trendOutline(trend, tools))), {
      points: places,
      isLine: true,
    }),
  );
}

/**
 * Builds the text, centers it above the end of the line, moves it up or down to a free place, and
 * adds any shift that the label states last.
 */
function paintTrendLabel(label: TrendLabel, fit: TrendFit, end: Point, tools: PaintTools): void {
  const { brush, format, equations, texts } = tools;
  const { font, text, look, place, rotation } = label;
  // A text of the label's own replaces both the equation and R².
  const lines = text
    ? undefined
    : [
        ...(label.equation ? [equationOf(fit, label, format)] : []),
        ...(label.rSquared && fit.rSquared !== undefined
          ? [
              [
                { text: 'R', font },
                raised('2', font),
                { text: ` = ${numberOf(fit.rSquared, label, format)}`, font },
              ],
            ]
          : []),
      ];
  const block = textBlock({ text: text ?? '', font, ...(lines && { lines }) }, brush);
  const { clip: chart } = brush.context;
  // The lower bound is applied last and wins: a block wider than the chart begins at its left edge
  // and runs out on the right.
  const inside = (value: number, low: number, high: number) => Math.max(Math.min(value, high), low);
  const automatic = {
    x: inside(
      end.x - block.width / 2,
      chart.x + block.width / 2,
      chart.x + chart.width - block.width / 2 - 4,
    ),
    y: inside(end.y - block.height, chart.y + block.height / 2, chart.y + chart.height - block.height / 2),
  };
  const boxAt = (y: number): Box => ({
    x: automatic.x - block.width / 2,
    y: y - block.height / 2,
    width: block.width,
    height: block.height,
  });
  // Several lines may end near each other: each equation takes the nearest free place above or below. One that was moved
  // counts from there, too, and keeps that place, so that the others stay where they are.
  const others = place ? equations : [...texts, ...equations];
  // Only the height varies in this search; x stays at the automatic place.
  const isFree = (y: number) =>
    y - block.height / 2 >= chart.y &&
    y + block.height / 2 <= chart.y + chart.height &&
    others.every(other => !boxesOverlap(boxAt(y), other));
  // Offsets run 0, -4, 4, -8, 8 and so on to -160, so of two places equally far away the upper one
  // is taken.
  const steps = Array.from({ length: 80 }, (_, at) => (at % 2 ? -1 : 1) * Math.ceil(at / 2) * 4);
  const free = steps.map(step => automatic.y + step).find(isFree);
  // If no offset is free, the label stays at its automatic place and may overlap others.
  if (free !== undefined) automatic.y = free;
  // This list is shared by the trendline labels, so the next one has to avoid this box.
  equations.push(boxAt(automatic.y));
  // Shifts are fractions of the chart: 0.1 in a chart 400 wide moves the label 40 to the right.
  const moved = {
    x: automatic.x + (place?.x ?? 0) * chart.width,
    y: automatic.y + (place?.y ?? 0) * chart.height,
  };
  const shown = place?.isOffset === false ? automatic : moved;
  paintBlock(brush, block, look, rotation ? { ...shown, rotation } : shown);
}

const raised = (text: string, font: TextPiece['font']): TextPiece => ({
  text,
  font: { ...font, size: font.size * 0.65 },
  raise: 0.35,
});

/** Four digits behind the point, or a power of ten for numbers that would show none. */
function numberOf(value: number, label: TrendLabel, format: FormatValue): string {
  if (label.format) return format(value, label.format);
  const size = Math.abs(value);
  // The optional digits can leave a bare separator behind, so 3 would read "3." or "3,"; the
  // replacement removes it. Zero keeps the plain form although it is below 0.0001.
  return format(value, size > 0 && (size < 0.0001 || size >= 1e9) ? '0.0000E+00' : '0.####').replace(
    /[.,]$/,
    '',
  );
}

/** Such as "y = 2x² - 3x + 1". */
function equationOf({ kind, coefficients }: TrendFit, label: TrendLabel, format: FormatValue): TextLine {
  const { font } = label;
  const plain = (text: string): TextPiece => ({ text, font });
  const written = (value: number) => numberOf(value, label, format);
  // Coefficients stand in order of their powers, the constant first. For `exp` and `power` the
  // second belongs to the exponent: 2 and 0.5 give 2e with a raised 0.5x, or 2x with a raised 0.5.
  const [constant = 0, factor = 0] = coefficients;
  if (kind === 'exp') return [plain(`y = ${written(constant)}e`), raised(`${written(factor)}x`, font)];
  if (kind === 'power') return [plain(`y = ${written(constant)}x`), raised(written(factor), font)];
  // Terms of 0 are dropped except that of x, so there is something to write even when all are 0: 5
  // and 0 give "y = 0x + 5". Reversing puts the highest power first.
  const terms = coefficients
    .map((value, power) => ({ value, power }))
    .filter(({ value, power }) => value !== 0 || power === 1)
    .toReversed();
  return terms.flatMap(({ value, power }, place) => {
    // The sign is written apart from the size, which is why the size below is absolute: 1, -3 and
    // 2 become "y = 2x² - 3x + 1".
    const sign = place === 0 ? (value < 0 ? 'y = -' : 'y = ') : value < 0 ? ' - ' : ' + ';
    const variable = power === 0 ? '' : kind === 'log' ? 'ln(x)' : 'x';
    // A factor of 1 is left out before a variable, but a constant of 1 has to be written.
    const size = Math.abs(value) === 1 && variable ? '' : written(Math.abs(value));
    return [plain(sign + size + variable), ...(power > 1 ? [raised(String(power), font)] : [])];
  });
}
