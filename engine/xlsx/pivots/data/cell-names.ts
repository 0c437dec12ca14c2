// What the cells of a PivotTable stand for, wherever a layout puts them: so they are found again in the next one.
import { attr } from '#core/xml/node.ts';
import type { Range } from '#xlsx/model/address.ts';
import { valuesField } from '#xlsx/pivots/model/definition.ts';
import { itemAt, type PivotLayout, pivotPlace } from './layouts.ts';

type Axis = PivotLayout['rows'];

export interface CellNames {
  /** The report with its page fields. */
  readonly area: Range;
  nameAt(row: number, column: number): string;
  /** The number of the value field whose result stands there. */
  valueAt(row: number, column: number): number | undefined;
}

export function cellNames(layout: PivotLayout): CellNames {
  const { area, whole, firstRow, firstColumn, rows, columns, labelColumns } = layout;
  const headerRow = area.top + (firstRow - area.top > columns.fields.length ? 1 : 0);
  const isResult = (row: number, column: number) => row >= firstRow && column >= firstColumn;
  const valueAt = (row: number, column: number) =>
    isResult(row, column) ? (pivotPlace(layout, row, column)?.value ?? 0) : undefined;
  const kindsAt = (row: number, column: number) => [
    rows.lines[row - firstRow]?.type ?? 'data',
    columns.lines[column - firstColumn]?.type ?? 'data',
  ];
  return {
    area: whole,
    valueAt,
    nameAt: (row, column) => {
      if (isResult(row, column)) {
        const found = pivotPlace(layout, row, column);
        if (!found) return `blank ${lineName(layout, rows, row - firstRow, -1)} ${column - firstColumn}`;
        const items = found.items.map(({ field, place }) => itemName(layout, field, place)).sort();
        const kinds = kindsAt(row, column).filter(kind => !usualKinds.includes(kind));
        return [itemName(layout, valuesField, found.value), ...kinds, ...items].join('\n');
      }
      const [down, right] = [row - area.top, column - area.left];
      if (row >= firstRow)
        return `row ${right} ${lineName(layout, rows, row - firstRow, labelColumns.lastIndexOf(right))}`;
      if (row >= area.top && column >= firstColumn)
        return `column ${down} ${lineName(layout, columns, column - firstColumn, row - headerRow)}`;
      return `corner ${down} ${right}`;
    },
  };
}

/** What such lines add up is told by their items alone. */
const usualKinds = ['data', 'default', 'grand'];

/** A label reaches over all lines in its item; the cells beside it belong to their own lines. */
function lineName(layout: PivotLayout, { lines, fields }: Axis, at: number, level: number): string {
  const { type = '', path = [] } = lines[at] ?? {};
  if (type === 'grand') return type;
  const before = lines[at - 1]?.path ?? [];
  const own = path.slice(0, level + 1);
  const isLabel = own.some((item, depth) => before[depth] !== item);
  const named = (isLabel ? own : path).map((item, depth) => itemName(layout, fields[depth]!, item));
  return [isLabel && own.length < path.length ? 'data' : type, isLabel, ...named].join('\n');
}

function itemName(layout: PivotLayout, field: number, place: number): string {
  if (field === valuesField) {
    const value = layout.valueFields[place];
    return ['fld', 'subtotal', 'showDataAs'].map(name => attr(value, name)).join();
  }
  const { field: name, item } = itemAt(layout, field, place);
  return `${name}=${item?.name} ${attr(item, 'v')}`;
}
