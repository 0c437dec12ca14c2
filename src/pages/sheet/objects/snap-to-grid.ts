// With Alt, the edges of an object that is moved or resized stay on the lines between cells.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { Axis } from '#pages/sheet/worker/window/axis.ts';
import type { Box } from '#types/scene.ts';

/** Where the lines stand that the window shows, as frames of objects count: device pixels of the scrolled sheet. */
export interface GridLines {
  readonly x: readonly number[];
  readonly y: readonly number[];
}

export function gridLines(session: SheetSession): GridLines {
  const window = session.window();
  const { columns, rows, headings, scroll } = window;
  return {
    x: edgesOf(columns).map(place => window.mirror(place + headings.width) + scroll.x),
    y: edgesOf(rows).map(place => place + headings.height + scroll.y),
  };
}

const edgesOf = (axis: Axis): readonly number[] =>
  axis.spans().flatMap(({ first, last, at }) => {
    const lines = Array.from({ length: last - first + 1 }, (_, index) => first + index);
    return [axis.placeOf(first, at), ...lines.map(line => axis.endOf(line, at))];
  });

/** Only the edges that differ from `before` move; a box that was moved as a whole keeps its size. */
export function snapBoxToGrid<Frame extends Box>(frame: Frame, { x, y }: GridLines, before: Box): Frame {
  const across = snapped(frame.x, frame.width, x, before.x, before.width);
  const down = snapped(frame.y, frame.height, y, before.y, before.height);
  return { ...frame, x: across.start, width: across.size, y: down.start, height: down.size };
}

function snapped(
  start: number,
  size: number,
  lines: readonly number[],
  startBefore: number,
  sizeBefore: number,
): { readonly start: number; readonly size: number } {
  const nearest = (place: number) =>
    lines.reduce((best, line) => (Math.abs(line - place) < Math.abs(best - place) ? line : best), lines[0]);
  if (lines.length === 0) return { start, size };
  const isSame = (one: number, other: number) => Math.abs(one - other) < 0.5;
  if (isSame(size, sizeBefore)) return { start: isSame(start, startBefore) ? start : nearest(start), size };
  const end = start + size;
  const [from, to] = isSame(start, startBefore) ? [start, nearest(end)] : [nearest(start), end];
  return { start: Math.min(from, to), size: Math.max(Math.abs(to - from), 1) };
}
