// What a row says of itself: height, format, outline. Only what changed is written, so that anything else stays.
import { setAttribute } from '#core/lossless/attributes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { thickBorders } from '#xlsx/grid/geometry/thick-borders.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { RowTables } from '#xlsx/save/tables/file-tables.ts';
import type { rowFields, StoredState } from './changed-cells.ts';

/**
 * Compares the row's fields with those in `before` and sets attributes only for the ones that
 * differ. Without `before`, each field that has a value for this row counts as changed.
 */
export function writeRowFields(
  element: LosslessNode,
  row: number,
  sheet: Sheet,
  before: StoredState | undefined,
  { formats }: RowTables,
): void {
  const set = (name: string, value: number | undefined) => setAttribute(element, name, value);
  // The same map as before means no row changed, so the lookup by row is needed only where the map
  // is another one.
  const isChanged = (name: (typeof rowFields)[number]) =>
    sheet[name] !== before?.[name] && sheet[name].get(row) !== before?.[name].get(row);
  // The marks for thick borders are renewed only together with the height.
  if (isChanged('rowHeights')) {
    const { above, below } = thickBorders(sheet, row);
    set('ht', sheet.rowHeights.get(row));
    set('thickTop', above ? 1 : undefined);
    set('thickBot', below ? 1 : undefined);
  }
  if (isChanged('customHeights')) set('customHeight', sheet.customHeights.has(row) ? 1 : undefined);
  if (isChanged('hiddenRows')) set('hidden', sheet.hiddenRows.has(row) ? 1 : undefined);
  if (isChanged('rowOutline')) set('outlineLevel', sheet.rowOutline.get(row));
  if (isChanged('collapsedRows')) set('collapsed', sheet.collapsedRows.has(row) ? 1 : undefined);
  // The format comes last because of this return: a field handled below it would be skipped
  // whenever the style is unchanged.
  if (!isChanged('rowStyles')) return;
  const style = sheet.rowStyles.get(row);
  set('s', style === undefined ? undefined : formats.index(style));
  set('customFormat', style === undefined ? undefined : 1);
}
