// A list that is cut and pasted as a whole takes its filter along: else rows at its old place would stay hidden, and it would
// show other lines than the filter asks for.
import { setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { Move } from '#xlsx/edit/clipboard/references/follow-inputs.ts';
import { putSheetFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import { isWithin, movedBy, rangeText } from '#xlsx/model/address.ts';

/** Call it within the step, once the cells are at their new place. A sheet keeps the filter that it has. */
export function moveFilter(editor: WorkbookEditor, { source, home, range, target }: Move): void {
  const place = sheetFilter(editor.book, editor.sheet(source));
  if (!place || !isWithin(place.range, range)) return;
  const { root } = sheetMarkup(editor.book.package.partPeekBytes(source.part));
  const filter = cloneTree(first(root, 'autoFilter')!);
  const moved = movedBy(place.range, target.top - range.top, target.left - range.left);
  setAttribute(filter, 'ref', rangeText(moved));
  removeChildren(filter, 'sortState');
  const isElsewhere = home.id !== source.id;
  if (isElsewhere) putSheetFilter(editor, source, undefined);
  if (!isElsewhere || !sheetFilter(editor.book, home)) putSheetFilter(editor, home, filter);
}
