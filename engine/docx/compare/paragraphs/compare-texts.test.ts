/*
 * Checks, on small inputs with exact results, how two texts become a list of edits and how two
 * lists of paragraphs are matched. Text edits are read back through their offsets into both texts,
 * and paragraph steps are turned into short strings so that their order is compared too.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  alignParagraphs,
  CELL,
  LOCKED,
  PAIRED,
  pairGap,
  paragraphKey,
  SECTION,
  similarity,
} from './align-paragraphs.ts';
import { type TextOptions, textEdits } from './text-edits.ts';

test('a text becomes the other one by the words or letters that changed', () => {
  const cases: [from: string, to: string, options: TextOptions, edits: [string, string][]][] = [
    ['the same', 'the same', {}, []],
    ['The brown fox jumps.', 'The red fox jumps.', {}, [['brown', 'red']]],
    ['Meet in Berlin', 'Meet in Bern', { level: 'character' }, [['li', '']]],
    ['one two', 'one  two', { whiteSpace: false }, []],
    ['one two', 'one  two', {}, [['', ' ']]],
    ['one two', 'one new  two', { whiteSpace: false }, [['', 'new  ']]],
    [
      '東京に行く',
      '京都に行く',
      {},
      [
        ['東', ''],
        ['', '都'],
      ],
    ],
  ];
  for (const [from, to, options, expected] of cases) {
    const edits = textEdits(from, to, options);
    assert.deepEqual(
      edits.map(({ start, end, insert }) => [from.slice(start, end), insert]),
      expected,
      `${from} → ${to}`,
    );
    // The offsets into the second text must cut out just what is inserted; for a pure deletion,
    // `at` equals `atEnd`.
    for (const { at, atEnd, insert } of edits) assert.equal(to.slice(at, atEnd), insert);
  }
});

test('texts beyond the table of the alignment are matched at their ends', () => {
  // The words alone make 6000 × 6000 = 36,000,000 cells, above the 25,000,000 of `MOST_CELLS`.
  const long = (word: string) => Array.from({ length: 6000 }, (_, at) => `${word}${at}`).join(' ');
  const edits = textEdits(`Begin ${long('a')} end`, `Begin ${long('b')} end`);
  assert.equal(edits.length, 1);
  // The edit starts at 6, right behind "Begin ", and takes in the blanks between the words, though
  // both texts have them.
  assert.deepEqual([edits[0]!.start, edits[0]!.insert], [6, long('b')]);
});

test('paragraphs pair with those that they are like', () => {
  const clause = 'The parties agree to what the annex says about delivery.';
  assert.ok(similarity('13.3', `13.3 ${clause}`) >= PAIRED);
  assert.ok(similarity('Delivery', `Delivery ${clause}`) < PAIRED);
  // Three shared words don't pair a `CELL` key with a plain one.
  assert.deepEqual(pairGap([paragraphKey('a b c', CELL)], ['a b c d']), []);
  assert.deepEqual(pairGap([paragraphKey('a b c', LOCKED)], [paragraphKey('a b c d', LOCKED)]), []);
});

test('paragraphs are aligned within their sections', () => {
  const steps = (a: string[], b: string[]) =>
    alignParagraphs(a, b).map(step =>
      step.kind === 'insert' ? `+${step.b}` : step.kind === 'delete' ? `-${step.a}` : `${step.a}=${step.b}`,
    );
  // Within a gap, what is inserted comes before what is deleted.
  assert.deepEqual(steps(['one', 'two', 'three'], ['one', 'new', 'three']), ['0=0', '+1', '-1', '2=2']);
  assert.deepEqual(steps(['a b c', 'x'], ['first', 'a b d', 'x']), ['+0', '0=1', '1=2']);
  const end = paragraphKey('', SECTION);
  // "moved" is the same on both sides but crosses the section's end, so it goes and comes instead
  // of pairing.
  assert.deepEqual(steps(['moved', end, 'x'], [end, 'moved', 'x']), ['-0', '1=0', '+1', '2=2']);
});
