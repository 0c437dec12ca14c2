// Arrows and signs of PivotTables under the pointer: an arrow opens the menu of its field, a sign opens or closes its item.
import { selectedCell } from '#pages/sheet/selection/selection.ts';
import type { Tool } from '#pages/sheet/worker/pointer/tool.ts';
import { signBox } from '#xlsx/grid/pivots/paint-pivot-buttons.ts';
import { cellKey, pivotButtons } from '#xlsx/grid/pivots/pivot-buttons.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { itemTexts } from '#xlsx/pivots/layout/item-texts.ts';
import { cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { editPivot } from './pivot-actions.ts';

/**
 * Gives undefined wherever the pointer is not on a button, also in view-only mode. Being in a cell
 * with a button is not enough: the exact spot is tested for arrow and sign separately.
 */
export const pivotButtonsTool: Tool = ({ session, at, window, hit }) => {
  if (hit.zone !== 'cells' || at.menu || at.picks || session.editor.options.viewOnly) return undefined;
  const { row, column } = hit;
  const { book, sheet, editor } = session;
  const button = pivotButtons(book, sheet).get(cellKey(row, column));
  if (!button) return undefined;
  const box = window.boxOf({ top: row, bottom: row, left: column, right: column });
  // Reflects the pointer within the cell when the sheet is mirrored. For a box from 100 with width
  // 60, 110 becomes 200 + 60 - 110 = 150, and the tests below need no second version.
  const x = window.mirrored ? 2 * box.x + box.width - at.x : at.x;
  const { scale } = window.look;
  if (button.kind === 'arrow') {
    // The arrow fills a square at the lower right corner. In that example 150 is 10 from the right
    // edge, within 17 at scale 1.
    const side = 17 * scale;
    if (box.x + box.width - x >= side || box.y + box.height - at.y >= side) return undefined;
    return {
      hover: { cursor: 'default' },
      press: () => {
        session.select(selectedCell({ row, column }, session.look().cells.merges), true);
        return { cursor: 'default', filters: { row, column } };
      },
    };
  }
  const sign = signBox(sheet, row, column, box, scale);
  // One scaled unit of margin on either side. The height is not tested, so the whole height of the
  // cell counts.
  if (x < sign.x - scale || x > sign.x + sign.width + scale) return undefined;
  const { part, field, place, isOpen } = button;
  const toggle = () => {
    // `place` counts among the report's items, while the texts are listed by the index that such
    // an item holds.
    const { index = -1 } = definitionOf(book, part).fields[field]!.items[place]!;
    const item = itemTexts(book, part, field, editor.options.locale)[index]!;
    const { name } = cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!).fields[field]!;
    const edited = { op: 'expand_pivot', field: name, open: !isOpen, items: [item] } as const;
    // Sheet and cell are named because pressing a sign does not select it, so the active cell may
    // be elsewhere.
    return editPivot(session, { ...edited, sheet: sheet.name, at: cellAddress(row, column) });
  };
  return {
    hover: { cursor: 'pointer' },
    // The item opens or closes on release; moving in between does nothing.
    press: () => ({ cursor: 'pointer', move: () => ({}), end: toggle }),
  };
};
