// Groups of sparklines as a sheet's extensions hold them.
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import {
  elementChildren,
  ensureChild,
  findDescendants,
  keepChildren,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  rawText,
  sameNamespace,
  setChildren,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const formulas = 'http://schemas.microsoft.com/office/excel/2006/main';
const extension = '{05C60535-1F16-4fd2-B633-F4F36F0B64E0}';

/** The order in which other programs write them. */
const attributeOrder = [
  'manualMax',
  'manualMin',
  'lineWeight',
  'type',
  'dateAxis',
  'displayEmptyCellsAs',
  'markers',
  'high',
  'low',
  'first',
  'last',
  'negative',
  'displayXAxis',
  'displayHidden',
  'minAxisType',
  'maxAxisType',
  'rightToLeft',
];

/** The list of all groups, made where there is none. */
export function groupsOf(root: RawElement): RawElement {
  const known = findDescendants(rawChild(root, 'extLst'), 'sparklineGroups')[0];
  if (known) return known;
  const list = rawElement('x14:sparklineGroups', { 'xmlns:xm': formulas });
  const held = rawElement(sameNamespace(root, 'ext'), { uri: extension, 'xmlns:x14': newer }, [list]);
  ensureChild(root, 'extLst', worksheetOrder).children.push(held);
  return list;
}

export const sparklinesIn = (group: RawElement): readonly RawElement[] =>
  rawChildren(rawChild(group, 'sparklines'), 'sparkline');

export const setSparklines = (group: RawElement, sparklines: readonly RawElement[]): void =>
  setChildren(rawChild(group, 'sparklines')!, sparklines);

export const liesIn = (sparkline: RawElement, areas: readonly Range[]): boolean =>
  rangesIn(rawText(rawChild(sparkline, 'sqref'))).some(range => areas.some(area => rangesMeet(range, area)));

/**
 * Changes the groups that have a sparkline in the areas; where there is none, nothing. Groups that were left without any
 * go. Call it within a step.
 */
export function editGroups(
  editor: WorkbookEditor,
  ref: SheetRef,
  areas: readonly Range[],
  change: (found: readonly RawElement[], list: RawElement) => void,
): void {
  assertUnprotected(editor.sheet(ref));
  editSheetMarkup(editor, ref, root => {
    const list = findDescendants(rawChild(root, 'extLst'), 'sparklineGroups')[0];
    const found = rawChildren(list, 'sparklineGroup').filter(group =>
      sparklinesIn(group).some(each => liesIn(each, areas)),
    );
    if (!list || found.length === 0) return false;
    change(found, list);
    for (const group of found) sortAttributes(group);
    tidy(root, list);
    return true;
  });
}

/** Identifiers stand last. */
function sortAttributes({ attrs }: RawElement): void {
  const rank = (name: string) => {
    if (name.startsWith('xmlns')) return -1;
    if (name.endsWith(':uid')) return attributeOrder.length + 1;
    const place = attributeOrder.indexOf(name);
    return place < 0 ? attributeOrder.length : place;
  };
  const sorted = [...attrs].sort(([one], [other]) => rank(one) - rank(other));
  attrs.clear();
  for (const [name, value] of sorted) attrs.set(name, value);
}

function tidy(root: RawElement, list: RawElement): void {
  keepChildren(list, group => sparklinesIn(group).length > 0);
  if (elementChildren(list).length > 0) return;
  const extensions = rawChild(root, 'extLst')!;
  keepChildren(extensions, each => !each.children.includes(list));
  if (elementChildren(extensions).length === 0) setRawChild(root, undefined, 'extLst', worksheetOrder);
}

export const newId = (): string => `{${crypto.randomUUID().toUpperCase()}}`;
