// Cells become one, one becomes several, and a table becomes two.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { removeRowCells, replaceRowCells } from '#docx/edit/tables/grid/change-rows.ts';
import { gridWidths, setGridWidths, sum } from '#docx/edit/tables/grid/column-widths.ts';
import { cellsIn, type GridCell, rangeOf, tableGrid } from '#docx/edit/tables/grid/table-grid.ts';
import { restartMerge } from '#docx/edit/tables/grid/vertical-merges.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { isWithin, setSpan } from './columns.ts';
import { assertColumns } from './create-table.ts';
import {
  cellLike,
  cellProperties,
  emptyCell,
  paragraphLike,
  type TableEdit,
  tableCommand,
} from './table-command.ts';

/** The selected cells become one, which holds the text of all. */
export const mergeCells: WordCommand = tableCommand(table => {
  const { grid, area, prefix } = table;
  const { rowStart, rowEnd, columnStart, columnEnd } = area;
  // Each row is searched as a grid of its own, hence row 0 for both limits; the cells stay grouped
  // by row that way.
  const rows = grid
    .slice(rowStart, rowEnd + 1)
    .map(row => cellsIn([row], { ...area, rowStart: 0, rowEnd: 0 }, isWithin));
  const span = columnEnd - columnStart + 1;
  // Checked before anything changes. For columns 1 to 3 the span is 3, and a row whose cells found
  // there cover only 2 columns throws. Passing also means that each row has a leftmost cell, which
  // the code below relies on.
  if (rows.some(row => sum(row.map(cell => cell.end - cell.start)) !== span))
    throw new UserFacingError(tr('These cells don’t make up a rectangle. Select others to merge them.'));
  // Collected row by row, from left to right, before the loop below removes and empties the cells.
  const content = rows.flat().flatMap(({ cell }) => contentOf(cell));
  const [kept] = rows[0]!;
  for (const row of rows) {
    const [left, ...others] = row;
    removeRowCells(
      left!.row,
      others.map(({ cell }) => cell),
    );
    setSpan(left!.cell, span, prefix);
    emptyCell(left!.cell, prefix);
    // Over several rows, the first row's cell begins the vertical merge, and an empty `vMerge`
    // makes those below continue it. Within a single row the property is removed.
    const merge = left === kept ? { [`${prefix}:val`]: 'restart' } : {};
    setProperty(cellProperties(left!.cell, prefix), `${prefix}:vMerge`, rows.length > 1 ? merge : null);
  }
  if (content.length > 0) setContent(kept!.cell, content, prefix);
  setGridWidths(table.table, gridWidths(table.table), prefix);
  return [kept!.cell];
});

/** A cell's blocks, unless it is empty. */
function contentOf(cell: LosslessNode): LosslessNode[] {
  // Paragraphs with nothing but properties count as empty, however many there are. The blocks
  // returned are the cell's own nodes, not copies, so they are moved rather than duplicated.
  const blocks = elements(cell).filter(each => !hasLocalName(each, 'tcPr'));
  const isEmpty = blocks.every(
    block => hasLocalName(block, 'p') && elements(block).every(each => localName(each) === 'pPr'),
  );
  return isEmpty ? [] : blocks;
}

/** A cell ends with a paragraph. */
function setContent(cell: LosslessNode, blocks: readonly LosslessNode[], prefix: string): void {
  // `blocks` must not be empty. When the last one is a table, for instance, an empty paragraph is
  // added behind it.
  const properties = first(cell, 'tcPr');
  const end = hasLocalName(blocks.at(-1)!, 'p') ? [] : [paragraphLike(undefined, prefix)];
  cell.children = [...(properties ? [properties] : []), ...blocks, ...end];
}

/** Each selected cell becomes `rows` times `columns` cells; its text stays in the first one. */
export const splitCells = (rows: number, columns: number): WordCommand =>
  tableCommand(table => {
    const { grid, area } = table;
    // A vertically merged cell shows up in each row it covers, always with the same owner; the set
    // makes sure it is split once.
    const owners = [...new Set(cellsIn(grid, area).map(({ owner }) => owner))];
    const cells = owners.map(({ cell }) => cell);
    // The nodes are kept rather than their places, since each split can move the rows below. A
    // merged cell goes through `splitDown` even for one row: a height of 3 then gives a share of
    // 3, and the merge stays whole.
    for (const cell of cells) if (rows > 1 || isTall(table.table, cell)) splitDown(table, cell, rows);
    const parts = cells.flatMap(cell => partsBelow(table.table, cell, rows));
    for (const cell of parts) if (columns > 1) splitAcross(table, cell, columns);
    return cells.slice(0, 1);
  });

/**
 * Cells are found by identity, so the grid must be built from the current tree and the cell must
 * still be in it.
 */
const placeIn = (grid: readonly (readonly GridCell[])[], cell: LosslessNode): GridCell =>
  grid.flat().find(each => each.cell === cell)!;

const isTall = (table: LosslessNode, cell: LosslessNode): boolean => {
  const { rowIndex, bottom } = placeIn(tableGrid(table), cell);
  return bottom > rowIndex;
};

/** The cells that a split by rows has left in the place of one. */
function partsBelow(table: LosslessNode, cell: LosslessNode, rows: number): LosslessNode[] {
  const grid = tableGrid(table);
  const { rowIndex, start, end } = placeIn(grid, cell);
  // Cells that continue a merge are passed over, as they aren't their own owners. Cells further
  // down may have the same columns, so only the first `rows` matches count.
  const parts = grid
    .slice(rowIndex)
    .flatMap(row => row.filter(each => each.start === start && each.end === end && each.owner === each));
  return parts.slice(0, rows).map(each => each.cell);
}

