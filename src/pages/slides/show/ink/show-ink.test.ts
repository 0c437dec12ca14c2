/*
 * Draws and erases with a single `ShowInk`, so each check rests on the strokes that the steps
 * before it left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ShowInk } from './show-ink.ts';

test('a pen draws on the slide in front, and the eraser takes whole strokes that it touches', () => {
  const ink = new ShowInk();
  const pull = (slide: string, ...way: readonly (readonly [number, number])[]) => {
    const [[x, y] = [0, 0], ...others] = way;
    const began = ink.press(slide, { x, y });
    for (const [x, y] of others) ink.move(slide, { x, y });
    ink.release(slide);
    // Whoever only points draws no more.
    ink.move(slide, { x: 900, y: 900 });
    return began;
  };
  assert.equal(pull('one', [0, 0], [10, 0]), false);
  ink.take('pen');
  // The middle point lies on the straight way and is dropped on release.
  pull('one', [0, 0], [50, 0], [100, 0]);
  pull('one', [0, 100], [100, 100]);
  ink.take('highlighter');
  pull('two', [0, 0], [100, 0]);
  assert.deepEqual(
    ink.on('one').map(({ points }) => points.map(({ x }) => x)),
    [
      [0, 100],
      [0, 100],
    ],
  );
  ink.take('eraser');
  // Comes down too far from both strokes, then passes 5 from the first, within its reach of 8 + 3
  // / 2 = 9.5.
  pull('one', [50, 50], [50, 5]);
  assert.deepEqual([ink.on('one').length, ink.on('one')[0]?.points[0]?.y], [1, 100]);
  pull('one', [50, 100]);
  // A slide without strokes is left out.
  assert.deepEqual([...ink.all.keys()], ['two']);
});
