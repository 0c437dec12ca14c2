/*
 * Checks that a changed outline is written into diagram data without losing what belongs to the
 * items that stay. One test goes through the whole way from items to XML and back; the other
 * checks just the pairing of old and new lines on which this rests.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { type DiagramItem, diagramItems, withItems } from './diagram-items.ts';
import { diagramData } from './new-data.ts';
import { pairedItems } from './paired-items.ts';

const items = (...texts: string[]): DiagramItem[] =>
  texts.map(text => ({ level: /^\t*/.exec(text)![0].length, text: text.trim() }));
const made = { lang: 'en-US', layoutId: 'x', category: 'list', drawing: 'rId1' };

test('items that stay keep what their file says of them, also with another text', () => {
  // The bold run and the shape of an item named "gone" are put in by hand, one to survive the edit
  // and one to be dropped.
  const before = diagramData(items('One', '\tTwo', 'Three'), made)
    .replace('<a:rPr lang="en-US"/><a:t>Two', '<a:rPr lang="en-US" b="1"/><a:t>Two')
    .replace(
      '</dgm:ptLst>',
      '<dgm:pt modelId="9" type="pres"><dgm:prSet presAssocID="gone"/></dgm:pt></dgm:ptLst>',
    );
  const after = withItems(before, items('New', 'One', '\t2', 'Four', 'Three'), { lang: 'en-US' });
  assert.deepEqual(diagramItems(parseXmlText(after)), items('New', 'One', '\t2', 'Four', 'Three'));
  assert.match(after, /b="1"\/><a:t>2<\/a:t>/);
  assert.doesNotMatch(after, /modelId="9"/, 'a shape without its item goes');
  // The pattern can't run past another `modelId`, so it finds the id of the very point that holds
  // the text.
  const idOf = (data: string, text: string) =>
    new RegExp(`modelId="([^"]*)"(?:(?!modelId).)*<a:t>${text}<`).exec(data)?.[1];
  assert.equal(idOf(after, 'Three'), idOf(before, 'Three'));
});

test('an edited outline is compared line by line', () => {
  const pairs = (old: string, next: string) =>
    [...pairedItems([...old], [...next])].map(pair => pair.join('')).join(' ');
  const cases: readonly [old: string, next: string, pairs: string][] = [
    ['abc', 'abc', '00 11 22'],
    ['abc', 'axc', '00 11 22'],
    ['abc', 'ac', '00 12'],
    ['ac', 'abc', '00 21'],
    ['', 'ab', ''],
    ['ab', '', ''],
    ['ab', 'xy', '00 11'],
  ];
  for (const [old, next, expected] of cases) assert.equal(pairs(old, next), expected, `${old} ${next}`);
});
