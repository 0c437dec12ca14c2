// Keys of their own for cells: they take the caret to the ends of a row or column, and put in the tab that a plain Tab
// doesn't.
import { selectionOfCells, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { type GridCell, rangeOf } from '#docx/edit/tables/grid/table-grid.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { tr } from '#types/tr.ts';

export const cellMoveCommands: CommandArea = view => {
  const { document } = view.session;
  const location = tableAt(document, view.selection.focus.paragraph);
  if (!location) return [];
  const { cell, grid } = location;
  const column = grid.flatMap(row => row.find(each => each.end > cell.start) ?? []);
  const row = grid[cell.rowIndex]!;
  const go = (id: string, label: string, shortcut: string, to: GridCell) =>
    command(
      id,
      label,
      () => {
        const { anchor } = selectionOfCells(document, location, rangeOf(to.owner));
        view.select({ anchor, focus: anchor });
        view.focus();
      },
      { shortcut },
    );
  const tab = () => view.typing.insert('\t');
  return [
    command('table.tab', tr('Tab in the Cell'), tab, { shortcut: 'Mod+Tab' }),
    go('table.toRowStart', tr('First Cell of the Row'), 'Alt+Home', row[0]!),
    go('table.toRowEnd', tr('Last Cell of the Row'), 'Alt+End', row.at(-1)!),
    go('table.toColumnStart', tr('First Cell of the Column'), 'Alt+PageUp', column[0]!),
    go('table.toColumnEnd', tr('Last Cell of the Column'), 'Alt+PageDown', column.at(-1)!),
  ];
};
