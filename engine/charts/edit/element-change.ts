// What can be said of the elements of a chart: a record for each kind of element. A field that is missing stays as it is,
// null takes away what is stated.
import type { AxisType } from '#charts/design/date-axes.ts';
import type { ClassicFormName } from '#charts/design/kinds.ts';
import type { TimeUnit } from '#charts/model/axis.ts';
import type { MapArea, MapProjection, RegionNames } from '#charts/model/map.ts';
import type { BarShape } from '#charts/model/series.ts';
import type { OutlineChange } from '#drawing/write/outline.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';

/** What an element has in common with other drawn objects: fill, line and effects. */
export const lookKeys = [
  'fill',
  'outline',
  'shadow',
  'innerShadow',
  'glow',
  'reflection',
  'softEdgeRadiusPt',
  // Raised edges, and the light on them
  'threeD',
  // Of a picture that fills the element
  'imageOpacity',
  'imageLuminance',
  'imageRecolor',
  'imageDuotone',
] as const satisfies readonly (keyof FormatChange)[];

/** Enough for gridlines, walls, drop lines and bars between lines. */
export type ElementLook = Pick<FormatChange, (typeof lookKeys)[number]>;

/** Letters; null goes back to what is inherited. */
export interface ElementFont {
  readonly fontName?: string | null;
  /** Points. */
  readonly fontSize?: number | null;
  readonly bold?: boolean | null;
  readonly italic?: boolean | null;
  readonly underline?: boolean | null;
  readonly strikethrough?: boolean | null;
  readonly allCaps?: boolean | null;
  readonly smallCaps?: boolean | null;
  /** Points by which letters stand further apart, or closer. */
  readonly letterSpacing?: number | null;
  readonly color?: string | null;
}

export interface ElementPlace {
  readonly x?: number;
  readonly y?: number;
  readonly w?: number;
  readonly h?: number;
}

/** The chart itself, a name of the legend. */
export interface LetteredChange extends ElementLook {
  readonly font?: ElementFont;
}

interface Placed {
  /** As fractions of the chart, of a label from where it would stand; null for the automatic place. */
  readonly place?: ElementPlace | null;
}

interface Turned extends LetteredChange {
  /** Degrees. */
  readonly rotation?: number | null;
}

interface Written extends Turned, Placed {
  /** Null for the text that belongs there. Titles take "=Sheet1!A1" for that of a cell. */
  readonly text?: string | null;
}

export interface TitleChange extends Written {
  /** Whether it lies over the plot. */
  readonly overlay?: boolean;
}

export interface LegendChange extends LetteredChange, Placed {
  readonly overlay?: boolean;
  /** `r`, `l`, `t`, `b` or `tr`. */
  readonly position?: string | null;
}

/** The table of numbers below the plot. */
export interface DataTableChange extends LetteredChange {
  readonly keys?: boolean;
  readonly horizontalLines?: boolean;
  readonly verticalLines?: boolean;
  readonly frame?: boolean;
}

export interface AxisChange extends Turned {
  readonly min?: number | null;
  readonly max?: number | null;
  readonly majorUnit?: number | null;
  readonly minorUnit?: number | null;
  readonly logBase?: number | null;
  readonly reversed?: boolean;
  /** The axis shows nothing, but still counts. */
  readonly hidden?: boolean;
  readonly numberFormat?: string | null;
  readonly labels?: 'nextTo' | 'high' | 'low' | 'none';
  readonly majorTicks?: 'none' | 'in' | 'out' | 'cross';
  readonly minorTicks?: 'none' | 'in' | 'out' | 'cross';
  readonly displayUnits?: string | null;
  /** Whether a text beside the axis tells its units. */
  readonly showsUnit?: boolean;
  /** Of an axis for categories: dates stand at their true distances, names one beside the other. */
  readonly axisType?: AxisType;
  /** Where the other axis crosses this one: `autoZero`, `min`, `max` or a number. */
  readonly crossing?: 'autoZero' | 'min' | 'max' | number;
  /** Every so many names show, or have a tick; null for as many as have room. */
  readonly labelStep?: number | null;
  readonly tickStep?: number | null;
  /** From names to their axis, in percent of the usual distance. */
  readonly labelDistance?: number;
  /** Categories stand between the ticks, not at them. */
  readonly between?: boolean;
  /** Names of all levels show, not of the innermost alone. */
  readonly multiLevel?: boolean;
  /** Of dates: what the axis tells apart, and what the numbers of its units count; null for what fits the data. */
  readonly baseUnit?: TimeUnit | null;
  readonly majorTimeUnit?: TimeUnit;
  readonly minorTimeUnit?: TimeUnit;
}

