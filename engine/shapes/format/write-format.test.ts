import assert from 'node:assert/strict';
import { test } from 'node:test';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { writeFormat } from './write-format.ts';

test('letters get a body bit by bit, and lie flat no longer', () => {
  const shape = first(
    parseLossless('<p:sp><p:spPr/><p:txBody><a:bodyPr><a:flatTx/></a:bodyPr><a:p/></p:txBody></p:sp>'),
  )!;
  writeFormat(shape, { textThreeD: { extrusionHeightEmu: 12_700 } });
  writeFormat(shape, { textThreeD: { bevelTop: { preset: 'circle', widthPt: 6, heightPt: 6 } } });
  const text = serialize(shape);
  assert.match(text, /<p:spPr\/>.*<a:sp3d extrusionH="12700"><a:bevelT\/><\/a:sp3d><\/a:bodyPr>/);
  assert.doesNotMatch(text, /flatTx/);
  writeFormat(shape, { textThreeD: null });
  assert.doesNotMatch(serialize(shape), /sp3d|scene3d/);
});
