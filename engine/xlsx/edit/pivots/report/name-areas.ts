// Names cells of a report by their fields and items, as its definition does, in as few areas as tell them.
import { cellAddress, type Position } from '#xlsx/model/address.ts';
import { labelPlace } from '#xlsx/pivots/data/areas.ts';
import type { PivotLayout } from '#xlsx/pivots/data/layouts.ts';
import { type PivotDefinition, valuesField, valuesReference } from '#xlsx/pivots/model/definition.ts';

/**
 * One field on the way to a cell, with the places in its list of items that are meant. For
 * valuesReference the places count the values of the report instead.
 */
export interface NamedItem {
  readonly field: number;
  readonly places: readonly number[];
  /** Which totals of it are meant. */
  readonly total?: string;
}

/** The attributes of a stored area and the items that lead to it; its last one may be several. */
export interface NamedArea {
  readonly attributes: Readonly<Record<string, string | number | undefined>>;
  readonly items: readonly NamedItem[];
}

type Axis = PivotLayout['rows'];

/** Items that show nothing now would be in an area of all; only without any do whole rows and columns stand for themselves. */
const showsAll = ({ fields, pages, topFilters, conditionFilters, unknownFilters }: PivotDefinition) =>
  topFilters.length + conditionFilters.length + unknownFilters.length === 0 &&
  pages.every(({ item }) => item === undefined) &&
  fields.every(({ items }) => items.every(({ isHidden, isCollapsed }) => !isHidden && !isCollapsed));

const hasResults = (line: Axis['lines'][number] | undefined): boolean =>
  line !== undefined && line.type !== 'blank' && !line.isBare;

/** Cells that no field leads to, such as those of blank lines, are in none. */
export function nameAreas(
  layout: PivotLayout,
  definition: PivotDefinition,
  cells: readonly Position[],
): readonly NamedArea[] {
  const { firstRow, firstColumn, rows, columns } = layout;
  // A cell above or left of the first result gives a negative index, finds no line and drops out
  // here, so labels don't get among the results.
  const results = cells.filter(
    ({ row, column }) =>
      hasResults(rows.lines[row - firstRow]) && hasResults(columns.lines[column - firstColumn]),
  );
  const isOpen = showsAll(definition);
  // Only lines with results count, as the others hold no cell that could make a row or column
  // whole.
  const [down, across] = [rows, columns].map(({ lines }) => lines.filter(hasResults).length) as [
    number,
    number,
  ];
  // Expects each position once: a repeated one would be counted twice and spoil the comparison
  // with across and down.
  const [inRow, inColumn] = [counts(results, 'row'), counts(results, 'column')];
  // With across 3, a row is whole once three of its result cells are among those given. Where
  // there is a single column, a row can't be told from one cell, so the items of its column are
  // named as well.
  const isWholeRow = (row: number) => across > 1 && inRow.get(row) === across;
  const isWholeColumn = (column: number) => isOpen && down > 1 && inColumn.get(column) === down;
  // Needs each column with results to be whole. A single column will do, as long as more than one
  // row has results.
  const isAll = down > 1 && inColumn.size === across && [...inColumn.keys()].every(isWholeColumn);
  const areas: NamedArea[] = [];
  if (isAll) areas.push(resultArea(layout, definition, undefined, undefined));
  else {
    const done = new Set<string>();
    for (const { row, column } of results) {
      const [ofRow, ofColumn] = [rows.lines[row - firstRow]!, columns.lines[column - firstColumn]!];
      // The column is tried first, so a cell in both a whole column and a whole row goes by its
      // column. The side left undefined adds no items to the area.
      const [named, beside] = isWholeColumn(column)
        ? [undefined, ofColumn]
        : isWholeRow(row)
          ? [ofRow, undefined]
          : [ofRow, ofColumn];
      // Cells of a whole line share a key: column 5 gives ' 5', row 4 gives '4 ', and a single
      // cell '4 5'. So the line is named once, at its first cell.
      const key = `${named ? row : ''} ${beside ? column : ''}`;
      if (done.has(key)) continue;
      done.add(key);
      areas.push(resultArea(layout, definition, named, beside));
    }
  }
  // Tries all cells given, not just the results; where labelPlace finds nothing, no area is added.
  const labels = cells.flatMap(({ row, column }) => labelArea(layout, row, column) ?? []);
  return merged([...areas, ...labels]);
}

function counts(cells: readonly Position[], side: 'row' | 'column'): ReadonlyMap<number, number> {
  const found = new Map<number, number>();
  for (const { [side]: at } of cells) found.set(at, (found.get(at) ?? 0) + 1);
  return found;
}

