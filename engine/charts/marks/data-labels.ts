// The texts that stand at the points of a chart.

import type { FormatValue } from '#charts/layout/plot.ts';
import type { ChartSeries, DataLabels } from '#charts/model/series.ts';
import { type ChartBrush, lineStep, type TextPlace, wrapped } from '#charts/paint/brush.ts';

export interface PointFacts {
  readonly index: number;
  readonly value: number;
  /** Of the whole pie. */
  readonly share?: number;
  /** The same in full percents, which add up to a hundred for all slices. */
  readonly wholePercent?: number | undefined;
  readonly category?: string;
}

export interface PointLabel {
  readonly text: string;
  readonly labels: DataLabels;
}

/** Nothing for a point without a label. */
export function labelOf(series: ChartSeries, point: PointFacts, format: FormatValue): PointLabel | undefined {
  const { index, value, share, wholePercent = share } = point;
  const own = series.pointLabels[index];
  const labels = own === undefined ? series.labels : own;
  if (!labels) return undefined;
  if (labels.text) return { text: labels.text, labels };
  const isShareFormat = labels.format?.includes('%') && labels.percent;
  const shareFormat = (isShareFormat && labels.format) || '0%';
  const parts = [
    labels.series && series.name,
    labels.category && (point.category ?? series.categories[index] ?? String(index + 1)),
    labels.value && format(value, isShareFormat ? series.valueFormat : (labels.format ?? series.valueFormat)),
    labels.percent &&
      share !== undefined &&
      format(shareFormat === '0%' ? wholePercent! : share, shareFormat),
  ];
  const text = parts.filter(part => part).join(labels.separator);
  return text ? { text, labels } : undefined;
}

/** Longer labels are broken between words; a share of the chart's width. */
const widestLabel = 0.22;

/** Where the person put it, else in its automatic place. */
export function paintDataLabel(brush: ChartBrush, label: PointLabel, automatic: TextPlace): void {
  const { font, place } = label.labels;
  const { clip: chart } = brush.context;
  const text = wrapped(label.text, chart.width * widestLabel, each => brush.widthOf(each, font));
  if (place?.x === undefined && place?.y === undefined) {
    brush.text(text, font, automatic);
    return;
  }
  const [right, down] = [(place.x ?? 0) * chart.width, (place.y ?? 0) * chart.height];
  if (place.isOffset) brush.text(text, font, { ...automatic, x: automatic.x + right, y: automatic.y + down });
  else {
    const half = (text.split('\n').length * font.size * lineStep) / 2;
    const x = chart.x + right + brush.widthOf(text, font) / 2;
    brush.text(text, font, { x, y: chart.y + down + half });
  }
}
