// The sizes of a sheet's rows and columns in pixels of a screen with 96 dots per inch, at 100 %.
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { LineMap, type LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { LineOffsets } from './line-offsets.ts';

export interface SheetGeometry {
  readonly columns: LineOffsets;
  readonly rows: LineOffsets;
  /** On paper, what it is on a screen: whatever lies at some distance into a row moves with its height. */
  readonly screen?: SheetGeometry;
}

/**
 * Fonts whose digits are half as wide as their characters, by their names in their own language and in English. Where one
 * isn't installed, another one's digits would make all columns wider.
 */
const halfWide =
  /^(?:宋体|新宋体|黑体|仿宋|楷体|新?細明體|標楷體|ＭＳ\s?Ｐ?(?:ゴシック|明朝)|굴림체?|돋움체?|바탕체?|N?SimSun|SimHei|FangSong|KaiTi|P?MingLiU|DFKai-SB|MS P?(?:Gothic|Mincho)|(?:Gulim|Dotum|Batang)(?:Che)?)$/i;

/** The width of the widest digit of the Normal font: column widths are counted in it. */
export function digitWidth({ normalFont }: Pick<Workbook, 'normalFont'>, measurer: TextMeasurer): number {
  const { family, size, bold, italic } = normalFont;
  const pixels = size * pixelsPerPoint;
  if (halfWide.test(family)) return Math.max(Math.round(pixels / 2), 1);
  const font = { family, size: pixels, bold, italic, color: '#000000' };
  const widths = [...'0123456789'].map(digit => measurer.measure(digit, font));
  return Math.max(Math.round(Math.max(...widths)), 1);
}

/** That of the fonts that new workbooks have, for work that measures no text. */
export const usualDigit = 7;

/** The pixels of a width in characters, padding included, as it is stored. */
export function columnPixels(characters: number, digit: number): number {
  return Math.trunc(((256 * characters + Math.trunc(128 / digit)) / 256) * digit);
}

/** The width in characters to store for a width in pixels. */
export function columnCharacters(pixels: number, digit: number): number {
  return Math.trunc((pixels / digit) * 256) / 256;
}

/** The width, padding included, of columns that only their sheet's number of characters tells. */
export function defaultColumnWidthForBase(characters: number, digit: number): number {
  // Widths are kept to whole eighths of pixels' worth, so that eight columns begin on a round pixel.
  const pixels = Math.ceil((characters * digit + columnPadding(digit)) / 8) * 8;
  return columnCharacters(pixels, digit);
}

/** The width, padding included, of columns without one of their own. */
export const defaultWidth = (
  { defaultColumnWidth, baseColumnWidth }: Pick<Sheet, 'defaultColumnWidth' | 'baseColumnWidth'>,
  digit: number,
): number => defaultColumnWidth ?? defaultColumnWidthForBase(baseColumnWidth, digit);

/** What a column has beside its characters, in pixels: room at both sides, and the grid line. */
export const columnPadding = (digit: number): number => 2 * Math.ceil(digit / 4) + 1;

/** The width to store for a column that shows so many characters, as people count them. */
export function widthForCharacters(characters: number, digit: number): number {
  const padding = columnPadding(digit);
  // Below one character, the padding shrinks too.
  const pixels = characters < 1 ? characters * (digit + padding) : characters * digit + padding;
  return columnCharacters(Math.round(pixels), digit);
}

/** How many characters, as people count them, a column of so many pixels shows. */
export function charactersIn(pixels: number, digit: number): number {
  const padding = columnPadding(digit);
  const characters = pixels < digit + padding ? pixels / (digit + padding) : (pixels - padding) / digit;
  return Math.round(characters * 100) / 100;
}

export function rowPixels(points: number): number {
  return Math.round(points * pixelsPerPoint);
}

/**
 * Where the rows and columns of a sheet lie; one that shows its formulas has columns of twice their width. `automatic`
 * gives, in points, the heights of rows that are fitted to their content and have none stored.
 */
export function sheetGeometry(
  sheet: Sheet,
  digit: number,
  automatic: LineMap<number> = LineMap.empty,
): SheetGeometry {
  const width = defaultWidth(sheet, digit);
  const followContent = !sheet.rowsHiddenByDefault && !sheet.defaultHeightIsChosen;
  const heights = (followContent ? automatic : LineMap.of<number>([])).patch(sheet.rowHeights.runs());
  const rows = pixelRuns(heights, sheet.hiddenRows, rowPixels);
  const height = sheet.rowsHiddenByDefault ? 0 : rowPixels(sheet.defaultRowHeight);
  return {
    columns: columnOffsets(sheet, digit, width),
    rows: new LineOffsets(lastRow, height, rows),
  };
}

/** Where columns lie, in pixels; `width`, in characters, is that of columns without one of their own. */
export function columnOffsets(
  { view, columnWidths, hiddenColumns }: Pick<Sheet, 'view' | 'columnWidths' | 'hiddenColumns'>,
  digit: number,
  width: number,
): LineOffsets {
  // Formulas are longer than what they give.
  const pixelsOf = (characters: number) => columnPixels(characters, digit) * (view.showFormulas ? 2 : 1);
  return new LineOffsets(lastColumn, pixelsOf(width), pixelRuns(columnWidths, hiddenColumns, pixelsOf));
}

function pixelRuns(
  sizes: LineMap<number>,
  hidden: LineMap<true>,
  pixels: (size: number) => number,
): readonly LineRun<number>[] {
  const shown = LineMap.of(sizes.runs().map(run => ({ ...run, value: pixels(run.value) })));
  return shown.patch(hidden.runs().map(run => ({ ...run, value: 0 }))).runs();
}
