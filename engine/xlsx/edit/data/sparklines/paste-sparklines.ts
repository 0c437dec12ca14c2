// Small charts that go along with copied, cut and filled cells, as formulas do: each shows the numbers beside its new cell.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import {
  type CopiedCells,
  fromSheet,
  sheetRange,
  sourceMarkup,
  sourceSheet,
} from '#xlsx/edit/clipboard/copied-cells.ts';
import { landings, type Placement } from '#xlsx/edit/clipboard/placement.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { detachedEntry } from '#xlsx/edit/markup/extension-lists.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { renameSheetInFormula } from '#xlsx/formula/rewrite/rename-sheet.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { cellAddress, type Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { removeSparklines } from './insert-sparklines.ts';
import { groupsOf, liesIn, setSparklines, sparklinesIn } from './stored-groups.ts';

/**
 * The most that one paste may make; landedSparklines also stops building copies just past it.
 */
const mostSparklines = 20_000;

/** Cells that get one lose their own. Call it within the step that pastes. */
export function pasteSparklines(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  // A protected sheet is passed over quietly here, whereas removeSparklines below would stop the
  // whole paste with an error.
  if (editor.sheet(ref).protection) return;
  const groups = copied.carried?.sparklines ?? copiedGroups(copied);
  if (groups.length === 0) return;
  const [from, home] = [sourceSheet(copied).name, editor.sheet(ref).name];
  const isMoved = copied.cut || copied.passes !== undefined;
  // Moved sparklines keep showing the same cells. Copied ones shift: One!A1 taken 8 down and 3
  // across becomes One!D9, and on sheet Two it becomes Two!D9. For carried groups no sheet is
  // renamed; a reference without a sheet gets the name of the sheet pasted into.
  const follow = (formula: string, down: number, across: number) => {
    if (isMoved) return formula;
    const shown = formulaTranslator(formula)(down, across);
    if (!copied.carried) return renameSheetInFormula(shown, from, home);
    return shown.includes('!') ? shown : `${sheetPrefixText(home)}!${shown}`;
  };
  const moves = fromSheet(copied, placement);
  // All copies are made before anything is removed, so a target that overlaps the source can't
  // take away what is still to be read.
  const landed = groups.map(group => ({
    group,
    sparklines: sparklinesIn(group).flatMap(each => landedSparklines(each, moves, follow)),
  }));
  const count = landed.reduce((sum, { sparklines }) => sum + sparklines.length, 0);
  if (count === 0) return;
  // Checked ahead of the removals, so a refusal comes before any sparkline has changed.
  if (count > mostSparklines) {
    throw new UserFacingError(
      tr('This would make {count} sparklines. Select fewer cells, or paste the values only.', { count }),
    );
  }
  // Both removals have to come before the new sparklines go in, or they would take those out
  // again. They also keep a cell from ending up with two.
  if (copied.cut) removeSparklines(editor, copied.sheet, [copied.range]);
  removeSparklines(
    editor,
    ref,
    landed.flatMap(({ sparklines }) => sparklines.flatMap(placeOf)),
  );
  editSheetMarkup(editor, ref, root => {
    const list = groupsOf(root);
    for (const { group, sparklines } of landed) {
      if (sparklines.length === 0) continue;
      // A cut never joins an existing group, even where part of its old group stays behind. A copy
      // joins the group with the same identifier if that is still in this sheet's list; otherwise
      // a clone of its group is added.
      const own = copied.cut ? undefined : sameGroup(list, group);
      if (own) setSparklines(own, [...sparklinesIn(own), ...sparklines]);
      else list.children.push(newGroup(cloneTree(group), sparklines));
    }
    return true;
  });
}

/** Groups that can stand in any sheet. */
export function copiedGroups(copied: CopiedCells): readonly LosslessNode[] {
  // A group counts as soon as one of its sparklines lies in the range, and is then taken whole.
  // Those outside the range find no landing later and fall away in landedSparklines.
  const [source, range] = [sourceMarkup(copied), sheetRange(copied)];
  return walk(first(source, 'extLst'), 'sparklineGroups').flatMap(list =>
    elements(list, 'sparklineGroup')
      .filter(group => sparklinesIn(group).some(each => liesIn(each, [range])))
      .map(group => detachedEntry(source, list, group)),
  );
}

const placeOf = (sparkline: LosslessNode): readonly Range[] =>
  rangesIn(textContent(first(sparkline, 'sqref')));

/** The sparkline once for each cell that it comes to; nothing where its numbers would lie beside the sheet. */
function landedSparklines(
  sparkline: LosslessNode,
  moves: Placement,
  follow: (formula: string, down: number, across: number) => string,
): readonly LosslessNode[] {
  const formula = textContent(first(sparkline, 'f'));
  return placeOf(sparkline).flatMap(cell =>
    landings(cell, moves).flatMap(({ top, left, bottom, right }) => {
      const width = right - left + 1;
      // One more than the limit is enough for the check in pasteSparklines to refuse, so a target
      // of 1,048,576 rows makes 20,001 copies here and not a million.
      const count = Math.min((bottom - top + 1) * width, mostSparklines + 1);
      return Array.from({ length: count }, (_, at) => {
        // Goes row by row: in a landing three columns wide, number 5 is the second row and third
        // column.
        const [row, column] = [top + Math.floor(at / width), left + (at % width)];
        const shown = follow(formula, row - cell.top, column - cell.left);
        // Such a cell is also missing from the places to clear, so it keeps a sparkline that it
        // had. This happens when B1, showing A1, is copied into column A.
        if (shown.includes('#REF!')) return [];
        const made = cloneTree(sparkline);
        first(made, 'f')!.children = [escapeText(shown)];
        first(made, 'sqref')!.children = [escapeText(cellAddress(row, column))];
        return [made];
      }).flat();
    }),
  );
}

/**
 * Matches the end of the name, since the prefix before it is up to the file. A group may have no
 * identifier, and sameGroup then finds no match.
 */
const idOf = (element: LosslessNode) =>
  attributeEntries(element).find(([name]) => name.endsWith(':uid'))?.[1];

/** Copies on the same sheet belong to the group that they come from. */
const sameGroup = (list: LosslessNode, group: LosslessNode): LosslessNode | undefined =>
  idOf(group) === undefined
    ? undefined
    : elements(list, 'sparklineGroup').find(each => idOf(each) === idOf(group));

/**
 * Changes the group that it is given, so callers pass a clone.
 */
function newGroup(group: LosslessNode, sparklines: readonly LosslessNode[]): LosslessNode {
  // With the old identifier kept, sameGroup couldn't tell this group from the one it was cloned
  // from. A group without one gets none.
  for (const [name] of attributeEntries(group))
    if (name.endsWith(':uid')) setAttribute(group, name, newGuid());
  setSparklines(group, sparklines);
  return group;
}
