// What lies on copied cells and comes along with them, though the file keeps it beside the cells.
import { dropLinks } from '#xlsx/edit/cells/hyperlinks.ts';
import type { CopiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { type Placement, placedRanges } from '#xlsx/edit/clipboard/placement.ts';
import { removeSparklines } from '#xlsx/edit/data/sparklines/insert-sparklines.ts';
import { pasteSparklines } from '#xlsx/edit/data/sparklines/paste-sparklines.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { clearChecks, pasteChecks } from './paste-checks.ts';
import { pasteLinks } from './paste-links.ts';

/**
 * The target gets the links, checks and sparklines of the copied cells in place of its own. Call it within the step
 * that pastes.
 */
export function pastePlaces(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  pasteLinks(editor, ref, copied, placement);
  pasteChecks(editor, ref, copied, placement);
  if (!copied.passes) removeSparklines(editor, ref, placedRanges(placement));
  // What they show of a row isn't told by the column that it becomes.
  if (!placement.turned) pasteSparklines(editor, ref, copied, placement);
}

/** Takes links and checks off the cells. Call it within a step. */
export function clearPlacesOn(editor: WorkbookEditor, ref: SheetRef, area: Range): void {
  dropLinks(editor, ref, [area]);
  clearChecks(editor, ref, [area]);
}
