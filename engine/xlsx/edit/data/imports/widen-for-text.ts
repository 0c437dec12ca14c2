// Columns that show what came into them from a file.
import { formatCell } from '#xlsx/display/cell-text.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { measuredRows, usualWidth, widthForText } from '#xlsx/text-files/text-widths.ts';

/**
 * Call it within the step of the import. Columns whose width somebody chose stay, and none becomes narrower.
 */
export function widenForText(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  const { cells, columnWidths, fittedColumns, protection } = editor.sheet(ref);
  // On a protected sheet the widths stay as they are, without an error, so the import itself isn't
  // stopped by them.
  if (protection) return;
  const { book, options } = editor;
  const look = { date1904: book.date1904, locale: options.locale };
  const lengths = new Map<number, number>();
  // Only the first `measuredRows` rows count, so a longer text further down doesn't widen its
  // column, and a huge import costs no more than a small one here.
  cells.forEachIn({ ...range, bottom: Math.min(range.bottom, range.top + measuredRows - 1) }, cell => {
    const { length } = formatCell(cell, look);
    if (length > (lengths.get(cell.column) ?? 0)) lengths.set(cell.column, length);
  });
  const wider = [...lengths]
    .map(([column, length]) => ({ from: column, to: column, value: widthForText(length) }))
    .filter(({ from, value }) => {
      // A width counts as chosen by somebody when the column has one but isn't among the fitted
      // ones.
      const isFree = !columnWidths.has(from) || fittedColumns.has(from);
      return isFree && value > (columnWidths.get(from) ?? usualWidth);
    })
    .sort((one, other) => one.from - other.from);
  if (wider.length === 0) return;
  // Both maps change together: were the column not marked as fitted, the next import would take
  // this width for a chosen one and never widen it again.
  editor.changeSheet(ref, {
    columnWidths: columnWidths.patch(wider),
    fittedColumns: fittedColumns.patch(wider.map(run => ({ ...run, value: true as const }))),
  });
}
