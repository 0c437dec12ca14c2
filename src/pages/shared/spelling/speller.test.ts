import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Kestro, useKestro } from '#bridge/kestro.ts';
import { settings } from '#pages/shared/settings/settings.ts';
import type { WordsInLanguage } from '#shared/channels/spelling.ts';
import { wordsOfRuns } from './checked-words.ts';
import { firstMisspelt, speller } from './speller.ts';

const wrong = ['Mistke', 'Erorr'];
const inEnglish = (...words: string[]) => words.map(word => ({ word, language: 'en-US' }));

test('editors hear of misspelt words alone, also of those that came up while others were looked up', async () => {
  const asked: string[][] = [];
  const answers = [
    Promise.withResolvers<void>(),
    Promise.withResolvers<void>(),
    Promise.withResolvers<void>(),
  ];
  useKestro({
    on: () => () => {},
    request: async (_: unknown, { words }: WordsInLanguage) => {
      asked.push([...words]);
      await answers[asked.length - 1]!.promise;
      return words.map(word => !wrong.includes(word));
    },
  } as unknown as Kestro);
  let news = Promise.withResolvers<void>();
  let count = 0;
  speller.onNews(() => {
    count++;
    news.resolve();
  });
  const untilAsked = async (times: number) => {
    while (asked.length < times) await new Promise(resolve => setTimeout(resolve, 5));
  };

  const first = inEnglish('House', 'Tree');
  assert.deepEqual(speller.marked(first), []);
  await untilAsked(1);
  const later = inEnglish('House', 'Mistke');
  // The first request is still open, so "Mistke" only waits in the queue; the timer for it starts
  // once that request is done.
  assert.deepEqual(speller.marked(later), []);
  answers[0]!.resolve();
  await untilAsked(2);
  // "House" and "Tree" are right, which changes no line, so no listener was called.
  assert.equal(count, 0);
  answers[1]!.resolve();
  await news.promise;
  assert.deepEqual(speller.marked(later), later.slice(1));

  news = Promise.withResolvers();
  settings.update({ marksMistakes: false });
  await news.promise;
  // The same array was judged before: without the news clearing that memory, "Mistke" would still
  // come back.
  assert.deepEqual(speller.marked(later), []);
  // The setting only hides lines; asking outright still finds the mistake.
  assert.deepEqual([...(await speller.misspelt('en-US', ['Mistke']))], ['Mistke']);
  settings.update({ marksMistakes: true });
  // Ignoring the small form covers "Mistke", too.
  speller.ignore('mistke');
  assert.deepEqual(speller.marked(later), []);
  // Two requests did for everything: later answers came from memory.
  assert.equal(asked.length, 2);
});

test('an abbreviation is right with its full stop alone', async () => {
  useKestro({
    on: () => () => {},
    request: async (_: unknown, { words }: WordsInLanguage) => words.map(word => word === 'bzw.'),
  } as unknown as Kestro);
  const words = wordsOfRuns([{ text: 'Hier bzw. dort bzw', start: 0, language: 'de-DE' }]);
  // Learned beforehand, as `marked` gives nothing for unknown words. Only "bzw." is right, so the
  // "bzw" at 5 passes and the one at 15, without a full stop, doesn't.
  await speller.misspelt('de-DE', ['Hier', 'bzw', 'bzw.', 'dort']);
  assert.deepEqual(
    speller.marked(words).map(({ start }) => start),
    [0, 10, 15],
  );
  assert.equal((await firstMisspelt(words.slice(1)))?.word, 'dort');
});
