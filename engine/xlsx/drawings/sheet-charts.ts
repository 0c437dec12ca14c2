// The charts of a worksheet, drawn from what its cells hold now.

import type { Chart } from '#charts/model/chart.ts';
import type { ChartHost } from '#charts/paint-chart.ts';
import { sheetArea } from '#charts/read/read-chart.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { chartOrFrame, storedChart } from '#charts/stored-chart.ts';
import { booleanAttr, child } from '#core/xml/node.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { readFormatScheme } from '#drawing/theme/format-scheme.ts';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';
import { drawnOver } from '#objects/charts/drawn-over.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { chartCells } from './chart-cells.ts';
import { fieldsOfChart } from './chart-fields.ts';
import { pictureDataUri } from './picture-data.ts';

const colors: ColorContext = { colorMap: { bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2' } };

export interface ChartPlace {
  /** Of the object that shows the chart. */
  readonly name: string;
  readonly box: Box;
  readonly source: SceneSource;
  readonly measure: TextMeasurer;
  readonly locale?: string;
}

/** The cells that the chart in the part names; what it names without a sheet lies in this one. */
export function cellsOfChart(book: Workbook, home: Sheet, part: string): ReadCells {
  let cells: ReadCells | undefined;
  return (reference, withHidden) => {
    // What a PivotChart shows of its report, only its part tells; it follows each change of the report.
    if (child(book.package.xml(part), 'pivotSource')) return undefined;
    const leavesOutHidden =
      booleanAttr(child(child(book.package.xml(part), 'chart'), 'plotVisOnly'), 'val') !== false;
    cells ??= chartCells(book, { home, leavesOutHidden });
    return cells(reference, withHidden);
  };
}

/** Nothing where the part holds none that can be drawn. */
export function readSheetChart(
  book: Workbook,
  sheet: Sheet,
  part: string,
  cells = cellsOfChart(book, sheet, part),
): { readonly chart: Chart | undefined; readonly colors: ColorsBySlot } {
  const { package: source } = book;
  const rootOf = (owner: string, kind: string) => {
    const name = source.related(owner, kind);
    return name !== undefined && source.has(name) ? { part: name, root: source.xml(name) } : undefined;
  };
  const themeRoot = rootOf(book.part, 'theme')?.root;
  const theme = readThemeScheme(themeRoot);
  const readParts = () => ({
    root: source.xml(part),
    themeOverride: rootOf(part, 'themeOverride')?.root,
    style: rootOf(part, 'chartStyle')?.root,
    palette: rootOf(part, 'chartColorStyle')?.root,
    drawing: rootOf(part, 'chartUserShapes'),
  });
  const chart = storedChart(readParts, {
    theme,
    formats: readFormatScheme(themeRoot),
    colors,
    area: sheetArea,
    cells,
  });
  return { chart, colors: theme.colors };
}

/** What the workbook tells of a chart while it is drawn. */
export function hostOfChart(
  book: Workbook,
  part: string,
  { chart, colors: themeColors }: ReturnType<typeof readSheetChart>,
  place: Omit<ChartPlace, 'name' | 'box'>,
): ChartHost {
  const { package: source, date1904 } = book;
  const pictureIn = (owner: string, id: string | undefined) => {
    const link = source.relationships(owner).find(each => each.id === id);
    return link && !link.external && source.has(link.target)
      ? pictureDataUri(source, link.target)
      : undefined;
  };
  const { measure, source: shown } = place;
  const fields = chart?.showsFields && fieldsOfChart(book, part)?.names;
  return {
    ...place,
    colors: themeColors,
    date1904,
    ...(fields && { fields }),
    pictureOf: ({ imageRelationshipId }: Fill) => pictureIn(part, imageRelationshipId),
    drawingOf: (drawing, within) =>
      drawnOver(drawing, within, { measure, source: shown, picture: id => pictureIn(drawing.part, id) }),
  };
}

/** The chart in a part, or a quiet frame with its name where that holds none that can be drawn. */
export function sheetChart(
  book: Workbook,
  sheet: Sheet,
  part: string,
  { name, box, ...place }: ChartPlace,
  cells?: ReadCells,
): readonly Primitive[] {
  const read = readSheetChart(book, sheet, part, cells);
  return chartOrFrame(read.chart, name, box, hostOfChart(book, part, read, place));
}
