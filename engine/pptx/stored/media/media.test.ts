/*
 * Checks format detection and header sizes on handwritten bytes, then the sharing of stored
 * pictures on a package with two slides. The second test is one sequence: each call builds on the
 * parts and relationships that the earlier ones left in `parts`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { addMediaPart } from '#pptx/stored/media/add-media.ts';
import { detectImageExtension, readRawImageDimensions } from '#pptx/stored/media/picture-size.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * Each character becomes one byte, so escapes up to `\xff` stand for raw header bytes.
 */
const bytes = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0));
const svg = (attributes: string) => bytes(` <svg xmlns="u" ${attributes}></svg>`);

test('formats and sizes are read from the first bytes', () => {
  // Undefined marks a known format whose size can't be read. The second PNG has a width with its
  // top bit set, which reads as negative. In the SVGs, 2in is 192 pixels and the view box of 100
  // by 50 makes the height 96; a percentage counts as no width.
  const pictures: [string, Uint8Array, [number, number] | undefined][] = [
    ['png', bytes('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x01\0\0\0\0\x02'), [256, 2]],
    ['png', bytes('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\x80\0\0\0\0\0\0\x02'), undefined],
    ['gif', bytes('GIF89a\x03\0\x04\0'), [3, 4]],
    ['gif', bytes('GIF89a\0\0\x04\0'), undefined],
    ['jpeg', bytes('\xff\xd8\xff\xe0\0\x04ab\xff\xc2\0\x0b\x08\0\x07\0\x09\x01\x01\x11\0'), [9, 7]],
    ['jpeg', bytes('\xff\xd8\xff\xe0\0\x04ab\xff\xc2\0\x0b\x08'), undefined],
    ['webp', bytes('RIFF\0\0\0\0WEBPVP8X\x0a\0\0\0\0\0\0\0\x09\0\0\x13\0\0'), [10, 20]],
    ['webp', bytes('RIFF\0\0\0\0WEBPVP8L\x05\0\0\0\x2f\0\x40\0\0\0'), [1, 2]],
    ['svg', svg('width="2in" viewBox="0 0 100 50"'), [192, 96]],
    ['svg', svg('width="100%" viewBox="0,0,30 20"'), [30, 20]],
    ['svg', svg('width="1"'), undefined],
  ];
  for (const [format, picture, size] of pictures) {
    assert.equal(detectImageExtension(picture), format);
    const read = readRawImageDimensions(picture, format);
    assert.deepEqual(read && [read.width, read.height], size, format);
  }
  // The JPEG signature alone is not enough; detection wants a fourth byte.
  assert.equal(detectImageExtension(bytes('\xff\xd8\xff')), undefined);
});

test('one picture is stored once, unless a film uses it', () => {
  const parts = readPackage(slideFile(['', '']));
  const [one, two] = ['/ppt/slides/slide1.xml', '/ppt/slides/slide2.xml'];
  const picture = { bytes: bytes('GIF89a'), extension: 'jpg', contentType: 'image/jpeg' };
  const share = { shareIdentical: true };
  const id = addMediaPart(parts, one, picture, share);
  // The same slide gets its existing relationship back, not a second one to the same part.
  assert.equal(addMediaPart(parts, one, picture, share), id);
  // `jpeg` and `jpg` count as one format, so the second slide links to the part already stored.
  addMediaPart(parts, two, { ...picture, extension: 'jpeg' }, share);
  const media = () => [...parts.keys()].filter(name => name.startsWith('/ppt/media/'));
  assert.equal(media().length, 1);
  // Once a video relationship leads to the picture's part, it may not be shared, and the next add
  // stores a second copy.
  addRelationship(parts, two, RELATIONSHIP_TYPE.video, media()[0]!);
  addRelationship(parts, two, RELATIONSHIP_TYPE.video, '/ppt/media/x.mp4');
  addMediaPart(parts, one, picture, share);
  assert.equal(media().length, 2);
});
