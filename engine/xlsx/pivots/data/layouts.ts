// The PivotTables of a sheet as they are laid out: which fields and items lead to each of their cells.
import { rememberedPairs } from '#core/lists/remembered.ts';
import { attr, attrIfAny, child, childElements, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLook, placesOfFields, readDefinition, wholeArea } from '#xlsx/pivots/model/definition.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** A row or column of values: the items that it belongs to, from the outermost field on. */
interface AxisLine {
  /** "data", or that the line is blank or holds totals. */
  readonly type: string;
  readonly path: readonly number[];
  /** The value field that it shows. */
  readonly value: number | undefined;
  /** It only names an item, whose results stand in a line behind those of its parts. */
  readonly isBare?: true;
}

export interface PivotLayout {
  readonly part: string;
  readonly area: Range;
  /** With the page fields above it. */
  readonly whole: Range;
  /** So many page fields stand side by side, each with its filter and a free cell. */
  readonly pageColumns: number;
  readonly look: PivotLook;
  /** Where the values begin. */
  readonly firstRow: number;
  readonly firstColumn: number;
  readonly fields: readonly XmlNode[];
  readonly cache: XmlNode | undefined;
  readonly cacheFields: readonly XmlNode[];
  readonly valueFields: readonly XmlNode[];
  readonly rows: Axis;
  readonly columns: Axis;
  /** Of each row field, the column that its labels stand in, counted from the first. */
  readonly labelColumns: readonly number[];
}

interface Axis {
  readonly lines: readonly AxisLine[];
  /** The numbers of its fields; -2 stands for the value fields. */
  readonly fields: readonly number[];
}

/** The item of a field; nothing for a blank one. */
export interface PivotItem {
  readonly field: string;
  readonly item: XmlNode | undefined;
  readonly customName: string | undefined;
  /** The number by which formulas name a month, quarter, year or day of the year that dates are grouped into. */
  readonly period?: number;
}

export interface PivotValue {
  /** The value field by the name of its source and by its own. */
  readonly names: readonly string[];
  readonly items: readonly PivotItem[];
}

/** By the report's own tree: its layout is read once, as long as its cache stays, too. */
const lastLayouts = new WeakMap<XmlNode, PivotLayout>();

export function pivotLayouts({ package: source }: Workbook, { part }: Sheet): PivotLayout[] {
  const tables = source
    .relationships(part)
    .filter(({ type, target, external }) => !external && type.endsWith('/pivotTable') && source.has(target));
  return tables.flatMap(({ target: table }) => {
    const root = source.xml(table);
    const cache = source.related(table, 'pivotCacheDefinition');
    const cacheRoot = cache && source.has(cache) ? source.xml(cache) : undefined;
    const cacheFields = child(cacheRoot, 'cacheFields');
    const last = lastLayouts.get(root);
    if (last?.part === table && last.cache === cacheFields) return [last];
    const read = readLayout(table, root, cacheFields);
    if (read) lastLayouts.set(root, read);
    return read ?? [];
  });
}

function readLayout(part: string, root: XmlNode, cache: XmlNode | undefined): PivotLayout | undefined {
  const location = child(root, 'location');
  const definition = readDefinition(root);
  const [area] = rangesIn(attr(location, 'ref'));
  if (!area) return undefined;
  return {
    part,
    area,
    whole: wholeArea(definition),
    pageColumns: numberAttr(location, 'colPageCount', 1),
    look: definition.style,
    firstRow: area.top + numberAttr(location, 'firstDataRow', 1),
    firstColumn: area.left + numberAttr(location, 'firstDataCol', 1),
    fields: children(child(root, 'pivotFields'), 'pivotField'),
    cache,
    cacheFields: children(cache, 'cacheField'),
    valueFields: children(child(root, 'dataFields'), 'dataField'),
    rows: axisOf(root, 'row'),
    columns: axisOf(root, 'col'),
    labelColumns: placesOfFields(definition).map(({ column }) => column),
  };
}

