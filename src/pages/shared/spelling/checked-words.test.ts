import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkedWords } from './checked-words.ts';

test('only words that a dictionary can judge are checked', () => {
  const cases: [text: string, words: string][] = [
    ['It’s a well-made house, isn’t it?', 'It’s a well made house isn’t it'],
    ['Write to ann@example.org or see https://kestro.example/a?b=c today', 'Write to or see today'],
    ['NATO has 3rd rows in report_final.docx and C:\\Temp\\new', 'has rows in and'],
    ['Straße über 20km', 'Straße über'],
    ['\uFFFC word\uFFFCword', 'word word'],
  ];
  for (const [text, words] of cases) {
    const found = checkedWords(text, 'en');
    assert.equal(found.map(({ word }) => word).join(' '), words);
    for (const { word, start, end } of found) assert.equal(text.slice(start, end), word);
  }
});