/**
 * Walks the path of a line, whose entry at each depth is a place in the field of that depth. For
 * fields [4, valuesField] and path [2, 1] of a data line without a value of its own, this gives
 * the values item with place 1, then field 4 with place 2. A grand line names no fields.
 */
const itemsOf = ({ fields }: Axis, { type, path, value }: Axis['lines'][number]): NamedItem[] => {
  const own: NamedItem[] =
    type === 'grand'
      ? []
      : path.flatMap((place, depth) =>
          fields[depth] === undefined || fields[depth] === valuesField
            ? []
            : [{ field: fields[depth], places: [place] }],
        );
  const last = own.pop();
  // Only the innermost field tells which total is meant; the outer ones just lead there.
  if (last) own.push(type === 'data' ? last : { ...last, total: type });
  const shown = value ?? path[fields.indexOf(valuesField)] ?? 0;
  // Values go to the front, so that the last item is the innermost field where there is one;
  // resultArea() and merged() go by the last item.
  return fields.includes(valuesField) ? [{ field: valuesReference, places: [shown] }, ...own] : own;
};

function resultArea(
  { rows, columns }: PivotLayout,
  { fields, values }: PivotDefinition,
  row: Axis['lines'][number] | undefined,
  column: Axis['lines'][number] | undefined,
): NamedArea {
  const [ofRow, ofColumn] = [row ? itemsOf(rows, row) : [], column ? itemsOf(columns, column) : []];
  const inner = ofRow.at(-1);
  // valuesReference is no index into fields, so it has to be ruled out before the look-up.
  const isOutline = inner !== undefined && inner.field !== valuesReference && fields[inner.field]!.isOutline;
  const attributes = {
    grandRow: row?.type === 'grand' ? 1 : undefined,
    grandCol: column?.type === 'grand' ? 1 : undefined,
    outline: isOutline ? undefined : 0,
    collapsedLevelsAreSubtotals: 1,
  };
  // Items of the row come last, since merged() joins areas over their last item: places 0, 1 and 3
  // of one row field, in the same column, become one area.
  const items = [...ofColumn, ...ofRow];
  // A look, such as a number format, doesn't go over to other values.
  const all = { field: valuesReference, places: values.map((_, at) => at) };
  return {
    attributes,
    items: items.some(({ field }) => field === valuesReference) ? items : [all, ...items],
  };
}

function labelArea(layout: PivotLayout, row: number, column: number): NamedArea | undefined {
  const found = labelPlace(layout, row, column);
  if (!found) return undefined;
  const { axis, line, items, down, right } = found;
  const isGrand = line.type === 'grand';
  const named = isGrand
    ? itemsOf(layout[axis], line)
    : items.map(({ field, place }, at) => ({
        field: field === valuesField ? valuesReference : field,
        places: [place],
        ...(at === items.length - 1 && line.type !== 'data' && { total: line.type }),
      }));
  // The offset is written only when down or right is above 0, and counts from 1: down 0 and right
  // 1 give row 1, column 2.
  const attributes = {
    dataOnly: 0,
    labelOnly: 1,
    grandRow: isGrand && axis === 'rows' ? 1 : undefined,
    grandCol: isGrand && axis === 'columns' ? 1 : undefined,
    outline: isGrand || named.at(-1)?.field === valuesReference ? 0 : undefined,
    offset: down > 0 || right > 0 ? cellAddress(down + 1, right + 1) : undefined,
  };
  return { attributes, items: named };
}

/** Areas that differ in their last item alone are one. */
function merged(areas: readonly NamedArea[]): readonly NamedArea[] {
  const known = new Map<string, { readonly area: NamedArea; readonly places: Set<number> }>();
  for (const area of areas) {
    const last = area.items.at(-1);
    // All but the places of the last item is in the key, so a subtotal isn't joined with data of
    // the same field. Areas without items match by their attributes.
    const key = JSON.stringify([area.attributes, area.items.slice(0, -1), last?.field, last?.total]);
    const same = known.get(key);
    if (same) for (const place of last?.places ?? []) same.places.add(place);
    else known.set(key, { area, places: new Set(last?.places) });
  }
  return [...known.values()].map(({ area, places }) => {
    const last = area.items.at(-1);
    if (!last) return area;
    // Sorted as numbers, since the plain sort would put 10 before 2.
    const all = [...places].sort((one, other) => one - other);
    return { ...area, items: [...area.items.slice(0, -1), { ...last, places: all }] };
  });
}
