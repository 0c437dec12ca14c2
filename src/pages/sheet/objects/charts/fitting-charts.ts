// Which kinds of charts suit the selected cells, judged by their first rows.
import type { ChartFormName } from '#charts/design/forms.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';

type CellKind = 'text' | 'date' | 'number' | 'none';

const [mostRows, mostColumns] = [8, 12];

/** More slices than that can't be told apart. */
const mostSlices = 8;

/** None while a single cell is selected. */
export function fittingCharts({ sheet, selection }: SheetSession): readonly ChartFormName[] {
  const { top, left, bottom, right } = selection.ranges.at(-1)!;
  const [rows, columns] = [bottom - top + 1, right - left + 1];
  if (rows * columns < 2) return [];
  const kindOf = (row: number, column: number): CellKind => {
    const cell = sheet.cells.at(row, column);
    if (typeof cell?.value === 'string') return 'text';
    if (typeof cell?.value !== 'number') return 'none';
    return isDateFormat(cell.style.numberFormat) ? 'date' : 'number';
  };
  // A name above numbers says nothing of the column.
  const column = (at: number): CellKind => {
    const kinds = Array.from({ length: Math.min(rows, mostRows) }, (_, row) => kindOf(top + row, left + at));
    return kinds.findLast(kind => kind !== 'none') ?? 'none';
  };
  const kinds = Array.from({ length: Math.min(columns, mostColumns) }, (_, at) => column(at));
  const numbers = kinds.filter(kind => kind === 'number').length;
  if (numbers === 0) return [];
  if (kinds[0] === 'date') return ['line', 'column', 'area'];
  const isNamed = kinds[0] === 'text';
  if (!isNamed && numbers === 2) return ['scatter', 'column', 'line'];
  if (isNamed && numbers === 1)
    return rows <= mostSlices + 1 ? ['column', 'pie', 'bar'] : ['bar', 'column', 'pareto'];
  if (!isNamed && numbers === 1) return ['column', 'line', 'histogram'];
  return ['column', 'stackedColumn', 'line'];
}
