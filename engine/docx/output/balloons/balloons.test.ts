/*
 * Runs balloon placement and comment naming on plain data, with no document or real fonts. Page
 * sizes and balloons go through balloonSheets, and its sheets are then read directly or handed to
 * balloonScene and heightOn. The expected numbers follow from the simple measurer and the 600 by
 * 800 page below.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { balloonScene, balloonSheets, heightOn } from './balloon-page.ts';
import { commentLabels } from './comment-labels.ts';

const measure: TextMeasurer = {
  measure: (text, font) => text.length * font.size * 0.5,
  fontMetrics: font => ({ ascent: font.size * 0.8, descent: font.size * 0.2 }),
};
const size = { width: 600, height: 800 };
const balloon = (y: number, text: string) => ({
  at: { x: 100, y },
  label: 'Commented [A1]:',
  text,
  color: '#c00',
});

test('balloons never cover each other, and what finds no room goes on the next sheet', () => {
  const crowded = Array.from({ length: 30 }, (_, at) => balloon(700, `note${at} ${'word '.repeat(30)}`));
  const sheets = balloonSheets(
    [
      { ...size, balloons: crowded },
      { ...size, balloons: [balloon(10, 'last')] },
    ],
    measure,
  );
  // The second page gets its sheet though balloons of the first still wait. The third sheet holds
  // only the rest, so it has no page.
  assert.deepEqual(
    sheets.slice(0, 3).map(({ page }) => page),
    [0, 1, undefined],
  );
  // What was carried over is placed before a page's own balloons, so "last" comes after all thirty
  // notes.
  const texts = sheets.flatMap(({ balloons }) => balloons.map(({ text }) => text.split(' ')[0]));
  assert.deepEqual(texts, [...crowded.keys()].map(at => `note${at}`).concat('last'));
  for (const { balloons } of sheets)
    for (const [at, { top, height }] of balloons.entries()) {
      // A balloon must end above the next one, or above the foot of the paper if it is the last.
      const next = balloons[at + 1];
      assert.ok(top >= 0 && top + height <= (next?.top ?? size.height));
    }
});

test('a comment longer than a page ends with "…", and the page beside it is smaller', () => {
  const [sheet, ...others] = balloonSheets(
    [{ ...size, balloons: [balloon(0, 'word '.repeat(9000))] }],
    measure,
  );
  // The end that is cut off isn't carried over, so one sheet is enough.
  assert.equal(others.length, 0);
  // The same object is looked for below, to tell the page's rectangle from the grey area and the
  // balloon's frame.
  const link = { uri: 'https://a.example' };
  const own = {
    ...size,
    diagnostics: [],
    primitives: [{ kind: 'rect', x: 300, y: 0, width: 300, height: 800, hyperlink: link } as const],
  };
  const { primitives, width } = balloonScene(sheet!, own);
  assert.equal(width, size.width);
  // At a scale of 0.74, x = 300 becomes 222 and the right edge 444, left of the balloons' column
  // at 450.
  const page = primitives.find(each => each.kind === 'rect' && each.hyperlink === link);
  assert.ok(page?.kind === 'rect' && page.x === 222 && page.x + page.width < 450);
  assert.ok(primitives.some(each => each.kind === 'text' && each.text === '…'));
});

test('a page about which nothing was said stays as large as it is', () => {
  const page = { ...size, balloons: [] };
  const [first, second] = balloonSheets([{ ...size, balloons: [balloon(10, 'a')] }, page], measure);
  const own = { ...size, diagnostics: [], primitives: [] };
  assert.deepEqual(balloonScene(second!, own), own);
  // The middle of the page stays in place: 400 * 0.74 + 104 = 400. Only the top, below, shows the
  // difference.
  assert.deepEqual(
    [first!, second!].map(sheet => heightOn(sheet, 400)),
    [400, 400],
  );
  assert.deepEqual(
    [first!, second!].map(sheet => heightOn(sheet, 0)),
    [104, 0],
  );
});

test('comments are counted through the document, and answers name what they answer', () => {
  const comment = (id: string, initials: string, parentId?: string) => ({
    id,
    initials,
    author: '',
    paragraphs: [],
    ...(parentId && { parentId }),
  });
  // The third comment answers the first, hence X3R1. The fourth names a parent that isn't in the
  // list, so it gets no R part.
  const all = [comment('7', 'JS'), comment('8', ''), comment('9', 'X', '7'), comment('10', 'Y', 'gone')];
  assert.deepEqual(
    [...commentLabels(all).values()],
    ['Commented [JS1]:', 'Commented [2]:', 'Commented [X3R1]:', 'Commented [Y4]:'],
  );
});
