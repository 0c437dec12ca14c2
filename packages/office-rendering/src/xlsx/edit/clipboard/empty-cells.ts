// Cells without their looks, or without anything that belongs to them.
import { conditionalRules } from '#xlsx/conditional/read-rules.ts';
import { clearContents } from '#xlsx/edit/cells/enter.ts';
import { clearRules } from '#xlsx/edit/data/rules/rule-commands.ts';
import { clearNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastColumn, lastRow, type Range, rangesMeet, rangesTouch } from '#xlsx/model/address.ts';
import { clearPlacesOn } from './paste-places.ts';

/** Cells look as new ones do; merged ones are parted. Call it within a step. */
export function clearFormats(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  assertAllowed(editor.sheet(ref), 'formatCells');
  const sheet = editor.sheet(ref);
  const { merges, columnStyles, rowStyles } = sheet;
  const kept = merges.filter(merge => !rangesMeet(merge, range));
  const { top, left, bottom, right } = range;
  editor.restyleCells(ref, range, () => 0);
  editor.changeSheet(ref, {
    merges: kept.length < merges.length ? kept : merges,
    ...(top === 1 &&
      bottom === lastRow && {
        columnStyles: columnStyles.patch([{ from: left, to: right, value: undefined }]),
      }),
    ...(left === 1 &&
      right === lastColumn && { rowStyles: rowStyles.patch([{ from: top, to: bottom, value: undefined }]) }),
  });
  const rules = conditionalRules(editor.book, sheet);
  if (rules.some(({ ranges }) => rangesTouch(ranges, range))) clearRules(editor, ref, [range]);
}

/** Takes contents, looks, rules, checks, links and notes away. Call it within a step. */
export function clearCells(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  clearContents(editor, ref, range);
  clearFormats(editor, ref, range);
  clearPlacesOn(editor, ref, range);
  clearNotes(editor, ref, range);
}
