// A chart sheet on paper: its chart in the middle of one page, made smaller where it has to be.
import { attr, attrIfAny, child, numberAttr } from '#core/xml/node.ts';
import type { Box, Scene } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { movedPrimitive, scaledPrimitive } from '#xlsx/grid/window/sheet-scene.ts';
import type { OtherSheet, Workbook } from '#xlsx/model/workbook.ts';
import type { HeaderFields } from './headers/header-codes.ts';
import { type HeaderPage, headerFooterPrimitives, headerLook } from './headers/place-headers.ts';
import {
  defaultPaper,
  firstPage,
  type Margins,
  marginsOf,
  type PageSetup,
  readHeaderFooter,
} from './page-setup.ts';
import { paperSizes } from './paper-sizes.ts';
import type { PrintSettings } from './print-settings.ts';

export type ChartPage = HeaderPage & Pick<PageSetup, 'paperSize' | 'landscape' | 'firstPageNumber'>;

const inch = 72;

/** Chart sheets lie across the paper unless they say otherwise. */
export function chartPage(
  book: Workbook,
  sheet: OtherSheet,
  settings: Omit<PrintSettings, 'what'> = {},
): ChartPage {
  // Both the setup and the margins come straight from the part's XML, and a child that is missing
  // falls through to the defaults below.
  const root = book.package.xml(sheet.part);
  const setup = child(root, 'pageSetup');
  const usual = defaultPaper(book);
  const stored = numberAttr(setup, 'paperSize', usual);
  // A size in the settings wins. The stored number counts only if the table has an entry for it,
  // otherwise the book's usual paper is taken.
  const size = settings.paperSize ?? (paperSizes[stored] ? stored : usual);
  // The second fallback covers a size from the settings that the table does not list.
  const [width, height] = paperSizes[size] ?? paperSizes[usual];
  const landscape = settings.landscape ?? attr(setup, 'orientation') !== 'portrait';
  const margins = child(root, 'pageMargins');
  // Margins are in inches, in the file as in the settings, and leave here in points: 0.75 becomes
  // 54. A stored text that is no finite number gives way to the usual value.
  const margin = (name: keyof Margins, usual: number) => {
    const value = Number(attrIfAny(margins, name) ?? usual);
    return (settings.margins?.[name] ?? (Number.isFinite(value) ? value : usual)) * inch;
  };
  // The table's pair is read as upright paper, so width and height change places when the page
  // lies across.
  return {
    paper: landscape ? { width: height, height: width } : { width, height },
    paperSize: size,
    landscape,
    margins: marginsOf(margin),
    headerFooter: readHeaderFooter(child(root, 'headerFooter')),
    ...firstPage(setup),
  };
}

interface ChartPlace extends Pick<PageSetup, 'paper'> {
  /** In points. */
  readonly margins: Pick<Margins, 'top' | 'bottom' | 'left' | 'right'>;
}

/** A chart is never made larger; its corner lies on whole points. */
export function chartSheetPrintBox(
  chart: { readonly width: number; readonly height: number },
  { paper, margins: { top, bottom, left, right } }: ChartPlace,
): Box & { readonly scale: number } {
  // Margins wider than the paper leave no room instead of a negative one, which would turn the
  // scale negative.
  const width = Math.max(0, paper.width - left - right);
  const height = Math.max(0, paper.height - top - bottom);
  // Without this test a chart of no width or height would be divided by.
  const hasSize = chart.width > 0 && chart.height > 0;
  // The tighter direction decides: a chart of 960 by 540 in a room of 700 by 500 gets min(1,
  // 0.729, 0.926), so it is drawn 700 by 393.75.
  const scale = hasSize ? Math.min(1, width / chart.width, height / chart.height) : 1;
  return {
    x: Math.floor(left + (width - chart.width * scale) / 2),
    y: Math.floor(top + (height - chart.height * scale) / 2),
    width: chart.width * scale,
    height: chart.height * scale,
    scale,
  };
}

export interface ChartSheetOptions {
  /** The geometry of a sheet in points. */
  readonly points: SheetGeometry;
  readonly measure: TextMeasurer;
  readonly locale: string;
  /**
   * The sheet's name is left out because the scene fills it in from the sheet itself.
   */
  readonly fields: Omit<HeaderFields, 'sheet'>;
}

export function chartSheetScene(
  book: Workbook,
  sheet: OtherSheet,
  page: ChartPage,
  { points, measure, locale, fields }: ChartSheetOptions,
): Scene {
  // The first object of the sheet is the chart; further ones are not drawn.
  const [chart] = sheetObjects(book, sheet, { geometry: points, pointsPerUnit: 1, measure, locale });
  const place = chart && chartSheetPrintBox(chart.box, page);
  // Without a chart there is no place either and this list is empty, so the assertions on `place`
  // below are not reached. Headers and footers are still drawn.
  const drawn = chart && place ? chart.primitives : [];
  const header = headerLook(book, sheet, measure);
  // Each primitive is scaled first and moved afterwards, so the chart's old corner has to be taken
  // off in scaled points: with a corner at 20, a scale of 0.5 and a place at 100, it moves by 90
  // and lands on 100. The sheet has one page, which therefore counts as the first when its header
  // text is chosen.
  return {
    ...page.paper,
    units: 'pt',
    primitives: [
      ...drawn.map(primitive =>
        movedPrimitive(
          scaledPrimitive(primitive, place!.scale),
          place!.x - chart.box.x * place!.scale,
          place!.y - chart.box.y * place!.scale,
        ),
      ),
      ...headerFooterPrimitives(page, header, { ...fields, sheet: sheet.name }, true),
    ],
    diagnostics: [],
    label: sheet.name,
    fontHinting: false,
  };
}
