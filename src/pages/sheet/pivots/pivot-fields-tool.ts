// In PivotTables of the classic layout, fields are dragged on the sheet itself: from one side of the report to another, or
// out of it.
import { booleanAttr } from '#core/xml/node.ts';
import { selectedCell } from '#pages/sheet/selection/selection.ts';
import { onceMoved, type Tool } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { type Arrangement, arrangementOf } from '#xlsx/edit/pivots/report/arrange.ts';
import { cellKey, pivotButtons } from '#xlsx/grid/pivots/pivot-buttons.ts';
import { cellAddress, type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { type Area, movedTo, namesIn, without } from './arranging.ts';
import { editPivot } from './pivot-actions.ts';

export const pivotFieldsTool: Tool = ({ session, at, hit }) => {
  // Only a single plain click on a cell can begin this. Anything else gives undefined, which
  // leaves the press to others.
  if (hit.zone !== 'cells' || at.clicks !== 1 || at.menu || at.picks || session.editor.options.viewOnly)
    return undefined;
  const { book, sheet } = session;
  const layout = pivotLayouts(book, sheet).find(({ whole }) => rangeHolds(whole, hit.row, hit.column));
  // Dragging on the sheet belongs to reports whose definition sets gridDropZones. An absent
  // attribute counts as no.
  if (!layout || booleanAttr(book.package.xml(layout.part), 'gridDropZones') !== true) return undefined;
  const field = fieldAt(session, layout, hit);
  if (field === undefined) return undefined;
  // Begins at the pressed cell, so that end has a position even if no move came before it.
  let over: Position = hit;
  const drag = onceMoved(at, {
    cursor: 'move',
    move: (to, window) => {
      over = window.cellNear(to.x, to.y);
      // The zone under the pointer is shown as the target. Outside all zones it becomes undefined,
      // and letting go there removes the field.
      session.target = zones(layout).find(({ range }) => rangeHolds(range, over.row, over.column))?.range;
      session.options.changed();
      return { cursor: 'move' };
    },
    end: () => {
      // Cleared before the edit, so that the mark is gone whatever the edit does.
      session.target = undefined;
      session.options.changed();
      // The report is named by its sheet and the top left cell of its area, not by the active
      // cell.
      const place = { sheet: sheet.name, at: cellAddress(layout.area.top, layout.area.left) };
      return editPivot(session, { op: 'arrange_pivot', ...place, ...dropped(session, layout, field, over) });
    },
  });
  return {
    hover: { cursor: 'move' },
    press: () => {
      // The pressed cell is selected at once, with merged cells taken into account, so that a
      // press without a drag still works as a click.
      session.select(selectedCell(hit, session.look().cells.merges), true);
      return drag;
    },
  };
};

/** The field whose name the cell holds; that of a report filter stands beside its arrow. */
function fieldAt(
  { book, sheet }: SheetSession,
  { area }: PivotLayout,
  { row, column }: Position,
): number | undefined {
  // Above the area lie the report filters, where the name is in one cell and the arrow in the
  // next. A press on column 1 there looks up the button of column 2.
  const button = pivotButtons(book, sheet).get(cellKey(row, row < area.top ? column + 1 : column));
  // A button of another kind gives undefined, and then no drag starts. Where several fields share
  // an arrow, the first is taken.
  return button?.kind === 'arrow' ? button.fields[0] : undefined;
}

/** The sides of a report on which fields can be dropped. */
function zones({ area, whole, firstRow, firstColumn }: PivotLayout): readonly { area: Area; range: Range }[] {
  // With an area from row 5 and column 2, firstRow 7 and firstColumn 3, rows take column 2 from
  // row 6 down, columns take rows 5 and 6 from column 3 on, and values begin at row 7, column 3.
  // If whole starts at row 5 too, the filters still get rows 3 and 4, so there is somewhere to
  // drop the first one.
  return [
    { area: 'rows', range: { ...area, top: firstRow - 1, right: firstColumn - 1 } },
    { area: 'columns', range: { ...area, left: firstColumn, bottom: firstRow - 1 } },
    { area: 'values', range: { ...area, top: firstRow, left: firstColumn } },
    {
      area: 'filters',
      range: { ...whole, top: Math.min(whole.top, Math.max(area.top - 2, 1)), bottom: area.top - 1 },
    },
  ];
}

function dropped(session: SheetSession, layout: PivotLayout, field: number, over: Position): Arrangement {
  const { book } = session;
  const cache = cacheOf(book, book.package.related(layout.part, 'pivotCacheDefinition')!);
  const arrangement = arrangementOf(definitionOf(book, layout.part), cache);
  // Arrangements work with names while buttons give field numbers, so the cache translates. No
  // number gives an empty name.
  const nameOf = (at: number | undefined) => (at === undefined ? '' : (cache.fields[at]?.name ?? ''));
  const zone = zones(layout).find(({ range }) => rangeHolds(range, over.row, over.column));
  if (!zone) return without(arrangement, nameOf(field));
  const names = namesIn(arrangement, zone.area);
  // A field dropped on another's name goes before it. With rows Region and City, a drop on City
  // gives index 1. A drop on a cell without a field's name finds nothing, and the field goes to
  // the end, at 2.
  const before = names.indexOf(nameOf(fieldAt(session, layout, over)));
  return movedTo(arrangement, nameOf(field), zone.area, before < 0 ? names.length : before);
}
