/*
 * Checks `printedSlides` on a deck of four slides whose second and fourth are hidden. A
 * stand-alone object plays the session, with just the parts that the plain slide layout touches.
 * The first check compares which slides come out with and without the hidden ones; the others
 * follow page numbers and links into the shorter row of pages, where positions differ from those
 * in the deck.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pagesCalled } from '#pages/output/page-range.ts';
import { printedLink } from '#viewer/context/deck-places.ts';
import type { DeckSession } from './deck-session.ts';
import { printedSlides } from './slide-pages.ts';

test('hidden slides are printed only for who asks, and links lead past them', async () => {
  const slides = [false, true, false, true].map((hidden, index) => ({ index, hidden, shapes: [] }));
  const session = (printsHidden: boolean) =>
    ({
      printsHidden,
      deck: { state: () => ({ slides }) },
      // Gives back the index it was asked for, so that a list of pages reads as a list of deck
      // indexes.
      page: (index: number) => index,
    }) as unknown as DeckSession;
  const printed = (printsHidden: boolean) => {
    const { count, page } = printedSlides(session(printsHidden));
    return Array.from({ length: count }, (_, at) => page(at));
  };
  assert.deepEqual(
    [printed(false), printed(true)],
    [
      [0, 2],
      [0, 1, 2, 3],
    ],
  );
  const { destinations = [], numbers } = printedSlides(session(false));
  // Who writes "3-4" means the slides that the deck counts so.
  assert.deepEqual(pagesCalled([3, 4], numbers), [2]);
  // Goes the way of a link in the finished document: from the link to its anchor, and from the
  // anchor to a page counted from 0. It is undefined where either step finds nothing.
  const pageBehind = (...[link, from]: Parameters<typeof printedLink>) => {
    const target = printedLink(link, from);
    return destinations.find(([anchor]) => target && 'anchor' in target && anchor === target.anchor)?.[1];
  };
  assert.equal(pageBehind({ kind: 'slide', slideIndex: 2 }, 0), 1);
  assert.equal(pageBehind({ kind: 'slide', slideIndex: 1 }, 0), undefined);
  assert.equal(pageBehind({ kind: 'jump', jump: 'nextslide' }, 0), 1);
  // Behind the slide at 2 only the hidden one at 3 follows, so there is no page to go to.
  assert.equal(pageBehind({ kind: 'jump', jump: 'nextslide' }, 2), undefined);
  assert.equal(pageBehind({ kind: 'jump', jump: 'previousslide' }, 2), 0);
  assert.equal(pageBehind({ kind: 'jump', jump: 'lastslide' }, 0), 1);
});
