// Values of PivotTables under the pointer: a tip tells what leads to them, and a double click lists their records.

import { booleanAttr } from '#core/xml/node.ts';
import type { Tool } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { detailsAt } from '#xlsx/edit/pivots/report/show-details.ts';
import { cellAddress, type Position, rangeHolds } from '#xlsx/model/address.ts';
import { pivotLayouts, pivotPlace, pivotValue } from '#xlsx/pivots/data/layouts.ts';
import { itemText } from '#xlsx/pivots/layout/item-texts.ts';
import { reportAt } from '#xlsx/pivots/reports.ts';
import { editPivot } from './pivot-actions.ts';

/**
 * Serves the cells of a PivotTable under the pointer in two ways: a double click on a value sends
 * the `detail_pivot` edit for that cell, and `pivotTip` puts together the text that explains a
 * value. Both start from a position on the current sheet, look up the report there, and give
 * undefined where they have nothing to offer. The tool checks for details before it takes the
 * press, so the edit is not started from a cell without them. It waits for the end of the press,
 * and moves in between do nothing.
 */
export const pivotValuesTool: Tool = ({ session, at, hit }) => {
  if (hit.zone !== 'cells' || at.clicks !== 2 || at.menu || at.picks || session.editor.options.viewOnly)
    return undefined;
  const { book, sheet } = session;
  const report = reportAt(book, sheet, hit.row, hit.column);
  if (!report || !detailsAt(book, report, hit)) return undefined;
  const show = () =>
    editPivot(session, { op: 'detail_pivot', sheet: sheet.name, at: cellAddress(hit.row, hit.column) });
  return {
    hover: { cursor: 'cell' },
    press: () => ({ cursor: 'cell', move: () => ({}), end: show }),
  };
};

/** Nothing where the cell holds no value of a PivotTable, or its PivotTable has no tips. */
export function pivotTip(
  { book, sheet, options }: SheetSession,
  { row, column }: Position,
): string | undefined {
  const layout = pivotLayouts(book, sheet).find(({ area }) => rangeHolds(area, row, column));
  // The area holds labels as well as values. With `firstRow` 5 and `firstColumn` 3, row 5 in
  // column 2 is a label and gets no tip.
  if (!layout || row < layout.firstRow || column < layout.firstColumn) return undefined;
  const place = pivotPlace(layout, row, column);
  const cell = sheet.cells.at(row, column);
  // Compared with false rather than tested for truth, because tips are on by default in the file
  // format; only an explicit false turns them off.
  if (!place || !cell || booleanAttr(book.package.xml(layout.part), 'showDataTips') === false)
    return undefined;
  // Keeps the items on the way to this value whose field lies on the given axis, outer and inner
  // ones in one text, such as "East - 2024". Where none lies on it the text is empty, and the tip
  // leaves out that whole line.
  const labels = (axis: readonly number[]) =>
    place.items
      .filter(({ field }) => axis.includes(field))
      .map(({ field, place: item }) => itemText(book, layout.part, field, item, options.locale))
      .join(' - ');
  const [rows, columns] = [labels(layout.rows.fields), labels(layout.columns.fields)];
  const value = formatCell(cell, lookFor(book, options));
  return [
    pivotValue(layout, row, column)!.names[1],
    tr('Value: {value}', { value }),
    ...(rows ? [tr('Row: {items}', { items: rows })] : []),
    ...(columns ? [tr('Column: {items}', { items: columns })] : []),
  ].join('\n');
}
