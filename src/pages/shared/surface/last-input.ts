// Whether a person works with keys or the pointer just now.

let isKey = false;

globalThis.addEventListener?.('keydown', () => (isKey = true), { capture: true });
globalThis.addEventListener?.('pointerdown', () => (isKey = false), { capture: true });

/** The last thing that was done in the window was a key. */
export const byKeys = (): boolean => isKey;
