// What lies over the cells: the selection, ranges that a formula names, what was copied; and headings beside them.
import type { GridSelection } from '#pages/sheet/selection/selection.ts';
import { type GridWindow, inPane, type Pane } from '#pages/sheet/worker/window/grid-window.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { isSingleCell, type Position, type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { PagePlan } from '#xlsx/print/plan-pages.ts';
import type { MarkColors } from './mark-colors.ts';
import { paintBreaks, paintSetBreaks, type SetBreaks } from './paint-breaks.ts';
import { paintHeadings } from './paint-headings.ts';

/** A range that a formula names, in the color that its text has. */
export interface MarkedRange {
  readonly range: Range;
  readonly color: string;
  /** It can be pulled larger. */
  readonly hasHandle?: boolean;
}

export interface GridMarks {
  readonly selection: GridSelection;
  /** Ranges of the formula that is being typed. */
  readonly references: readonly MarkedRange[];
  /** Cells with entries that their rules don't take. */
  readonly circled: readonly Position[];
  /** What a click would put into the formula, or where a drag leads. */
  readonly target: Range | undefined;
  readonly copied: readonly Range[];
  /** The array to which the active cell belongs. */
  readonly array: Range | undefined;
  /** Where pages end, while that is shown. */
  readonly pages: PagePlan | undefined;
  /** Where somebody had a page end, while pages aren't shown. */
  readonly breaks: SetBreaks | undefined;
  /** The active cell's own frame, which isn't drawn while somebody types. */
  readonly typing: boolean;
}

export function paintMarks(
  context: PaintContext,
  window: GridWindow,
  marks: GridMarks,
  colors: MarkColors,
): void {
  const { width, height } = window.headings;
  const { place } = window;
  const cells = window.mirrorBox({ x: width, y: height, width: place.width - width, height: place.height });
  context.save();
  context.beginPath();
  context.rect(cells.x, cells.y, cells.width, cells.height);
  context.clip();
  // On a page, frames may reach over the edge of the cells.
  const around = window.pages ? 2 * place.scale : 0;
  for (const pane of window.panes()) {
    const { box } = pane;
    context.save();
    context.beginPath();
    context.rect(box.x - around, box.y - around, box.width + 2 * around, box.height + 2 * around);
    context.clip();
    paintPaneMarks(context, window, marks, colors, pane);
    context.restore();
  }
  context.restore();
}

/** The headings, and the lines beside what doesn't scroll. */
export function paintEdges(
  context: PaintContext,
  window: GridWindow,
  selection: GridSelection,
  colors: MarkColors,
): void {
  paintFrozenEdges(context, window);
  if (window.look.sheet.view.showHeadings) paintHeadings(context, window, selection, colors);
}

function paintFrozenEdges(context: PaintContext, window: GridWindow): void {
  const { headings, rows, columns, look, place } = window;
  const { width, height } = headings;
  const line = look.sheet.view.split ? Math.round(3 * place.scale) : look.hairline;
  const edges = [
    ...(columns.frozenSize > 0
      ? [{ x: width + columns.frozenSize - line, y: height, width: line, height: place.height }]
      : []),
    ...(rows.frozenSize > 0
      ? [{ x: width, y: height + rows.frozenSize - line, width: place.width - width, height: line }]
      : []),
  ];
  context.fillStyle = '#8A8A8A';
  for (const edge of edges.map(each => window.mirrorBox(each))) {
    context.fillRect(edge.x, edge.y, edge.width, edge.height);
  }
}

