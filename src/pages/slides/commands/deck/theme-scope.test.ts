/*
 * Puts two questions to one small deck with two masters: which slides a choice of theme, variant
 * or look reaches, and whether a background would outlast another theme. Both tests go through a
 * table of cases, and each message names the case that failed. The models hold only the fields
 * that matter here, hence the casts.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Fill } from '#drawing/model/paint.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { hasFixedGround, slidesFor, type ThemeChoice } from './theme-scope.ts';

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
  // These indexes count from 0, unlike the slide numbers in the comment on the deck. In the fourth
  // case slides 1 and 2 are chosen, but only 2 shares the master of the slide in front, so 1 drops
  // out.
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

test('a photo behind the slides stays with any theme', () => {
  // The fill goes on layout `b`, while slide 0 stands on `a`. A fixed background must be found on
  // a layout that merely shares the master.
  const withGround = (backgroundFill: Fill) => {
    const layouts = deck.layouts.map((layout, at) => (at === 1 ? { ...layout, backgroundFill } : layout));
    return hasFixedGround({ ...deck, layouts } as unknown as DeckModel, deck.slides[0] as unknown as Slide);
  };
  // A color counts as fixed unless it refers to the theme, so plain white is fixed and `theme:lt1`
  // isn't. A fill without any color is not fixed.
  const cases: readonly (readonly [Fill, boolean])[] = [
    [{ type: 'picture', imageData: 'a' }, true],
    [{ type: 'solid', color: '#ffffff' }, true],
    [{ type: 'solid', color: 'theme:lt1' }, false],
    [{ type: 'none' }, false],
  ];
  for (const [fill, isFixed] of cases) assert.equal(withGround(fill), isFixed, JSON.stringify(fill));
});
