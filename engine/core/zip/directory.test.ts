/*
 * Zips the same bytes under two names to check that the directory's compression-ratio limit spares
 * pictures only.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { zipSync } from 'fflate';
import { readZipDirectory } from './directory.ts';

test('texts that unpack to more than any document has are refused, a white page as a bitmap isn’t', () => {
  const white = new Uint8Array(40 * 2 ** 20).fill(255);
  const read = (name: string) => readZipDirectory(zipSync({ [name]: [white, { level: 1 }] }));
  assert.equal(read('word/media/scan.bmp').length, 1);
  // These bytes just passed as a picture, so it's the ratio that fails here, not the total size.
  assert.throws(() => read('word/document.xml'), /which no document does/);
});