/** A merged cell falls apart into its rows; any other one gets new rows, which its neighbors span. */
function splitDown({ table, prefix }: TableEdit, cell: LosslessNode, rows: number): void {
  const grid = tableGrid(table);
  const place = placeIn(grid, cell);
  const { rowIndex, bottom, start } = place;
  const height = bottom - rowIndex + 1;
  if (height > 1) {
    // A height of 6 can be split into 2, 3 or 6, but not into 4, because every part must cover
    // whole rows.
    if (height % rows !== 0)
      throw new UserFacingError(
        tr('This cell spans {height} rows. Split it into as many, or a part of them.', { height }),
      );
    const share = height / rows;
    for (let row = rowIndex; row <= bottom; row++) {
      const part = grid[row]!.find(each => each.start === start)!;
      // For rows 2 to 7 split into three, the share is 2: merges begin anew at rows 2, 4 and 6,
      // and the rows between continue them. With a share of 1 each cell stands alone.
      if ((row - rowIndex) % share === 0) restartMerge(part.cell, share > 1, prefix);
    }
    return;
  }
  const row = place.row;
  const holder = holderOf(table, row);
  // One row fewer than asked for, as the present one stays on top with the text. In the new rows
  // only the split cell's copy is free of a merge; its neighbors continue the cell above.
  const added = Array.from({ length: rows - 1 }, () => {
    const copies = grid[rowIndex]!.map(each => {
      const copy = cellLike(each.cell, prefix);
      setProperty(cellProperties(copy, prefix), `${prefix}:vMerge`, each === place ? null : {});
      return copy;
    });
    const properties = elements(row).filter(each => /^(?:trPr|tblPrEx)$/.test(localName(each)));
    return create(`${prefix}:tr`, {}, [...properties.map(cloneTree), ...copies]);
  });
  // Neighbors need a merge that begins here for the new cells to continue. Those already owned by
  // a cell further up are left alone, or their merge would break at this row.
  for (const each of grid[rowIndex]!)
    if (each !== place && each.owner === each) restartMerge(each.cell, true, prefix);
  holder.children.splice(holder.children.indexOf(row) + 1, 0, ...added);
}

function holderOf(table: LosslessNode, row: LosslessNode): LosslessNode {
  // Rows stand directly in the table or inside a content control, and new ones must go into the
  // same holder as the row they follow.
  const holder = [table, ...elements(table, 'sdt').flatMap(each => elements(each, 'sdtContent'))].find(each =>
    each.children.includes(row),
  );
  if (!holder) throw new Error('The row is not in the table');
  return holder;
}

/** How far, in twips, a new edge may lie from one that is there and still be the same. */
const near = 30;

/** The cell's rows, over all of a merge, get new edges; the cells above and below span one column more there. */
function splitAcross({ table, prefix }: TableEdit, cell: LosslessNode, columns: number): void {
  const grid = tableGrid(table);
  const { owner } = placeIn(grid, cell);
  const { rowStart, rowEnd, columnStart, columnEnd } = rangeOf(owner);
  // Widths of 3000 and 3000 give the edges 0, 3000 and 6000, one more than there are columns, so
  // `columnEnd + 1` is the right edge.
  const edges = edgesOf(gridWidths(table));
  const [left, right] = [edges[columnStart]!, edges[columnEnd + 1]!];
  // An edge close enough is reused, which avoids sliver columns. Halving a cell from 0 to 3000
  // wants a cut at 1500: an edge at 1520 is taken instead, one at 1530 is not.
  const cuts = Array.from({ length: columns + 1 }, (_, at) => {
    const wanted = left + ((right - left) * at) / columns;
    return edges.find(edge => Math.abs(edge - wanted) < near) ?? wanted;
  });
  const all = [...new Set([...edges, ...cuts])].sort((a, b) => a - b);
  // Comes before any span is set here, so too many columns leave this cell unsplit.
  assertColumns(all.length - 1);
  const columnAt = (edge: number) => all.indexOf(edge);
  for (const each of grid.flat()) {
    const isSplit = each.rowIndex >= rowStart && each.rowIndex <= rowEnd && each.start === columnStart;
    // Old column numbers are turned into positions and those into new columns. With a new edge at
    // 1500, a cell above from 0 to 3000 spans two columns instead of one, and looks as wide as
    // before.
    if (!isSplit) setSpan(each.cell, columnAt(edges[each.end]!) - columnAt(edges[each.start]!), prefix);
  }
  for (let row = rowStart; row <= rowEnd; row++) {
    const whole = grid[row]!.find(each => each.start === columnStart)!;
    const parts = cuts.slice(1).map((cut, at) => {
      // The first part is the old cell itself, which keeps the text and its place in the
      // selection; the others are new cells modeled on it.
      const part = at === 0 ? whole.cell : cellLike(whole.cell, prefix);
      setSpan(part, columnAt(cut) - columnAt(cuts[at]!), prefix);
      return part;
    });
    replaceRowCells(whole.row, [whole.cell], parts);
  }
  // The distances between neighboring edges, never less than 1 twip.
  const widths = all.slice(1).map((edge, at) => Math.max(1, edge - all[at]!));
  setGridWidths(table, widths, prefix);
}

/** Where columns begin, and where the last one ends. */
const edgesOf = (widths: readonly number[]): number[] =>
  [0, ...widths].map((_, column) => sum(widths.slice(0, column)));
