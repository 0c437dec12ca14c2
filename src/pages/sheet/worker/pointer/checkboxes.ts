// Checkboxes in cells: a click on the box turns it.
import { selectedCell } from '#pages/sheet/selection/selection.ts';
import { toggleCheckboxes } from '#xlsx/edit/data/tools/checkboxes.ts';
import { checkboxPlace, showsCheckbox } from '#xlsx/grid/decorations/checkboxes.ts';
import type { Tool } from './tool.ts';

export const cellCheckboxes: Tool = ({ session, at, window, hit }) => {
  // With a menu, Shift or Ctrl the tool gives no answer, and neither does it in a session that is
  // only for viewing.
  if (hit.zone !== 'cells' || at.menu || at.shift || at.control || session.editor.options.viewOnly) {
    return undefined;
  }
  const { row, column } = hit;
  const cell = session.sheet.cells.at(row, column);
  if (!showsCheckbox(cell)) return undefined;
  const range = { top: row, bottom: row, left: column, right: column };
  const box = checkboxPlace(window.boxOf(range), cell.style.horizontal, window.look.scale);
  // The pointer has to be on the box itself, edges included; elsewhere in the cell this tool stays
  // out.
  const isOver = at.x >= box.x && at.x <= box.x + box.width && at.y >= box.y && at.y <= box.y + box.height;
  if (!isOver) return undefined;
  return {
    hover: { cursor: 'pointer' },
    press: () => {
      session.select(selectedCell({ row, column }, session.look().cells.merges), true);
      // Only the pressed cell is handed over, even where the selection made just before spans a
      // merged range.
      toggleCheckboxes(session.editor, session.sheet, [range]);
      return { cursor: 'pointer' };
    },
  };
};
