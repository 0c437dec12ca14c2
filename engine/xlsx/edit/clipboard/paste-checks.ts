// Checks of input that lie on copied cells and come along with them. A sheet keeps them in a list, and those that older
// programs don't know, such as lists on other sheets, in its extensions.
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
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import {
  cloneRaw,
  ensureChild,
  keepChildren,
  type RawElement,
  rawChildren,
  renamedRaw,
  sameNamespace,
  settleList,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { type CopiedCells, comesAlong, fromSheet, sourceMarkup } from './copied-cells.ts';
import { landings, type Placement, placedRanges } from './placement.ts';

const name = 'dataValidations';

/** Newer checks hold their cells in an element. */
export const rangesOfCheck = (check: RawElement): readonly Range[] =>
  check.attrs.has('sqref') ? rangesIn(check.attrs.get('sqref')!) : extensionRanges(check);

function place(check: RawElement, ranges: readonly Range[]): void {
  followFirstCell(check, rangesOfCheck(check), ranges);
  if (check.attrs.has('sqref')) check.attrs.set('sqref', ranges.map(rangeText).join(' '));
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
  const landedFrom = (list: RawElement) =>
    rawChildren(list, 'dataValidation')
      .flatMap(check => landedCheck(check, moves, copied))
      .map(check => detachedEntry(source, list, check));
  const plain = carried
    ? carried.checks.flatMap(check => landedCheck(check, moves, copied))
    : rawChildren(source, name).flatMap(landedFrom);
  const newer = extensionLists(source, name).flatMap(landedFrom);
  if (cut) clearChecks(editor, sheet, [range]);
  editSheetMarkup(editor, ref, root => {
    const isCleared = !copied.passes && clearedOf(root, placedRanges(placement));
    if (plain.length > 0) {
      const list = ensureChild(root, name, worksheetOrder);
      const named = carried
        ? plain.map(check => renamedRaw(check, local => sameNamespace(root, local)))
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
function joinsEqual(lists: readonly RawElement[], added: RawElement): boolean {
  for (const check of lists.flatMap(list => rawChildren(list, 'dataValidation'))) {
    if (check.attrs.get('type') !== added.attrs.get('type')) continue;
    const ranges = joinedRanges([...rangesOfCheck(check), ...rangesOfCheck(added)]);
    if (asked(check, ranges) !== asked(added, ranges)) continue;
    place(check, ranges);
    return true;
  }
  return false;
}

/** What a check says when it lies on those ranges. */
function asked(check: RawElement, ranges: readonly Range[]): string {
  const placed = cloneRaw(check);
  for (const attribute of placed.attrs.keys())
    if (/^xmlns|:uid$/.test(attribute)) placed.attrs.delete(attribute);
  place(placed, ranges);
  return serializeRawElement(placed);
}

/** The check as it lies on the target; nothing when none of its cells went there. */
function landedCheck(check: RawElement, moves: Placement, copied: CopiedCells): readonly RawElement[] {
  const coming = rangesOfCheck(check).filter(range => comesAlong(copied, range));
  const ranges = joinedRanges(coming.flatMap(range => landings(range, moves)));
  if (ranges.length === 0) return [];
  const made = cloneRaw(check);
  for (const attribute of made.attrs.keys()) if (attribute.endsWith(':uid')) made.attrs.delete(attribute);
  place(made, ranges);
  return [made];
}

/** Takes checks off the cells. Call it within a step. */
export function clearChecks(editor: WorkbookEditor, ref: SheetRef, areas: readonly Range[]): void {
  editSheetMarkup(editor, ref, root => clearedOf(root, areas));
}

/** Whether any check lay on the areas. */
function clearedOf(root: RawElement, areas: readonly Range[]): boolean {
  let isChanged = false;
  for (const list of [...rawChildren(root, name), ...extensionLists(root, name)]) {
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

export const countChecks = (root: RawElement): void => settleList(root, name);
