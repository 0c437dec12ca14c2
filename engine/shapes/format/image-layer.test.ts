/*
 * Replaces the image of a picture element several times through `writeFormat` and follows which
 * relationship is remembered as the original.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { child } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { writeFormat } from '#shapes/format/write-format.ts';
import { originalPictureId } from './image-layer.ts';

test('whatever is made of a picture’s pixels, there is a way back to the first one', () => {
  const stored =
    '<p:pic><p:blipFill><a:blip r:embed="rId2"><a:grayscl/></a:blip></p:blipFill><p:spPr/></p:pic>';
  const picture = parseElement(stored);
  // The first image written gets rId3, the next rId4.
  let made = 2;
  const writing = { picture: () => ({ relationshipId: `rId${++made}` }) };
  const image = { imageData: 'AA==', keepsOriginal: true };
  const original = () =>
    originalPictureId(child(child(parseXmlText(serialize(picture)), 'blipFill'), 'blip'));
  writeFormat(picture, { image }, writing);
  // The second change must keep rId2 as the original, not the rId3 that it replaces.
  writeFormat(picture, { image }, writing);
  assert.match(serialize(picture), /<a:blip r:embed="rId4"><a:grayscl\/><a:extLst>/);
  assert.equal(original(), 'rId2');
  writeFormat(picture, { originalImage: true });
  // Going back leaves no trace: the text is the stored one to the letter, with the gray effect
  // kept.
  assert.equal(serialize(picture), stored);
  // Without `keepsOriginal` a new image has nothing to go back to.
  writeFormat(picture, { image: { imageData: 'AA==' } }, writing);
  assert.equal(original(), undefined);
});
