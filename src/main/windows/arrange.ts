// Puts all windows side by side, one below the other, or overlapping, so that several documents are seen at once.
import { type Bounds, type Displays, displayMatching, type WindowId, type Windows } from '#shell/shell.ts';

export const arrangements = ['tiled', 'horizontal', 'vertical', 'cascade'] as const;
export type Arrangement = (typeof arrangements)[number];

/** How far a window in front is moved, so that the title of the one behind shows. */
const step = { x: 32, y: 32 };

/** The places for so many windows; a last row with fewer of them has wider ones. */
export function arrangedTiles(area: Bounds, count: number, mode: Arrangement): readonly Bounds[] {
  const all = Math.max(1, Math.floor(count));
  const { x, y, width, height } = area;
  if (mode === 'cascade') {
    const across = Math.min(step.x, width / (2 * all));
    const down = Math.min(step.y, height / (2 * all));
    const size = { width: width - across * (all - 1), height: height - down * (all - 1) };
    return Array.from({ length: all }, (_, at) => ({ x: x + at * across, y: y + at * down, ...size }));
  }
  const columns = mode === 'vertical' ? all : mode === 'horizontal' ? 1 : Math.ceil(Math.sqrt(all));
  const rows = Math.ceil(all / columns);
  return Array.from({ length: all }, (_, at) => {
    const row = Math.floor(at / columns);
    const inRow = row === rows - 1 ? all - row * columns : columns;
    const [own, high] = [width / inRow, height / rows];
    return { x: x + (at - row * columns) * own, y: y + row * high, width: own, height: high };
  });
}

/** The one in front comes first; among overlapping windows it lies over the others. */
export function arrangedOrder<Id>(
  windows: readonly Id[],
  front: Id | undefined,
  mode: Arrangement,
): readonly Id[] {
  const active = windows.find(each => each === front) ?? windows[0]!;
  const others = windows.filter(each => each !== active);
  return mode === 'cascade' ? [...others, active] : [active, ...others];
}

/** On the display with the window in front. */
export async function arrangeWindows(
  windows: Pick<Windows, 'bounds' | 'place' | 'bringToFront'>,
  displays: Displays,
  open: readonly WindowId[],
  front: WindowId | undefined,
  mode: Arrangement,
): Promise<void> {
  if (open.length === 0) return;
  const order = arrangedOrder(open, front, mode);
  const active = front ?? order[0]!;
  const display = displayMatching(await displays.all(), (await windows.bounds(active)).bounds);
  if (!display) return;
  const tiles = arrangedTiles(display.workArea, order.length, mode);
  for (const [at, window] of order.entries()) {
    const { x, y, width, height } = tiles[at]!;
    const [left, top] = [Math.round(x), Math.round(y)];
    const wanted = {
      x: left,
      y: top,
      width: Math.round(x + width) - left,
      height: Math.round(y + height) - top,
    };
    await windows.place(window, { state: 'normal', bounds: wanted });
    if (mode === 'cascade') await windows.bringToFront(window);
  }
  await windows.bringToFront(active);
}
