// The lines between the columns and rows of a table, which the pointer takes hold of and moves.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import { drawnHeight, drawnTable } from '#pages/slides/shapes/drawn-height.ts';
import { withShape } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';

export interface TableLine {
  readonly shape: SlideShape;
  readonly along: 'column' | 'row';
  /** The column or row before the line. */
  readonly index: number;
}

/** No column gets narrower than this, in points. */
const least = 9;

/** The line at most `reach` away from a point; only inside the table. */
export function tableLineAt(view: SlideRooms, { x, y }: Point, reach: number): TableLine | undefined {
  const { slide } = view;
  // The last match in the slide's list wins where tables overlap. The frame is widened by `reach`
  // on all sides, so the outer right and bottom lines can also be taken from just outside, and its
  // height is `drawnHeight`, not the stored `height`.
  const shape = slide?.shapes.findLast(
    each =>
      each.tableData &&
      x >= each.left - reach &&
      x <= each.left + each.width + reach &&
      y >= each.top - reach &&
      y <= each.top + drawnHeight(view.session, slide, each) + reach,
  );
  if (!slide || !shape || shape.tableData?.rtl) return undefined;
  // Just the right and bottom edges of a cell are tested, so the table's own left and top edges
  // are no lines. Near a cell's bottom right corner the column line wins, as it is tested first.
  for (const { box, row, column, rowspan, colspan } of view.session.cells(slide, shape)) {
    const isBeside = y >= box.y && y <= box.y + box.height;
    const isBelow = x >= box.x && x <= box.x + box.width;
    // A merged cell ends at its last column: one at column 1 with a colspan of 2 gives index 2.
    if (isBeside && Math.abs(x - box.x - box.width) <= reach)
      return { shape, along: 'column', index: column + colspan - 1 };
    if (isBelow && Math.abs(y - box.y - box.height) <= reach)
      return { shape, along: 'row', index: row + rowspan - 1 };
  }
  return undefined;
}

/** The table with the line moved. A column takes its room from the next one, unless it is the last. */
function withMoved({ shape, along, index }: TableLine, by: number): SlideShape {
  const table = shape.tableData!;
  if (along === 'row') {
    // The other rows keep their heights, so the frame grows or shrinks with this one. A row of 20
    // moved by -15 stops at 9, and the frame loses 11.
    const height = Math.max(least, table.rowData[index]!.height + by);
    const rowData = table.rowData.with(index, { ...table.rowData[index]!, height });
    const grown = height - table.rowData[index]!.height;
    return { ...shape, height: shape.height + grown, tableData: { ...table, rowData } };
  }
  const { columnWidths } = table;
  const [own, next] = [columnWidths[index]!, columnWidths[index + 1]];
  const most = next === undefined ? Number.POSITIVE_INFINITY : next - least;
  // With widths 50 and 30, `by` may run from -41 to 21: a pull of 40 ends at 71 and 9. The last
  // column has no upper limit, and the table gets wider with it.
  const moved = Math.min(Math.max(by, least - own), most);
  const widths = columnWidths.with(index, own + moved);
  const after = next === undefined ? widths : widths.with(index + 1, next - moved);
  const width = after.reduce((sum, each) => sum + each, 0);
  return { ...shape, width, tableData: { ...table, columnWidths: after } };
}

/** The line follows the pointer; letting go is the edit. */
export function dragTableLine(view: SlideRooms, pointer: PointerEvent, line: TableLine): void {
  const { slide, surface } = view;
  if (!slide || view.readOnly) return;
  const start = surface.pointAt(pointer);
  const live = new Set([line.shape.id]);
  // Every move starts again from this shape and the first pointer position, not from the move
  // before, so a width held at its limit does not drift when the pointer comes back.
  const shape = { ...line.shape, tableData: drawnTable(view.session, slide, line.shape) };
  let moved: SlideShape | undefined;
  drag(surface.canvas, pointer, {
    move(point) {
      const to = surface.toSlide(point);
      moved = withMoved({ ...line, shape }, line.along === 'column' ? to.x - start.x : to.y - start.y);
      view.front.preview(withShape(slide, moved), live);
    },
    end(cancelled) {
      view.front.preview(undefined);
      if (cancelled || !moved?.tableData) return;
      const { columnWidths, rowData } = moved.tableData;
      const rowHeights = rowData.map(({ height }, row) => (row === line.index ? height : null));
      const sizes = line.along === 'column' ? { columnWidths } : { rowHeights };
      const head = { slideIndex: slide.index, frameId: String(line.shape.id) };
      const name = line.along === 'column' ? tr('Column Width') : tr('Row Height');
      void view.edit([{ type: 'table.geometry', ...head, ...sizes }], {
        name,
        foreseen: view.withSlide(withShape(slide, moved)),
      });
    },
  });
}
