/*
 * Checks that outline text and diagram items turn into each other, and that indenting keeps the
 * selection on the same characters, with literal strings and no page.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { indented, outlineItems, outlineText } from './outline-text.ts';

test('lines of text are items, none more than one level below the last', () => {
  // `Two` has three tabs but follows a line on level 0, so it is capped at level 1.
  const items = outlineItems('\tOne\n\t\t\tTwo\n\n  Three \nFour', [
    { level: 0, text: 'Four', type: 'asst' },
  ]);
  assert.deepEqual(items, [
    { level: 0, text: 'One' },
    { level: 1, text: 'Two' },
    { level: 0, text: 'Three' },
    { level: 0, text: 'Four', type: 'asst' },
  ]);
  assert.equal(outlineText(items), 'One\n\tTwo\nThree\nFour');
  // An item without text is written as a dash, so its line isn't dropped as blank and reads back
  // as an empty text.
  assert.deepEqual(outlineItems(outlineText([{ level: 0 }])), [{ level: 0, text: '' }]);
});

test('Tab moves the lines of the selection, and the selection along with them', () => {
  /** `|` stands at both ends of the selection. */
  const edit = (marked: string, isDown: boolean) => {
    const [before = '', inside = '', after = ''] = marked.split('|');
    const start = before.length;
    const next = indented({ text: before + inside + after, start, end: start + inside.length }, isDown);
    return `${next.text.slice(0, next.start)}|${next.text.slice(next.start, next.end)}|${next.text.slice(next.end)}`;
  };
  // In the first case both ends stand at 3, and the tab put before `b` moves them to 4.
  const cases: readonly [before: string, isDown: boolean, after: string][] = [
    ['a\nb||c\nd', true, 'a\n\tb||c\nd'],
    ['a|b\nc|d\ne', true, '\ta|b\n\tc|d\ne'],
    ['\ta||b', false, 'a||b'],
    ['a\n||b', false, 'a\n||b'],
    ['||', true, '\t||'],
  ];
  for (const [before, isDown, after] of cases) assert.equal(edit(before, isDown), after, before);
});