/** The plot; all but its look and place of solid charts. */
export interface PlotChange extends ElementLook, Placed {
  /** How steeply one looks down on it, and how far it is turned; in degrees. */
  readonly tilt?: number;
  readonly turn?: number;
  /** Of the view, in degrees; without it, parallel lines stay parallel. */
  readonly perspective?: number;
  readonly isOblique?: boolean;
  /** In percent of the width. */
  readonly depth?: number;
  /** Likewise; null for what fits the chart. */
  readonly height?: number | null;
}

/** What all series of a group have in common. */
export interface GroupChange {
  /** In percent of a bar. */
  readonly gapWidth?: number;
  readonly overlap?: number;
  readonly firstSliceAngle?: number;
  readonly holeSize?: number;
  /** Points differ in color. */
  readonly varied?: boolean;
  /** Between the rows of a solid chart, in percent of a bar's depth. */
  readonly gapDepth?: number;
  /** In percent of the usual size. */
  readonly bubbleScale?: number;
  /** The sizes of bubbles are their widths, not their areas. */
  readonly isSizeWidth?: boolean;
  readonly showsNegativeBubbles?: boolean;
  /** Which slices stand in the second plot: the last ones, or those below a number or share. */
  readonly split?: 'auto' | 'pos' | 'val' | 'percent' | 'cust';
  readonly splitAt?: number | null;
  /** These points alone stand there, by their numbers from 0. */
  readonly secondPoints?: readonly number[];
  /** Of the second plot, in percent of the first. */
  readonly secondSize?: number;
}

/** Bars from the first series of lines to the last one; both kinds are as wide. */
export interface BetweenBarsChange extends ElementLook, Pick<GroupChange, 'gapWidth'> {}

/** Series and their points. */
export interface SeriesChange extends ElementLook, GroupChange {
  /** The kind of this series alone. */
  readonly form?: ClassicFormName;
  readonly secondAxis?: boolean;
  readonly smooth?: boolean;
  readonly marker?: string | null;
  readonly markerSize?: number | null;
  readonly markerOutline?: OutlineChange | null;
  /** The form of solid bars. */
  readonly barShape?: BarShape;
  readonly explosion?: number | null;
  /** What is below zero has another color: white, unless one is named. */
  readonly invertsNegative?: boolean;
  readonly negativeColor?: string;
  /** How a picture fills a bar: once, or as often as it fits; `stackScale` counts `pictureUnit` for each. */
  readonly pictureForm?: 'stretch' | 'stack' | 'stackScale';
  readonly pictureUnit?: number;
}

/** Either a width or a number of steps; null for what fits the numbers. */
export interface BinChange {
  readonly width?: number | null;
  readonly count?: number | null;
  /** Everything below, or above, is counted together. */
  readonly underflow?: number | null;
  readonly overflow?: number | null;
}

export interface MapChange {
  readonly projection?: MapProjection;
  readonly mapArea?: MapArea;
  readonly regionNames?: RegionNames;
  /** Of the least number and the largest, or of one between them, too; null for the usual color. */
  readonly mapColors?: readonly (string | null)[];
}

/** Series and points of the younger kinds. */
export interface NewerSeriesChange extends ElementLook, MapChange, Pick<GroupChange, 'gapWidth'> {
  /** Lines from bar to bar of a waterfall. */
  readonly connectorLines?: boolean;
  /** The bar tells what those before it add up to. */
  readonly isTotal?: boolean;
  /** The steps in which a histogram counts. */
  readonly bins?: BinChange;
  readonly quartiles?: 'inclusive' | 'exclusive';
  readonly meanLine?: boolean;
  readonly meanMarkers?: boolean;
  readonly outliers?: boolean;
  readonly innerPoints?: boolean;
  readonly branchNames?: 'none' | 'overlapping' | 'banner';
}

export const labelShapes = [
  'rect',
  'roundRect',
  'ellipse',
  'wedgeRectCallout',
  'wedgeRoundRectCallout',
  'wedgeEllipseCallout',
] as const;

export type LabelShape = (typeof labelShapes)[number];

