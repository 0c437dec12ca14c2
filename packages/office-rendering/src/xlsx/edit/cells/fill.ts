// Filling cells on: what dragging the corner of a selection does, and Fill Down and its kin.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { cellAt } from '#xlsx/model/moved-cells.ts';
import { cellOrBlank } from './enter.ts';
import { type FillWay, seriesOf } from './fill-series.ts';

/**
 * Continues the cells of `source` over `target`, which reaches beyond it on one side. Formats come along. Call it
 * within a step.
 */
export function* fillingCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  source: Range,
  target: Range,
  way: FillWay = 'likely',
): Paced<void> {
  const down = target.bottom > source.bottom || target.top < source.top;
  const [first, last] = down ? [source.top, source.bottom] : [source.left, source.right];
  const [from, to] = down ? [target.top, target.bottom] : [target.left, target.right];
  const [begin, end] = down ? [source.left, source.right] : [source.top, source.bottom];
  const sheet = editor.sheet(ref);
  const count = (end - begin + 1) * (to - from + 1);
  let done = 0;
  for (let line = begin; line <= end; line++) {
    const at = (index: number) => (down ? ([index, line] as const) : ([line, index] as const));
    const cells = Array.from({ length: last - first + 1 }, (_, index) =>
      cellOrBlank(editor, ref, ...at(first + index)),
    );
    const next = seriesOf(cells, way, editor.options.locale ?? 'en-US');
    for (let index = from; index <= to; index++) {
      if (++done % pauseEvery === 0) yield done / count;
      if (index >= first && index <= last) continue;
      const away = index - first;
      const pattern = cells[((away % cells.length) + cells.length) % cells.length];
      const before = sheet.protection && cellOrBlank(editor, ref, ...at(index));
      if (before) assertCellsEditable(sheet, [before], editor.openedRanges(ref));
      editor.putCell(ref, continued(pattern, ...at(index), next(away)));
    }
  }
}

function continued(pattern: Cell, row: number, column: number, value: Cell['value']): Cell {
  const { array, dataTable, spilled, sharedString, ...plain } = cellAt(pattern, row, column);
  if (pattern.formula === undefined) {
    if (value === pattern.value) return plain;
    const { richText, ...unstyled } = plain;
    return { ...unstyled, value };
  }
  const formula = formulaTranslator(pattern.formula)(row - pattern.row, column - pattern.column);
  return { ...plain, formula, value: null, uncached: true };
}
