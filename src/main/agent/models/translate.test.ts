import assert from 'node:assert/strict';
import { test } from 'node:test';
import { translateTexts } from './translate.ts';

test('texts are translated in pieces, and one that fails leaves the others', async () => {
  const asked: string[][] = [];
  const ask = async (prompt: string) => {
    const texts: string[] = JSON.parse(prompt.slice(prompt.indexOf('\n\n')));
    asked.push(texts);
    if (texts.includes('bad')) return 'I can’t do that.';
    return `\`\`\`json\n${JSON.stringify(texts.map(text => text.slice(0, 3).toUpperCase()))}\n\`\`\``;
  };
  const long = 'x'.repeat(5000);
  assert.deepEqual(await translateTexts(ask, ['one', 'two', long, 'bad', long], 'de-DE'), [
    'ONE',
    'TWO',
    'XXX',
    null,
    'XXX',
  ]);
  assert.deepEqual(
    asked.map(texts => texts.length),
    [4, 2, 2, 1, 1, 1],
  );
  await assert.rejects(
    translateTexts(() => Promise.reject(new Error('no key')), ['a'], 'de'),
    /no key/,
  );
});
