// One series of a chart part.

import type { ChartKind, ChartStyle } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import {
  barShapes,
  type ChartPoint,
  type ChartSeries,
  type Marker,
  type PictureForm,
} from '#charts/model/series.ts';
import { child, children, descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import type { SceneFont } from '#types/scene.ts';
import { readCategories, readNumbers, readTexts } from './chart-data.ts';
import { choiceOf, flagOf, numberOf, type ReadContext, readLook, stated, textOf } from './looks.ts';
import { readCellTexts, readLabels, readPointLabels } from './read-labels.ts';
import { readErrorBars, readTrendlines } from './read-trends.ts';
import { isGapped, saidOfShown } from './shown-points.ts';
import { unnamedSeries } from './texts.ts';

/** Symbols in the order in which series get them. */
const symbols = ['diamond', 'square', 'triangle', 'x', 'star', 'circle', 'plus', 'dot', 'dash'];

/**
 * What a series takes over from its group and from the chart; `readGroups` puts it together.
 */
export interface SeriesRules {
  readonly kind: ChartKind;
  /**
   * Picks the automatic marker symbol and the name of a series that has none.
   */
  readonly position: number;
  /** Points are marked unless the series says otherwise. */
  readonly marked: boolean;
  /** What the group says of all its labels. */
  readonly labels: XmlNode | undefined;
  /**
   * The font that labels and trendline labels start from.
   */
  readonly font: SceneFont;
  readonly style: ChartStyle;
  readonly date1904: boolean;
}

/**
 * The order of the steps matters: the numbers come first because their `shown` decides how points
 * are renumbered, and the name comes before the trendlines, whose usual names contain it.
 */
export function readSeries(node: XmlNode, rules: SeriesRules, context: ReadContext): ChartSeries {
  const { cells } = context;
  const { kind, position, font } = rules;
  // These two kinds keep their data in `xVal` and `yVal`, the others in `cat` and `val`. Their
  // `xVal` is read twice, as numbers and as category texts.
  const isPlaced = kind === 'scatter' || kind === 'bubble';
  const numbers = readNumbers(child(node, isPlaced ? 'yVal' : 'val'), cells);
  const x = isPlaced ? readNumbers(child(node, 'xVal'), cells) : undefined;
  // A single one is the size of all bubbles.
  const sizes = readNumbers(child(node, 'bubbleSize'), cells)?.values;
  const source = child(node, isPlaced ? 'xVal' : 'cat');
  const categories = readCategories(source, cells, rules.date1904);
  const title = child(node, 'tx');
  // Cells of a title that spans several are joined with spaces; the plain `v` is read only if
  // there are no such texts. A blank result counts as no name.
  const stored = (readTexts(title, cells)?.join(' ') ?? textContent(child(title, 'v'))).trim();
  const name = stored || unnamedSeries(position);
  // The series' own `dLbls` replace those of the group as a whole; the two aren't merged. Even
  // deleted ones keep the group's from showing.
  const labels = readLabels(child(node, 'dLbls') ?? rules.labels, font, context);
  const look = readLook(node, context);
  const shown = numbers?.shown;
  // `points` and `pointLabels` are keyed by drawn place, not by stored `idx`. If the drawn points
  // are 0, 2 and 3, what is said of 2 moves to 1 and what is said of 1 is dropped, unless the part
  // itself counts only shown points. `isHidden` needs an empty list of values; a series without
  // numbers at all doesn't get it.
  return {
    position,
    name,
    categories: categories?.texts ?? [],
    values: numbers?.values ?? [],
    look,
    points: saidOfShown(
      Object.fromEntries(
        children(node, 'dPt').map(point => [numberOf(point, 'idx') ?? 0, readPoint(point, rules, context)]),
      ),
      shown,
    ),
    smooth: flagOf(node, 'smooth'),
    pointLabels: saidOfShown(readPointLabels(child(node, 'dLbls'), labels, font, context), shown),
    trendlines: readTrendlines(node, { font, seriesName: name }, context),
    errorBars: readErrorBars(node, context),
    ...readCellTexts(node, context),
    ...stated({
      isHidden: numbers?.values.length === 0 || undefined,
      numbers: shown && isGapped(shown.numbers) ? shown.numbers : undefined,
      outerCategories: categories?.outer,
      categoryValues: categories?.values,
      categoryFormat: categories?.format,
      valueFormat: numbers?.format,
      pointFormats: numbers?.pointFormats,
      missing: numbers?.missing,
      // Numbers that no point has stand for the places of the points.
      xValues: x?.values.some(value => value !== undefined) ? x.values : undefined,
      xFormat: x?.format,
      sizes: sizes?.length === 1 ? numbers?.values.map(() => sizes[0]) : sizes,
      explosion: numberOf(node, 'explosion') || undefined,
      marker: readMarker(child(node, 'marker'), rules, context),
      inverted: flagOf(node, 'invertIfNegative') ? invertedLook(node, look, context) : undefined,
      pictures: readPictureForm(node),
      shape: child(node, 'shape') && choiceOf(node, 'shape', barShapes, 'box'),
      labels,
    }),
  };
}

/**
 * Tells "not stated" from "stated as off". A marker of `null` takes the marker away, while
 * undefined says nothing of it. An explosion of 0 is passed on here, though `readSeries` drops it,
 * so a point can differ from its series.
 */
function readPoint(node: XmlNode, rules: SeriesRules, context: ReadContext): ChartPoint {
  const marker = child(node, 'marker');
  return stated({
    look: child(node, 'spPr') && readLook(node, context),
    explosion: numberOf(node, 'explosion'),
    marker: textOf(marker, 'symbol') === 'none' ? null : marker && readMarker(marker, rules, context),
    inverts: child(node, 'invertIfNegative') && flagOf(node, 'invertIfNegative'),
    pictures: readPictureForm(node),
  }) as ChartPoint;
}

/**
 * Serves series and single points. A point with an automatic symbol gets the one of its series,
 * since both go by the same position.
 */
function readMarker(node: XmlNode | undefined, rules: SeriesRules, context: ReadContext): Marker | undefined {
  // Hides the imported helper of the same name within this function.
  const stated = textOf(node, 'symbol');
  // Without a stated symbol, the group's habit decides. A series with no `marker` element can thus
  // still be marked.
  if (stated === 'none' || (!stated && !rules.marked)) return undefined;
  // The nine symbols repeat: position 10 gives 10 % 9 = 1, a square.
  const symbol = !stated || stated === 'auto' ? symbols[rules.position % symbols.length]! : stated;
  return { symbol, size: numberOf(node, 'size') ?? rules.style.markerSize, look: readLook(node, context) };
}

/** White, unless an extension names another color. */
function invertedLook(node: XmlNode, { line }: MarkLook, { colors, theme }: ReadContext): MarkLook {
  // If any step on the way to the color is absent, the fill ends up white. The line is taken over
  // from the series, so only the fill changes for negative values.
  const own = child(descendants(child(node, 'extLst'), 'invertSolidFillFmt')[0], 'spPr');
  const color = resolveColorText(readColor(child(own, 'solidFill'), colors), theme.colors);
  return { fill: { type: 'solid', color: color ?? '#FFFFFF' }, ...(line && { line }) };
}

/**
 * A unit of zero or less is left out, as if none were stated.
 */
function readPictureForm(node: XmlNode): PictureForm | undefined {
  const options = child(node, 'pictureOptions');
  if (!options) return undefined;
  const unit = numberOf(options, 'pictureStackUnit');
  return {
    form: choiceOf(options, 'pictureFormat', ['stretch', 'stack', 'stackScale'], 'stretch'),
    ...(unit && unit > 0 && { unit }),
  };
}
