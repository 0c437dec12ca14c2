// How wide columns must be to show their content whole.
import { withoutMarks } from '#formats/number-format/marks.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { formatCellText } from '#xlsx/display/cell-text.ts';
import { mergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Both paddings and the grid line, in pixels. */
const besideText = 6;
/**
 * Indents widen a cell by whole steps, so one with an indent of 2 asks for 18 pixels more than its
 * text.
 */
const indentStep = 9;

/** In pixels at 100 %, by column; columns without content are missing. */
export function widestContent(
  book: Workbook,
  sheet: Sheet,
  columns: readonly { readonly from: number; readonly to: number }[],
  measure: TextMeasurer,
  locale = 'en-US',
): ReadonlyMap<number, number> {
  const widths = new Map<number, number>();
  const merges = mergeIndex(sheet.merges);
  const look = { date1904: book.date1904, locale, builtinDateLocale: locale };
  const isAsked = (column: number) => columns.some(({ from, to }) => column >= from && column <= to);
  sheet.cells.forEach(cell => {
    const { row, column, value, style } = cell;
    // Empty cells are passed over before anything is measured, so a column that holds only such
    // cells stays out of the map. Cells in a merge don't count either, as their text isn't bound
    // to the width of one column.
    if (value === null || value === '' || !isAsked(column) || merges.at(row, column)) return;
    const width = contentWidth(cell, formatCellText(cell, look), measure) + style.indent * indentStep;
    if (width > (widths.get(column) ?? 0)) widths.set(column, Math.ceil(width) + besideText);
  });
  return widths;
}

function contentWidth({ style, richText }: Cell, text: string, { measure }: TextMeasurer): number {
  // Turned text counts with a fixed share of its font size, whatever its length or angle: size 11
  // gives 18.7.
  if (style.textRotation !== 0) return style.font.size * 1.7;
  if (richText) {
    return richText.reduce((sum, run) => sum + measure(run.text, sceneFont(run.font ?? style.font, 1)), 0);
  }
  const font = sceneFont(style.font, 1);
  // Only the longest line counts. Splitting gives at least one line, even for an empty text, so
  // `Math.max` is never called without arguments.
  return Math.max(
    ...withoutMarks(text)
      .split(/\r\n?|\n/)
      .map(line => measure(line, font)),
  );
}
