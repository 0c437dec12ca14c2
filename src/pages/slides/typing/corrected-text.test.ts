/*
 * Checks what typing a blank sets off: a slip is corrected, a web address becomes a link, or a
 * marker at the beginning of a paragraph turns it into a list item. Each case builds a paragraph
 * from runs, puts the caret behind the blank and looks at the runs, the caret or the list look
 * that come back. `undefined` stands for text that stays as it was typed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { correctionOf } from '#pages/shared/typing/corrections.ts';
import { correctedText, listFromMarker } from './corrected-text.ts';

const lineWith = (...runs: SlideTextLine['runs']): SlideTextLine => ({
  text: runs.map(({ text }) => text).join(''),
  level: 0,
  runs,
});

test('what is put right keeps the look of its word, and its place among others', () => {
  const line = lineWith(
    { text: 'see ', lang: 'en-US' },
    { text: 'teh ', bold: true, lang: 'en-US' },
    { text: 'end' },
  );
  // Place 8 is behind the blank that follows “teh”. The wrong word is the stretch from 4 to 7, and
  // its bold run lends the look.
  const edit = correctedText([line], { paragraph: 0, offset: 8 }, correctionOf);
  assert.deepEqual(
    edit?.lines[0]?.runs.map(({ text, bold = false }) => [text, bold]),
    [
      ['see ', false],
      ['the ', true],
      ['end', false],
    ],
  );
  assert.equal(edit?.caret.offset, 8);
  const address = lineWith({ text: 'at www.example.org ' });
  // The address stands from 3 to 18 and the blank ends at 19, so the link is the second run,
  // behind “at ”.
  const linked = correctedText([address], { paragraph: 0, offset: 19 }, correctionOf);
  assert.deepEqual(linked?.lines[0]?.runs[1], {
    text: 'www.example.org',
    hyperlink: { kind: 'url', url: 'https://www.example.org' },
  });
});

test('“i. A.” begins no list where German is written', () => {
  // The same letters are tried with both languages; only the run's `lang` differs.
  const signed = (lang: string) =>
    listFromMarker([lineWith({ text: 'i. ', lang })], { paragraph: 0, offset: 3 }) === undefined;
  assert.deepEqual(['de-DE', 'en-US'].map(signed), [true, false]);
});

test('a dash or number and a blank begin a list, in front of what stands there', () => {
  const cases: readonly (readonly [string, Partial<SlideTextLine> | undefined])[] = [
    ['- ', { bulletChar: '–' }],
    ['3. ', { bulletNumberingFormat: 'arabicPeriod', bulletNumberingStartAt: 3 }],
    ['(a) ', { bulletNumberingFormat: 'alphaLcParenBoth' }],
    ['B. ', undefined],
  ];
  for (const [typed, look] of cases) {
    const lines = [lineWith({ text: `${typed}milk` })];
    const item = listFromMarker(lines, { paragraph: 0, offset: typed.length })?.lines[0];
    // Without an expected look, no edit may come back at all, so `item` has to be `undefined`.
    assert.equal(item?.text, look && 'milk', typed);
    if (look) assert.partialDeepStrictEqual(item, look);
    else continue;
    // A paragraph that has a bullet already keeps the typed marker as text.
    assert.equal(
      listFromMarker([{ ...lines[0]!, bulletChar: '•' }], { paragraph: 0, offset: typed.length }),
      undefined,
    );
  }
});
