import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { markedText, translatedLine } from './marked-text.ts';

const line = (...runs: SlideTextLine['runs']): SlideTextLine => ({
  level: 0,
  runs,
  text: runs.map(run => run.text).join(''),
});
const page = { text: '4', fieldType: 'slidenum' };

test('words keep their look in another language, wherever they stand there', () => {
  const read = line({ text: 'Read ' }, { text: 'this', bold: true }, page);
  assert.equal(markedText(read), '<0>Read </0><1>this</1><2/>');
  assert.deepEqual(translatedLine(read, '<1>Das</1><0> lesen </0><2/>', 'de-DE').runs, [
    { text: 'Das', bold: true, lang: 'de-DE' },
    { text: ' lesen ', lang: 'de-DE' },
    page,
  ]);
  assert.deepEqual(translatedLine(read, '<0>Das lesen</0> jetzt', 'de-DE').runs, [
    { text: 'Das lesen jetzt', lang: 'de-DE' },
  ]);
  assert.equal(markedText(line({ text: '12 %' })), undefined);
  assert.equal(markedText(line(page)), undefined);
});
