// The texts that people typed into the cells of the sheet in front.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { FoundCell } from '#xlsx/edit/data/find/find-cells.ts';

export interface TextCell extends FoundCell {
  readonly text: string;
}

/** More texts than this are checked when the walk begins again. */
const mostTexts = 50_000;

/** From the active cell on, then from the first one; without results of formulas. */
export function textCells({ sheet, selection }: SheetSession): readonly TextCell[] {
  const { row: from, column: fromColumn } = selection.active;
  const behind: TextCell[] = [];
  const before: TextCell[] = [];
  sheet.cells.forEach(({ row, column, value, formula, valueType }) => {
    if (typeof value !== 'string' || formula !== undefined || valueType === 'e') return;
    if (behind.length + before.length >= mostTexts) return;
    const isBehind = row > from || (row === from && column >= fromColumn);
    (isBehind ? behind : before).push({ sheet: sheet.id, row, column, text: value });
  });
  return [...behind, ...before];
}
