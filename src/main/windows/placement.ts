// Where windows stand on the displays.
import {
  type Bounds,
  type Display,
  type Displays,
  displayMatching,
  type WindowId,
  type Windows,
} from '#shell/shell.ts';

type Point = Pick<Bounds, 'x' | 'y'>;
type Size = Pick<Bounds, 'width' | 'height'>;

const leastWindowSize: Size = { width: 1000, height: 640 };

const between = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** The whole frame, title bar included, within the usable area. */
export function boundsWithinDisplay(
  bounds: Bounds,
  workArea: Bounds,
  minimum: Size = { width: 0, height: 0 },
): Bounds {
  const width = Math.min(Math.max(bounds.width, minimum.width), workArea.width);
  const height = Math.min(Math.max(bounds.height, minimum.height), workArea.height);
  return {
    x: between(bounds.x, workArea.x, workArea.x + workArea.width - width),
    y: between(bounds.y, workArea.y, workArea.y + workArea.height - height),
    width,
    height,
  };
}

/** For a tab dropped outside every window: under the pointer, as large as the window it came from. */
export function boundsAtPoint(point: Point, size: Size, display: Bounds): Bounds {
  const width = Math.min(size.width, display.width);
  const height = Math.min(size.height, display.height);
  const bounds = {
    x: Math.round(point.x - Math.min(120, width / 4)),
    y: Math.round(point.y - 20),
    width,
    height,
  };
  return boundsWithinDisplay(bounds, display);
}

/** Moves a window that left its display back onto it. One that is maximized, minimized or full screen waits. */
export async function fitWindow(
  windows: Pick<Windows, 'exists' | 'bounds' | 'place'>,
  displays: Displays,
  window: WindowId,
): Promise<void> {
  if (!windows.exists(window)) return;
  const { bounds, state } = await windows.bounds(window);
  const display = displayMatching(await displays.all(), bounds);
  if (!display || state !== 'normal' || !windows.exists(window)) return;
  const fitted = boundsWithinDisplay(bounds, display.workArea, leastSizeOn(display));
  if (!sameBounds(fitted, bounds)) await windows.place(window, { bounds: fitted });
}

const leastSizeOn = ({ workArea }: Display): Size => ({
  width: Math.min(leastWindowSize.width, workArea.width),
  height: Math.min(leastWindowSize.height, workArea.height),
});

const sameBounds = (a: Bounds, b: Bounds) =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
