// Cells that are changed where a chart shows them: the end of a bar is pulled, and its number follows; totals of a
// waterfall get formulas that add up the bars before them.

import type { SeriesSource } from '#charts/data/series-source.ts';
import type { CellsChange, NumberChange, SumsChange } from '#charts/edit/chart-edit.ts';
import type { NamedCell } from '#charts/edit/named-cells.ts';
import { pulledNumber } from '#charts/edit/series/typed-number.ts';
import type { SourceCell } from '#charts/read/source-cells.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { tr } from '#types/tr.ts';
import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { cellOrBlank, setValue } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** How a chart counts its points. */
export interface PointCount {
  /** Whether hidden cells are drawn, too. */
  readonly showsHidden?: boolean | undefined;
  /** Hidden cells count even where they aren't drawn. */
  readonly countsHidden?: boolean;
}

/** Refuses, and says why, what the cells can't take. */
export function changeCells(
  editor: WorkbookEditor,
  home: Sheet,
  sources: readonly SeriesSource[],
  { number, sums }: CellsChange,
  count: PointCount = {},
): void {
  const cellsOf = (series: number) => shownCells(editor, home, sources[series], count);
  if (number) changeNumber(editor, cellsOf(number.series), number);
  if (sums) sumUp(editor, cellsOf(sums.series), sums);
}

/** Writes names that a chart shows into the cells that hold them as texts. */
export function nameCells(
  editor: WorkbookEditor,
  home: Sheet,
  names: readonly NamedCell[],
  showsHidden = false,
): void {
  const read = chartCells(editor.book, { home, leavesOutHidden: !showsHidden });
  const places = names.flatMap(({ reference, place, text }) => {
    const { row, column } = read(reference)?.[place] ?? {};
    const [area] = referencedAreas(editor.book, home, reference) ?? [];
    if (!area || row === undefined || column === undefined) return [];
    const cell = area.sheet.cells.at(row, column);
    const isText = typeof cell?.value === 'string' && cell.formula === undefined && !cell.array;
    return isText ? [{ sheet: area.sheet, row, column, text }] : [];
  });
  editor.transact('', () => {
    for (const { sheet, row, column, text } of places) setValue(editor, sheet, row, column, text, 's');
  });
}

interface ShownCells {
  readonly sheet: Sheet;
  /** By the numbers of their points; there are holes for hidden ones that count. */
  readonly cells: readonly SourceCell[];
}

function shownCells(
  editor: WorkbookEditor,
  home: Sheet,
  { values = '' }: Partial<SeriesSource> = {},
  { showsHidden, countsHidden }: PointCount,
): ShownCells {
  const reference = values.replace(/^=/, '');
  const read = chartCells(editor.book, { home, leavesOutHidden: !showsHidden });
  const cells = values.startsWith('=') ? read(reference) : undefined;
  const [area] = referencedAreas(editor.book, home, reference) ?? [];
  if (!area || !cells) throw noCell();
  if (!countsHidden) return { sheet: area.sheet, cells };
  const numbered: SourceCell[] = [];
  for (const [at, cell] of cells.entries()) numbered[cell.place ?? at] = cell;
  return { sheet: area.sheet, cells: numbered };
}

const noCell = () => new ChartEditError(tr('This number doesn’t stand in a cell of this workbook.'));

function changeNumber(editor: WorkbookEditor, { sheet, cells }: ShownCells, change: NumberChange): void {
  const { row, column } = cells[change.point] ?? {};
  if (row === undefined || column === undefined) throw noCell();
  const cell = sheet.cells.at(row, column);
  const name = cellAddress(row, column);
  if (cell?.formula !== undefined || cell?.array)
    throw new ChartEditError(tr('{cell} holds a formula. Change the cells that it reads.', { cell: name }));
  if (typeof cell?.value !== 'number')
    throw new ChartEditError(tr('{cell} holds no number.', { cell: name }));
  const number = pulledNumber(cell.value, change);
  editor.transact(tr('Change Number'), () => setValue(editor, sheet, row, column, number, 'n'));
}

/** A total stands for all that came before it: the next one adds what follows to that. */
function sumUp(editor: WorkbookEditor, { sheet, cells }: ShownCells, { points }: SumsChange): void {
  editor.transact(tr('Sum Up Totals'), () => {
    let start = 0;
    for (const point of points.toSorted((one, other) => one - other)) {
      const { row, column } = cells[point] ?? {};
      if (row === undefined || column === undefined) throw noCell();
      const summed = cells.slice(start, point).filter(Boolean);
      if (summed.length > 0) {
        // Whatever stood there goes, as far as the sheet lets it.
        setValue(editor, sheet, row, column, null, 'n');
        const formula = `SUM(${addressesOf(summed)})`;
        editor.putCell(sheet, { ...cellOrBlank(editor, sheet, row, column), formula, uncached: true });
      }
      start = point;
    }
  });
}

/** Cells in a row or column as one range. */
function addressesOf(cells: readonly SourceCell[]): string {
  const names = cells.map(({ row = 0, column = 0 }) => cellAddress(row, column));
  const [first, last] = [cells[0]!, cells.at(-1)!];
  const down = (last.row ?? 0) - (first.row ?? 0);
  const across = (last.column ?? 0) - (first.column ?? 0);
  const isLine = cells.length > 1 && down * across === 0 && down + across === cells.length - 1;
  return isLine ? `${names[0]}:${names.at(-1)}` : names.join();
}
