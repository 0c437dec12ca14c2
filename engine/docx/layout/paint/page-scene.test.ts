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

test('shaded lines that follow each other show no paper between them on a screen', () => {
  const shaded = (text: string) =>
    `<w:p><w:pPr><w:shd w:val="clear" w:fill="4472C4"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const body = shaded('one</w:t><w:br/><w:t>two') + shaded('three') + paragraph('plain');
  const boxes = pagesOf(body)
    .scene(0)
    .primitives.filter(each => each.kind === 'rect');
  const reach = boxes.map(({ y, height }, at) => y + height - (boxes[at + 1]?.y ?? y + height));
  assert.deepEqual(reach, [0.75, 0.75, 0]);
});
