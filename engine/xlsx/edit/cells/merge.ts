// Merging cells and parting them again.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { clearContents } from './enter.ts';
import { formatRange } from './looks/format.ts';
import { usedRows } from './used-rows.ts';

/**
 * `across` merges each row of a range by itself, `center` also centres the merged cells, and
 * `plain` just merges.
 */
export type MergeKind = 'center' | 'across' | 'plain';

/** Of each merged range only the first content stays, in its first cell. */
export function mergeCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  ranges: readonly Range[],
  kind: MergeKind,
): void {
  // Both refusals come before the step begins, so a refused merge changes nothing.
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, 'formatCells');
  if (sheet.tables.some(table => ranges.some(range => rangesMeet(table.range, range)))) {
    throw new UserFacingError(tr('Cells of a table can’t be merged.'));
  }
  // Across A1:C3 this gives A1:C1, A2:C2 and A3:C3. Whole columns are first cut to the used rows,
  // or there would be a merge for each row of the sheet. Single cells drop out, as there is
  // nothing to merge.
  const merges = (
    kind === 'across' ? ranges.flatMap(range => rowsOf(usedRows(sheet, range))) : ranges
  ).filter(({ top, left, bottom, right }) => top !== bottom || left !== right);
  editor.transact(kind === 'center' ? tr('Merge & Centre') : tr('Merge Cells'), () => {
    // Existing merges that meet a new one give way entirely, even if they reach beyond it.
    const kept = editor.sheet(ref).merges.filter(each => !merges.some(merge => rangesMeet(each, merge)));
    for (const merge of merges) {
      const { top, left, bottom, right } = merge;
      // Has to run before the clearing, which would otherwise delete the content that is to move
      // up.
      moveFirstContent(editor, ref, merge);
      // The two areas cover all but the first cell: for B2:D4 they are C2:D2 and then B3:D4.
      if (right > left) clearContents(editor, ref, { top, left: left + 1, bottom: top, right });
      if (bottom > top) clearContents(editor, ref, { top: top + 1, left, bottom, right });
    }
    editor.changeSheet(ref, { merges: [...kept, ...merges] });
    if (kind === 'center')
      for (const range of merges) formatRange(editor, ref, range, { horizontal: 'center' });
  });
}

/** The first cell shows what the range holds, also when it was empty itself. */
function moveFirstContent(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  const { cells } = editor.sheet(ref);
  if (!isBlank(cells.at(range.top, range.left))) return;
  const filled: Cell[] = [];
  cells.forEachIn(range, cell => {
    if (filled.length === 0 && !isBlank(cell)) filled.push(cell);
  });
  const [first] = filled;
  // Results of an array and the formula that gives them aren't moved. The first cell then stays
  // blank, and the caller clears the others.
  if (!first || first.spilled || first.array) return;
  // `first` still holds the content after its old cell is emptied, so it can be put into the
  // corner next.
  clearContents(editor, ref, { top: first.row, bottom: first.row, left: first.column, right: first.column });
  editor.putCell(ref, cellAt(first, range.top, range.left));
}

/**
 * Both ends count: rows 3 to 5 give three ranges.
 */
function rowsOf({ top, left, bottom, right }: Range): Range[] {
  return Array.from({ length: bottom - top + 1 }, (_, index) => ({
    top: top + index,
    bottom: top + index,
    left,
    right,
  }));
}

/** Parts every merged range that reaches into one of the ranges. */
export function unmergeCells(editor: WorkbookEditor, ref: SheetRef, ranges: readonly Range[]): void {
  assertAllowed(editor.sheet(ref), 'formatCells');
  editor.transact(tr('Unmerge Cells'), () => {
    const { merges } = editor.sheet(ref);
    // One shared cell is enough for the whole merge to go.
    const kept = merges.filter(merge => !ranges.some(range => rangesMeet(merge, range)));
    // When no merge was met, the sheet is left as it is.
    if (kept.length !== merges.length) editor.changeSheet(ref, { merges: kept });
  });
}
