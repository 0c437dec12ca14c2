// Charts of slides and Word pages, drawn from the numbers and texts that their parts keep.
import { child, type XmlNode } from '#core/xml/node.ts';
import { readFormatScheme } from '#drawing/theme/format-scheme.ts';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';
import { standIn } from '#painting/shapes/stand-in.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { Chart, ChartDrawing } from './model/chart.ts';
import { isNewer, readNewerChart } from './newer/read-newer.ts';
import { type ChartHost, chartPrimitives } from './paint-chart.ts';
import type { ReadContext } from './read/looks.ts';
import { readChart } from './read/read-chart.ts';

export type ChartSurroundings = Pick<
  ReadContext,
  'theme' | 'formats' | 'colors' | 'withPicture' | 'cells' | 'area'
>;

/** What a chart part's tree and the theme override beside it hold. */
export interface ChartParts {
  readonly root: XmlNode | undefined;
  readonly themeOverride?: XmlNode | undefined;
  /** Of newer charts: how their elements look. */
  readonly style?: XmlNode | undefined;
  /** Of newer charts: the row of colors of their series. */
  readonly palette?: XmlNode | undefined;
  /** The shapes over the chart. */
  readonly drawing?: Omit<ChartDrawing, 'theme'> | undefined;
}

/**
 * The chart that the parts hold; nothing where they are damaged, or of a kind that isn't drawn. It has no ground or
 * frame of its own, unless it states them or the surroundings give it an `area`.
 */
export function storedChart(readParts: () => ChartParts, around: ChartSurroundings): Chart | undefined {
  return unlessDamaged(() => {
    const { root, themeOverride, drawing, style, palette } = readParts();
    if (!root) return undefined;
    const theme = themeOverride ? readThemeScheme(themeOverride, around.theme) : around.theme;
    const colorMap = child(root, 'clrMapOvr')?.attributes;
    const formats = child(themeOverride, 'fmtScheme') ? readFormatScheme(themeOverride) : around.formats;
    const format = formats ?? readFormatScheme(undefined);
    const drawn = drawing && { ...drawing, theme: { ...theme, format } };
    const context = {
      ...around,
      theme,
      formats,
      colors: colorMap?.tx1 ? { ...around.colors, colorMap } : around.colors,
      area: around.area ?? {},
    };
    const chart = isNewer(root)
      ? readNewerChart(root, { style, palette }, context)
      : readChart(root, context, drawn);
    if (!chart?.groups.length) return undefined;
    return themeOverride ? { ...chart, colors: theme.colors } : chart;
  });
}

/** The chart in its box, or a quiet frame with its name where there is none that can be drawn. */
export function chartOrFrame(
  chart: Chart | undefined,
  name: string,
  box: Box,
  host: ChartHost,
): readonly Primitive[] {
  const drawn = chart && unlessDamaged(() => chartPrimitives(chart, box, host));
  return drawn ?? standIn(name, box, host.measure);
}

/** Numbers in a damaged part may be anything; whatever they lead to, the slide or page around them is shown. */
function unlessDamaged<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
