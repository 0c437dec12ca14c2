/*
 * Types whole new texts over a paragraph of two runs, "our " in size 9 and "plan" in size 12, and
 * reads back which run each letter ended up in.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { typeText } from './type-text.ts';

test('what is typed looks as what it replaces, else as the text before it', () => {
  const run = (text: string, size: number) => `<a:r><a:rPr sz="${size}"/><a:t>${text}</a:t></a:r>`;
  // Replacing "plan" with "idea" takes its 12, while inserting "new " replaces nothing and takes
  // the 9 before it. "X " has nothing before it, so it takes the look that follows.
  const cases = [
    ['other', 'other 9'],
    ['our idea', 'our  9|idea 12'],
    ['our plans', 'our  9|plans 12'],
    ['our new plan', 'our new  9|plan 12'],
    ['X our plan', 'X our  9|plan 12'],
  ] as const;
  for (const [typed, expected] of cases) {
    const body = parseElement(`<p:txBody><a:p>${run('our ', 9)}${run('plan', 12)}</a:p></p:txBody>`);
    typeText(body, typed);
    const runs = elements(elements(body, 'p')[0]!, 'r');
    const told = runs.map(
      each => `${walk(each, 't').map(textContent).join('')} ${attribute(first(each, 'rPr'), 'sz')}`,
    );
    assert.equal(told.join('|'), expected);
  }
});
