/*
 * Stores each typed text and shows the stored form again, in an American and a German region, then
 * checks that texts of the wrong sort throw a `UserFacingError`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { UserFacingError } from '#types/errors.ts';
import { shownProperty, storedProperty } from './custom-values.ts';

test('properties are written as the region does, and what isn’t one is named', () => {
  // Kind, typed text, region, stored form, shown form. The last can differ from the typed one:
  // `1,234` comes back without its grouping.
  const cases = [
    ['r8', '1,234', 'en-US', '1234', '1234'],
    ['r8', '1.234,5', 'de-DE', '1234.5', '1234,5'],
    ['i4', '7', 'en-US', '7', '7'],
    ['filetime', '1/31/2026', 'en-US', '2026-01-31T00:00:00Z', '1/31/2026'],
    ['filetime', '31.1.2026', 'de-DE', '2026-01-31T00:00:00Z', '31.1.2026'],
    ['filetime', '2026-01-31', 'en-US', '2026-01-31T00:00:00Z', '1/31/2026'],
    ['bool', 'yes', 'en-US', 'true', 'Yes'],
    ['lpwstr', '1,2', 'en-US', '1,2', '1,2'],
  ] as const;
  for (const [kind, typed, region, stored, shown] of cases) {
    assert.equal(storedProperty(kind, typed, region), stored);
    assert.equal(shownProperty(kind, stored, region), shown);
  }
  // A number kind refuses `1/31/2026` although it parses, because it parses as a date.
  for (const [kind, typed] of [
    ['r8', '5 kg'],
    ['r8', '1/31/2026'],
    ['filetime', '5'],
    ['bool', 'maybe'],
  ] as const)
    assert.throws(() => storedProperty(kind, typed, 'en-US'), UserFacingError, typed);
});
