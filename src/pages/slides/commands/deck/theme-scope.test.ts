import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { slidesFor, type ThemeChoice } from './theme-scope.ts';

/** Slides 1, 2 and 4 are on one master, 3 and 5 on another. */
const deck = {
  masters: [{ id: 'one' }, { id: 'other' }],
  layouts: [
    { id: 'a', masterId: 'one' },
    { id: 'b', masterId: 'one' },
    { id: 'c', masterId: 'other' },
  ],
  slides: ['a', 'b', 'c', 'a', 'c'].map((layoutId, index) => ({ index, layoutId })),
};

test('a variant, colors and fonts leave the slides of other themes alone', () => {
  const cases: readonly (readonly [ThemeChoice, front: number, chosen: number[], slides: number[]])[] = [
    ['design', 2, [2], [0, 1, 2, 3, 4]],
    ['design', 2, [1, 2], [1, 2]],
    ['variant', 2, [2], [2, 4]],
    ['variant', 2, [1, 2], [2]],
    ['look', 1, [], [0, 1, 3]],
    ['look', 1, [1, 2], [1, 2]],
  ];
  for (const [choice, front, slideSelection, slides] of cases) {
    const view = { deck, slide: deck.slides[front], slideSelection } as unknown as SlideEditor;
    assert.deepEqual(slidesFor(view, choice), slides, `${choice} ${slideSelection}`);
  }
});
