// The value fields of a report as its definition stores them: how each is summed up, and what it is set against.
import { tr } from '#types/tr.ts';
import { comparedToItem, nextItem, previousItem } from '#xlsx/pivots/layout/show-as.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';
import {
  elementChildren,
  findDescendants,
  keepChildren,
  type RawElement,
  rawChild,
  rawElement,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';
import { escapedText } from '#xlsx/raw-xml/xstring.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';

export interface ArrangedValue {
  /** By the name of its source. */
  readonly field: string;
  readonly summary?: SummaryKind;
  /** As the report calls it, such as "Sum of Amount". */
  readonly name?: string;
  readonly showAs?: string;
  /** What it is set against, where `showAs` compares: a field by the name of its source, and one of its items. */
  readonly baseField?: string;
  readonly baseItem?: string;
  /** The code by which results show. */
  readonly numberFormat?: string;
}

const verbs: Readonly<Record<SummaryKind, (field: string) => string>> = {
  sum: field => tr('Sum of {field}', { field }),
  count: field => tr('Count of {field}', { field }),
  average: field => tr('Average of {field}', { field }),
  max: field => tr('Max of {field}', { field }),
  min: field => tr('Min of {field}', { field }),
  product: field => tr('Product of {field}', { field }),
  countNums: field => tr('Count of {field}', { field }),
  stdDev: field => tr('StdDev of {field}', { field }),
  stdDevp: field => tr('StdDevp of {field}', { field }),
  var: field => tr('Var of {field}', { field }),
  varp: field => tr('Varp of {field}', { field }),
};

const usualName = (field: string, summary: SummaryKind): string => verbs[summary](field);

/** In place of an item to compare with. */
export const besideItems = { previous: '(previous)', next: '(next)' } as const;

/** What names stand for in the report. */
export interface ValueGround {
  /** Of all fields of the data. */
  readonly names: readonly string[];
  readonly fieldOf: (name: string) => number;
  /** Texts can be counted, and have no sum. */
  readonly hasText: (field: number) => boolean;
  /** The place of an item in its field's list. */
  readonly itemOf: (field: number, label: string) => number;
  /** The ids of number formats by their codes. */
  readonly formats: ReadonlyMap<string, number>;
}

/** Elements that were there stay, with all that isn't named here. */
export function valueElements(
  root: RawElement,
  values: readonly ArrangedValue[],
  ground: ValueGround,
  former: readonly RawElement[],
): readonly RawElement[] {
  const taken = new Set(ground.names.map(name => name.toLowerCase()));
  const left = [...former];
  return values.map(value => {
    const field = ground.fieldOf(value.field);
    const { summary = ground.hasText(field) ? 'count' : 'sum' } = value;
    const wanted =
      value.name ?? formerName(left, String(field), summary) ?? usualName(ground.names[field]!, summary);
    let name = wanted;
    for (let number = 2; taken.has(name.toLowerCase()); number++) name = wanted + number;
    taken.add(name.toLowerCase());
    const ofField = left.filter(({ attrs }) => attrs.get('fld') === String(field));
    // One whose name nobody asks for any more has got another name.
    const found =
      ofField.find(({ attrs }) => attrs.get('name') === escapedText(name)) ??
      ofField.find(({ attrs }) => !values.some(each => escapedText(each.name ?? '') === attrs.get('name')));
    if (found) left.splice(left.indexOf(found), 1);
    const element = found ?? rawElement(sameNamespace(root, 'dataField'), { baseField: 0, baseItem: 0 });
    writeAttributes(element, { name: escapedText(name), fld: String(field), summary });
    writeComparison(element, value, ground);
    writeFormat(element, value, ground);
    return element;
  });
}

/** What somebody called it, or a program in another language. */
function formerName(former: readonly RawElement[], field: string, summary: SummaryKind): string | undefined {
  const same = former.find(
    ({ attrs }) => attrs.get('fld') === field && (attrs.get('subtotal') ?? 'sum') === summary,
  );
  return same && decodeXstring(same.attrs.get('name') ?? '');
}

function writeAttributes(
  { attrs }: RawElement,
  { name, fld, summary }: { readonly name: string; readonly fld: string; readonly summary: SummaryKind },
): void {
  const others = [...attrs].filter(([key]) => !['name', 'fld', 'subtotal'].includes(key));
  attrs.clear();
  attrs.set('name', name);
  attrs.set('fld', fld);
  if (summary !== 'sum') attrs.set('subtotal', summary);
  for (const [key, value] of others) attrs.set(key, value);
}

const wholePercent = '10';

/** Shares are percentages, unless somebody chose another format. */
function writeFormat(
  { attrs }: RawElement,
  { showAs = 'normal', numberFormat }: ArrangedValue,
  { formats }: ValueGround,
): void {
  const isShare = showAs.startsWith('percent');
  const id = numberFormat === undefined ? undefined : formats.get(numberFormat);
  if (id !== undefined) attrs.set('numFmtId', String(id));
  else if (isShare && !attrs.has('numFmtId')) attrs.set('numFmtId', wholePercent);
  else if (!isShare && attrs.get('numFmtId') === wholePercent) attrs.delete('numFmtId');
  if (attrs.get('numFmtId') === '0') attrs.delete('numFmtId');
}

/** Ways that older programs know; all others stand in an extension. */
const older = [
  'normal',
  'difference',
  'percent',
  'percentDiff',
  'runTotal',
  'percentOfRow',
  'percentOfCol',
  'percentOfTotal',
  'index',
];

function writeComparison(
  element: RawElement,
  { showAs = 'normal', baseField, baseItem }: ArrangedValue,
  { fieldOf, itemOf }: ValueGround,
): void {
  const { attrs } = element;
  const isOlder = older.includes(showAs);
  if (isOlder && showAs !== 'normal') attrs.set('showDataAs', showAs);
  else attrs.delete('showDataAs');
  extend(element, isOlder ? undefined : showAs);
  if (baseField === undefined) return;
  const field = fieldOf(baseField);
  attrs.set('baseField', String(field));
  // Whoever says nothing of the item leaves it.
  if (!comparedToItem.includes(showAs) || baseItem === undefined) return;
  const item =
    baseItem === besideItems.previous
      ? previousItem
      : baseItem === besideItems.next
        ? nextItem
        : itemOf(field, baseItem);
  attrs.set('baseItem', String(item));
}

const extension = '{E15A36E0-9728-4e99-A89B-3F7291B0FE68}';
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';

function extend(element: RawElement, showAs: string | undefined): void {
  const [known] = findDescendants(rawChild(element, 'extLst'), 'dataField');
  if (known && showAs) known.attrs.set('pivotShowAs', showAs);
  else if (showAs) {
    const held = rawElement(sameNamespace(element, 'ext'), { uri: extension, 'xmlns:x14': newer }, [
      rawElement('x14:dataField', { pivotShowAs: showAs }),
    ]);
    const list = rawChild(element, 'extLst');
    if (list) list.children.push(held);
    else element.children.push(rawElement(sameNamespace(element, 'extLst'), {}, [held]));
  } else if (known) {
    known.attrs.delete('pivotShowAs');
    if (known.attrs.size > 0 || elementChildren(known).length > 0) return;
    const list = rawChild(element, 'extLst')!;
    keepChildren(list, each => !each.children.includes(known));
    if (elementChildren(list).length === 0) keepChildren(element, each => each !== list);
  }
}