function paintPaneMarks(
  context: PaintContext,
  { look, pages: paper }: GridWindow,
  { selection, references, circled, target, copied, array, typing, pages, breaks }: GridMarks,
  { accent }: MarkColors,
  pane: Pane,
): void {
  const { rows, columns } = look.geometry;
  const line = Math.max(Math.round(2 * Math.min(look.scale, 2)), 1);
  // Who names a merged cell names its first one.
  const boxOf = (range: Range) => {
    const { top, left, bottom, right } =
      (isSingleCell(range) && look.cells.merged(range.top, range.left)) || range;
    const [x, y] = [columns.start(left), rows.start(top)];
    const [width, height] = [columns.start(right + 1) - x, rows.start(bottom + 1) - y];
    return inPane(pane, { x, y, width, height });
  };
  const seen = {
    top: pane.rows.first,
    bottom: pane.rows.last,
    left: pane.columns.first,
    right: pane.columns.last,
  };
  // On pages, frames reach over the edge of the cells: those that end there don't go on at the next page's.
  const isHere = (range: Range) => !paper || rangesMeet(range, seen);
  const frame = (range: Range, color: string, dash: readonly number[] = [], size = line) => {
    if (!isHere(range)) return;
    const { x, y, width, height } = boxOf(range);
    context.strokeStyle = color;
    context.lineWidth = size;
    context.setLineDash([...dash]);
    context.strokeRect(x - look.hairline / 2, y - look.hairline / 2, width, height);
    context.setLineDash([]);
  };
  const handle = (range: Range, color: string) => {
    if (isHere(range)) paintHandle(context, boxOf(range), look.scale, color, pane.mirrored);
  };
  if (pages) paintBreaks(context, look.scale, pages, seen, boxOf);
  if (breaks) paintSetBreaks(context, look.scale, breaks, seen, boxOf);
  const merge = look.cells.merged(selection.active.row, selection.active.column);
  const { row, column } = selection.active;
  const active = merge ?? { top: row, bottom: row, left: column, right: column };
  if (!typing || selection.ranges.length > 1) {
    const hole = boxOf(active);
    context.fillStyle = accent;
    context.globalAlpha = 0.13;
    for (const range of selection.ranges.filter(isHere)) {
      const { x, y, width, height } = boxOf(range);
      context.beginPath();
      context.rect(x, y, width - look.hairline, height - look.hairline);
      // Only the area that holds the active cell leaves it out.
      if (rangesMeet(range, active))
        context.rect(hole.x, hole.y, hole.width - look.hairline, hole.height - look.hairline);
      context.fill('evenodd');
    }
    context.globalAlpha = 1;
  }
  for (const marked of references.filter(({ range }) => isHere(range))) {
    const { x, y, width, height } = boxOf(marked.range);
    context.fillStyle = marked.color;
    context.globalAlpha = 0.08;
    context.fillRect(x, y, width, height);
    context.globalAlpha = 1;
    frame(marked.range, marked.color);
    if (marked.hasHandle) handle(marked.range, marked.color);
  }
  context.strokeStyle = '#D13438';
  context.lineWidth = line;
  for (const { row, column } of circled) {
    const { x, y, width, height } = boxOf({ top: row, bottom: row, left: column, right: column });
    context.beginPath();
    context.ellipse(x + width / 2, y + height / 2, width / 2 + line, height / 2 + line, 0, 0, 2 * Math.PI);
    context.stroke();
  }
  if (array) frame(array, accent, [], Math.max(Math.round(line / 2), 1));
  for (const range of copied) frame(range, accent, [4 * look.scale, 3 * look.scale]);
  if (selection.ranges.length === 1) {
    frame(selection.ranges[0], accent);
    if (!typing) handle(selection.ranges[0], accent);
  } else frame(active, accent);
  if (target) frame(target, accent, [3 * look.scale, 2 * look.scale]);
}

/** The size of the square at the selection's corner, in pixels at 100 %. */
export const handleSize = 6;

function paintHandle(
  context: PaintContext,
  { x, y, width, height }: { x: number; y: number; width: number; height: number },
  scale: number,
  color: string,
  isLeft: boolean,
): void {
  const size = Math.round(handleSize * scale);
  const [left, top] = [(isLeft ? x : x + width) - size / 2 - 1, y + height - size / 2 - 1];
  context.fillStyle = '#FFFFFF';
  context.fillRect(left - 1, top - 1, size + 2, size + 2);
  context.fillStyle = color;
  context.fillRect(left, top, size, size);
}
