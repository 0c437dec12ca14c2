/*
 * Builds the synonym tables from tiny dictionary files and looks words up in them, then checks how
 * capitals carry over to a replacement.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { synonymTables } from '#tools/language/thesaurus.ts';
import { Synonyms, writtenLike } from './synonyms.ts';

/**
 * `index.adj` names sense 00004 before 00003, which is why "large" comes before "great" for "big".
 */
const files: Readonly<Record<string, string>> = {
  'data.noun':
    '  1 the licence\n00001 03 n 02 house 0 home_base 1 001 @ 1 n 0000 | a place\n00002 03 n 01 lonely 0 000 | one',
  'data.verb': '00003 30 v 03 house 0 put_up 0 domiciliate 0 001 | provide housing',
  'data.adj':
    '00003 00 s 02 big 0 great 0 000 | with child\n00004 00 s 02 big(a) 0 large 0 000 | above average',
  'index.adj': '  1 the licence\nbig a 2 1 & 2 1 00004 00003  ',
};

test('words lead to those that share a sense, whatever their ending', () => {
  const synonyms = new Synonyms(synonymTables(name => files[name] ?? ''));
  // "Houses" is lowercased and loses its "s"; the found word itself is left out of its synonyms.
  assert.deepEqual(synonyms.of('Houses'), [
    { part: 'n', synonyms: ['home base'] },
    { part: 'v', synonyms: ['put up', 'domiciliate'] },
  ]);
  assert.deepEqual(synonyms.of('large'), [{ part: 'a', synonyms: ['big'] }]);
  assert.deepEqual(synonyms.of('lonely'), []);
  const usualFirst = synonyms.of('big').map(sense => sense.synonyms);
  assert.deepEqual(usualFirst, [['large'], ['great']]);
});

test('a synonym is written like the word that it replaces', () => {
  // A single capital such as "I" doesn't count as all capitals, so it gives "Home".
  assert.deepEqual(
    ['house', 'House', 'HOUSE', 'I'].map(word => writtenLike('home', word)),
    ['home', 'Home', 'HOME', 'Home'],
  );
});
