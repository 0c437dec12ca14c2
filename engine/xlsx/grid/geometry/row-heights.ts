// The heights that rows take from their content, for those whose height nobody chose.
import { remembered } from '#core/lists/remembered.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pointsPerPixel } from '#types/units.ts';
import { borderLevel } from '#xlsx/grid/borders/border-strokes.ts';
import { mergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';
import { wrappedLineFonts } from '#xlsx/grid/text/wrapped-lines.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { LineMap, type LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellFont, CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { columnPixels, defaultColumnWidthForBase, digitWidth } from './sheet-geometry.ts';
import { thickBorders } from './thick-borders.ts';

const noBorders = { above: false, below: false };
/** Whether cells of that format make their row higher only by the size of their font. */
const sizeOnlyRowStyle = remembered((style: CellStyle): boolean => {
  const { wrap, horizontal, vertical, textRotation, font } = style;
  const spreads = (alignment: string) => alignment === 'justify' || alignment === 'distributed';
  return (
    !wrap &&
    !spreads(horizontal) &&
    !spreads(vertical) &&
    textRotation === 0 &&
    !font.verticalAlign &&
    !font.underline?.endsWith('Accounting')
  );
});

/** The height in points of rows that hold nothing, as long as nobody chose another one for all. */
export function usualRowHeight(
  { normalFont }: Pick<Workbook, 'normalFont'>,
  sheet: Sheet,
  measure: TextMeasurer,
): number {
  return sheet.defaultHeightIsChosen ? lineHeight(normalFont, measure) : sheet.defaultRowHeight;
}

/** Measures rows of one version of a sheet. */
export class RowHeights {
  readonly #book: Workbook;
  readonly #sheet: Sheet;
  readonly #measure: TextMeasurer;
  readonly #digit: number;
  /** The default height holds a line of the usual font; one that was stored on another screen differs a little. */
  readonly #holdsLine: boolean;
  readonly #usual: number;
  /** Whether any format has lines that make rows higher. */
  #thick: boolean | undefined;

  constructor(book: Workbook, sheet: Sheet, measure: TextMeasurer) {
    this.#book = book;
    this.#sheet = sheet;
    this.#measure = measure;
    this.#digit = digitWidth(book, measure);
    this.#usual = usualRowHeight(book, sheet, measure);
    this.#holdsLine = lineHeight(book.normalFont, measure) <= this.#usual + 1;
  }

  /** In points: as high as the row's cells need, and at least a line of the row's own font, or of the usual one. */
  fitted(row: number): number {
    const own = this.#ownLine(row);
    let height = own ?? this.#usual;
    this.#sheet.cells.forEachInRows(row, row + 1, cell => {
      height = Math.max(height, this.#needed(cell, own === undefined));
    });
    const { above, below } = this.#hasThickBorders() ? thickBorders(this.#sheet, row) : noBorders;
    return Math.min(height + (Number(above) + Number(below)) * pointsPerPixel, 409.5);
  }

  /**
   * The heights of all rows that have none stored and need more than the default. A workbook whose formats can't make a
   * row higher costs nothing.
   */
  missing(): LineMap<number> {
    const { cells, rowHeights, defaultRowHeight } = this.#sheet;
    // Such as after a script made the usual font larger; a little less leaves a line readable.
    const cutsLine = lineHeight(this.#book.normalFont, this.#measure) > 1.25 * this.#usual;
    if (this.#sheet.defaultHeightIsChosen || !(cutsLine || this.#hasGrowingFormats())) return LineMap.empty;
    const heights: LineRun<number>[] = [];
    let last = 0;
    cells.forEach(cell => {
      const { row } = cell;
      if (row === last || (!cutsLine && this.#isPlain(cell)) || rowHeights.has(row)) return;
      last = row;
      const value = this.fitted(row);
      if (value !== defaultRowHeight) heights.push({ from: row, to: row, value });
    });
    return LineMap.of(heights);
  }

  /** Empty cells of a row that was formatted as a whole are as high as its font. */
  #ownLine(row: number): number | undefined {
    const format = this.#sheet.rowStyles.get(row);
    if (format === undefined) return undefined;
    const line = lineHeight(this.#book.formats.style(format).font, this.#measure);
    return line === lineHeight(this.#book.normalFont, this.#measure) ? undefined : line;
  }

  #hasThickBorders(): boolean {
    if (this.#thick === undefined) {
      const { formats } = this.#book;
      const isThick = (index: number) => {
        const { top, bottom } = formats.style(index).borders;
        return borderLevel(top) > 0 || borderLevel(bottom) > 0;
      };
      this.#thick = Array.from({ length: formats.count }, (_, index) => index).some(isThick);
    }
    return this.#thick;
  }

  #hasGrowingFormats(): boolean {
    const { formats, normalFont } = this.#book;
    for (let index = 0; index < formats.count; index++) {
      const style = formats.style(index);
      if (!sizeOnlyRowStyle(style) || style.font.size > normalFont.size) return true;
    }
    return false;
  }

  #isPlain({ style, richText }: Cell): boolean {
    return !richText && sizeOnlyRowStyle(style) && style.font.size <= this.#book.normalFont.size;
  }

  #needed(cell: Cell, isInUsualRow: boolean): number {
    const { style, value, richText } = cell;
    if (isInUsualRow && this.#holdsLine && this.#isPlain(cell)) return 0;
    const line = lineHeight(style.font, this.#measure);
    if (value === null || value === '') return line;
    // A text in merged cells has their room; only its font counts.
    if (mergeIndex(this.#sheet.merges).at(cell.row, cell.column)) return line;
    const { textRotation } = style;
    const text = String(value);
    const runs = (richText ?? [{ text, font: undefined }]).map(run => ({
      text: run.text.replace(/\r\n?/g, '\n'),
      font: sceneFont(run.font ?? style.font, 1),
    }));
    if (textRotation !== 0 && typeof value === 'string') {
      if (textRotation === 'stacked') return text.length * style.font.size * 1.2;
      const width = runs.reduce((sum, run) => sum + this.#measure.measure(run.text, run.font), 0);
      const angle = (Math.abs(textRotation) * Math.PI) / 180;
      return width * Math.sin(angle) * pointsPerPixel + line * Math.cos(angle) + 3;
    }
    const spreads = /justify|distributed/.test(`${style.horizontal} ${style.vertical}`);
    if (typeof value !== 'string' || !(style.wrap || spreads)) {
      return Math.max(
        line,
        ...(richText ?? []).map(run => lineHeight(run.font ?? style.font, this.#measure)),
      );
    }
    const room = this.#roomOf(cell) - 5 - style.indent * 9;
    const lines = wrappedLineFonts(runs, Math.max(room, 1), this.#measure);
    return lines.reduce((sum, font) => sum + linePixels(font, this.#measure), 0) * pointsPerPixel;
  }

  /** A text that is centered over several cells has the room of all of them. */
  #roomOf({ row, column, style }: Cell): number {
    let room = this.#columnWidth(column);
    if (style.horizontal !== 'centerContinuous') return room;
    const { cells } = this.#sheet;
    for (let next = column + 1; ; next++) {
      const cell = cells.at(row, next);
      if (!cell || !isBlank(cell) || cell.style.horizontal !== 'centerContinuous') return room;
      room += this.#columnWidth(next);
    }
  }

  #columnWidth(column: number): number {
    const { columnWidths, defaultColumnWidth, baseColumnWidth } = this.#sheet;
    const characters =
      columnWidths.get(column) ??
      defaultColumnWidth ??
      defaultColumnWidthForBase(baseColumnWidth, this.#digit);
    return columnPixels(characters, this.#digit);
  }
}

/** The height of a row with one line of the font, in points; raised and lowered text takes more than its line. */
export function lineHeight(font: CellFont, measure: TextMeasurer): number {
  const { verticalAlign: shift, ...plain } = font;
  if (!shift) return linePixels(sceneFont(font, 1), measure) * pointsPerPixel;
  const line = sceneFont(plain, 1);
  return (linePixels(line, measure) + Math.round(line.size * 0.15)) * pointsPerPixel;
}

/** Each line takes as much as a row of its own. */
const linePixels = (font: SceneFont, measure: TextMeasurer): number =>
  Math.ceil(fontHeight(font, measure) + 1.46);

/** In pixels. */
const fontHeight = remembered((font: SceneFont, measure: TextMeasurer): number => {
  const metrics = measure.fontTableMetrics?.(font) ?? measure.fontMetrics(font);
  return metrics ? metrics.ascent + metrics.descent : font.size * 1.25;
});