/** Each line repeats so many items of the one before and adds its own. */
function axisOf(root: XmlNode, side: 'row' | 'col'): Axis {
  const lines: AxisLine[] = [];
  for (const line of children(child(root, `${side}Items`), 'i')) {
    const repeated = lines.at(-1)?.path.slice(0, numberAttr(line, 'r', 0)) ?? [];
    const own = children(line, 'x').map(item => numberAttr(item, 'v', 0));
    lines.push({ type: attr(line, 't', 'data'), path: [...repeated, ...own], value: numberAttr(line, 'i') });
  }
  const fields = children(child(root, `${side}Fields`), 'field').map(field => numberAttr(field, 'x', 0));
  const isTotal = ({ type }: AxisLine) => type !== 'data' && type !== 'grand' && type !== 'blank';
  const totals = new Set(lines.filter(isTotal).map(({ path }) => path.join()));
  const isBare = ({ type, path }: AxisLine) => type === 'data' && totals.has(path.join());
  return { lines: lines.map(line => (isBare(line) ? { ...line, isBare: true } : line)), fields };
}

const fieldName = ({ fields, cacheFields }: PivotLayout, field: number) =>
  attrIfAny(fields[field], 'name') ?? attr(cacheFields[field], 'name');

/** An item by its place among those that the field lists. */
export const itemAt = (layout: PivotLayout, field: number, place: number): PivotItem =>
  itemsOf(layout, field)(place);

const itemsOf = rememberedPairs((layout: PivotLayout, field: number): ((place: number) => PivotItem) => {
  const name = fieldName(layout, field);
  const listed = children(child(layout.fields[field], 'items'), 'item');
  const cacheField = layout.cacheFields[field];
  const group = child(cacheField, 'fieldGroup');
  const groups = childElements(child(group, 'groupItems'));
  const all = groups.length > 0 ? groups : childElements(child(cacheField, 'sharedItems'));
  return place => {
    const item = listed[place];
    const at = numberAttr(item, 'x', place);
    // The first and the last group are for what lies before and behind all others.
    const isInner = at > 0 && at < groups.length - 1;
    const period = isInner ? periodOf(child(group, 'rangePr'), at, all[at]) : undefined;
    return {
      field: name,
      item: all[at],
      customName: attrIfAny(item, 'n'),
      ...(period !== undefined && { period }),
    };
  };
});

function periodOf(range: XmlNode | undefined, at: number, label: XmlNode | undefined): number | undefined {
  const by = attr(range, 'groupBy');
  if (by === 'years') return Number(attr(label, 'v'));
  const isCounted = by === 'months' || by === 'quarters' || by === 'days';
  return isCounted && numberAttr(range, 'groupInterval', 1) === 1 ? at : undefined;
}

/** A cell of the values area: the number of its value field, and which items of which fields lead to it. */
export interface PivotPlace {
  readonly value: number;
  /** By the places of the items among those that the field lists. */
  readonly items: readonly { readonly field: number; readonly place: number }[];
}

/** Nothing for cells around the values, and for lines without any. */
export function pivotPlace(layout: PivotLayout, row: number, column: number): PivotPlace | undefined {
  const { rows, columns, valueFields } = layout;
  const rowLine = rows.lines[row - layout.firstRow];
  const columnLine = columns.lines[column - layout.firstColumn];
  const isEmpty = (line: AxisLine | undefined) => line?.type === 'blank' || line?.isBare === true;
  if (valueFields.length === 0 || !rowLine || isEmpty(rowLine) || isEmpty(columnLine)) return undefined;
  let value = rowLine.value ?? columnLine?.value ?? 0;
  const items: { field: number; place: number }[] = [];
  for (const [line, fields] of [
    [rowLine, rows.fields],
    [columnLine, columns.fields],
  ] as const) {
    if (!line || line.type === 'grand') continue;
    line.path.forEach((place, depth) => {
      const field = fields[depth];
      if (field === -2) value = place;
      else if (field !== undefined) items.push({ field, place });
    });
  }
  return { value, items };
}

/** What a cell of the values area stands for; nothing for cells around it and for blank lines. */
export function pivotValue(layout: PivotLayout, row: number, column: number): PivotValue | undefined {
  const found = pivotPlace(layout, row, column);
  if (!found) return undefined;
  const { valueFields } = layout;
  const valueField = valueFields[found.value] ?? valueFields[0];
  const source = fieldName(layout, numberAttr(valueField, 'fld', 0));
  return {
    names: [source, attr(valueField, 'name', source)],
    items: found.items.map(({ field, place }) => itemAt(layout, field, place)),
  };
}
