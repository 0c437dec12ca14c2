// Conditional formats that go along with copied cells.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, keepChildren } from '#core/lossless/edit.ts';
import { elements, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { conditionalRules } from '#xlsx/conditional/read-rules.ts';
import { type CopiedCells, comesAlong, fromSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { landings, type Placement, placedRanges } from '#xlsx/edit/clipboard/placement.ts';
import { bringRule } from '#xlsx/edit/clipboard/references/bring-formulas.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { addToExtension } from '#xlsx/edit/markup/extension-lists.ts';
import { joinedRanges } from '#xlsx/edit/markup/range-lists.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { arrivedRules } from './carried-rules.ts';
import { blocksOf, type CopiedBlock, copiedBlocks } from './copied-blocks.ts';
import {
  alignTwins,
  cutRules,
  priorityOf,
  rangesOf,
  setBlockRanges,
  storedRules,
  twinLink,
  twinOf,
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
  const { book, sheet: id, range, cut, carried } = copied;
  const source = book.sheets.find(sheet => sheet.id === id);
  // The copied sheet may be gone from its workbook by now; then nothing is changed.
  if (!source) return;
  const hasRules = !carried && conditionalRules(book, source).length > 0;
  const hadRules = conditionalRules(editor.book, editor.sheet(ref)).length > 0;
  const rules = carried?.rules ?? [];
  // Goes on even without copied rules if the target has some, because these have to leave the
  // pasted cells.
  if (!hasRules && !hadRules && rules.length === 0) return;
  // Read before anything is cut, since cutting would take the ranges away that are needed here.
  const blocks = hasRules ? copiedBlocks(sheetMarkup(book.package.partPeekBytes(source.part)).root) : [];
  const moves = fromSheet(copied, placement);
  // The old place is cleared before the target is written; on the same sheet, rules that land
  // partly on the old place would otherwise be cut again.
  if (cut) {
    editSheetMarkup(editor, id, root => {
      const changed = cutRules(root, [range]);
      if (changed) alignTwins(root);
      return changed;
    });
  }
  editSheetMarkup(editor, ref, root => {
    let changed = !copied.passes && cutRules(root, placedRanges(placement));
    const arrived = arrivedRules(editor, root, rules);
    // Taken after the cut and before anything is added, so it is the highest priority among the
    // rules that remain.
    const last = Math.max(0, ...storedRules(root).map(priorityOf));
    const added: LosslessNode[] = [];
    for (const entry of [...blocks, ...arrived]) {
      const coming = rangesOf(entry).filter(each => comesAlong(copied, each));
      const landed = coming.flatMap(each => landings(each, moves));
      // A block may touch the copied range and still have nothing that lands, and then it must not
      // be added without cells.
      if (landed.length === 0) continue;
      const rules = addLanded(root, entry, landed);
      // Formulas may stand in the rule and in its twin, so both are brought over. A block that
      // merely grew returns no rules and keeps its formulas.
      for (const rule of rules)
        for (const each of [rule, twinOf(root, { rule })])
          if (each) bringRule(each, editor, ref, copied, placement);
      added.push(...rules);
      changed = true;
    }
    putBehind(last, added);
    if (changed) alignTwins(root);
    return changed;
  });
}

/** The rules that were there win over copied ones, and these keep their order among themselves. */
function putBehind(last: number, added: readonly LosslessNode[]): void {
  const order = (rule: LosslessNode) => Number(attribute(rule, 'priority') ?? 0);
  const sorted = added.toSorted((one, other) => order(one) - order(other));
  // With 4 as the last priority, copied rules with 2 and 7 become 5 and 6.
  for (const [at, rule] of sorted.entries()) setAttribute(rule, 'priority', last + 1 + at);
}

/**
 * The block that the cells came from grows, where it is on this sheet; another sheet gets a copy, whose rules still have
 * the priorities that they had.
 */
function addLanded(
  root: LosslessNode,
  entry: CopiedBlock,
  landed: readonly Range[],
): readonly LosslessNode[] {
  const content = contentOf(entry.block);
  const begin = firstCell(rangesOf(entry));
  // Relative formulas are read from the first cell of a block, so equal rules alone aren't enough:
  // both blocks must begin at the same cell and be of the same kind.
  const same = blocksOf(root).find(other => {
    const { row, column } = firstCell(rangesOf(other));
    const isThere = other.isExtension === entry.isExtension && row === begin.row && column === begin.column;
    return isThere && contentOf(other.block) === content;
  });
  if (same) {
    setBlockRanges(same, joinedRanges([...rangesOf(same), ...landed]));
    // The grown block's rules aren't new, so they keep their priorities.
    return [];
  }
  const block = cloneTree(entry.block);
  removeAttribute(block, 'pivot');
  const rules = elements(block, 'cfRule');
  for (const rule of rules) {
    // Ids have to be unique within the sheet, and a second copy with the old id would clash with
    // the first.
    if (entry.isExtension) setAttribute(rule, 'id', newGuid());
    else copyTwin(root, rule, entry.twins);
  }
  setBlockRanges({ ...entry, block }, joinedRanges(landed));
  if (entry.isExtension) addToExtension(root, 'conditionalFormattings', [block]);
  else insertInOrder(root, block);
  return rules;
}

/** The copied rule gets a completion of its own, or none. */
function copyTwin(root: LosslessNode, rule: LosslessNode, twins: CopiedBlock['twins']): void {
  const link = twinLink(rule);
  const twin = twins?.get(textContent(link));
  if (!link || !twin) {
    // Without a twin the link would point at nothing, so the extension list is taken off the rule.
    keepChildren(rule, child => localName(child) !== 'extLst');
    return;
  }
  const id = newGuid();
  // The same new id goes into the link and into the twin's rule; it is all that holds the two
  // together.
  link.children = [escapeText(id)];
  const copy = cloneTree(twin);
  for (const each of elements(copy, 'cfRule')) setAttribute(each, 'id', id);
  addToExtension(root, 'conditionalFormattings', [copy]);
}

/**
 * Compares the rules alone, with their priorities and ids but without the ranges of the block.
 */
const contentOf = (block: LosslessNode) => elements(block, 'cfRule').map(serialize).join('');
