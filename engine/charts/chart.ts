// A chart as its painter takes it: what the chart part states, with the defaults of its style filled in. Lengths are
// points, and colors are CSS texts. Plain records all through, since slides carry their charts into the window.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import type { SceneFont } from '#types/scene.ts';

export interface MarkLook {
  readonly fill?: Fill;
  readonly line?: Outline;
}

/** Where the person put an element, as fractions of the chart. */
export interface ManualPlace {
  readonly x?: number;
  readonly y?: number;
  readonly w?: number;
  readonly h?: number;
  /** The numbers count from the automatic place. */
  readonly isOffset: boolean;
  /** Of the plot: the box is that of the marks alone, without the labels of the axes. */
  readonly isInner: boolean;
}

export interface ChartTitle {
  readonly text: string;
  readonly font: SceneFont;
  /** Lies over the plot and takes no room. */
  readonly overlay: boolean;
  /** Degrees, clockwise. */
  readonly rotation?: number;
  readonly place?: ManualPlace;
}

export interface ChartLegend {
  readonly position: 'r' | 'l' | 't' | 'b' | 'tr';
  readonly overlay: boolean;
  readonly font: SceneFont;
  readonly look: MarkLook;
  /** Entries that were taken out, by their position. */
  readonly hidden: readonly number[];
  readonly place?: ManualPlace;
}

export interface ChartAxis {
  readonly id: string;
  readonly crossAxisId: string;
  readonly kind: 'category' | 'value';
  readonly position: 'b' | 't' | 'l' | 'r';
  readonly deleted: boolean;
  readonly reversed: boolean;
  readonly min?: number;
  readonly max?: number;
  readonly majorUnit?: number;
  readonly logBase?: number;
  /** Where this axis stands on the one that it crosses. */
  readonly crosses: 'autoZero' | 'min' | 'max' | number;
  readonly labels: 'nextTo' | 'high' | 'low' | 'none';
  /** Every so many categories have a label. */
  readonly labelStep?: number;
  readonly labelRotation?: number;
  readonly format?: string;
  /** The categories stand between the ticks of their axis, not at them; told by the value axis. */
  readonly between: boolean;
  readonly gridlines?: Outline;
  readonly line: Outline;
  readonly ticks: 'cross' | 'in' | 'out' | 'none';
  readonly title?: ChartTitle;
  readonly font: SceneFont;
}

export interface DataLabels {
  readonly value: boolean;
  readonly category: boolean;
  readonly series: boolean;
  readonly percent: boolean;
  readonly position?: string;
  readonly separator: string;
  readonly format?: string;
  readonly font: SceneFont;
  /** A text of the label's own. */
  readonly text?: string;
  readonly place?: ManualPlace;
}

export interface Marker {
  readonly symbol: string;
  readonly size: number;
  readonly look: MarkLook;
}

export interface ChartPoint {
  readonly look?: MarkLook;
  readonly explosion?: number;
  readonly marker?: Marker;
}

export interface ChartSeries {
  /** Its place among all series, which gives its color. */
  readonly position: number;
  readonly name: string;
  readonly categories: readonly string[];
  /** A hole where a cell is empty. */
  readonly values: readonly (number | undefined)[];
  readonly valueFormat?: string;
  readonly xValues?: readonly (number | undefined)[];
  readonly sizes?: readonly (number | undefined)[];
  readonly look: MarkLook;
  readonly points: Readonly<Record<number, ChartPoint>>;
  readonly explosion?: number;
  readonly marker?: Marker;
  readonly smooth: boolean;
  readonly labels?: DataLabels;
  /** Points with labels of their own; `null` for one that was taken away. */
  readonly pointLabels: Readonly<Record<number, DataLabels | null>>;
}

export type ChartKind = 'bar' | 'line' | 'area' | 'pie' | 'doughnut' | 'scatter' | 'bubble' | 'radar';

/** Series that are drawn in the same way over the same axes. */
export interface ChartGroup {
  readonly kind: ChartKind;
  /** Bars that run from left to right. */
  readonly level: boolean;
  readonly grouping: 'standard' | 'clustered' | 'stacked' | 'percentStacked';
  readonly gapWidth: number;
  readonly overlap: number;
  readonly firstSliceAngle: number;
  readonly holeSize: number;
  readonly bubbleScale: number;
  /** Each point of its only series has a color. */
  readonly varied: boolean;
  readonly filledRadar: boolean;
  /** Of a solid pie: how steeply one looks down on it, in degrees. */
  readonly tilt?: number;
  readonly highLowLines?: Outline;
  readonly upDownBars?: { readonly gapWidth: number; readonly up: MarkLook; readonly down: MarkLook };
  readonly axisIds: readonly string[];
  readonly series: readonly ChartSeries[];
}

/** Stands in the fills of a style for the color of each series. */
export const seriesColorName = 'theme:phclr';

/** What the chart's numbered style gives to everything that states no look of its own. */
export interface ChartStyle {
  /** From 1 to 48. */
  readonly number: number;
  /** Of series, with `seriesColorName` in the place of each one's color; nothing for the plain color. */
  readonly fill?: Fill;
  readonly seriesLinePt: number;
  readonly axisLinePt: number;
  readonly markerSize: number;
}

export interface Chart {
  readonly style: ChartStyle;
  /** Those of the theme that the chart brought along; it takes no others then. */
  readonly colors?: ColorsBySlot;
  readonly title?: ChartTitle;
  readonly legend?: ChartLegend;
  readonly area: MarkLook;
  readonly plot: MarkLook;
  readonly plotPlace?: ManualPlace;
  readonly groups: readonly ChartGroup[];
  readonly axes: readonly ChartAxis[];
  readonly font: SceneFont;
  readonly blanks: 'gap' | 'zero' | 'span';
}
