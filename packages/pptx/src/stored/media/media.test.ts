/*
 * Checks how pictures are recognised, measured, stored in a package and cropped to a slot. The
 * picture bytes are handwritten headers without image data, and the slides are small markup
 * strings or a generated package. Only the storage test changes shared state: its steps work on
 * one map of parts, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { addMediaPart, addMediaRelationshipFromParts } from '#pptx/stored/media/add-media.ts';
import { computeCoverSrcRect, shapeOwnsImageEmbed, writeSrcRect } from '#pptx/stored/media/crop.ts';
import { detectImageExtension, readRawImageDimensions } from '#pptx/stored/media/picture-size.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * Each character becomes one byte, so the strings must stay within `\xff`; a higher code would be
 * cut to its low eight bits.
 */
const bytes = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0));
const svg = (attributes: string) => bytes(` <svg xmlns="u" ${attributes}></svg>`);

test('formats and sizes are read from the first bytes', () => {
  // Byte order and offsets differ by format. PNG holds 256 as `00 00 01 00`, while GIF puts the
  // low byte first. JPEG gives the height, 7, before the width, 9. WebP stores sizes less one, so
  // 9 and 19 mean 10 and 20. For SVG, 2in is 192 pixels, and the view box's 100 to 50 makes the
  // height 96.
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
  assert.equal(detectImageExtension(bytes('\xff\xd8\xff')), undefined);
});

test('one picture is stored once, unless a film uses it', () => {
  const parts = readPackage(slideFile(['', '']));
  const [one, two] = ['/ppt/slides/slide1.xml', '/ppt/slides/slide2.xml'];
  const picture = { bytes: bytes('GIF89a'), extension: 'jpg', contentType: 'image/jpeg' };
  const share = { shareIdentical: true };
  const id = addMediaPart(parts, one, picture, share);
  assert.equal(addMediaPart(parts, one, picture, share), id);
  // Sharing reaches across slides, and the spelling `jpeg` instead of `jpg` doesn't lead to a
  // second part.
  addMediaPart(parts, two, { ...picture, extension: 'jpeg' }, share);
  // A function, because the parts must be listed afresh after each step.
  const media = () => [...parts.keys()].filter(name => name.startsWith('/ppt/media/'));
  assert.equal(media().length, 1);
  addRelationship(parts, two, RELATIONSHIP_TYPE.video, media()[0]!);
  addRelationship(parts, two, RELATIONSHIP_TYPE.video, '/ppt/media/x.mp4');
  // One id has to serve both slides, though the second has gained more relationships than the
  // first by now.
  assert.equal(addMediaRelationshipFromParts(parts, [one, two], picture), 'rId5');
  assert.equal(media().length, 2);
});

test('a picture is cropped to fill its shape', () => {
  // The picture's ratio is 4 and the slot's is 1, so each side loses (4 - 1) / (2 * 4) = 0.375 of
  // the width.
  assert.deepEqual(computeCoverSrcRect(400, 100, 100, 100), { l: 37_500, t: 0, r: 37_500, b: 0 });
  // The share rounds to 50,000 per side, which would leave nothing of the picture; the cap keeps a
  // sliver.
  assert.equal(computeCoverSrcRect(1, 1_000_000, 5, 5).t, 49_999);
  // The blip has a child and an end tag, so a new crop must go after the whole element, not after
  // its start tag.
  const pic = (crop: string) =>
    `<p:pic><p:nvPicPr><p:cNvPr id="4" name=""/></p:nvPicPr><p:blipFill><a:blip r:embed="rId2"><a:extLst/></a:blip>${crop}<a:stretch/></p:blipFill></p:pic>`;
  const slide = (crop: string) =>
    `<p:sld xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><p:cSld><p:spTree>${pic(crop)}</p:spTree></p:cSld></p:sld>`;
  const crop = { l: 5, t: 0, r: 5, b: 0 };
  const cropped = slide('<a:srcRect l="5" r="5"/>');
  assert.equal(writeSrcRect(slide(''), 4, crop), cropped);
  // The old crop is replaced as a whole: its `t` doesn't survive, and edges of 0 aren't written.
  assert.equal(writeSrcRect(slide('<a:srcRect t="9"></a:srcRect>'), 4, crop), cropped);
  assert.equal(writeSrcRect(cropped, 5, crop), cropped);
  assert.equal(shapeOwnsImageEmbed(cropped, pic(''), 'rId2'), true);
  // The slide now embeds the picture twice and the shape once, so replacing it would affect
  // another place.
  assert.equal(shapeOwnsImageEmbed(cropped + pic(''), pic(''), 'rId2'), false);
});
