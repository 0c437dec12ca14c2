// Keys of their own for cells: they take the caret to the ends of a row or column, and put in the tab that a plain Tab
// doesn't.
import { selectionOfCells, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { type GridCell, rangeOf } from '#docx/edit/tables/grid/table-grid.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';

/**
 * Gives cells their own keys: four commands take the caret to an end of the row or column, and one
 * types a tab. `cellFacts` finds the row and column of the cell at the focus, or nothing outside a
 * table, and `go` builds the four moves, which differ only in the cell they pick from those facts.
 */
function cellFacts(view: WordWriting) {
  const location = tableAt(view.session.document, view.selection.focus.paragraph);
  if (!location) return undefined;
  const { cell, grid } = location;
  // Takes from each row the first cell that ends past the start of the current one. With a start
  // of 2 and cells ending at 2 and 4, that is the second. A row too short for this adds nothing.
  const column = grid.flatMap(row => row.find(each => each.end > cell.start) ?? []);
  return { view, location, row: grid[cell.rowIndex]!, column };
}

type Facts = NonNullable<ReturnType<typeof cellFacts>>;

const go = (
  id: string,
  label: string,
  shortcut: string,
  to: (facts: Facts) => GridCell | undefined,
): CommandRow<Facts> => ({
  id: `table.to${id}`,
  label,
  shortcut,
  run(facts) {
    const { view, location } = facts;
    const range = rangeOf(to(facts)!.owner);
    const { anchor } = selectionOfCells(view.session.document, location, range);
    // Anchor and focus are the same position, so a caret results and not a selection of the cell.
    view.select({ anchor, focus: anchor });
    view.focus();
  },
});

export const cellMoveCommands = commandTable(cellFacts, [
  {
    id: 'table.tab',
    label: tr('Tab in the Cell'),
    shortcut: 'Mod+Tab',
    run: ({ view }) => void view.typing.insert('\t'),
  },
  go('RowStart', tr('First Cell of the Row'), 'Alt+Home', ({ row }) => row[0]),
  go('RowEnd', tr('Last Cell of the Row'), 'Alt+End', ({ row }) => row.at(-1)),
  go('ColumnStart', tr('First Cell of the Column'), 'Alt+PageUp', ({ column }) => column[0]),
  go('ColumnEnd', tr('Last Cell of the Column'), 'Alt+PageDown', ({ column }) => column.at(-1)),
]);
