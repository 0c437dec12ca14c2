/*
 * Builds small documents around a JPEG of 40 by 30 pixels whose orientation mark has it shown as
 * 30 by 40. Each case puts other frames around the first photo and checks whether its bytes were
 * turned; a second photo in a wide frame must stay untouched every time.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import sharp from 'sharp';
import { OfficePackage } from '#core/package/office-package.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { jpegOrientation, jpegPixelSize } from '#painting/pictures/jpeg-header.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { withUprightPhotos } from './upright-photos.ts';

test('photos that lie on their side in frames for upright ones are stored upright, and all others as they were', async () => {
  const photo = new Uint8Array(
    await sharp({ create: { width: 40, height: 30, channels: 3, background: 'red' } })
      .jpeg()
      .withMetadata({ orientation: 6 })
      .toBuffer(),
  );
  // `frame` completes the opening tag, so it starts with ">" or with attributes such as a
  // rotation.
  const picture = (frame: string, cut = '') =>
    `<w:p><w:r><w:drawing><pic:pic xmlns:pic="p" xmlns:a="a"><pic:blipFill><a:blip r:embed="rId1"/>${cut}</pic:blipFill><pic:spPr><a:xfrm ${frame}</a:xfrm></pic:spPr></pic:pic></w:drawing></w:r></w:p>`;
  const upright = picture('><a:ext cx="300" cy="400"/>');
  // The cut frame counts as upright because half the height is shown: 300 × 0.5 / 200 = 0.75, the
  // same as 30 / 40. One use that doesn't fit, be it a rotated frame or a blip outside a picture,
  // keeps the photo as it was for all its uses.
  const cases: [body: string, isTurned: boolean][] = [
    [upright, true],
    // The lower half of it.
    [picture('><a:ext cx="300" cy="200"/>', '<a:srcRect t="50000"/>'), true],
    [picture('><a:ext cx="400" cy="300"/>'), false],
    [upright + picture('rot="5400000"><a:ext cx="400" cy="300"/>'), false],
    [`${upright}<a:blip xmlns:a="a" r:embed="rId1"/>`, false],
  ];
  const other = picture('><a:ext cx="400" cy="300"/>').replace('rId1', 'rId2');
  for (const [body, isTurned] of cases) {
    const file = wordFile(body + other, {
      'word/media/a.jpeg': photo,
      'word/media/b.jpeg': photo,
      'word/_rels/document.xml.rels': relationships({
        rId1: ['image', 'media/a.jpeg'],
        rId2: ['image', 'media/b.jpeg'],
      }),
    });
    // The record serves only as a key for photos already turned, so an empty object will do, and a
    // new one each time carries nothing over.
    const saved = await withUprightPhotos({} as DocumentRecord, file);
    const parts = new OfficePackage(wholeOf(saved));
    const stored = parts.bytes('word/media/a.jpeg');
    assert.deepEqual(parts.bytes('word/media/b.jpeg'), photo);
    // When nothing is turned the very same content comes back, not an equal copy.
    assert.deepEqual([jpegOrientation(stored), saved === file], isTurned ? [1, false] : [6, true], body);
    assert.deepEqual(jpegPixelSize(stored), { width: 30, height: 40 });
  }
});
