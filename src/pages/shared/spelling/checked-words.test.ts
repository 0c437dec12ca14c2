/*
 * Checks which words `checkedWords` and `wordsOfRuns` leave for a dictionary, at which offsets and
 * in which language. No speller takes part: cutting, filtering and the choice of language alone
 * decide. Offsets count in the text or paragraph as given, not in the cleaned word.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkedWords, wordsOfRuns } from './checked-words.ts';

test('only words that a dictionary can judge are checked', () => {
  const cases: [text: string, words: string][] = [
    ['It’s a well-made house, isn’t it?', 'It’s a well made house isn’t it'],
    ['Write to ann@example.org or see https://kestro.example/a?b=c today', 'Write to or see today'],
    ['NATO has 3rd rows in report_final.docx and C:\\Temp\\new', 'has rows in and'],
    ['Straße über 20km', 'Straße über'],
    ['Silben\u00ADtrennung', 'Silbentrennung'],
    ['\uFFFC word\uFFFCword', 'word word'],
  ];
  for (const [text, words] of cases) {
    const found = checkedWords(text, 'en');
    assert.equal(found.map(({ word }) => word).join(' '), words);
    // Offsets still span a soft hyphen that the word has lost: "Silbentrennung" has 14 letters,
    // its slice 15.
    for (const { word, start, end } of found)
      assert.equal(text.slice(start, end).replace('\u00AD', ''), word);
  }
});

test('a word is whole whatever its runs, in the language of most of its letters', () => {
  const runs = [
    ['The H', 'en-US'],
    ['altung ist gu', 'de-DE'],
    ['t', 'en-US'],
  ] as const;
  let end = 0;
  // The runs start at 0, 5 and 18, so they touch. "Haltung", from 4 to 11, has one letter in en-US
  // and six in de-DE.
  const placed = runs.map(([text, language]) => ({
    text,
    language,
    start: (end += text.length) - text.length,
  }));
  const words = [...wordsOfRuns(placed), ...wordsOfRuns([{ text: 'far', start: 40, language: 'en-US' }])];
  assert.deepEqual(
    words.map(({ word, start, language }) => [word, start, language]),
    [
      ['The', 0, 'en-US'],
      ['Haltung', 4, 'de-DE'],
      ['ist', 12, 'de-DE'],
      ['gut', 16, 'de-DE'],
      ['far', 40, 'en-US'],
    ],
  );
});

test('endless words and very many runs are looked through in no time', () => {
  const begun = process.cpuUsage();
  assert.deepEqual(
    checkedWords(`${'x'.repeat(200_000)} word`, 'en-US').map(({ word }) => word),
    ['word'],
  );
  // Runs that touch form one stretch: looking for each word's runs from the first one on would
  // take quadratic time.
  const runs = Array.from({ length: 20_000 }, (_, at) => ({ text: 'ab ', start: at * 3, language: 'de-DE' }));
  assert.equal(wordsOfRuns(runs).length, 20_000);
  // Microseconds of CPU time for both parts, so waiting for other processes doesn't count.
  assert.ok(process.cpuUsage(begun).user < 2_500_000);
});

test('words in letters of another script than their language are left alone', () => {
  // A tag with a blank is invalid, which leaves its scripts unknown: its word stays.
  const runs = [
    { text: 'list Привет ', start: 0, language: 'en-US' },
    { text: 'мир list', start: 12, language: 'ru-RU' },
    { text: ' слово', start: 20, language: 'unknown tag' },
  ];
  assert.deepEqual(
    wordsOfRuns(runs).map(({ word }) => word),
    ['list', 'мир', 'слово'],
  );
});
