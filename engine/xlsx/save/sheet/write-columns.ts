// The columns of a worksheet: widths, formats, outline. Neighbors that have all in common stand in one element.
import { putChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { defaultWidth, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn } from '#xlsx/model/address.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { FileTables } from '#xlsx/save/tables/file-tables.ts';

/**
 * Turns a sheet's column settings into the part's `cols` element. These fields decide where one
 * `col` ends and the next begins, and the sheet writer compares the same list to tell whether
 * columns need writing again. A setting that goes into the attributes below must therefore stand
 * here too, or its changes would be missed.
 */
export const columnFields = [
  'columnWidths',
  'fittedColumns',
  'hiddenColumns',
  'columnStyles',
  'columnOutline',
  'collapsedColumns',
] as const;

export function writeColumns(root: LosslessNode, sheet: Sheet, { formats }: FileTables): void {
  const edges = new Set<number>();
  for (const name of columnFields) {
    for (const { from, to } of (sheet[name] as LineMap<unknown>).runs()) edges.add(from).add(to + 1);
  }
  // Widths on 2 to 5 and hiding on 4 to 8 give the edges 2, 6, 4 and 9; sorted, they make the
  // elements 2-3, 4-5 and 6-8. A run up to the last column has its end edge beyond the grid, which
  // is dropped.
  const starts = [...edges].filter(edge => edge <= lastColumn).sort((one, other) => one - other);
  const usual = defaultWidth(sheet, usualDigit);
  const columns = starts.flatMap((min, index): LosslessNode[] => {
    // A gap between runs gets no element, though its start still ends the one before.
    if (!columnFields.some(name => sheet[name].has(min))) return [];
    const style = sheet.columnStyles.get(min);
    const width = sheet.columnWidths.get(min);
    const attrs = {
      min,
      max: (starts[index + 1] ?? lastColumn + 1) - 1,
      width: width ?? usual,
      style: style === undefined ? undefined : formats.index(style),
      hidden: sheet.hiddenColumns.has(min) ? 1 : undefined,
      bestFit: sheet.fittedColumns.has(min) ? 1 : undefined,
      customWidth: width === undefined ? undefined : 1,
      outlineLevel: sheet.columnOutline.get(min),
      collapsed: sheet.collapsedColumns.has(min) ? 1 : undefined,
    };
    return [create(sameNamespace(root, 'col'), attrs)];
  });
  const list = columns.length > 0 ? create(sameNamespace(root, 'cols'), {}, columns) : undefined;
  putChild(root, 'cols', list);
}
