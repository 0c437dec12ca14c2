import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fromLatin1, latin1 } from './pdf-syntax.ts';
import { withWholeLetters } from './whole-letters.ts';

test('a letter drawn as two glyphs has its text once, at the last one', () => {
  const letter = (text: string, glyphs: string) => `/Span<</ActualText <${text}> >> BDC\n${glyphs}EMC\n`;
  const read = (content: string) => latin1(withWholeLetters(fromLatin1(content)));
  const one = letter('feff0627', '<0003> Tj\n');
  const two = letter('feff0628', '<0004> Tj\n1 0 0 1 5 0 Tm\n<0005> Tj\n');
  const marked = read(one + two);
  assert.ok(marked.startsWith(one), marked);
  assert.deepEqual(
    [...marked.slice(one.length).matchAll(/ActualText <(\w+)> >> BDC\n<(\w+)> Tj\nEMC/g)].map(match => [
      match[1],
      match[2],
    ]),
    [
      ['feff', '0004'],
      ['feff0628', '0005'],
    ],
  );
});
