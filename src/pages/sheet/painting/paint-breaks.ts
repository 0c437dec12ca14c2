// Where pages begin and end, over the cells: what isn't printed lies in the shade, and each page shows its number.
import { fontCss } from '#painting/scene/font-css.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { tr } from '#types/tr.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { PagePlan, PrintedArea, Segment } from '#xlsx/print/plan-pages.ts';

const lineColor = '#1F5FD0';
const shade = 'rgb(96 104 112 / 34%)';
const numberColor = 'rgb(110 118 126 / 32%)';

interface Origin {
  readonly x: number;
  readonly y: number;
}

/** Lines between pages are whole ones where somebody set the break. `origin` leads from the sheet to the window. */
export function paintBreaks(context: PaintContext, look: GridLook, plan: PagePlan, origin: Origin): void {
  const { rows, columns } = look.geometry;
  // Segments include their last line, so a box ends where the line after it starts.
  const boxOf = ([top, bottom]: Segment, [left, right]: Segment) => {
    const [x, y] = [columns.start(left), rows.start(top)];
    return {
      x: x + origin.x,
      y: y + origin.y,
      width: columns.start(right + 1) - x,
      height: rows.start(bottom + 1) - y,
    };
  };
  // Pages of rows 1 to 40 and 41 to 80 give the segment 1 to 80. An area needs at least one
  // segment each way.
  const whole = (lines: readonly Segment[]): Segment => [lines[0][0], lines.at(-1)![1]];
  // The sheet and the printed areas go into a single path, which the fill rule below depends on.
  context.beginPath();
  context.rect(
    origin.x,
    origin.y,
    columns.start(columns.last + 1),
    Math.min(rows.start(rows.last + 1), 2 ** 24),
  );
  for (const area of plan.areas) {
    const { x, y, width, height } = boxOf(whole(area.rows), whole(area.columns));
    context.rect(x, y, width, height);
  }
  context.fillStyle = shade;
  // With the even-odd rule a point inside the sheet and one area lies in two rectangles and stays
  // clear, while a point in the sheet alone is shaded.
  context.fill('evenodd');
  // Numbers run on from area to area, starting with the page setup's first number.
  let first = plan.setup.firstPageNumber;
  for (const area of plan.areas) {
    for (const [row, segment] of area.rows.entries()) {
      for (const [column, across] of area.columns.entries()) {
        const box = boxOf(segment, across);
        // Pages above or below the canvas are skipped. Their numbers aren't lost, as each number
        // comes from the page's place and not from counting what was painted.
        if (box.y > context.canvas.height || box.y + box.height < 0) continue;
        // With two pages down and three across, the first page of the second row has index 3 when
        // going over first, and index 1 when going down first.
        const index = plan.setup.overThenDown
          ? row * area.columns.length + column
          : column * area.rows.length + row;
        paintNumber(context, box, first + index);
      }
    }
    // An area of 2 by 3 pages that starts at 1 lets the next one start at 7.
    first += area.rows.length * area.columns.length;
    paintLines(context, look, plan, area, origin);
  }
}

function paintNumber(
  context: PaintContext,
  { x, y, width, height }: { x: number; y: number; width: number; height: number },
  page: number,
): void {
  // A page of 480 by 900 pixels gets a size of 80. Below 8 the number is left out, so pages
  // narrower than 48 or lower than 24 pixels show none.
  const size = Math.min(width / 6, height / 3);
  if (size < 8) return;
  context.font = fontCss({ family: 'Carlito', size, bold: true, color: numberColor });
  context.fillStyle = numberColor;
  context.textAlign = 'center';
  context.fillText(tr('Page {page}', { page }), x + width / 2, y + height / 2 + size / 3);
  context.textAlign = 'left';
}

function paintLines(
  context: PaintContext,
  { geometry: { rows, columns }, scale }: GridLook,
  { setup }: PagePlan,
  area: PrintedArea,
  origin: Origin,
): void {
  context.strokeStyle = lineColor;
  context.lineWidth = Math.max(Math.round(2 * scale), 1);
  const line = (x1: number, y1: number, x2: number, y2: number, isSet: boolean) => {
    // The dashes grow with the scale, so they keep their look when zoomed.
    context.setLineDash(isSet ? [] : [8 * scale, 5 * scale]);
    context.beginPath();
    context.moveTo(x1 + origin.x, y1 + origin.y);
    context.lineTo(x2 + origin.x, y2 + origin.y);
    context.stroke();
  };
  const [left, right] = [columns.start(area.columns[0][0]), columns.start(area.columns.at(-1)![1] + 1)];
  const [top, bottom] = [rows.start(area.rows[0][0]), rows.start(area.rows.at(-1)![1] + 1)];
  for (const x of [left, right]) line(x, top, x, bottom, true);
  for (const y of [top, bottom]) line(left, y, right, y, true);
  // The last segment is left out, since its end is the area's border, which is already drawn.
  for (const [, last] of area.columns.slice(0, -1)) {
    const x = columns.start(last + 1);
    // A set break is listed by the line before it: a break at column 5 is drawn where column 6
    // starts.
    line(x, top, x, bottom, setup.columnBreaks.includes(last));
  }
  for (const [, last] of area.rows.slice(0, -1)) {
    const y = rows.start(last + 1);
    line(left, y, right, y, setup.rowBreaks.includes(last));
  }
  // The dash pattern stays on the context, so it is cleared for whatever is stroked next.
  context.setLineDash([]);
}
