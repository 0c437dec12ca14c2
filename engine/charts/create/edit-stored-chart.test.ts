import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { slideFile } from '#test-support/office-file.ts';
import { editStoredChart } from './edit-stored-chart.ts';
import { chartType, newChart } from './new-chart.ts';

const part = 'ppt/charts/chart1.xml';

function storedChart() {
  const parts = new StagedParts(new OfficePackage(slideFile([''])));
  const cells = () => undefined;
  const root = newChart({ form: 'column', series: [{ values: '{1,2}' }], cells, hasGround: false });
  parts.add(part, serialize(root), chartType);
  const edit = (change: ChartEdit) =>
    editStoredChart({ parts, owner: 'ppt/slides/slide1.xml', part }, change, { cells });
  return { parts, edit };
}

test('a picture goes from the file with the last fill that showed it', () => {
  const { parts, edit } = storedChart();
  const picture = parts.add('ppt/media/image1.png', new Uint8Array([1]), 'image/png');
  const id = parts.relate(part, 'image', picture);
  const text = serialize(first(parts.write(part))!).replace(
    '<c:spPr>',
    `<c:spPr><a:blipFill><a:blip r:embed="${id}"/></a:blipFill>`,
  );
  parts.take(part, new TextEncoder().encode(text));
  edit({ elements: { title: { text: 'Sales' } } });
  assert.ok(parts.has(picture));
  edit({ elements: { title: { fill: { type: 'none' } } } });
  assert.ok(!parts.has(picture));
});

test('another text in a shape on a chart looks as the one before', () => {
  const { parts, edit } = storedChart();
  edit({ draw: 'textBox' });
  const shapes = parts.related(part, 'chartUserShapes')!;
  const own = serialize(first(parts.write(shapes))!).replace(/<a:rPr [^>]*\/>/, '<a:rPr sz="1800" b="1"/>');
  parts.take(shapes, new TextEncoder().encode(own));
  edit({ elements: { 'drawing:0': { text: 'Best\nyear' } } });
  assert.equal(serialize(first(parts.read(shapes))!).match(/<a:rPr sz="1800" b="1"\/>/g)?.length, 2);
});

test('a shape of fixed size on a chart can be made larger', () => {
  const { parts, edit } = storedChart();
  edit({ draw: 'rect' });
  const shapes = parts.related(part, 'chartUserShapes')!;
  const fixed = serialize(first(parts.write(shapes))!)
    .replaceAll('relSizeAnchor', 'absSizeAnchor')
    .replace(/<cdr:to>.*<\/cdr:to>/, '<cdr:ext cx="9000" cy="9000"/>');
  parts.take(shapes, new TextEncoder().encode(fixed));
  edit({ elements: { 'drawing:0': { place: { x: 0.1, y: 0.2, w: 0.5, h: 0.25 } } } });
  const stored = serialize(first(parts.read(shapes))!);
  assert.match(stored, /<cdr:relSizeAnchor[^>]*><cdr:from>.*<cdr:to><cdr:x>0.6<\/cdr:x><cdr:y>0.45</);
  assert.doesNotMatch(stored, /absSizeAnchor|cdr:ext/);
});
