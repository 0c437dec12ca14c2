// How large the next grid of this window will be. With that, its worker paints the first cells while the page still draws
// the ribbon around them.
import type { WindowSize } from '#pages/sheet/worker/session/sheet-session.ts';

const place = 'grid-size';

/** Of the window itself: while it stays the same, so does the room for cells. */
const windowNow = () => [innerWidth, innerHeight, devicePixelRatio].join();

interface Kept {
  readonly window: string;
  readonly size: WindowSize;
}

/** To be told of each size that a grid gets. */
export const expectSize = (size: WindowSize): void =>
  localStorage.setItem(place, JSON.stringify({ window: windowNow(), size } satisfies Kept));

/** Whether this person works with workbooks at all. */
export const hasShownWorkbooks = (): boolean => localStorage.getItem(place) !== null;

/** Nothing where the window had another size when it last showed a workbook. */
export function expectedSize(): WindowSize | undefined {
  const { window, size } = JSON.parse(localStorage.getItem(place) ?? '{}') as Partial<Kept>;
  return window === windowNow() ? size : undefined;
}
