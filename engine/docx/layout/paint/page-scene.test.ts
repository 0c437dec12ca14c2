import assert from 'node:assert/strict';
import { test } from 'node:test';
import { floating, pagesOf, paragraph } from '#test-support/documents/small-pages.ts';

test('text turns in space with its box', () => {
  const camera = '<a:scene3d><a:camera prst="isometricRightUp"/></a:scene3d></wps:spPr>';
  const content = `<wps:txbx><w:txbxContent>${paragraph('inside')}</w:txbxContent></wps:txbx>`;
  const body = `<w:p>${floating(80, 40, 'wrapNone', { content }).replace('</wps:spPr>', camera)}</w:p>`;
  const { primitives } = pagesOf(body).scene(0);
  const [box, text] = primitives.filter(each => each.kind === 'path' || each.kind === 'text');
  assert.ok(box?.transform && text?.kind === 'text' && text.transform);
  const looks = [box.transform, text.transform].map(({ rotation, skew, scaleX }) => [rotation, skew, scaleX]);
  assert.deepEqual(
    looks[0]!.map(value => value!.toFixed(3)),
    looks[1]!.map(value => value!.toFixed(3)),
  );
  assert.ok(looks[0]![0]! < -20, 'the right side goes up');
});

test('a line that a person ends is painted as wide as its letters', () => {
  const { primitives } = pagesOf('<w:p><w:r><w:t>Ann</w:t><w:br/><w:t>Bonn</w:t></w:r></w:p>').scene(0);
  const texts = primitives.flatMap(each => (each.kind === 'text' ? [[each.text, each.layoutWidth]] : []));
  assert.deepEqual(texts, [
    ['Ann', 15],
    ['Bonn', 20],
  ]);
});
