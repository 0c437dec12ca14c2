// Changes of formats: of cells, and of whole rows and columns.
import { finished, type Paced } from '#core/bytes/paced.ts';
import { tr } from '#types/tr.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import { restylingArea } from './restyle-area.ts';
import { restyledRuns } from './rich-text.ts';
import { patchedFormat } from './style-patch.ts';

/** Changes the format of one cell, which is stored from then on. */
export function formatCell(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  patch: StylePatch,
): void {
  formatRange(editor, ref, { top: row, left: column, bottom: row, right: column }, patch);
}

/** Changes the format of an area, also of cells that come into it later. */
export function formatRange(editor: WorkbookEditor, ref: SheetRef, range: Range, patch: StylePatch): void {
  editor.transact(tr('Format Cells'), () => finished(formattingRange(editor, ref, range, patch)));
}

/** The same with pauses, within a step. */
export function* formattingRange(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  patch: StylePatch,
): Paced<void> {
  assertAllowed(editor.sheet(ref), 'formatCells');
  const { formats, theme } = editor.book;
  const patched = new Map<number, number>();
  const next = (index: number) => {
    let found = patched.get(index);
    if (found === undefined) patched.set(index, (found = patchedFormat(formats, index, patch, theme)));
    return found;
  };
  yield* restylingArea(editor, ref, range, next);
  if (patch.font) restyleTexts(editor, ref, range, patch.font);
}

/** Parts of texts with fonts of their own change with the others. */
function restyleTexts(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  font: NonNullable<StylePatch['font']>,
): void {
  for (const cell of editor.sheet(ref).cells.richTextsIn(range)) {
    const { sharedString, ...own } = cell;
    const whole = [0, Number.POSITIVE_INFINITY] as const;
    // Without a font of its own, a part has that of the cell, which changed already.
    const runs = cell.richText!.map(run =>
      run.font ? restyledRuns([run], whole, run.font, font, editor.book.theme)[0] : run,
    );
    editor.putCell(ref, { ...own, richText: runs });
  }
}
