// Whether a person works with keys or the pointer just now.

/** Two presses within this time are one double click. */
export const doubleClickMs = 450;

type Press = Pick<PointerEvent, 'timeStamp' | 'clientX' | 'clientY'>;

/** Pointer events don't tell how often somebody clicked. Quick clicks at two places are two clicks. */
export const isDoubleClick = (before: Press | undefined, now: Press): boolean =>
  before !== undefined &&
  now.timeStamp - before.timeStamp < doubleClickMs &&
  Math.hypot(now.clientX - before.clientX, now.clientY - before.clientY) < 5;

let isKey = false;
let pressedAt = Number.NEGATIVE_INFINITY;

globalThis.addEventListener?.('keydown', () => (isKey = true), { capture: true });
globalThis.addEventListener?.(
  'pointerdown',
  ({ timeStamp }) => {
    isKey = false;
    pressedAt = timeStamp;
  },
  { capture: true },
);

/** The last thing that was done in the window was a key. */
export const byKeys = (): boolean => isKey;

/** For how long the last press may still become a double click, in milliseconds: nothing should move below the pointer. */
export const secondClickWithin = (): number =>
  Math.max(0, Math.ceil(pressedAt + doubleClickMs - performance.now()));
