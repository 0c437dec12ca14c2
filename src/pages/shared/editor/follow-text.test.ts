/*
 * Checks how a place in a text is found again after somebody else's change, first for caret
 * offsets, then for paragraph indexes. In the caret cases the bar marks the place in both versions
 * and is taken out before the call.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { followOffset, followParagraph } from './follow-text.ts';

test('a caret stays at its letter when others change the text around it', () => {
  const cases: readonly (readonly [string, string])[] = [
    ['one |two', 'one |two three'],
    ['one |two', 'zero one |two'],
    ['one tw|o', 'one and tw|o'],
    ['one b|ig three', 'one |three'],
    ['|', '|new'],
  ];
  for (const [old, now] of cases)
    assert.equal(
      followOffset(old.replace('|', ''), now.replace('|', ''), old.indexOf('|')),
      now.indexOf('|'),
      old,
    );
});

test('a caret stays in its paragraph when others come, go and change', () => {
  const old = ['a', 'b', '', 'c', 'd', 'e'];
  // Each row holds the new paragraphs, the old index and the wanted one. In the fourth, 'c' is
  // gone and the empty line is skipped, so 'b', now at 2, gives 2 + 3 - 1 = 4.
  const cases: readonly (readonly [readonly string[], number, number])[] = [
    [['new', ...old], 3, 4],
    [['a', 'b', '', 'c!', 'd', 'e'], 3, 3],
    [['x', 'a', 'b', '', 'c', 'd', 'e!'], 3, 4],
    [['x', 'a', 'b', '', 'c!', 'd', 'e!'], 3, 4],
    [['a!', 'e!'], 4, 1],
    [[''], 5, 0],
  ];
  for (const [now, index, wanted] of cases)
    assert.equal(followParagraph(old, now, index), wanted, now.join());
});
