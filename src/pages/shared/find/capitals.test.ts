/*
 * Runs `inCapitalsOf` through a table of found word, typed replacement and expected result.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inCapitalsOf } from './capitals.ts';

test('what is typed in small letters takes over the capitals of a defined term', () => {
  // A single letter such as "A" counts as a first capital, not as all capitals, so "the" becomes
  // "The".
  const cases = [
    ['Supplier', 'provider', 'Provider'],
    ['SUPPLIER', 'provider', 'PROVIDER'],
    ['supplier', 'provider', 'provider'],
    ['supplier', 'Provider', 'Provider'],
    ['A', 'the', 'The'],
    ['Berlin', '[town]', '[town]'],
  ] as const;
  for (const [found, typed, put] of cases) assert.equal(inCapitalsOf(found, typed), put, found);
});
