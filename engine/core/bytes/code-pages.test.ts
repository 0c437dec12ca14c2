/*
 * Checks decoding by page number, where an unknown number falls back to windows-1252, and lookup
 * by label, where an unknown label throws.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { decodeCodePage, textDecoderFor } from './code-pages.ts';

test('bytes are read by their code page, and by that of Western Windows where theirs is unknown', () => {
  const cases = [
    [[0x80, 0x93, 0x81, 0xe9], 1252, '€“\x81é'],
    [[0x93, 0xfa], 932, '日'],
    [[0xcf, 0xf0], 1251, 'Пр'],
    [[0xe9, 0x96], 4711, 'é–'],
  ] as const;
  // 4711 has no label, so its bytes must come out as windows-1252.
  for (const [bytes, page, text] of cases) assert.equal(decodeCodePage(Uint8Array.from(bytes), page), text);
  assert.equal(textDecoderFor('latin1').encoding, 'windows-1252');
  assert.throws(() => textDecoderFor('windows-4711'), RangeError);
});
