/*
 * Checks rounding, units and the locale's decimal sign in file sizes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fileSize } from './file-size.ts';

test('sizes are told as people say them', () => {
  // Decimals appear only from GB up and below 100, so 1.5 KB becomes 2 KB.
  const cases: [bytes: number, locale: string, text: string][] = [
    [1023, 'en', '1,023 bytes'],
    [1536, 'en', '2 KB'],
    [1.44 * 2 ** 30, 'en', '1.4 GB'],
    [1.44 * 2 ** 30, 'de', '1,4 GB'],
    [150 * 2 ** 30, 'en', '150 GB'],
  ];
  for (const [bytes, locale, text] of cases) assert.equal(fileSize(bytes, locale), text);
});
