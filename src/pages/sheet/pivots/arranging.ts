// Fields on their way between the areas of a PivotTable.

import { type Arrangement, valuesName } from '#xlsx/edit/pivots/report/arrange.ts';
import type { ArrangedValue } from '#xlsx/edit/pivots/report/write-values.ts';

export const areas = ['filters', 'columns', 'rows', 'values'] as const;
export type Area = (typeof areas)[number];

export const namesIn = (arrangement: Arrangement, area: Area): readonly string[] =>
  area === 'values' ? arrangement.values.map(({ name, field }) => name ?? field) : arrangement[area];

export const placeOf = (arrangement: Arrangement, field: string): Area | undefined =>
  areas.find(area =>
    area === 'values'
      ? arrangement.values.some(each => each.field === field)
      : arrangement[area].includes(field),
  );

/** A ticked field goes where most people want it: numbers are summed up, all else heads rows. */
export function ticked(
  arrangement: Arrangement,
  { name, isNumeric }: { readonly name: string; readonly isNumeric: boolean },
): Arrangement {
  return movedTo(arrangement, name, isNumeric ? 'values' : 'rows', Number.POSITIVE_INFINITY);
}

/** Without the field, or without one of its values. */
export function without(arrangement: Arrangement, field: string, valueAt?: number): Arrangement {
  const isKept = (name: string) => name !== field;
  const values = arrangement.values.filter((each, at) =>
    valueAt === undefined ? each.field !== field : at !== valueAt,
  );
  if (valueAt !== undefined) return { ...arrangement, values };
  return {
    ...arrangement,
    rows: arrangement.rows.filter(isKept),
    columns: arrangement.columns.filter(isKept),
    filters: arrangement.filters.filter(isKept),
    values: field === valuesName ? [] : values,
  };
}

/** A field stands in one area only, but may be summed up beside that; `valueAt` names the value that moves. */
export function movedTo(
  arrangement: Arrangement,
  field: string,
  area: Area,
  at: number,
  valueAt?: number,
): Arrangement {
  if (area === 'values') {
    const moved: ArrangedValue = valueAt === undefined ? { field } : arrangement.values[valueAt]!;
    const left = valueAt === undefined ? arrangement : without(arrangement, field, valueAt);
    const source = valueAt === undefined ? leaving(left, field) : left;
    return { ...source, values: source.values.toSpliced(at, 0, moved) };
  }
  const left = leaving(valueAt === undefined ? arrangement : without(arrangement, field, valueAt), field);
  return { ...left, [area]: left[area].toSpliced(at, 0, field) };
}

function leaving(arrangement: Arrangement, field: string): Arrangement {
  const isKept = (name: string) => name !== field;
  const { rows, columns, filters } = arrangement;
  return {
    ...arrangement,
    rows: rows.filter(isKept),
    columns: columns.filter(isKept),
    filters: filters.filter(isKept),
  };
}
