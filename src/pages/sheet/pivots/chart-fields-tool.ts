// The field buttons of PivotCharts under the pointer: each opens the menu of its field, in the report.
import { fieldButtons } from '#charts/marks/field-buttons.ts';
import { boxOfObject, objectsOf } from '#pages/sheet/objects/object-actions.ts';
import { selectedCell } from '#pages/sheet/selection/selection.ts';
import type { PointerAt, Tool } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import type { Box } from '#types/scene.ts';
import { fieldsOfChart } from '#xlsx/drawings/chart-fields.ts';
import { readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import { chartPartOf } from '#xlsx/edit/charts/chart-of-object.ts';
import { pivotButtons } from '#xlsx/grid/pivots/pivot-buttons.ts';
import { type Position, rangeHolds } from '#xlsx/model/address.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';

/**
 * Follows the pointer from the chart object to its field button, and from there to a cell of the
 * report, which may be on another sheet. Returns nothing when any step fails, and looks only at
 * cells and paper, not at headings.
 */
export const chartFieldsTool: Tool = ({ session, at, window, hit }) => {
  if (at.menu || at.picks || (hit.zone !== 'cells' && hit.zone !== 'paper')) return undefined;
  const found = fieldUnder(session, window, at);
  if (!found) return undefined;
  const { sheet, place } = found;
  return {
    hover: { cursor: 'pointer' },
    press() {
      // The report's sheet has to be shown first, since the selection and the merges looked up
      // next are those of the sheet in view.
      if (sheet !== session.sheet.id) session.showSheet(sheet);
      session.select(selectedCell(place, session.look().cells.merges));
      return { cursor: 'default', filters: place };
    },
  };
};

/**
 * All four edges count as inside.
 */
const isIn = ({ x, y, width, height }: Box, at: { readonly x: number; readonly y: number }) =>
  at.x >= x && at.x <= x + width && at.y >= y && at.y <= y + height;

/** The cell of the report in which the field has its arrow; where it shares that, a cell with one of its items. */
function fieldUnder(session: SheetSession, window: GridWindow, at: PointerAt) {
  const { book, sheet, options } = session;
  // Where frames overlap, the last one in the list is taken, and hidden ones are passed over.
  const object = objectsOf(session).findLast(
    ({ box, kind, format }) => kind === 'frame' && !format.hidden && isIn(boxOfObject(window, box), at),
  );
  const part = object && chartPartOf(book, sheet, object.id);
  const fields = part ? fieldsOfChart(book, part) : undefined;
  if (!fields || !readSheetChart(book, sheet, part!).chart?.showsFields) return undefined;
  const shown = boxOfObject(window, object!.box);
  const { width, height } = object!.box;
  // Turns window pixels into the object's own units, in which the buttons are laid out. For an
  // object 300 wide that is shown 600 wide, 150 pixels from its left edge become 75.
  const point = {
    x: ((at.x - shown.x) / shown.width) * width,
    y: ((at.y - shown.y) / shown.height) * height,
  };
  const all = fieldButtons(fields.names, { x: 0, y: 0, width, height }, (text, font) =>
    options.measure.measure(text, font),
  );
  const button = all.find(({ box }) => isIn(box, point));
  // A button knows its area and its index there; the field's number comes from the same place in
  // `numbers`.
  const number = button && fields.numbers[button.area][button.index];
  if (number === undefined) return undefined;
  const { report } = fields;
  for (const [key, arrow] of pivotButtons(book, report.sheet)) {
    // One arrow can serve several fields, so the number is looked for among all of them, and its
    // index tells how deep the field lies.
    if (arrow.kind !== 'arrow' || !arrow.fields.includes(number)) continue;
    const [row, column] = key.split(',').map(Number) as [number, number];
    // Keys are written as row,column, which the line above splits into numbers.
    const place = itemBelow({ row, column }, arrow.fields.indexOf(number), pivotLayouts(book, report.sheet));
    return { sheet: report.sheet.id, place };
  }
  return undefined;
}

/** The first item of the field that comes as the given one below an arrow; the first one has the arrow for itself. */
function itemBelow(arrow: Position, depth: number, layouts: readonly PivotLayout[]): Position {
  // Depth 0 means the field comes first at its arrow, so the arrow's own cell will do.
  const layout = layouts.find(({ area }) => rangeHolds(area, arrow.row, arrow.column));
  if (!layout || depth === 0) return arrow;
  const { firstRow, firstColumn, rows } = layout;
  // At or right of the first value column the arrow belongs to column fields, whose items stand in
  // rows below it: an arrow in row 4 with depth 2 leads to row 7.
  if (arrow.column >= firstColumn) return { ...arrow, row: arrow.row + 1 + depth };
  // Row fields share a column, so the first line whose path is depth + 1 long is taken. With
  // firstRow 5 and a match at index 1 that is row 6; without a match the arrow's cell is used.
  const line = rows.lines.findIndex(({ path }) => path.length === depth + 1);
  return line < 0 ? arrow : { ...arrow, row: firstRow + line };
}
