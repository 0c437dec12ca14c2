// Areas of a report as its definition names them: by fields and items, wherever the layout has their cells.
import { remembered } from '#core/lists/remembered.ts';
import { attr, attrIfAny, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { valuesField, valuesReference } from '#xlsx/pivots/model/definition.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import type { PivotLayout } from './layouts.ts';

type Axis = PivotLayout['rows'];
type Line = Axis['lines'][number];

/** How areas call the totals of an item, by what lines call them. */
export const totalNames: Readonly<Record<string, string>> = {
  default: 'defaultSubtotal',
  sum: 'sumSubtotal',
  countA: 'countASubtotal',
  avg: 'avgSubtotal',
  max: 'maxSubtotal',
  min: 'minSubtotal',
  product: 'productSubtotal',
  count: 'countSubtotal',
  stdDev: 'stdDevSubtotal',
  stdDevP: 'stdDevPSubtotal',
  var: 'varSubtotal',
  varP: 'varPSubtotal',
};

interface Reference {
  readonly field: number;
  /** By their places in the field's list; nothing means all. */
  readonly items: ReadonlySet<number> | undefined;
  /** Which totals of the item are meant, where it isn't the item itself. */
  readonly total: string | undefined;
}

/** Tells which columns of a row of the sheet belong to an area; nothing where none does. */
export type AreaTest = (row: number) => ((column: number) => boolean) | undefined;

/** Nothing for areas of a kind that no cell is found by. */
export function areaTest(layout: PivotLayout, area: XmlNode): AreaTest | undefined {
  const { whole, firstRow, firstColumn, rows, columns } = layout;
  const type = attr(area, 'type', 'normal');
  const flag = (name: string, usual: boolean) => booleanAttr(area, name) ?? usual;
  const references = children(child(area, 'references'), 'reference').map(readReference);
  const labelOnly = flag('labelOnly', false);
  const dataOnly = flag('dataOnly', true) && !labelOnly;
  if (type === 'all' || (type === 'normal' && !dataOnly && !labelOnly && references.length === 0)) {
    return row =>
      row >= whole.top && row <= whole.bottom
        ? column => column >= whole.left && column <= whole.right
        : undefined;
  }
  if (type !== 'normal') return undefined;
  const known = [...rows.fields, ...columns.fields];
  const isThere = ({ field, items }: Reference) =>
    known.includes(field) || (field === valuesField && (items?.has(0) ?? true));
  if (!references.every(isThere)) return undefined;
  const asked = { references, reachesInside: !flag('outline', true) };
  const [ofRows, ofColumns] = [
    { ...asked, isGrand: flag('grandRow', false) },
    { ...asked, isGrand: flag('grandCol', false) },
  ];
  const inColumns = columns.lines.map(line => isAskedLine(columns, line, ofColumns));
  const isLabel = labelOnly || !dataOnly ? labelTest(layout, area, references) : undefined;
  return row => {
    const line = rows.lines[row - firstRow];
    const hasResults = !labelOnly && row >= firstRow && (!line || isAskedLine(rows, line, ofRows));
    const hasLabels = isLabel !== undefined && (!line || leadsTo(rows, line, ofRows));
    if (!hasResults && !hasLabels) return undefined;
    return column =>
      row >= firstRow && column >= firstColumn && !line?.isBare
        ? hasResults && inColumns[column - firstColumn] !== false
        : hasLabels && isLabel(row, column);
  };
}

function readReference(node: XmlNode): Reference {
  const field = numberAttr(node, 'field', 0);
  const items = children(node, 'x').map(each => numberAttr(each, 'v', 0));
  return {
    field: field === valuesReference ? valuesField : field,
    items: items.length > 0 ? new Set(items) : undefined,
    total: Object.keys(totalNames).find(name => booleanAttr(node, totalNames[name]!)),
  };
}

interface AskedLines {
  readonly references: readonly Reference[];
  readonly isGrand: boolean;
  /** Lines of the items within count, too. */
  readonly reachesInside: boolean;
}

/** Whether the line lies in all items that are asked for, at whatever depth. */
const leadsTo = ({ fields }: Axis, { type, path }: Line, { references, isGrand }: AskedLines) =>
  isGrand
    ? type === 'grand'
    : references.every(({ field, items }) => isListed(items, path[fields.indexOf(field)]));

function isAskedLine({ fields }: Axis, line: Line, { references, isGrand, reachesInside }: AskedLines) {
  const { type, path, isBare } = line;
  const values = references.find(({ field }) => field === valuesField)?.items;
  if (values && fields.includes(valuesField) && !values.has(shownValue(fields, line))) return false;
  if (type === 'blank' || isBare) return false;
  if (isGrand) return type === 'grand';
  const own = references.filter(({ field }) => field !== valuesField && fields.includes(field));
  if (own.length === 0) return true;
  if (type === 'grand') return false;
  const depths = own.map(({ field }) => fields.indexOf(field));
  if (own.some(({ items }, at) => !isListed(items, path[depths[at]!]))) return false;
  const last = Math.max(...depths);
  const isInner = path.slice(last + 1).some((_, at) => fields[last + 1 + at] !== valuesField);
  const { total } = own[depths.indexOf(last)]!;
  // The results of an item stand beside its label or below, as its totals.
  const isUsual = type === 'data' || type === 'default';
  if (total !== undefined) return !isInner && (total === 'default' ? isUsual : type === total);
  return isUsual && (!isInner || (reachesInside && type === 'data'));
}

const shownValue = (fields: readonly number[], { value, path }: Line): number =>
  value ?? path[fields.indexOf(valuesField)] ?? 0;

const isListed = (items: ReadonlySet<number> | undefined, item: number | undefined) =>
  item !== undefined && (items?.has(item) ?? true);

/** The label that a cell beside the results shows, or is next to. */
export interface LabelPlace {
  readonly axis: 'rows' | 'columns';
  readonly line: Line;
  /** The fields and items that lead to it; none for a grand total. */
  readonly items: readonly { readonly field: number; readonly place: number }[];
  /** How far it lies below the label and to its right. */
  readonly down: number;
  readonly right: number;
}

/** Nothing for results and for what stands above and beside all labels. Where an item is only named, all of its line is. */
export function labelPlace(layout: PivotLayout, row: number, column: number): LabelPlace | undefined {
  const { area, firstRow, firstColumn, rows, columns, labelColumns } = layout;
  const isBare = rows.lines[row - firstRow]?.isBare === true;
  if (row >= firstRow && column >= firstColumn && !isBare) return undefined;
  if (row >= firstRow) {
    const right = column - area.left;
    return placeAt(
      'rows',
      rows,
      row - firstRow,
      labelColumns.findLastIndex(each => each <= right),
      level => ({
        right: right - (labelColumns[level] ?? 0),
        along: 'down',
      }),
    );
  }
  const headerRow = area.top + (firstRow - area.top > columns.fields.length ? 1 : 0);
  if (row < headerRow || column < firstColumn) return undefined;
  return placeAt('columns', columns, column - firstColumn, row - headerRow, level => ({
    down: row - headerRow - level,
    along: 'right',
  }));
}

function placeAt(
  axis: LabelPlace['axis'],
  { lines, fields }: Axis,
  at: number,
  wanted: number,
  across: (level: number) => { down?: number; right?: number; along: 'down' | 'right' },
): LabelPlace | undefined {
  const line = lines[at];
  if (!line || line.type === 'blank') return undefined;
  const isGrand = line.type === 'grand';
  const level = isGrand ? 0 : Math.min(wanted, line.path.length - 1);
  const { along, down = 0, right = 0 } = across(level);
  const start = isGrand || line.type !== 'data' ? at : blockStart(lines, at, level);
  const items = isGrand
    ? []
    : line.path.slice(0, level + 1).map((place, depth) => ({ field: fields[depth]!, place }));
  const far = at - start;
  return { axis, line, items, down: along === 'down' ? far : down, right: along === 'right' ? far : right };
}

const starts = remembered((lines: readonly Line[]): readonly (readonly number[])[] => {
  const made: number[][] = [];
  lines.forEach(({ type, path }, line) => {
    const before = lines[line - 1];
    let isSame = type === 'data' && before?.type === 'data';
    made.push(
      path.map((item, depth) => {
        isSame &&= before!.path[depth] === item;
        return isSame ? made[line - 1]![depth]! : line;
      }),
    );
  });
  return made;
});

/** The first line of the item at that level. */
function blockStart(lines: readonly Line[], at: number, level: number): number {
  return starts(lines)[at]?.[level] ?? at;
}

function labelTest(
  layout: PivotLayout,
  area: XmlNode,
  references: readonly Reference[],
): ((row: number, column: number) => boolean) | undefined {
  const isGrand = { rows: booleanAttr(area, 'grandRow'), columns: booleanAttr(area, 'grandCol') };
  const offset = attrIfAny(area, 'offset');
  const moved = (offset && rangesIn(offset)[0]) || { top: 1, left: 1 };
  if (references.length === 0 && !isGrand.rows && !isGrand.columns) return undefined;
  return (row, column) => {
    const found = labelPlace(layout, row, column);
    if (found?.down !== moved.top - 1 || found.right !== moved.left - 1) return false;
    const { axis, line, items } = found;
    const { fields } = layout[axis];
    const values = references.find(({ field }) => field === valuesField)?.items;
    if (line.type === 'grand') {
      return isGrand[axis] === true && (!values || values.has(shownValue(fields, line)));
    }
    const own = references.filter(({ field }) => fields.includes(field));
    if (isGrand[axis] || own.length !== references.length) return false;
    const last = items.at(-1)!;
    const isLast = own.some(({ field }) => field === last.field);
    const isOfKind = (own.find(({ field }) => field === last.field)?.total ?? 'data') === line.type;
    return (
      isLast &&
      isOfKind &&
      own.every(each => isListed(each.items, items.find(({ field }) => field === each.field)?.place))
    );
  };
}
