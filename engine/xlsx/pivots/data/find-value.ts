// Finds the cell of a PivotTable that GETPIVOTDATA asks for.
import { attr } from '#core/xml/node.ts';
import { type DateSystem, serialFromYmd } from '#formats/dates/serials.ts';
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { isEqual } from '#xlsx/formula/values/compare.ts';
import { type Position, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotItem, pivotLayouts, pivotValue } from './layouts.ts';

const blank = '(blank)';

/** The value by which a formula names an item. */
function valueOfItem({ item, customName }: PivotItem, system: DateSystem): Scalar {
  if (customName !== undefined) return customName;
  const stored = attr(item, 'v');
  switch (item?.name) {
    case undefined:
    case 'm':
      return blank;
    case 'n':
      return Number(stored);
    case 'b':
      return stored === '1' || stored === 'true';
    case 'd': {
      const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)/.exec(stored) ?? [];
      return serialFromYmd(system, Number(year), Number(month), Number(day)) ?? stored;
    }
    default:
      return stored;
  }
}

export interface WantedItem {
  readonly field: string;
  readonly item: Scalar;
}

/**
 * The cell that shows a value field for these items, in the PivotTable at a place of the sheet. Every field that leads to
 * the cell must be named, and no other.
 */
export function findPivotValue(
  book: Workbook,
  sheet: Sheet,
  at: Position,
  valueField: string,
  wanted: readonly WantedItem[],
): Position | undefined {
  const system = book.date1904 ? 1904 : 1900;
  const byField = new Map(wanted.map(({ field, item }) => [field.toLowerCase(), item]));
  const layout = pivotLayouts(book, sheet).find(({ area }) => rangeHolds(area, at.row, at.column));
  if (!layout || byField.size !== wanted.length) return undefined;
  const name = valueField.toLowerCase();
  const isWanted = (item: PivotItem) => {
    const value = byField.get(item.field.toLowerCase());
    if (value === undefined) return false;
    return value === item.period || isEqual(value, valueOfItem(item, system));
  };
  for (let row = layout.firstRow; row <= layout.area.bottom; row++) {
    for (let column = layout.firstColumn; column <= layout.area.right; column++) {
      const value = pivotValue(layout, row, column);
      if (!value || value.items.length !== wanted.length || !value.items.every(isWanted)) continue;
      if (value.names.some(each => each.toLowerCase() === name)) return { row, column };
    }
  }
  return undefined;
}
