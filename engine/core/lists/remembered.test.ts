/*
 * Shows that a result is reused either by logging each run of the wrapped function or by comparing
 * result objects, which strict `equal` tells apart by identity even when their fields match.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { remembered, rememberedOnceFrozen, rememberedPairs } from './remembered.ts';

test('results are made once for each record, also where there is none', () => {
  const asked: string[] = [];
  const lengthOf = remembered(({ text }: { readonly text: string }, by: string) => {
    asked.push(by);
    // The empty text gives 0 and so `undefined`, a result that only `has` can tell from a missing
    // one.
    return text.length || undefined;
  });
  const [long, empty] = [{ text: 'abc' }, { text: '' }];
  assert.deepEqual([lengthOf(long, 'a'), lengthOf(empty, 'b')], [3, undefined]);
  assert.deepEqual([lengthOf(long, 'c'), lengthOf(empty, 'd')], [3, undefined]);
  assert.deepEqual(asked, ['a', 'b']);
});

test('what is still written into is looked at anew', () => {
  const countOf = rememberedOnceFrozen((list: number[]) => ({ count: list.length }));
  const list = [1];
  countOf(list);
  list.push(2);
  assert.equal(countOf(list).count, 2);
  // Arguments run left to right, so the list is already frozen at the second call, which finds the
  // first one's object.
  assert.equal(countOf(Object.freeze(list) as number[]), countOf(list));
});

test('a record has a result for each value that it is asked about with', () => {
  const joined = rememberedPairs((list: readonly string[], sign: string) => ({ text: list.join(sign) }));
  const list = ['a', 'b'];
  assert.deepEqual([joined(list, '-').text, joined(list, '+').text], ['a-b', 'a+b']);
  assert.equal(joined(list, '-'), joined(list, '-'));
  // A copy with equal items is another key.
  assert.notEqual(joined([...list], '-'), joined(list, '-'));
});
