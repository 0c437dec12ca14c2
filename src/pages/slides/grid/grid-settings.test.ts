/*
 * Checks that the grid of a presentation goes before the stored settings of the window, using a
 * fake `localStorage`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';

test('a presentation has its own grid, and the window’s where it says nothing', async () => {
  const kept = JSON.stringify({ spacing: 10, snapToGrid: true, gridlines: true });
  const value = { getItem: () => kept, setItem: () => undefined };
  Object.defineProperty(globalThis, 'localStorage', { value });
  // Loaded only now because the module reads `localStorage` as it starts.
  const { gridOf } = await import('./grid-settings.ts');
  // 72 points are an inch, hence 25.4 mm.
  const own = {
    gridSpacing: { width: 72, height: 72 },
    viewSnap: { snapToGrid: false, snapToObjects: true },
  };
  const told = (deck: Parameters<typeof gridOf>[0]) => {
    const { spacing, snapToGrid, gridlines } = gridOf(deck);
    return [Math.round(spacing * 10) / 10, snapToGrid, gridlines];
  };
  assert.deepEqual(
    [told({}), told(own)],
    [
      [10, true, true],
      [25.4, false, true],
    ],
  );
});
