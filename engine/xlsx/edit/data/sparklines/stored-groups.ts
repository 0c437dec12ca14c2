// Groups of sparklines as a sheet's extensions hold them.
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const formulas = 'http://schemas.microsoft.com/office/excel/2006/main';
/**
 * The uri by which spreadsheet programs recognize the extension that holds sparklines; it has to
 * stay exactly as it is.
 */
const extension = '{05C60535-1F16-4fd2-B633-F4F36F0B64E0}';

/** The list of all groups, made where there is none. */
export function groupsOf(root: LosslessNode): LosslessNode {
  // Where a sheet has several lists, the first one is used, here and in editGroups.
  const known = walk(first(root, 'extLst'), 'sparklineGroups')[0];
  if (known) return known;
  const list = create('x14:sparklineGroups', { 'xmlns:xm': formulas });
  // The x14 prefix is declared here and xm on the list inside, so sparklines put into the list can
  // use both without declaring them again.
  const held = create(sameNamespace(root, 'ext'), { uri: extension, 'xmlns:x14': newer }, [list]);
  ensureChild(root, 'extLst').children.push(held);
  return list;
}

export const sparklinesIn = (group: LosslessNode): readonly LosslessNode[] =>
  elements(first(group, 'sparklines'), 'sparkline');

/**
 * The group must already have its x14:sparklines element; this replaces what is in it and doesn't
 * create it.
 */
export function setSparklines(group: LosslessNode, sparklines: readonly LosslessNode[]): void {
  first(group, 'sparklines')!.children = [...sparklines];
}

/**
 * Touching is enough: a sparkline counts as soon as one of its ranges shares a cell with one of
 * the areas.
 */
export const liesIn = (sparkline: LosslessNode, areas: readonly Range[]): boolean =>
  rangesIn(textContent(first(sparkline, 'sqref'))).some(range => areas.some(area => rangesMeet(range, area)));

/**
 * Changes the groups that have a sparkline in the areas; where there is none, nothing. Groups that were left without any
 * go. Call it within a step.
 */
export function editGroups(
  editor: WorkbookEditor,
  ref: SheetRef,
  areas: readonly Range[],
  change: (found: readonly LosslessNode[], list: LosslessNode) => void,
): void {
  assertUnprotected(editor.sheet(ref));
  editSheetMarkup(editor, ref, root => {
    const list = walk(first(root, 'extLst'), 'sparklineGroups')[0];
    // These are whole groups, so “change” also sees sparklines outside the areas and has to spare
    // them itself.
    const found = elements(list, 'sparklineGroup').filter(group =>
      sparklinesIn(group).some(each => liesIn(each, areas)),
    );
    // Leaves before “change” and tidy run, so the markup stays untouched where nothing was found.
    if (!list || found.length === 0) return false;
    change(found, list);
    tidy(root, list);
    return true;
  });
}

function tidy(root: LosslessNode, list: LosslessNode): void {
  // Looks at the whole list, not just the groups that were changed. Then it works outwards: an
  // empty list takes its extension along, and the last extension takes extLst, so no empty shells
  // stay behind.
  keepChildren(list, group => sparklinesIn(group).length > 0);
  if (elements(list).length > 0) return;
  const extensions = first(root, 'extLst')!;
  // Compares the list itself and not its name, so the sheet's other extensions stay.
  keepChildren(extensions, each => !each.children.includes(list));
  if (elements(extensions).length === 0) removeChildren(root, 'extLst');
}
