// The value fields of a report as its definition stores them: how each is summed up, and what it is set against.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { comparedToItem, nextItem, previousItem } from '#xlsx/pivots/layout/show-as.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { usualCode, usualCodes } from './usual-format.ts';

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
  /** The code by which the source shows the field. */
  readonly formatOf: (field: number) => string;
  /** The ids of number formats by their codes, the usual ones of all values included. */
  readonly formats: ReadonlyMap<string, number>;
}

/** Elements that were there stay, with all that isn't named here. */
export function valueElements(
  root: LosslessNode,
  values: readonly ArrangedValue[],
  ground: ValueGround,
  former: readonly LosslessNode[],
): readonly LosslessNode[] {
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
    const ofField = left.filter(entry => attribute(entry, 'fld') === String(field));
    // One whose name nobody asks for any more has got another name.
    const found =
      ofField.find(entry => attribute(entry, 'name') === escapedText(name)) ??
      ofField.find(entry => !values.some(each => escapedText(each.name ?? '') === attribute(entry, 'name')));
    if (found) left.splice(left.indexOf(found), 1);
    const element = found ?? create(sameNamespace(root, 'dataField'), { baseField: 0, baseItem: 0 });
    const isOther = !found || summaryOf(found) !== summary;
    setAttribute(element, 'name', escapedText(name));
    setAttribute(element, 'fld', field);
    setAttribute(element, 'subtotal', summary === 'sum' ? undefined : summary);
    writeComparison(element, value, ground);
    writeFormat(element, value, ground, isOther ? summary : undefined);
    return element;
  });
}

/** What somebody called it, or a program in another language. */
function formerName(
  former: readonly LosslessNode[],
  field: string,
  summary: SummaryKind,
): string | undefined {
  const same = former.find(
    each => attribute(each, 'fld') === field && (attribute(each, 'subtotal') ?? 'sum') === summary,
  );
  return same && decodeXstring(attribute(same, 'name') ?? '');
}

const wholePercent = '10';

/**
 * Shares are percentages, sums of times are times and the last of some days is a day, unless somebody chose another format.
 * `summary` is given where the value is summed up anew.
 */
function writeFormat(
  element: LosslessNode,
  { showAs = 'normal', numberFormat }: ArrangedValue,
  { formats, formatOf }: ValueGround,
  summary?: SummaryKind,
): void {
  const source = formatOf(Number(attribute(element, 'fld')));
  const idOf = (code: string | undefined) => code && formats.get(code)?.toString();
  const isShare = showAs.startsWith('percent');
  const now = attribute(element, 'numFmtId');
  const isUsual =
    now === undefined || now === wholePercent || usualCodes(source).some(code => idOf(code) === now);
  const id = numberFormat === undefined ? undefined : formats.get(numberFormat);
  if (id !== undefined) setAttribute(element, 'numFmtId', id);
  else if (isShare && isUsual) setAttribute(element, 'numFmtId', wholePercent);
  else if (isUsual && (summary || now === wholePercent))
    setAttribute(element, 'numFmtId', idOf(usualCode(source, summary ?? summaryOf(element))));
  if (attribute(element, 'numFmtId') === '0') removeAttribute(element, 'numFmtId');
}

const summaryOf = (element: LosslessNode) => (attribute(element, 'subtotal') ?? 'sum') as SummaryKind;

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
  element: LosslessNode,
  { showAs = 'normal', baseField, baseItem }: ArrangedValue,
  { fieldOf, itemOf }: ValueGround,
): void {
  const isOlder = older.includes(showAs);
  setAttribute(element, 'showDataAs', isOlder && showAs !== 'normal' ? showAs : undefined);
  extend(element, isOlder ? undefined : showAs);
  if (baseField === undefined) return;
  const field = fieldOf(baseField);
  setAttribute(element, 'baseField', field);
  // Whoever says nothing of the item leaves it.
  if (!comparedToItem.includes(showAs) || baseItem === undefined) return;
  const item =
    baseItem === besideItems.previous
      ? previousItem
      : baseItem === besideItems.next
        ? nextItem
        : itemOf(field, baseItem);
  setAttribute(element, 'baseItem', item);
}

const extension = '{E15A36E0-9728-4e99-A89B-3F7291B0FE68}';
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';

function extend(element: LosslessNode, showAs: string | undefined): void {
  const [known] = walk(first(element, 'extLst'), 'dataField');
  if (known && showAs) setAttribute(known, 'pivotShowAs', showAs);
  else if (showAs) {
    const held = create(sameNamespace(element, 'ext'), { uri: extension, 'xmlns:x14': newer }, [
      create('x14:dataField', { pivotShowAs: showAs }),
    ]);
    const list = first(element, 'extLst');
    if (list) list.children.push(held);
    else element.children.push(create(sameNamespace(element, 'extLst'), {}, [held]));
  } else if (known) {
    removeAttribute(known, 'pivotShowAs');
    if (attributeEntries(known).length > 0 || elements(known).length > 0) return;
    const list = first(element, 'extLst')!;
    keepChildren(list, each => !each.children.includes(known));
    if (elements(list).length === 0) keepChildren(element, each => each !== list);
  }
}
