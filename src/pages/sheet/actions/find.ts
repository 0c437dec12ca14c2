// Finding and replacing texts in the cells of the sheet in front.
import { type FindQuery, findAll } from '#pages/shared/find-state.ts';
import type { SheetSession } from '#pages/sheet/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';

const mostMatches = 100_000;

/** The cells that show or hold the text, row by row. */
export function find(
  { editor, sheet, options }: SheetSession,
  query: FindQuery,
): readonly (readonly [number, number])[] {
  if (query.text === '') return [];
  const found: [number, number][] = [];
  const look = { date1904: editor.book.date1904, locale: options.locale };
  sheet.cells.forEach(cell => {
    if (found.length >= mostMatches || (cell.value === null && cell.formula === undefined)) return;
    const isMatch =
      findAll(formatCell(cell, look), query).length > 0 ||
      (cell.formula !== undefined && findAll(`=${cell.formula}`, query).length > 0);
    if (isMatch) found.push([cell.row, cell.column]);
  });
  return found;
}

/** Replaces in what the formula bar shows of each cell; answers how many cells changed. */
export function replace(
  session: SheetSession,
  query: FindQuery,
  replacement: string,
  cells: readonly (readonly [number, number])[],
): number {
  const { editor, sheet } = session;
  let changed = 0;
  session.change(cells.length > 1 ? tr('Replace All') : tr('Replace'), () => {
    for (const [row, column] of cells) {
      const text = inputText(editor, sheet.cells.at(row, column));
      const starts = findAll(text, query);
      if (starts.length === 0) continue;
      const next = starts
        .toReversed()
        .reduce((whole, at) => whole.slice(0, at) + replacement + whole.slice(at + query.text.length), text);
      setInput(editor, sheet, row, column, next);
      changed++;
    }
  });
  return changed;
}
