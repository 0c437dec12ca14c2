// The series of a chart: their numbers, and all that is drawn for them.
import type { Outline } from '#drawing/model/paint.ts';
import type { SceneFont } from '#types/scene.ts';
import type { LineLook, ManualPlace, MarkLook, TextLine } from './looks.ts';

/** A hole where a cell is empty. */
export type Values = readonly (number | undefined)[];

export interface DataLabels {
  /** Of its box, as preset shapes are called; callouts have a tip that leads to the point. */
  readonly shape?: string;
  readonly value: boolean;
  readonly category: boolean;
  readonly series: boolean;
  readonly percent: boolean;
  readonly size: boolean;
  /** The text that cells keep for the point (`cellTexts` of the series). */
  readonly cell: boolean;
  readonly key: boolean;
  readonly position?: string;
  readonly separator: string;
  readonly format?: string;
  readonly font: SceneFont;
  /** Letters without a color of their own are white within a mark. */
  readonly isLightInside?: boolean;
  readonly look: MarkLook;
  readonly rotation?: number;
  /**
   * A text of the label's own. `[VALUE]`, `[CATEGORY NAME]`, `[SERIES NAME]`, `[PERCENTAGE]`, `[BUBBLE SIZE]`,
   * `[X VALUE]`, `[Y VALUE]` and `[CELLRANGE]` stand for what they name.
   */
  readonly text?: string;
  /** The cell whose text that is. */
  readonly link?: string;
  readonly lines?: readonly TextLine[];
  readonly place?: ManualPlace;
  /** From labels that were moved away from their points. */
  readonly leaderLines?: Outline;
}

export interface Marker {
  readonly symbol: string;
  readonly size: number;
  readonly look: MarkLook;
}

/** How a picture fills a bar: once, or as often as it fits; `stackScale` counts `unit` for each. */
export interface PictureForm {
  readonly form: 'stretch' | 'stack' | 'stackScale';
  readonly unit?: number;
}

export interface ChartPoint {
  readonly look?: MarkLook;
  readonly explosion?: number;
  /** `null` where the point has none, whatever its series has. */
  readonly marker?: Marker | null;
  /** Its look turns around below zero, whatever the series says. */
  readonly inverts?: boolean;
  readonly pictures?: PictureForm;
}

export type TrendKind = 'linear' | 'exp' | 'log' | 'poly' | 'power' | 'movingAvg';

export interface Trendline {
  readonly kind: TrendKind;
  readonly name: string;
  /** It was given by a person. */
  readonly isNamed?: true;
  /** Of polynomials. */
  readonly order: number;
  /** Of moving averages. */
  readonly period: number;
  /** How far it goes on beyond the data. */
  readonly forward: number;
  readonly backward: number;
  readonly intercept?: number;
  readonly line: LineLook;
  /** Tells the equation, R² or both. */
  readonly label?: TrendLabel;
}

export interface TrendLabel {
  readonly equation: boolean;
  readonly rSquared: boolean;
  readonly format?: string;
  readonly font: SceneFont;
  readonly look: MarkLook;
  /** A text that a person gave it. */
  readonly text?: string;
  /** The cell whose text that is. */
  readonly link?: string;
  readonly rotation?: number;
  readonly place?: ManualPlace;
}

export interface ErrorBars {
  readonly direction: 'x' | 'y';
  readonly ends: 'both' | 'plus' | 'minus';
  readonly amount: 'fixedVal' | 'percentage' | 'stdDev' | 'stdErr' | 'cust';
  readonly value?: number;
  /** Of custom amounts. */
  readonly plus?: Values;
  readonly minus?: Values;
  /** The references behind these, where they aren't typed. */
  readonly plusCells?: string;
  readonly minusCells?: string;
  readonly hasCaps: boolean;
  readonly line: LineLook;
}

/** The form of solid bars. */
export const barShapes = ['box', 'cylinder', 'cone', 'coneToMax', 'pyramid', 'pyramidToMax'] as const;
export type BarShape = (typeof barShapes)[number];

export interface ChartSeries {
  /** Its number in the file, which gives its color and its name in places (`series:0`). */
  readonly position: number;
  readonly name: string;
  readonly categories: readonly string[];
  /** Names that span several categories, from the innermost to the outermost level. */
  readonly outerCategories?: readonly (readonly string[])[];
  /** What stands behind the names of categories that are numbers or dates. */
  readonly categoryValues?: Values;
  readonly categoryFormat?: string;
  readonly values: Values;
  /** All its cells are hidden. */
  readonly isHidden?: true;
  /** The numbers by which points go, where hidden ones lie between them: for each of `values`, that among all. */
  readonly numbers?: readonly number[];
  /** Holes over which a line goes on: their cells say that there is no number (#N/A). */
  readonly missing?: readonly number[];
  /** Of boxes with whiskers: the numbers of each category, of which `values` holds the middle one. */
  readonly samples?: readonly (readonly number[])[];
  readonly valueFormat?: string;
  /** Of single points that differ. */
  readonly pointFormats?: Readonly<Record<number, string>>;
  readonly xValues?: Values;
  readonly xFormat?: string;
  readonly sizes?: Values;
  readonly cellTexts?: readonly string[];
  /** The reference behind these. */
  readonly cellTextsFrom?: string;
  readonly look: MarkLook;
  readonly points: Readonly<Record<number, ChartPoint>>;
  readonly explosion?: number;
  readonly marker?: Marker;
  readonly smooth: boolean;
  /** Bars below zero have this look. */
  readonly inverted?: MarkLook;
  readonly pictures?: PictureForm;
  readonly shape?: BarShape;
  readonly labels?: DataLabels;
  /** Points with labels of their own; `null` for one that was taken away. */
  readonly pointLabels: Readonly<Record<number, DataLabels | null>>;
  readonly trendlines: readonly Trendline[];
  readonly errorBars: readonly ErrorBars[];
}

/** By which the file and its elements' names know a drawn point. */
export const numberOfPoint = ({ numbers }: Pick<ChartSeries, 'numbers'>, index: number): number =>
  numbers?.[index] ?? index;
