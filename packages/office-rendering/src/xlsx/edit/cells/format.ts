// Changes of formats: of cells, and of whole rows and columns.
import { finished, type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { tr } from '#types/tr.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import { cellOrBlank } from './enter.ts';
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

/** Changes the format of an area. Whole rows and columns keep it as theirs, for cells that come later too. */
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
  const { top, left, bottom, right } = range;
  const wholeColumns = top === 1 && bottom === lastRow;
  const wholeRows = left === 1 && right === lastColumn;
  const sheet = editor.sheet(ref);
  if (wholeColumns) {
    editor.changeSheet(ref, { columnStyles: restyledLines(sheet.columnStyles, left, right, next) });
  } else if (wholeRows) {
    editor.changeSheet(ref, { rowStyles: restyledLines(sheet.rowStyles, top, bottom, next) });
  }
  editor.restyleCells(ref, range, next);
  if (patch.font) restyleTexts(editor, ref, range, patch.font);
  if (wholeColumns || wholeRows) return;
  const { cells } = editor.sheet(ref);
  const width = right - left + 1;
  let done = 0;
  for (let row = top; row <= bottom; row++) {
    for (let column = left; column <= right; column++) {
      if (++done % pauseEvery === 0) yield done / (width * (bottom - top + 1));
      if (cells.at(row, column)) continue;
      const blank = cellOrBlank(editor, ref, row, column);
      const styleIndex = next(blank.styleIndex);
      editor.putCell(ref, { ...blank, styleIndex, style: formats.style(styleIndex) });
    }
  }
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

/** Every line of the span gets its own format changed; those without one had Normal. */
function restyledLines(
  styles: LineMap<number>,
  from: number,
  to: number,
  next: (index: number) => number,
): LineMap<number> {
  const present = [...styles.runsIn(from, to)];
  return styles
    .patch([{ from, to, value: next(0) }])
    .patch(present.map(run => ({ ...run, value: next(run.value) })));
}
