/*
 * Checks that the kind of a picture is read from its first bytes, that unknown bytes are refused,
 * and that SVG needs a real svg root element.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pictureFillImage } from './picture-data.ts';

test('pictures of every kind that a person may pick are taken for what their bytes say', () => {
  for (const [bytes, contentType, extension] of [
    ['\x89PNG', 'image/png', 'png'],
    ['BM\x46\0\0\0\0\0\0\0', 'image/bmp', 'bmp'],
    ['II\xbc\x01\x20\0\0\0', 'image/vnd.ms-photo', 'wdp'],
    ['II*\0\x08\0\0\0', 'image/tiff', 'tiff'],
  ] as const) {
    // The declared type is wrong for every row, so a right answer can only come from the bytes.
    const picture = pictureFillImage(btoa(bytes), 'image/gif');
    assert.deepEqual([picture.contentType, picture.extension], [contentType, extension]);
  }
  assert.throws(() => pictureFillImage(btoa('hello'), 'image/png'), /image type/);
  for (const [text, isDrawing] of [
    ['<svg xmlns="http://www.w3.org/2000/svg"/>', true],
    [
      '<?xml version="1.0"?>\n<!-- a > b -->\n<!DOCTYPE svg PUBLIC "x" "y" [<!ENTITY a "b">]>\n<s:svg/>',
      true,
    ],
    ['<!DOCTYPE html><html><svg/></html>', false],
    ['<?xml version="1.0"?><html/>', false],
  ] as const) {
    // The last text passes the first look by its XML declaration and fails only on its root
    // element.
    const read = () => pictureFillImage(btoa(text), 'image/svg+xml').extension;
    if (isDrawing) assert.equal(read(), 'svg', text);
    else assert.throws(read, /image type/, text);
  }
});
