// A chart as its painter takes it: what the chart part states, with the defaults of its style filled in. Lengths are
// points, and colors are CSS texts. Plain records all through, since slides carry their charts into the window.

import type { XmlNode } from '#core/xml/node.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Effects } from '#drawing/model/effects.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import type { ThemeStyles } from '#drawing/theme/theme-styles.ts';
import type { SceneFont } from '#types/scene.ts';
import type { ChartAxis } from './axis.ts';
import type { Binning } from './binning.ts';
import type { ChartFont, ChartTitle, ManualPlace, MarkLook } from './looks.ts';
import type { MapForm } from './map.ts';
import type { NewerFormName } from './newer-kinds.ts';
import type { BarShape, ChartSeries } from './series.ts';

export interface ChartLegend {
  readonly position: 'r' | 'l' | 't' | 'b' | 'tr';
  readonly overlay: boolean;
  readonly font: SceneFont;
  readonly look: MarkLook;
  /** Entries that were taken out, by their position. */
  readonly hidden: readonly number[];
  /** Entries whose letters look different, by their position. */
  readonly entryFonts: Readonly<Record<number, SceneFont>>;
  readonly place?: ManualPlace;
}

export type ChartKind =
  | 'bar'
  | 'line'
  | 'area'
  | 'pie'
  | 'doughnut'
  | 'scatter'
  | 'bubble'
  | 'radar'
  | 'surface'
  // What newer parts hold; their histograms are bars, too.
  | 'waterfall'
  | 'funnel'
  | 'boxWhisker'
  | 'treemap'
  | 'sunburst'
  | 'regionMap';

/** Series that are drawn in the same way over the same axes. */
export interface ChartGroup {
  readonly kind: ChartKind;
  /** Drawn in space, as `view` of the chart says. */
  readonly isSolid: boolean;
  /** Its lines are the prices of shares; they stay on the same axes. */
  readonly isStock?: boolean;
  /** Its series may have trendlines and error bars. */
  readonly canHaveTrends?: boolean;
  /** Bars that run from left to right. */
  readonly level: boolean;
  readonly grouping: 'standard' | 'clustered' | 'stacked' | 'percentStacked';
  readonly gapWidth: number;
  readonly overlap: number;
  readonly firstSliceAngle: number;
  readonly holeSize: number;
  readonly bubbleScale: number;
  /** The sizes of bubbles are their widths, not their areas. */
  readonly isSizeWidth: boolean;
  readonly showsNegativeBubbles: boolean;
  /** Each point of its only series has a color. */
  readonly varied: boolean;
  readonly filledRadar: boolean;
  /** Between the rows of a solid chart, in percent of a bar's depth. */
  readonly gapDepth: number;
  readonly shape: BarShape;
  readonly highLowLines?: Outline;
  readonly dropLines?: Outline;
  /** From piece to piece of stacked bars, and from a pie to the part that is drawn beside it. */
  readonly seriesLines?: Outline;
  readonly upDownBars?: { readonly gapWidth: number; readonly up: MarkLook; readonly down: MarkLook };
  readonly secondPie?: SecondPie;
  readonly surface?: Surface;
  /** Bars of a waterfall that stand on the ground and tell what the others add up to. */
  readonly totals?: readonly number[];
  readonly boxes?: BoxForm;
  /** Of a histogram: in which steps it counts. */
  readonly bins?: Binning;
  /** Of a treemap: how the names of its branches stand. */
  readonly branchNames?: BranchNames;
  readonly map?: MapForm;
  readonly axisIds: readonly string[];
  readonly series: readonly ChartSeries[];
}

/** The small slices of a pie in a second pie or a bar beside it. */
export interface SecondPie {
  readonly form: 'pie' | 'bar';
  readonly split: 'pos' | 'val' | 'percent' | 'cust' | 'auto';
  readonly at?: number;
  /** Of a custom split: which points stand in the second plot. */
  readonly points: readonly number[];
  /** Of the second plot, in percent of the first. */
  readonly size: number;
  readonly gapWidth: number;
}

/** How the numbers of a category are told by a box with whiskers. */
export interface BoxForm {
  /** The middle number counts for neither half. */
  readonly isExclusive: boolean;
  readonly meanLine: boolean;
  readonly meanMarker: boolean;
  readonly outliers: boolean;
  readonly innerPoints: boolean;
}

