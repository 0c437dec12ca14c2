// Numbers that were just entered make their columns wide enough to show them, unless somebody chose the width.
import { withoutMarks } from '#formats/number-format/marks.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { formatCellText } from '#xlsx/display/cell-text.ts';
import { fitCellText } from '#xlsx/display/fit-to-column.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { columnCharacters, digitWidth, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

/** Both paddings and the grid line, in pixels. */
const besideText = 6;
const mostWidth = 255;
/** Of the rows below these, only the greatest and the least number of each column are measured. */
const measuredRows = 500;

/**
 * Call it within the step of the entry. Columns never become narrower. Forms whose columns nobody may format keep theirs,
 * and what stands in merged cells has more room than its column.
 */
export function widenColumns(
  editor: WorkbookEditor,
  ref: SheetRef,
  ranges: readonly Range[],
  measurer: TextMeasurer,
  locale = 'en-US',
): void {
  const sheet = editor.sheet(ref);
  if (sheet.view.showFormulas || sheet.protection?.allow.formatColumns === false) return;
  const digit = digitWidth(editor.book, measurer);
  const { columns } = sheetGeometry(sheet, digit);
  const wanted = new Map<number, number>();
  const look = { date1904: editor.book.date1904, locale, builtinDateLocale: locale };
  const isFree = (column: number) => !sheet.columnWidths.has(column) || sheet.fittedColumns.has(column);
  const isMerged = ({ row, column }: Cell) =>
    sheet.merges.some(({ top, left, right }) => top === row && left === column && right > left);
  const widenFor = (cell: Cell) => {
    const { value, column } = cell;
    if (typeof value !== 'number' || !isFree(column) || columns.size(column) === 0) return;
    const width = missingWidth(cell, formatCellText(cell, look), columns.size(column), measurer, locale);
    if (width > (wanted.get(column) ?? 0) && !isMerged(cell)) wanted.set(column, width);
  };
  for (const range of ranges) {
    const below = range.top + measuredRows;
    sheet.cells.forEachIn({ ...range, bottom: Math.min(range.bottom, below - 1) }, widenFor);
    if (below > range.bottom) continue;
    for (const { row, column } of outermostNumbers(sheet.cells, { ...range, top: below })) {
      widenFor(sheet.cells.at(row, column)!);
    }
  }
  if (wanted.size === 0) return;
  const runs = [...wanted]
    .sort(([one], [other]) => one - other)
    .map(([column, pixels]) => ({
      from: column,
      to: column,
      value: Math.min(Math.ceil(columnCharacters(pixels, digit)), mostWidth),
    }));
  editor.changeSheet(ref, {
    columnWidths: sheet.columnWidths.patch(runs),
    fittedColumns: sheet.fittedColumns.patch(runs.map(run => ({ ...run, value: true as const }))),
  });
}

/** Where the greatest and the least number of each column stand. */
function outermostNumbers(cells: CellGrid, range: Range): readonly Position[] {
  const greatest: (Position & { readonly value: number })[] = [];
  const least: typeof greatest = [];
  cells.forEachValue(range, (row, column, value) => {
    if (typeof value !== 'number') return;
    if (!(value <= greatest[column]?.value)) greatest[column] = { row, column, value };
    if (!(value >= least[column]?.value)) least[column] = { row, column, value };
  });
  return [...greatest, ...least].filter(found => found !== undefined);
}

/** The pixels that the column needs for the number; 0 where it has them. General may leave out decimals. */
function missingWidth(
  cell: Cell,
  text: string,
  width: number,
  { measure }: TextMeasurer,
  locale: string,
): number {
  const font = sceneFont(cell.style.font, 1);
  // Digits are as wide as each other, so that numbers of one shape are measured once.
  const widthOf = (part: string) => measure(part.replaceAll(/\d/g, '0'), font);
  const full = withoutMarks(text);
  const needed = Math.ceil(widthOf(full)) + besideText;
  if (needed <= width) return 0;
  if (cell.style.numberFormat !== 'General') return needed;
  const shown = fitCellText(cell, full, width - besideText, widthOf, locale);
  return shown !== full && /[E#]/.test(full + shown) ? needed : 0;
}
