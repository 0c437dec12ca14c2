// Conditional formats that go along with copied cells.

import { conditionalRules } from '#xlsx/conditional/read-rules.ts';
import { type CopiedCells, fromSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { landings, type Placement, placedRanges } from '#xlsx/edit/clipboard/placement.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { addToExtension, detachedEntry } from '#xlsx/edit/markup/extension-lists.ts';
import { joinedRanges } from '#xlsx/edit/markup/range-lists.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { cloneRaw, type RawElement, rawChildren } from '#xlsx/raw-xml/element.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
import { arrivedRules } from './carried-rules.ts';
import { insertBlock } from './insert-block.ts';
import {
  cutRange,
  priorityOf,
  rangesOf,
  removeRules,
  type StoredRule,
  setBlockRanges,
  storedRules,
} from './stored-rules.ts';

/**
 * The cells that are written get the rules of the copied ones in place of those that they had. Call it within the step
 * that pastes.
 */
export function pasteRules(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  // `carried` stands in for rules read from the source: when it is set, `hasRules` stays false and
  // the entries come from `carried.rules` instead.
  const { book, sheet: id, range, cut, carried } = copied;
  const source = book.sheets.find(sheet => sheet.id === id);
  if (!source) return;
  const hasRules = !carried && conditionalRules(book, source).length > 0;
  const hadRules = conditionalRules(editor.book, editor.sheet(ref)).length > 0;
  const rules = carried?.rules ?? [];
  // With no rules on either side there is nothing to cut or add, so the markup of both sheets
  // stays untouched.
  if (!hasRules && !hadRules && rules.length === 0) return;
  // Collected before the cuts below, because these take cells out of the blocks and `landings`
  // needs the ranges as they were when copied.
  const blocks = hasRules ? copiedBlocks(sheetMarkup(book.package.partPeekBytes(source.part)).root) : [];
  const moves = fromSheet(copied, placement);
  // A cut takes the rules from the copied cells first, so that on the same sheet the source block
  // no longer matches in `addLanded`, and what lands gets a block of its own.
  if (cut) editSheetMarkup(editor, id, root => cutRules(root, range));
  editSheetMarkup(editor, ref, root => {
    let changed = false;
    // The target loses its old rules before anything lands; the other way round, this would cut
    // out the ranges just added. The call stands in the condition so that it runs for all targets,
    // even after one has changed.
    for (const target of placedRanges(placement)) if (cutRules(root, target)) changed = true;
    const arrived = arrivedRules(editor, root, rules).flatMap(entryOf);
    for (const entry of [...blocks, ...arrived]) {
      const landed = rangesOf(entry).flatMap(each => landings(each, moves));
      // A block of which nothing was copied must not leave an entry without cells.
      if (landed.length === 0) continue;
      addLanded(root, entry, landed);
      changed = true;
    }
    return changed;
  });
}

/**
 * One entry speaks for the whole block, since `addLanded` works on `block` and copies all its
 * rules. A block without rules gives no entry.
 */
const entryOf = (block: RawElement): readonly StoredRule[] =>
  rawChildren(block, 'cfRule')
    .slice(0, 1)
    .map(rule => ({ rule, block, parent: block, isExtension: false }));

/** One entry for each block. */
function blocksOf(root: RawElement): readonly StoredRule[] {
  // `storedRules` gives an entry for each rule, so a block with three rules would otherwise land
  // three times.
  const seen = new Set<RawElement>();
  return storedRules(root).filter(({ block }) => {
    const isNew = !seen.has(block);
    seen.add(block);
    return isNew;
  });
}

/** Blocks that can stand in other sheets too; newer ones hold no rule that only completes another. */
function copiedBlocks(root: RawElement): readonly StoredRule[] {
  // `storedRules` leaves out rules that only complete another one, so whatever is in an extension
  // block but not in this set is such a twin. Without its partner it would mean nothing on another
  // sheet.
  const own = new Set<unknown>(storedRules(root).map(({ rule }) => rule));
  return blocksOf(root).map(entry => {
    if (!entry.isExtension) return entry;
    const twins = rawChildren(entry.block, 'cfRule').filter(rule => !own.has(rule));
    const children = entry.block.children.filter(node => !twins.includes(node as RawElement));
    // The twins are dropped from a shallow copy of the block, so the block in the source's tree
    // keeps its children.
    return { ...entry, block: detachedEntry(root, entry.parent, { ...entry.block, children }) };
  });
}

/**
 * Takes the range out of the cells of all blocks and tells whether any block changed. A block that
 * keeps cells stays with fewer; one that loses all of them goes with its rules.
 */
function cutRules(root: RawElement, range: Range): boolean {
  const gone: StoredRule[] = [];
  const seen = new Set<RawElement>();
  let changed = false;
  for (const entry of storedRules(root)) {
    if (seen.has(entry.block)) continue;
    seen.add(entry.block);
    const before = rangesOf(entry);
    const left = before.flatMap(each => cutRange(each, range));
    // `cutRange` returns the very same object for a range that the cut doesn't meet, so comparing
    // by identity is enough to see that nothing was lost.
    if (left.length === before.length && left.every((each, at) => each === before[at])) continue;
    changed = true;
    // A1:A3 without A1:A2 leaves A3; `setBlockRanges` then moves the formulas two rows down, so
    // A1>$A$2 becomes A3>$A$2.
    if (left.length > 0) setBlockRanges(entry, left);
    else gone.push(...storedRules(root).filter(({ block }) => block === entry.block));
  }
  removeRules(root, gone);
  return changed;
}

/** The block that the cells came from grows, where it is on this sheet; another sheet gets a copy behind its own. */
function addLanded(root: RawElement, entry: StoredRule, landed: readonly Range[]): void {
  const content = contentOf(entry.block);
  // Equal rules are not enough: relative formulas are written for the first cell of their block,
  // so the same text on other cells tests something else. That is why the cells have to match too.
  const same = blocksOf(root).find(
    other =>
      other.isExtension === entry.isExtension &&
      cellsOf(other) === cellsOf(entry) &&
      contentOf(other.block) === content,
  );
  if (same) {
    setBlockRanges(same, joinedRanges([...rangesOf(same), ...landed]));
    return;
  }
  const block = cloneRaw(entry.block);
  // The attribute marks a block as part of a pivot table, which the copy shouldn't claim to be.
  block.attrs.delete('pivot');
  // Copies count after the rules that the sheet has: if the highest priority is 3, they get 4, 5
  // and so on. A sheet without rules starts at 1.
  let priority = Math.max(0, ...storedRules(root).map(priorityOf));
  for (const rule of rawChildren(block, 'cfRule')) {
    // What completes a rule in newer programs belongs to the old one alone.
    const kept = rule.children.filter(node => !rawChildren(rule, 'extLst').includes(node as RawElement));
    rule.children.splice(0, rule.children.length, ...kept);
    rule.attrs.set('priority', String(++priority));
    // With its old id, the copy could match the link of a rule on this sheet, and `storedRules`
    // would then take it for a mere completion and not list it.
    if (entry.isExtension) rule.attrs.set('id', `{${crypto.randomUUID().toUpperCase()}}`);
  }
  // The clone still has its old cells here, and the shift of the formulas is measured from them:
  // from A1:A3 to B2:B3 is one row and one column, so A1>$A$2 becomes B2>$A$2.
  setBlockRanges({ ...entry, block }, joinedRanges(landed));
  if (entry.isExtension) addToExtension(root, 'conditionalFormattings', [block]);
  else insertBlock(root, block);
}

const cellsOf = (entry: StoredRule) => rangesOf(entry).map(rangeText).join(' ');

/**
 * Includes the priorities, so two blocks with the same tests but other priorities count as
 * different.
 */
const contentOf = (block: RawElement) => rawChildren(block, 'cfRule').map(serializeRawElement).join('');