export type BranchNames = 'none' | 'overlapping' | 'banner';

export interface Surface {
  readonly isWireframe: boolean;
  /** Seen from straight above. */
  readonly isContour: boolean;
  /** Looks of the steps of height, from the lowest; the others have their automatic colors. */
  readonly bands: Readonly<Record<number, MarkLook>>;
}

/** From where one looks at a solid chart. */
export interface SolidView {
  /** How steeply one looks down on it, and how far it is turned; in degrees. */
  readonly tilt: number;
  readonly turn: number;
  /** In half degrees; 0 for parallel lines that stay parallel. */
  readonly perspective: number;
  /** The front stays as it is, and the depth runs off at an angle. */
  readonly isOblique: boolean;
  /** In percent of the width. */
  readonly depth: number;
  readonly height?: number;
}

/** The numbers of all series in a table below the plot, in columns under their categories. */
export interface DataTable {
  readonly horizontalLines: boolean;
  readonly verticalLines: boolean;
  readonly outline: boolean;
  readonly keys: boolean;
  readonly font: SceneFont;
  readonly look: MarkLook;
}

/** Stands in the fills of a style for the color of each series. */
export const seriesColorName = 'theme:phclr';

/** What the chart's numbered style gives to everything that states no look of its own. */
export interface ChartStyle {
  /** From 1 to 48. */
  readonly number: number;
  /** Of series, with `seriesColorName` in the place of each one's color; nothing for the plain color. */
  readonly fill?: Fill;
  /** Around bars, slices and areas, and behind them. */
  readonly line?: Outline;
  readonly effects?: Effects;
  /** The row of colors for series and points; nothing for that of the style's number. */
  readonly palette?: readonly string[];
  readonly seriesLinePt: number;
  readonly axisLinePt: number;
  /** Of axes, gridlines and frames. */
  readonly lineColor: string;
  readonly markerSize: number;
}

/** Shapes that a person drew over the chart, as their part holds them; whoever shows the chart draws them. */
export interface ChartDrawing {
  readonly part: string;
  readonly root: XmlNode;
  readonly theme: ThemeStyles;
  /** Its pictures by their relationships, where readers look them up. */
  readonly pictures?: Readonly<Record<string, Fill>>;
}

/** The letters of the sums above piled bars. */
export interface StackTotals {
  readonly font: ChartFont;
  /** That of the numbers where it isn't stated. */
  readonly format?: string;
}

export interface Chart {
  /** Of a younger kind, which is stored in another form. */
  readonly newerForm?: NewerFormName;
  readonly style: ChartStyle;
  /** Those of the theme that the chart brought along; it takes no others then. */
  readonly colors?: ColorsBySlot;
  readonly title?: ChartTitle;
  readonly legend?: ChartLegend;
  readonly area: MarkLook;
  readonly hasRoundCorners: boolean;
  readonly plot: MarkLook;
  readonly plotPlace?: ManualPlace;
  readonly view: SolidView;
  /** What stands behind, beside and below solid marks. */
  readonly walls: { readonly floor: MarkLook; readonly side: MarkLook; readonly back: MarkLook };
  readonly dataTable?: DataTable;
  readonly groups: readonly ChartGroup[];
  readonly axes: readonly ChartAxis[];
  readonly font: SceneFont;
  readonly blanks: 'gap' | 'zero' | 'span';
  /** Cells that hold #N/A count as blank. */
  readonly naIsBlank?: true;
  /** Also those of hidden rows and columns are drawn. */
  readonly showsHidden?: true;
  /** Dates count from 1904; told by the part, beside what its workbook says. */
  readonly date1904?: boolean;
  /** Shows a PivotTable, which may have nothing to show yet. */
  readonly isPivot?: true;
  /** Buttons around it name the fields of that table. */
  readonly showsFields?: true;
  /** A language tag. */
  readonly language?: string;
  readonly drawing?: ChartDrawing;
  /** Sums stand above piled bars. */
  readonly stackTotals?: StackTotals;
  /** Series that a person hid. */
  readonly filtered?: readonly { readonly position: number; readonly name: string }[];
}
