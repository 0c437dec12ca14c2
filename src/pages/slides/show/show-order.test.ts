/*
 * Leads a show into a custom show and back, and checks which slides a deck's setup picks.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { ShowOrder, shownSlides } from './show-order.ts';

test('a custom show that a link leads to plays its slides, then goes back to the link', () => {
  const whole = new ShowOrder(undefined, 4);
  assert.equal(whole.leave(), undefined);
  whole.enter([2, 5, 2], 4);
  whole.shown(2);
  const shown: (number | undefined)[] = [];
  for (let next = whole.next(1); next !== undefined; next = whole.next(1)) {
    // The step has to come before `shown`: slide 2 stands at places 0 and 2, and `shown` keeps the
    // place when its slide is there already. Without the step it would find place 0 again, and the
    // loop wouldn't end.
    whole.step(1);
    whole.shown(next);
    shown.push(next);
  }
  assert.deepEqual([shown, whole.leave(), whole.slides], [[5, 2], 4, undefined]);
});

test('a show, and so a movie, has the slides that the presentation was set up to show', () => {
  const slides = [0, 1, 2, 3].map(index => ({ index, hidden: index === 2 }));
  const customShows = [{ id: 7, name: 'Short', slides: [3, 0] }];
  const shown = (chosen?: object) =>
    shownSlides({ slides, customShows, show: { slides: chosen } } as unknown as DeckModel).map(
      ({ index }) => index,
    );
  assert.deepEqual(
    [shown(), shown({ from: 1, to: 3 }), shown({ customShow: 7 })],
    [
      [0, 1, 3],
      [1, 3],
      [3, 0],
    ],
  );
});
