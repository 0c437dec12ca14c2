// Rows in the order of one of their columns.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { cellText } from '#docx/edit/tables/grid/cell-text.ts';
import { cellMerge, cellsIn, type GridCell, rowCells, tableGrid } from '#docx/edit/tables/grid/table-grid.ts';
import { losslessTree, rowEntries } from '#docx/model/addresses.ts';
import { typedNumber } from '#docx/read/fields/values/typed-values.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { isHeaderRow } from './sizes.ts';
import { tableCommand } from './table-command.ts';

/**
 * By the column with the caret: numbers by their value, all else as the language has it. Heading rows stay on top; where
 * none is marked, words over numbers are one.
 */
export const sortRows = (direction: 'up' | 'down', locale: string): WordCommand =>
  tableCommand(({ edit, table, area, grid }) => {
    const isPart = area.rowStart !== area.rowEnd;
    const entries = rowEntries(losslessTree, table).filter(
      ({ element }, row) =>
        !isHeaderRow(element) && (!isPart || (row >= area.rowStart && row <= area.rowEnd)),
    );
    const numberOf = (text: string) =>
      typedNumber(text.replaceAll('−', '-'), edit.document.model.decimalSymbol);
    const isNumber = (text: string) => numberOf(text) !== undefined;
    if (entries[0]?.element === grid[0]?.[0]?.row && hasWordsOverNumbers(grid, isNumber)) entries.shift();
    const rows = entries.map(({ element }) => element);
    if (rows.some(row => rowCells(row).some(cellMerge)))
      throw new UserFacingError(tr('Rows with merged cells can’t be sorted. Split the cells first.'));
    const texts = new Map(rows.map(row => [row, textAt(grid.flat(), row, area.columnStart)]));
    const compare = new Intl.Collator(locale, { numeric: true }).compare;
    const by = direction === 'up' ? 1 : -1;
    const inOrder = (a: string, b: string) => {
      const [x, y] = [numberOf(a), numberOf(b)];
      return x !== undefined && y !== undefined ? x - y : compare(a, b);
    };
    const sorted = rows.toSorted((a, b) => by * inOrder(texts.get(a)!, texts.get(b)!));
    const places = entries.map(({ parent, element }) => ({ parent, at: parent.children.indexOf(element) }));
    for (const [index, { parent, at }] of places.entries()) parent.children[at] = sorted[index]!;
    // The same rows stay selected, whichever stand there now: they may be sorted the other way next.
    return isPart ? cellsIn(tableGrid(table), area).map(({ cell }) => cell) : undefined;
  });

/** Whether the first row has a word in a column of numbers. */
function hasWordsOverNumbers(
  [first = [], ...others]: readonly (readonly GridCell[])[],
  isNumber: (text: string) => boolean,
): boolean {
  return first.some(({ row, start }) => {
    const heading = textAt(first, row, start);
    if (heading === '' || isNumber(heading)) return false;
    const below = others.map(cells => (cells[0] ? textAt(cells, cells[0].row, start) : ''));
    const filled = below.filter(text => text !== '');
    return filled.length > 0 && filled.every(isNumber);
  });
}

function textAt(cells: readonly GridCell[], row: LosslessNode, column: number): string {
  const cell = cells.find(each => each.row === row && each.start <= column && each.end > column);
  return cell ? cellText(cell.cell) : '';
}
