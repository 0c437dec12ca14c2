// How wide columns must be to show their content whole.
import type { Paced } from '#core/bytes/paced.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { formatCellText } from '#xlsx/display/cell-text.ts';
import { mergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import { buttonsOn } from '#xlsx/grid/decorations/filter-buttons.ts';
import { buttonsNow } from '#xlsx/grid/pivots/pivot-buttons.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';
import { lastRow } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** What fitted columns in files have beyond their widest text: paddings and the grid line, in pixels. */
const besideText = 9;
const indentStep = 9;
/** The button of a filter stands beside the text of its header. */
const buttonRoom = 17;

/** Rows that are looked at between two pauses. */
const rowsPerStep = 512;

/** Columns from one to another; only what stands in some of their rows counts where these are named. */
export interface FittedColumns {
  readonly from: number;
  readonly to: number;
  readonly top?: number;
  readonly bottom?: number;
}

/** In pixels at 100 %, by column; columns without content are missing. */
export function* widestContent(
  book: Workbook,
  sheet: Sheet,
  columns: readonly FittedColumns[],
  measure: TextMeasurer,
  locale = 'en-US',
): Paced<ReadonlyMap<number, number>> {
  const widths = new Map<number, number>();
  const merges = mergeIndex(sheet.merges);
  const look = { date1904: book.date1904, locale, builtinDateLocale: locale };
  const isAsked = (row: number, column: number) =>
    columns.some(
      ({ from, to, top = 1, bottom = lastRow }) =>
        column >= from && column <= to && row >= top && row <= bottom,
    );
  const roughly = new RoughWidths(measure);
  const buttons = new Set([...buttonsOn(book, sheet).keys(), ...arrowsOn(book, sheet)]);
  const add = (cell: Cell) => {
    const { row, column, value, style } = cell;
    if (value === null || value === '' || !isAsked(row, column) || merges.at(row, column)) return;
    const text = formatCellText(cell, look);
    const widest = widths.get(column) ?? 0;
    const beside = style.indent * indentStep + (buttons.has(`${row},${column}`) ? buttonRoom : 0);
    if (!cell.richText && roughly.most(text, sceneFont(style.font, 1)) + beside <= widest - besideText)
      return;
    const width = contentWidth(cell, text, measure) + beside;
    if (width + besideText > widest) widths.set(column, Math.ceil(width) + besideText);
  };
  const { rowsEnd } = sheet.cells;
  for (let row = 1; row < rowsEnd; row += rowsPerStep) {
    sheet.cells.forEachInRows(row, Math.min(row + rowsPerStep, rowsEnd), add);
    yield row / rowsEnd;
  }
  return widths;
}

const arrowsOn = (book: Workbook, sheet: Sheet): readonly string[] =>
  [...buttonsNow(book, sheet)].flatMap(([cell, { kind }]) => (kind === 'arrow' ? [cell] : []));

/** What texts take at most, told by their characters: most texts of a long column needn't be measured. */
class RoughWidths {
  readonly #measure: TextMeasurer;
  readonly #known = new Map<SceneFont, Map<string, number>>();

  constructor(measure: TextMeasurer) {
    this.#measure = measure;
  }

  most(text: string, font: SceneFont): number {
    const isNumber = /^[\d.,\s%-]+$/.test(text);
    // Digits are as wide as each other in nearly all fonts, and nothing moves them closer together.
    if (isNumber) return this.#width(text.replace(/\d/g, '0'), font);
    let sum = 0;
    for (const character of text) sum += this.#width(character, font);
    // Some pairs of letters stand a little further apart.
    return sum * 1.05 + 1;
  }

  #width(text: string, font: SceneFont): number {
    let widths = this.#known.get(font);
    if (!widths) this.#known.set(font, (widths = new Map()));
    let width = widths.get(text);
    if (width === undefined) widths.set(text, (width = this.#measure.measure(text, font)));
    return width;
  }
}

function contentWidth({ style, richText }: Cell, text: string, { measure }: TextMeasurer): number {
  if (style.textRotation !== 0) return style.font.size * 1.7;
  if (richText) {
    return richText.reduce((sum, run) => sum + measure(run.text, sceneFont(run.font ?? style.font, 1)), 0);
  }
  const font = sceneFont(style.font, 1);
  return Math.max(
    ...withoutMarks(text)
      .split(/\r\n?|\n/)
      .map(line => measure(line, font)),
  );
}
