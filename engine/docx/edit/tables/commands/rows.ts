// Rows come, go and change places.
import { cloneTree, create, remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { removeTableRows } from '#docx/edit/tables/grid/change-rows.ts';
import { cellsToChange, paragraphsBelow, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { cellMerge, isCovered, rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { passMergesOn } from '#docx/edit/tables/grid/vertical-merges.ts';
import { isOwnInsertion, markDeleted, markInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { losslessTree, rowEntries } from '#docx/model/addresses.ts';
import { deleteTable } from './delete-table.ts';
import {
  cellLike,
  cellProperties,
  firstShown,
  newCellsLeft,
  type TableEdit,
  tableCommand,
} from './table-command.ts';

/** As many rows as are selected, with the looks of the one beside them. */
export const insertRows = (side: 'before' | 'after', count?: number): WordCommand =>
  tableCommand(table => {
    const { area } = table;
    const beside = side === 'before' ? area.rowStart : area.rowEnd;
    // Without a count, there are as many new rows as selected ones: rows 2 to 4 give 4 - 2 + 1 =
    // 3.
    const added = addRows(table, beside, side, count ?? area.rowEnd - area.rowStart + 1);
    const cells = added.flatMap(rowCells);
    return count === undefined ? newCellsLeft(table.table, cells) : firstShown(cells);
  });

/** New rows beside one of the table's. */
export function addRows(
  { edit, table, grid, prefix }: TableEdit,
  beside: number,
  side: 'before' | 'after',
  count: number,
): LosslessNode[] {
  const { element, parent } = rowEntries(losslessTree, table)[beside]!;
  // Each pass builds its own copy, so no two new rows share nodes.
  const added = Array.from({ length: count }, () => rowLike(element, prefix));
  for (const row of added) {
    for (const [at, cell] of rowCells(row).entries()) {
      // The grid still describes the table before the insertion, so `beside` and `at` find the
      // model of the cell that was copied.
      const model = grid[beside]![at]!;
      // A new row continues a merge only if it lands inside it. With a merge over rows 1 to 3, a
      // row before 2 or after 1 is within; one before 1 or after 3 is not, because the merge
      // starts or ends there.
      const isWithin = side === 'before' ? model.owner !== model : model.owner.bottom > beside;
      // An empty vMerge means "continue". Null clears what the cell copied from its model, which
      // would otherwise start or continue a merge that doesn't belong to the new row.
      setProperty(cellProperties(cell, prefix), `${prefix}:vMerge`, isWithin ? {} : null);
    }
    markInserted(edit, row);
  }
  // Goes into the list that holds the neighbor row, which need not be the table's own.
  parent.children.splice(parent.children.indexOf(element) + (side === 'after' ? 1 : 0), 0, ...added);
  return added;
}

/** An empty row with the cells of another one. */
function rowLike(row: LosslessNode, prefix: string): LosslessNode {
  const kept = elements(row).filter(each => /^(?:trPr|tblPrEx)$/.test(localName(each)));
  // Cloned, because the filter below rewrites the children and must leave the source row as it is.
  const properties = kept.map(cloneTree);
  for (const each of properties.filter(each => localName(each) === 'trPr')) {
    // A heading row isn't followed by another one of its own accord.
    each.children = elements(each).filter(
      child => !/^(?:ins|del|trPrChange|tblHeader)$/.test(localName(child)),
    );
  }
  const cells = rowCells(row).map(cell => cellLike(cell, prefix));
  // Properties that the filter left empty are dropped, for example a trPr that held only the
  // heading mark.
  return create(`${prefix}:tr`, {}, [...properties.filter(each => elements(each).length > 0), ...cells]);
}

/**
 * Takes out the selected rows; with all of them the table goes. Tracked, they stay and are marked, except those that
 * the reviewer had put in.
 */
export const deleteRows: WordCommand = edit => {
  const selected = cellsToChange(edit.document, edit.selection);
  if (!selected) return undefined;
  const { range, grid } = selected;
  // In a table of three rows this is the range 0 to 2.
  const isAll = range.rowStart === 0 && range.rowEnd === grid.length - 1;
  return (isAll ? deleteTable : removeRows)(edit);
};

const removeRows: WordCommand = tableCommand(({ edit, table, grid, area, prefix }) => {
  const { track } = edit;
  const rows = tableRows(table).slice(area.rowStart, area.rowEnd + 1);
  // Untracked, all the selected rows go. Tracked, only the reviewer's own insertions do; the
  // others are marked in the next step and stay in the table.
  const gone = new Set(track ? rows.filter(row => isOwnInsertion(row, track)) : rows);
  if (track) for (const row of rows) if (!gone.has(row)) markDeleted(edit, row, track);
  // With rows merely marked, the grid is unchanged and the selection can stay where it was.
  if (gone.size === 0) return undefined;
  // Must come before the removal: the grid passed on here still lists the rows that go.
  passMergesOn(grid, gone, prefix);
  removeTableRows(table, [...gone]);
  const left = tableRows(table);
  // The caret goes to the row that now has the first selected number, or to the last one. If rows
  // 3 and 4 of five are removed, three are left and min(3, 2) picks row 2.
  const row = left[Math.min(area.rowStart, left.length - 1)];
  return row && rowCells(row).slice(0, 1);
});

/** The selected rows change places with their neighbor; nothing happens at the edge and beside merged cells. */
export const moveRows = (direction: 'up' | 'down'): WordCommand =>
  tableCommand(({ table, area }) => {
    // The selected paragraphs travel with their rows, so the answer isn't needed and the selection
    // stays on the same text.
    moveTableRow(table, direction, area.rowStart, area.rowEnd);
    return undefined;
  });

/** Answers the row that changed sides. */
function moveTableRow(
  table: LosslessNode,
  direction: 'up' | 'down',
  from: number,
  to: number,
): LosslessNode | undefined {
  const entries = rowEntries(losslessTree, table);
  const moving = entries.slice(from, to + 1);
  // At the edge the index is -1 or one past the end, which finds no neighbor and ends the move
  // below.
  const neighbor = entries[direction === 'up' ? from - 1 : to + 1];
  if (from < 0 || moving.length !== to - from + 1 || !neighbor) return undefined;
  const all = [neighbor, ...moving];
  // The move happens within one list of children, so rows under different parents can't change
  // places.
  if (all.some(({ parent }) => parent !== neighbor.parent)) return undefined;
  if (all.some(({ element }) => rowCells(element).some(cellMerge))) return undefined;
  const { parent, element } = neighbor;
  // The neighbor jumps over the block instead of the block moving, so one row is relocated however
  // many are selected.
  remove(parent, element);
  // Looked up after the removal, since that shifts the indexes. With A B C D and B, C moving up, A
  // is taken out, C is then at 1, and A goes in at 2: B C A D. Moving down, D goes in at B's
  // place: A D B C.
  const at =
    direction === 'up'
      ? parent.children.indexOf(moving.at(-1)!.element) + 1
      : parent.children.indexOf(moving[0]!.element);
  parent.children.splice(at, 0, element);
  return element;
}

/** Tab: the next cell's text is selected; behind the last cell a new row begins. Shift+Tab goes back. */
export const nextCell =
  (by: 1 | -1): WordCommand =>
  edit => {
    const { document, selection } = edit;
    const location = tableAt(document, selection.focus.paragraph);
    if (!location) return undefined;
    // In reading order, row by row; cells that continue a merge are no stops of their own.
    const cells = location.grid.flat().filter(({ cell }) => !isCovered(cell));
    // The owner is sought because a covered cell isn't in the list. Going back from the first cell
    // gives index -1, so there is no next one and nothing happens.
    const next = cells[cells.indexOf(location.cell.owner) + by];
    if (next) return selectedText(next.cell);
    return by < 0 ? undefined : addLastRow(edit);
  };

const addLastRow: WordCommand = tableCommand(table => {
  // No merge reaches below the last row, so the new cells continue none and the first can take the
  // caret.
  const [row] = addRows(table, table.grid.length - 1, 'after', 1);
  return rowCells(row!).slice(0, 1);
});

function selectedText(cell: LosslessNode): ReturnType<WordCommand> {
  const paragraphs = paragraphsBelow(cell);
  // The cell must hold at least one paragraph. In an empty one, anchor and focus fall together as
  // a caret.
  const last = paragraphs.at(-1)!;
  return {
    anchor: { paragraph: paragraphs[0]!, offset: 0 },
    focus: { paragraph: last, offset: paragraphText(last).length },
  };
}
