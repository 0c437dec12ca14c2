// Cells without their looks, or without anything that belongs to them.
import { finished } from '#core/bytes/paced.ts';
import { conditionalRules } from '#xlsx/conditional/read-rules.ts';
import { clearContents } from '#xlsx/edit/cells/enter.ts';
import { restylingArea } from '#xlsx/edit/cells/looks/restyle-area.ts';
import { clearRules } from '#xlsx/edit/data/rules/rule-commands.ts';
import { clearNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Position, type Range, rangesMeet, rangesTouch } from '#xlsx/model/address.ts';
import { inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { clearPlacesOn } from './belongings/paste-places.ts';

/** Cells look as new ones do; merged ones are parted. Call it within a step. */
export function clearFormats(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  assertAllowed(editor.sheet(ref), 'formatCells');
  const sheet = editor.sheet(ref);
  const kept = sheet.merges.filter(merge => !rangesMeet(merge, range));
  finished(restylingArea(editor, ref, range, () => 0));
  dropPlainBlanks(editor, ref, range);
  if (kept.length < sheet.merges.length) editor.changeSheet(ref, { merges: kept });
  const rules = conditionalRules(editor.book, sheet);
  if (rules.some(({ ranges }) => rangesTouch(ranges, range))) clearRules(editor, ref, [range]);
}

/** Blank cells that look as their row and column aren't stored. */
function dropPlainBlanks(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  const sheet = editor.sheet(ref);
  const blanks: Position[] = [];
  sheet.cells.forEachValue(range, (row, column, value) => {
    if (value !== null) return;
    const cell = sheet.cells.at(row, column);
    if (isBlank(cell) && cell?.styleIndex === inheritedStyle(sheet, row, column))
      blanks.push({ row, column });
  });
  for (const { row, column } of blanks) editor.removeCell(ref, row, column);
}

/** Takes contents, looks, rules, checks, links and notes away. Call it within a step. */
export function clearCells(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  clearContents(editor, ref, range);
  clearFormats(editor, ref, range);
  clearPlacesOn(editor, ref, range);
  clearNotes(editor, ref, range);
}
