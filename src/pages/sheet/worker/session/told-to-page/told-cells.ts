// What a screen reader tells of the selected cells: what they show, not what somebody typed.
import { isOneCell } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { textLanguage, tr } from '#types/tr.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { noteAt } from '#xlsx/edit/notes/write-notes.ts';
import { filterAt, hasButton } from '#xlsx/filters/filter-place.ts';
import { rangeText } from '#xlsx/model/address.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';

/** The active cell by its `name`, its text and whether that is a result; of more cells, which ones they are. */
export function toldCells(session: SheetSession, name: string): string {
  const { editor, sheet, selection, book, options } = session;
  if (!isOneCell(selection, session.window().look.cells.merges)) {
    const ranges = new Intl.ListFormat(textLanguage()).format(selection.ranges.map(rangeText));
    return tr('{cells} selected', { cells: ranges });
  }
  const { row, column } = selection.active;
  const cell = cellOrBlank(editor, sheet, row, column);
  const text = formatCell(cell, lookFor(book, options)).trim();
  const isResult = cell.formula !== undefined && !isFormulaHidden(sheet, cell);
  const filter = filterAt(book, sheet, row, column);
  const isFiltered = filter !== undefined && hasButton(filter, row, column);
  const isNoted = noteAt(editor, sheet, selection.active) !== undefined;
  const has = [
    isResult && tr('has formula'),
    isFiltered && tr('has a filter button'),
    isNoted && tr('has a comment'),
  ];
  return [name, text, ...has].filter(Boolean).join(' ');
}
