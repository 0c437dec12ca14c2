/*
 * Checks with tables of texts which part a double click selects, where the next word begins, how
 * much Backspace takes alone and which way the arrows go.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { goesOnToTheLeft } from '#painting/text/bidi.ts';
import { markBefore, nextWord, wordAround } from './words.ts';

test('a double click takes one word, also where no blanks part them', () => {
  // At offset 3 of 'one two' the caret touches the end of 'one', which still counts. In 'one, two'
  // the comma begins there, so it is taken without its blank.
  const cases: [string, number, string][] = [
    ['one two', 1, 'one'],
    ['one two', 3, 'one'],
    ['one, two', 3, ','],
    ['春のコンサートは18時30分', 4, 'コンサート'],
    ['เรียนผู้ปกครอง', 1, 'เรียน'],
    ['', 0, ''],
  ];
  for (const [text, offset, word] of cases) {
    const { start, end } = wordAround(text, offset);
    assert.equal(text.slice(start, end), word, `${text} at ${offset}`);
  }
  // The parts are 'one ' from 0 to 4 and 'two' from 4 to 7, so both directions lead to 4.
  assert.deepEqual([nextWord('one two', 1, 1), nextWord('one two', 6, -1)], [4, 4]);
});

test('Backspace takes a tone or vowel alone, and all else whole', () => {
  const cases = { ที่: 1, مَ: 1, हि: 1, é: 0, 'e\u0301': 0, '❤️': 0, '👍🏽': 0, ab: 0, '': 0 };
  for (const [text, length] of Object.entries(cases))
    assert.equal(markBefore(text, text.length), length, text);
});

test('arrows follow the letters, and the paragraph where they run both ways', () => {
  const cases: [string, boolean | undefined, boolean][] = [
    ['عزيزي ولي الأمر', undefined, true],
    ['Room 5', true, false],
    ['שלום Hall', true, true],
    ['שלום Hall', undefined, false],
    ['', true, true],
  ];
  for (const [text, isRightToLeft, expected] of cases)
    assert.equal(goesOnToTheLeft(text, isRightToLeft), expected, text);
});