/** All labels of a series, or the one of a point. */
export interface LabelChange extends Written {
  /** `ctr`, `inEnd`, `outEnd`, `t` … */
  readonly position?: string | null;
  readonly numberFormat?: string | null;
  readonly showValue?: boolean;
  readonly showCategory?: boolean;
  readonly showSeries?: boolean;
  readonly showPercent?: boolean;
  readonly showKey?: boolean;
  /** The size of a bubble. */
  readonly showSize?: boolean;
  /** Cells whose texts the labels of a series tell first: "=Sheet1!$C$2:$C$5". */
  readonly cellTexts?: string | null;
  /** To points from which labels were moved away. */
  readonly leaderLines?: boolean;
  /** Of its box, as preset shapes are called; callouts have a tip that leads to the point. */
  readonly shape?: LabelShape;
  readonly separator?: string | null;
}

export interface TrendChange extends ElementLook {
  readonly trend?: 'linear' | 'exp' | 'log' | 'poly' | 'power' | 'movingAvg';
  readonly order?: number;
  readonly period?: number;
  readonly forward?: number | null;
  readonly backward?: number | null;
  /** Where the line crosses the axis at zero; null for where it fits best. */
  readonly intercept?: number | null;
  /** What the legend calls it; null for what it is. */
  readonly name?: string | null;
  readonly showEquation?: boolean;
  readonly showRSquared?: boolean;
}

/** The equation, or a text in its place. */
export interface TrendLabelChange extends Written {
  readonly numberFormat?: string | null;
}

export interface ErrorBarsChange extends ElementLook {
  readonly amount?: 'fixedVal' | 'percentage' | 'stdDev' | 'stdErr' | 'cust';
  /** Amounts of their own for each point, as `values` of a series; null for none in that direction. */
  readonly plus?: string | null;
  readonly minus?: string | null;
  readonly value?: number;
  readonly ends?: 'both' | 'plus' | 'minus';
  readonly hasCaps?: boolean;
}

/** Shapes drawn on the chart. */
export interface DrawnChange extends LetteredChange, Placed {
  readonly text?: string | null;
  /** Lines rise when they are turned upside down. */
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

/** What is said of an element whose kind isn't known, as by whoever shows all of its fields. */
export interface AnyChange
  extends TitleChange,
    LegendChange,
    DataTableChange,
    AxisChange,
    PlotChange,
    SeriesChange,
    NewerSeriesChange,
    LabelChange,
    TrendChange,
    ErrorBarsChange,
    Pick<DrawnChange, 'flipH' | 'flipV'> {}

/** By the names of `#charts/model/places.ts`; null takes the element away. `series:0/labels` are all labels of a series. */
export interface ElementChanges {
  readonly chart?: LetteredChange;
  readonly plot?: PlotChange;
  readonly title?: TitleChange | null;
  readonly legend?: LegendChange | null;
  readonly dataTable?: DataTableChange | null;
  readonly fieldButtons?: ElementLook | null;
  readonly stackTotals?: Pick<LabelChange, 'font' | 'numberFormat'> | null;
  readonly floor?: ElementLook | null;
  readonly sideWall?: ElementLook | null;
  readonly backWall?: ElementLook | null;
  readonly [entry: `legend/entry:${number}`]: LetteredChange | null;
  readonly [axis: `axis:${number}`]: AxisChange | null;
  readonly [title: `axis:${number}/title`]: TitleChange | null;
  readonly [unit: `axis:${number}/unit`]: Written | null;
  readonly [series: `series:${number}`]: SeriesChange | NewerSeriesChange | null;
  readonly [point: `series:${number}/point:${number}`]: SeriesChange | NewerSeriesChange | null;
  readonly [labels: `series:${number}/labels`]: LabelChange | null;
  readonly [label: `series:${number}/point:${number}/label`]: LabelChange | null;
  readonly [line: `series:${number}/trendline:${number}`]: TrendChange | null;
  readonly [label: `series:${number}/trendline:${number}/label`]: TrendLabelChange | null;
  readonly [bars: `series:${number}/errorBars:${'x' | 'y'}`]: ErrorBarsChange | null;
  readonly [group: `group:${number}`]: GroupChange | null;
  readonly [lines: `axis:${number}/${'gridlines' | 'minorGridlines'}`]: ElementLook | null;
  readonly [lines: `group:${number}/${'dropLines' | 'highLowLines' | 'seriesLines'}`]: ElementLook | null;
  readonly [bars: `group:${number}/${'upBars' | 'downBars'}`]: BetweenBarsChange | null;
  readonly [shape: `drawing:${number}`]: DrawnChange | null;
}
