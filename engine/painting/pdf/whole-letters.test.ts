/*
 * Passes a letter of one glyph and a letter of two through `withWholeLetters`, first with a font
 * that has another code for each glyph, then with one that has none.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { withWholeLetters } from './whole-letters.ts';

const letter = (text: string, glyphs: string) => `/Span<</ActualText <${text}> >> BDC\n${glyphs}EMC\n`;
const one = letter('feff0627', '/F1 10 Tf\n<0003> Tj\n');
/**
 * No font is set here, so F1 has to carry over from `one`.
 */
const two = letter('feff0628', '<0004> Tj\n1 0 0 1 5 0 Tm\n<0005> Tj\n');

test('a letter drawn as two glyphs has its text once, at the last one', () => {
  const codes: string[][] = [];
  const coded = withWholeLetters(one + two, (...asked) => {
    codes.push(asked);
    // 0003 becomes 1003, which tells new codes from old.
    return `1${asked[1].slice(1)}`;
  });
  assert.deepEqual(codes, [
    ['F1', '0003', '0627'],
    ['F1', '0004', ''],
    ['F1', '0005', '0628'],
  ]);
  assert.deepEqual(coded.match(/<\w+>/g), ['<1003>', '<1004>', '<1005>']);
  assert.doesNotMatch(coded, /BDC|EMC/);
});

test('where a font has no other codes, each glyph has a text beside it', () => {
  const marked = withWholeLetters(one + two, () => undefined);
  // A letter of one glyph keeps the text already around it.
  assert.ok(marked.startsWith(one), marked);
  const found = marked.slice(one.length).matchAll(/ActualText <(\w+)> >> BDC\n<(\w+)> Tj\nEMC/g);
  assert.deepEqual(
    Array.from(found, match => match.slice(1)),
    [
      ['feff', '0004'],
      ['feff0628', '0005'],
    ],
  );
});
