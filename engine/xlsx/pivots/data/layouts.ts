// The PivotTables of a sheet as they are laid out: which fields and items lead to each of their cells.
import { attr, attrIfAny, child, childElements, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLook, readDefinition, wholeArea } from '#xlsx/pivots/model/definition.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** A row or column of values: the items that it belongs to, from the outermost field on. */
interface AxisLine {
  /** "data", or that the line is blank or holds totals. */
  readonly type: string;
  readonly path: readonly number[];
  /** The value field that it shows. */
  readonly value: number | undefined;
}

export interface PivotLayout {
  readonly part: string;
  readonly area: Range;
  /** With the page fields above it. */
  readonly whole: Range;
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
}

export interface PivotValue {
  /** The value field by the name of its source and by its own. */
  readonly names: readonly string[];
  readonly items: readonly PivotItem[];
}

/** By the report's own tree: its layout is read once, as long as its cache stays, too. */
const known = new WeakMap<XmlNode, PivotLayout>();

export function pivotLayouts({ package: source }: Workbook, { part }: Sheet): PivotLayout[] {
  const tables = source
    .relationships(part)
    .filter(({ type, target, external }) => !external && type.endsWith('/pivotTable') && source.has(target));
  return tables.flatMap(({ target: table }) => {
    const root = source.xml(table);
    const cache = source.related(table, 'pivotCacheDefinition');
    const cacheRoot = cache && source.has(cache) ? source.xml(cache) : undefined;
    const cacheFields = child(cacheRoot, 'cacheFields');
    const last = known.get(root);
    if (last?.part === table && last.cache === cacheFields) return [last];
    const read = readLayout(table, root, cacheFields);
    if (read) known.set(root, read);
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
    look: definition.style,
    firstRow: area.top + numberAttr(location, 'firstDataRow', 1),
    firstColumn: area.left + numberAttr(location, 'firstDataCol', 1),
    fields: children(child(root, 'pivotFields'), 'pivotField'),
    cache,
    cacheFields: children(cache, 'cacheField'),
    valueFields: children(child(root, 'dataFields'), 'dataField'),
    rows: axisOf(root, 'row'),
    columns: axisOf(root, 'col'),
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
  return { lines, fields };
}

const fieldName = ({ fields, cacheFields }: PivotLayout, field: number) =>
  attrIfAny(fields[field], 'name') ?? attr(cacheFields[field], 'name');

function itemAt(layout: PivotLayout, field: number, place: number): PivotItem {
  const item = children(child(layout.fields[field], 'items'), 'item')[place];
  const cacheField = layout.cacheFields[field];
  const shared = childElements(child(cacheField, 'sharedItems'));
  const all =
    shared.length > 0 ? shared : childElements(child(child(cacheField, 'fieldGroup'), 'groupItems'));
  return {
    field: fieldName(layout, field),
    item: all[numberAttr(item, 'x', place)],
    customName: attrIfAny(item, 'n'),
  };
}

/** A cell of the values area: the number of its value field, and which items of which fields lead to it. */
export interface PivotPlace {
  readonly value: number;
  /** By the places of the items among those that the field lists. */
  readonly items: readonly { readonly field: number; readonly place: number }[];
}

/** Nothing for cells around the values, and for blank lines. */
export function pivotPlace(layout: PivotLayout, row: number, column: number): PivotPlace | undefined {
  const { rows, columns, valueFields } = layout;
  const rowLine = rows.lines[row - layout.firstRow];
  const columnLine = columns.lines[column - layout.firstColumn];
  if (valueFields.length === 0 || !rowLine || rowLine.type === 'blank' || columnLine?.type === 'blank') {
    return undefined;
  }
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
