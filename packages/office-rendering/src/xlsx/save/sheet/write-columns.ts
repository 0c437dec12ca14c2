// The columns of a worksheet: widths, formats, outline. Neighbors that have all in common stand in one element.
import { lastColumn } from '#xlsx/model/address.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import {
  elementChildren,
  type RawElement,
  rawChild,
  rawElement,
  sameNamespace,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import type { FileTables } from '#xlsx/save/tables/file-tables.ts';

/**
 * Each of these maps both cuts the sheet into stretches and decides whether a stretch gets an
 * element, so a field missing here would be merged over or lost.
 */
export const columnFields = [
  'columnWidths',
  'hiddenColumns',
  'columnStyles',
  'columnOutline',
  'collapsedColumns',
] as const;

/** Widths that were fitted to the content stay marked so, as long as they are the same. */
export function writeColumns(
  root: RawElement,
  sheet: Sheet,
  opened: Sheet | undefined,
  { formats }: FileTables,
): void {
  // Taken from the old list before the end of this function puts the new one in its place.
  const fitted = fittedColumns(root);
  // An edge is a column where a value may change: a run's start and the column after its end. Runs
  // 2–5 and 4–8 give 2, 4, 6 and 9, hence the stretches 2–3, 4–5 and 6–8.
  const edges = new Set<number>(fitted.flatMap(({ from, to }) => [from, to + 1]));
  for (const name of columnFields) {
    for (const { from, to } of (sheet[name] as LineMap<unknown>).runs()) edges.add(from).add(to + 1);
  }
  // A run up to the last column leaves an edge beyond the sheet, which is dropped; `max` then
  // falls back to the last column.
  const starts = [...edges].filter(edge => edge <= lastColumn).sort((one, other) => one - other);
  const columns = starts.flatMap((min, index): RawElement[] => {
    // A gap between runs has a start too, but no field holds it.
    if (!columnFields.some(name => sheet[name].has(min))) return [];
    const style = sheet.columnStyles.get(min);
    const width = sheet.columnWidths.get(min);
    // Testing `min` is enough, since the fitted ranges are among the edges and no stretch crosses
    // their borders.
    const isFitted =
      width !== undefined &&
      width === opened?.columnWidths.get(min) &&
      fitted.some(({ from, to }) => min >= from && min <= to);
    // A column without a width of its own still gets a number, but no `customWidth`. The fraction
    // is added to the base width only: 8 becomes 8.7109375.
    const attrs = {
      min,
      max: (starts[index + 1] ?? lastColumn + 1) - 1,
      width: width ?? sheet.defaultColumnWidth ?? sheet.baseColumnWidth + 0.7109375,
      style: style === undefined ? undefined : formats.index(style),
      hidden: sheet.hiddenColumns.has(min) ? 1 : undefined,
      bestFit: isFitted ? 1 : undefined,
      customWidth: width === undefined ? undefined : 1,
      outlineLevel: sheet.columnOutline.get(min),
      collapsed: sheet.collapsedColumns.has(min) ? 1 : undefined,
    };
    return [rawElement(sameNamespace(root, 'col'), attrs)];
  });
  const list = columns.length > 0 ? rawElement(sameNamespace(root, 'cols'), {}, columns) : undefined;
  setRawChild(root, list, 'cols', worksheetOrder);
}

function fittedColumns(root: RawElement): { readonly from: number; readonly to: number }[] {
  return elementChildren(rawChild(root, 'cols')).flatMap(({ attrs }) =>
    /^(?:1|true)$/.test(attrs.get('bestFit') ?? '')
      ? [{ from: Number(attrs.get('min')), to: Number(attrs.get('max')) }]
      : [],
  );
}
