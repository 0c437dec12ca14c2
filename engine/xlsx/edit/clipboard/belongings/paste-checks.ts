// Checks of input that lie on copied cells and come along with them. A sheet keeps them in a list, and those that older
// programs don't know, such as lists on other sheets, in its extensions.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { contentKey } from '#core/lossless/content-key.ts';
import { cloneTree, keepChildren, renamedTree } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { type CopiedCells, comesAlong, fromSheet, sourceMarkup } from '#xlsx/edit/clipboard/copied-cells.ts';
import { landings, type Placement, placedRanges } from '#xlsx/edit/clipboard/placement.ts';
import { bringRule } from '#xlsx/edit/clipboard/references/bring-formulas.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import {
  addToExtension,
  detachedEntry,
  extensionLists,
  extensionRanges,
  setExtensionRanges,
  tidyExtensions,
} from '#xlsx/edit/markup/extension-lists.ts';
import { followFirstCell } from '#xlsx/edit/markup/follow-first-cell.ts';
import { joinedRanges, rangesBeside } from '#xlsx/edit/markup/range-lists.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { settleList } from '#xlsx/markup/settle-list.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

const name = 'dataValidations';

/** Newer checks hold their cells in an element. */
export const rangesOfCheck = (check: LosslessNode): readonly Range[] =>
  attribute(check, 'sqref') !== undefined ? rangesIn(attribute(check, 'sqref')!) : extensionRanges(check);

function place(check: LosslessNode, ranges: readonly Range[]): void {
  followFirstCell(check, rangesOfCheck(check), ranges);
  if (attribute(check, 'sqref') !== undefined) setAttribute(check, 'sqref', ranges.map(rangeText).join(' '));
  else setExtensionRanges(check, ranges);
}

/** The target gets the checks of the copied cells in place of its own. Call it within the step that pastes. */
export function pasteChecks(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  const { carried, cut, sheet, range } = copied;
  const source = sourceMarkup(copied);
  const moves = fromSheet(copied, placement);
  const landedFrom = (list: LosslessNode) =>
    elements(list, 'dataValidation')
      .flatMap(check => landedCheck(check, moves, copied))
      .map(check => detachedEntry(source, list, check));
  const plain = carried
    ? carried.checks.flatMap(check => landedCheck(check, moves, copied))
    : elements(source, name).flatMap(landedFrom);
  const newer = extensionLists(source, name).flatMap(landedFrom);
  for (const check of [...plain, ...newer]) bringRule(check, editor, ref, copied, placement);
  if (cut) clearChecks(editor, sheet, [range]);
  editSheetMarkup(editor, ref, root => {
    const isCleared = !copied.passes && clearedOf(root, placedRanges(placement));
    if (plain.length > 0) {
      const list = ensureChild(root, name);
      const named = carried
        ? plain.map(check => renamedTree(check, local => sameNamespace(root, local)))
        : plain;
      for (const check of named) if (!joinsEqual([list], check)) list.children.push(check);
      countChecks(root);
    }
    const others = newer.filter(check => !joinsEqual(extensionLists(root, name), check));
    if (others.length > 0) addToExtension(root, name, others);
    return isCleared || plain.length + newer.length > 0;
  });
}

/** Whether there is a check that asks the same: it takes in the cells of the other one. */
function joinsEqual(lists: readonly LosslessNode[], added: LosslessNode): boolean {
  for (const check of lists.flatMap(list => elements(list, 'dataValidation'))) {
    if (attribute(check, 'type') !== attribute(added, 'type')) continue;
    const ranges = joinedRanges([...rangesOfCheck(check), ...rangesOfCheck(added)]);
    if (asked(check, ranges) !== asked(added, ranges)) continue;
    place(check, ranges);
    return true;
  }
  return false;
}

/** What a check says when it lies on those ranges. */
function asked(check: LosslessNode, ranges: readonly Range[]): string {
  const placed = cloneTree(check);
  for (const [attributeName] of attributeEntries(placed))
    if (/^xmlns|:uid$/.test(attributeName)) removeAttribute(placed, attributeName);
  place(placed, ranges);
  return contentKey(placed);
}

/** The check as it lies on the target; nothing when none of its cells went there. */
function landedCheck(check: LosslessNode, moves: Placement, copied: CopiedCells): readonly LosslessNode[] {
  const coming = rangesOfCheck(check).filter(range => comesAlong(copied, range));
  const ranges = joinedRanges(coming.flatMap(range => landings(range, moves)));
  if (ranges.length === 0) return [];
  const made = cloneTree(check);
  for (const [attributeName] of attributeEntries(made))
    if (attributeName.endsWith(':uid')) removeAttribute(made, attributeName);
  place(made, ranges);
  return [made];
}

/** Takes checks off the cells. Call it within a step. */
export function clearChecks(editor: WorkbookEditor, ref: SheetRef, areas: readonly Range[]): void {
  editSheetMarkup(editor, ref, root => clearedOf(root, areas));
}

/** Whether any check lay on the areas. */
function clearedOf(root: LosslessNode, areas: readonly Range[]): boolean {
  let isChanged = false;
  for (const list of [...elements(root, name), ...extensionLists(root, name)]) {
    keepChildren(list, check => {
      const before = rangesOfCheck(check);
      const left = rangesBeside(before, areas);
      if (left === before) return true;
      isChanged = true;
      if (left.length > 0) place(check, left);
      return left.length > 0;
    });
  }
  if (!isChanged) return false;
  countChecks(root);
  tidyExtensions(root, name);
  return true;
}

export const countChecks = (root: LosslessNode): void => settleList(root, name);
