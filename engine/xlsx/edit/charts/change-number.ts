// Numbers that are changed where a chart shows them: the end of a bar is pulled, and its cell follows.
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { NumberChange } from '#charts/edit/chart-edit.ts';
import { ChartEditError } from '#charts/edit/refused.ts';
import { tr } from '#types/tr.ts';
import { chartCells, referencedAreas } from '#xlsx/drawings/chart-cells.ts';
import { setValue } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** Refuses, and says why, where the cell holds anything but a typed number. */
export function changeNumber(
  editor: WorkbookEditor,
  home: Sheet,
  sources: readonly SeriesSource[],
  { series, point, by, step }: NumberChange,
  showsHidden = false,
): void {
  const { values = '' } = sources[series] ?? {};
  const reference = values.replace(/^=/, '');
  const cells = chartCells(editor.book, { home, leavesOutHidden: !showsHidden });
  const { row, column } = (values.startsWith('=') && cells(reference)?.[point]) || {};
  const [area] = referencedAreas(editor.book, home, reference) ?? [];
  if (!area || row === undefined || column === undefined)
    throw new ChartEditError(tr('This number doesn’t stand in a cell of this workbook.'));
  const cell = area.sheet.cells.at(row, column);
  const name = cellAddress(row, column);
  if (cell?.formula !== undefined || cell?.array)
    throw new ChartEditError(tr('{cell} holds a formula. Change the cells that it reads.', { cell: name }));
  if (typeof cell?.value !== 'number')
    throw new ChartEditError(tr('{cell} holds no number.', { cell: name }));
  const number = Math.round((cell.value + by) / step) * step;
  // Multiples of a tenth aren't exact.
  const exact = Number(number.toPrecision(12));
  editor.transact(tr('Change Number'), () => setValue(editor, area.sheet, row, column, exact, 'n'));
}
