// Where pages begin and end, over the cells: what isn't printed lies in the shade, and each page shows its number.
import { fontCss } from '#painting/scene/font-css.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { PagePlan, PrintedArea, Segment } from '#xlsx/print/plan-pages.ts';

const lineColor = '#1F5FD0';
const shade = 'rgb(96 104 112 / 34%)';
const numberColor = 'rgb(110 118 126 / 32%)';

/** Where a range stands in the window. */
type BoxOf = (range: Range) => Box;

/**
 * Both segments hold a first and a last line, the last one included. Rows come before columns in
 * the arguments.
 */
const rangeOf = ([top, bottom]: Segment, [left, right]: Segment): Range => ({ top, left, bottom, right });
/**
 * Reaches from the start of the first segment to the end of the last, so [1, 40] and [41, 80] give
 * [1, 80]. The list has to be in order and must not be empty.
 */
const whole = (lines: readonly Segment[]): Segment => [lines[0][0], lines.at(-1)![1]];

/** Lines between pages are whole ones where somebody set the break. Only what touches `seen` is painted. */
export function paintBreaks(
  context: PaintContext,
  scale: number,
  plan: PagePlan,
  seen: Range,
  boxOf: BoxOf,
): void {
  // One path holds the whole sheet and, inside it, the printed areas. With the even-odd rule a
  // point in one area is enclosed twice and stays bare, while the rest of the sheet is enclosed
  // once and gets the shade.
  const sheet = boxOf({ top: 1, left: 1, bottom: lastRow, right: lastColumn });
  context.beginPath();
  context.rect(sheet.x, sheet.y, sheet.width, sheet.height);
  for (const area of plan.areas) {
    const { x, y, width, height } = boxOf(rangeOf(whole(area.rows), whole(area.columns)));
    context.rect(x, y, width, height);
  }
  context.fillStyle = shade;
  context.fill('evenodd');
  // Page numbers run on from one area to the next, so this is the number of the current area's
  // first page.
  let first = plan.setup.firstPageNumber ?? 1;
  for (const area of plan.areas) {
    for (const [row, segment] of area.rows.entries()) {
      // Skipping pages out of view doesn't shift the numbers, since they come from the page's
      // place in the area and not from a running count.
      if (segment[1] < seen.top || segment[0] > seen.bottom) continue;
      for (const [column, across] of area.columns.entries()) {
        if (across[1] < seen.left || across[0] > seen.right) continue;
        const box = boxOf(rangeOf(segment, across));
        // In an area two pages high and three wide, the first page of the second row has index 1 *
        // 3 + 0 = 3 when pages go over first, and 0 * 2 + 1 = 1 when they go down first.
        const index = plan.setup.overThenDown
          ? row * area.columns.length + column
          : column * area.rows.length + row;
        paintNumber(context, box, first + index);
      }
    }
    // Counts all pages of the area, those out of view too.
    first += area.rows.length * area.columns.length;
    paintLines(context, scale, plan, area, seen, boxOf);
  }
}

export type SetBreaks = Pick<PagePlan['setup'], 'rowBreaks' | 'columnBreaks'>;

/** Thin lines among the cells where somebody had a page end. */
export function paintSetBreaks(
  context: PaintContext,
  scale: number,
  { rowBreaks, columnBreaks }: SetBreaks,
  { top, left, bottom, right }: Range,
  boxOf: BoxOf,
): void {
  const line = Math.max(Math.round(scale), 1);
  const draw = (x: number, y: number, toX: number, toY: number) => {
    context.beginPath();
    context.moveTo(x, y);
    context.lineTo(toX, toY);
    context.stroke();
  };
  context.strokeStyle = '#6E6E6E';
  context.lineWidth = line;
  context.setLineDash([5 * scale, 3 * scale]);
  for (const last of rowBreaks) {
    // A break is named by the last row before it. The row just above the window still counts, as
    // its lower edge is where the window begins.
    if (last < top - 1 || last > bottom) continue;
    const { x, y, width, height } = boxOf({ top: last, left, bottom: last, right });
    // Half a line's width inward, so that the stroke lies wholly within the last row and ends at
    // its lower edge.
    draw(x, y + height - line / 2, x + width, y + height - line / 2);
  }
  for (const last of columnBreaks) {
    if (last < left - 1 || last > right) continue;
    const { x, y, width, height } = boxOf({ top, left: last, bottom, right: last });
    draw(x + width - line / 2, y, x + width - line / 2, y + height);
  }
  context.setLineDash([]);
}

function paintNumber(
  context: PaintContext,
  { x, y, width, height }: { x: number; y: number; width: number; height: number },
  page: number,
): void {
  // Whichever side is tighter decides: a page of 600 by 900 pixels gets 100. Below 8 pixels the
  // number is left out, as on a page 42 pixels wide, where it would be 7.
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
  scale: number,
  { setup }: PagePlan,
  { rows, columns }: PrintedArea,
  seen: Range,
  boxOf: BoxOf,
): void {
  context.strokeStyle = lineColor;
  context.lineWidth = Math.max(Math.round(2 * scale), 1);
  const frame = ({ x, y, width, height }: Box, isSet: boolean) => {
    context.setLineDash(isSet ? [] : [8 * scale, 5 * scale]);
    context.strokeRect(x, y, width, height);
  };
  const [allRows, allColumns] = [whole(rows), whole(columns)];
  // The line behind a page is the first edge of the box that reaches from there to the area's end.
  for (const [, last] of columns) {
    // The area's last column needs no line here, because the frame around the area draws it. A
    // line stands between `last` and `last + 1`, so it counts as seen if either of them is.
    if (last === allColumns[1] || last + 1 < seen.left || last > seen.right) continue;
    frame(boxOf(rangeOf(allRows, [last + 1, allColumns[1]])), setup.columnBreaks.includes(last));
  }
  for (const [, last] of rows) {
    if (last === allRows[1] || last + 1 < seen.top || last > seen.bottom) continue;
    frame(boxOf(rangeOf([last + 1, allRows[1]], allColumns)), setup.rowBreaks.includes(last));
  }
  // Comes last and solid: the boxes above also stroke their other three sides, which lie on the
  // area's outline, and this frame covers their dashes.
  frame(boxOf(rangeOf(allRows, allColumns)), true);
  context.setLineDash([]);
}
