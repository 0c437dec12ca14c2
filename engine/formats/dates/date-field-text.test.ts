/*
 * Checks that the offered dates follow the region and that types with equal text appear once.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dateFieldChoices } from './date-field-text.ts';

test('dates of slides are offered as the region writes them, each once', () => {
  // Types 3 and 4 look alike; `datetime4` stays because it is the field's own. Month 3 is April.
  const offered = (language: string) =>
    dateFieldChoices(language, new Date(2026, 3, 3, 21, 4), 'datetime4').slice(0, 3);
  assert.deepEqual(offered('de-DE'), [
    { value: 'datetime1', label: '03.04.2026' },
    { value: 'datetime2', label: 'Freitag, 3. April 2026' },
    { value: 'datetime4', label: '3. April 2026' },
  ]);
  assert.equal(offered('en-US')[0]!.label, '4/3/2026');
});
