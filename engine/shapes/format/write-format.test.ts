/*
 * Checks `writeFormat` by applying several changes in a row to one small element and comparing the
 * serialized markup after them. Each test relies on the state its earlier writes left behind, so
 * the order of the calls is part of what is tested. The last test also reads the written value
 * back through the ordinary XML parser.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement, parseLossless } from '#core/lossless/parse.ts';
import { descendants } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { readPictureRoom } from './picture-room.ts';
import { writeFormat } from './write-format.ts';

test('letters get a body bit by bit, and lie flat no longer', () => {
  const shape = first(
    parseLossless('<p:sp><p:spPr/><p:txBody><a:bodyPr><a:flatTx/></a:bodyPr><a:p/></p:txBody></p:sp>'),
  )!;
  writeFormat(shape, { textThreeD: { extrusionHeightEmu: 12_700 } });
  // The extrusion written before must survive this second change. A circle of 6 by 6 points is
  // what the format assumes for a bevel, so the element is expected without attributes.
  writeFormat(shape, { textThreeD: { bevelTop: { preset: 'circle', widthPt: 6, heightPt: 6 } } });
  const text = serialize(shape);
  // The empty `spPr` shows that the settings went to the letters and not to the shape.
  assert.match(text, /<p:spPr\/>.*<a:sp3d extrusionH="12700"><a:bevelT\/><\/a:sp3d><\/a:bodyPr>/);
  assert.doesNotMatch(text, /flatTx/);
  writeFormat(shape, { textThreeD: null });
  assert.doesNotMatch(serialize(shape), /sp3d|scene3d/);
});

test('the picture that fills a shape is repeated, and fills it once again; a new crop counts from the whole frame', () => {
  const filled =
    '<p:sp><p:spPr><a:blipFill><a:blip/><a:stretch><a:fillRect l="5"/></a:stretch></a:blipFill></p:spPr></p:sp>';
  const shape = parseElement(filled);
  const fill = () => /<a:blip\/>(.*)<\/a:blipFill>/.exec(serialize(shape))![1];
  // Half of the width becomes 50000, and the old `l="5"` of the `fillRect` has to go.
  writeFormat(shape, { imageCrop: { left: 0.5, top: 0, right: 0, bottom: 0 } });
  assert.equal(fill(), '<a:srcRect l="50000"/><a:stretch><a:fillRect/></a:stretch>');
  // Offsets are written as given, while scales turn into thousandths of a percent: 0.5 becomes
  // 50000. The crop stays when the tile replaces the stretch.
  writeFormat(shape, { imageTile: { tx: 0, ty: 12_700, sx: 0.5, sy: 1, flip: 'x', algn: 'ctr' } });
  assert.equal(
    fill(),
    '<a:srcRect l="50000"/><a:tile tx="0" ty="12700" sx="50000" sy="100000" flip="x" algn="ctr"/>',
  );
  writeFormat(shape, { imageTile: null });
  assert.equal(fill(), '<a:srcRect l="50000"/><a:stretch><a:fillRect/></a:stretch>');
});

test('a changed picture remembers the room of the one before it in its file', () => {
  const pictureRoom = { width: 480, height: 360, given: { width: 270, height: 360 } };
  const picture = parseElement('<p:pic><p:nvPicPr><p:cNvPr id="2" name=""/></p:nvPicPr></p:pic>');
  const known = () => readPictureRoom(descendants(parseXmlText(serialize(picture)), 'cNvPr')[0]);
  writeFormat(picture, { pictureRoom });
  assert.deepEqual(known(), pictureRoom);
  writeFormat(picture, { pictureRoom: null });
  // Taking the room away must not leave an empty list behind.
  assert.doesNotMatch(serialize(picture), /extLst/);
});
