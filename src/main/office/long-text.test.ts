/*
 * Checks how a presentation's lines are cut to whole slides and how unchanged slides shrink to
 * their headings, on a made-up deck of four equally long slides.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { changedSlidesOnly, slidesFrom } from './long-text.ts';

const heading = (index: number) => `# Slide ${index + 1} (slideIndex ${index})`;
const slides = [0, 1, 2, 3].flatMap(index => [heading(index), `- shape 2 "Title": ${'x'.repeat(50)}`]);
const deck = ['Slide size: 960 × 540 pt', ...slides];

test('a long presentation is read in whole slides, and says where it goes on', () => {
  assert.deepEqual(slidesFrom(deck), deck);
  // With line ends, a heading counts 25 and a shape 70, so 95 a slide: two make 190, a third would
  // make 285 and pass 220.
  assert.deepEqual(slidesFrom(deck, 0, 220), [...deck.slice(0, 5), '… 2 more slides: read on with from 2.']);
  assert.deepEqual(slidesFrom(deck, 2, 220), deck.slice(5));
  assert.deepEqual(slidesFrom(deck, 3, 1), deck.slice(7));
  assert.throws(() => slidesFrom(deck, 4), /has only 4 slides/);
});

test('after an edit, a long presentation tells what changed', () => {
  assert.deepEqual(
    changedSlidesOnly(deck, () => false),
    deck,
  );
  assert.deepEqual(
    changedSlidesOnly(deck, index => index === 1, 100),
    [deck[0], `${heading(0)}: as before`, deck[3], deck[4], ...[2, 3].map(at => `${heading(at)}: as before`)],
  );
});
