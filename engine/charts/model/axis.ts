// An axis as the chart part states it. What it leaves to the program follows from the data when the chart is laid out.
import type { Outline } from '#drawing/model/paint.ts';
import type { SceneFont } from '#types/scene.ts';
import type { ChartTitle, LineLook, MarkLook } from './looks.ts';

export type TickMark = 'cross' | 'in' | 'out' | 'none';

export type TimeUnit = 'days' | 'months' | 'years';

export interface TimeStep {
  readonly count: number;
  readonly unit: TimeUnit;
}

export interface ChartAxis {
  readonly id: string;
  readonly crossAxisId: string;
  /** `depth` is that of the series of solid charts, which stand behind each other. */
  readonly kind: 'category' | 'value' | 'depth';
  /** Of categories: whether they are dates, at their true distances; the data tell where it isn't stated. */
  readonly isDate?: boolean;
  /** Stored as an axis for dates, which has units of its own. */
  readonly isForDates?: true;
  readonly position: 'b' | 't' | 'l' | 'r';
  readonly deleted: boolean;
  readonly reversed: boolean;
  readonly min?: number;
  readonly max?: number;
  readonly majorUnit?: number;
  readonly minorUnit?: number;
  readonly logBase?: number;
  /** Of dates: the smallest step that the axis tells apart. */
  readonly baseUnit?: TimeUnit;
  readonly majorStep?: TimeStep;
  readonly minorStep?: TimeStep;
  /** Numbers beside the axis are divided by this. */
  readonly displayUnit?: number;
  /** Tells that unit; absent where it isn't shown. */
  readonly unitTitle?: ChartTitle;
  /** Where this axis stands on the one that it crosses. */
  readonly crosses: 'autoZero' | 'min' | 'max' | number;
  readonly labels: 'nextTo' | 'high' | 'low' | 'none';
  /** Every so many categories have a label. */
  readonly labelStep?: number;
  /** Every so many categories have a tick. */
  readonly tickStep?: number;
  /** How far names stand from their axis, in percent of the usual distance. */
  readonly labelDistance: number;
  /** Categories of several levels have only the innermost shown. */
  readonly isSingleLevel: boolean;
  readonly labelRotation?: number;
  /** As stated; without it numbers look as their cells do. */
  readonly format?: string;
  /** The categories stand between the ticks of their axis, not at them; told by the value axis. */
  readonly between: boolean;
  readonly gridlines?: LineLook;
  readonly minorGridlines?: LineLook;
  readonly line: Outline;
  readonly ticks: TickMark;
  readonly minorTicks: TickMark;
  readonly title?: ChartTitle;
  readonly font: SceneFont;
  /** Behind the labels. */
  readonly look: MarkLook;
}
