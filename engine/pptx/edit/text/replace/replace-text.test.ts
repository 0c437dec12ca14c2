/*
 * Runs `shape.text` operations on a one-slide deck built in memory and checks the markup that the
 * slide holds afterwards. By default the stored body is a bold, centred headline followed by a
 * bullet item, different enough to show which of them a new paragraph took as its model. Runs that
 * state a look are matched by style and bare text by its words; the cases cover both ways, and run
 * properties handed over as markup.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { TextRun } from './text-runs.ts';

const head =
  '<a:p><a:pPr algn="ctr"><a:buNone/></a:pPr><a:r><a:rPr sz="3200" b="1"/><a:t>Head</a:t></a:r></a:p>';
const item = '<a:p><a:pPr><a:buChar char="•"/></a:pPr><a:r><a:rPr sz="1800"/><a:t>Item</a:t></a:r></a:p>';

function replaced(runs: readonly TextRun[], stored = head + item): string {
  const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/>${stored}</p:txBody></p:sp>`;
  const builder = PptxBuilder.fromBuffer(slideFile([shape]));
  runBatch(builder, [{ type: 'shape.text', slideIndex: 0, shapeId: '2', runs }]);
  const text = getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
  // Cuts out what follows the body properties, so expected values are made of paragraphs alone.
  return text.slice(text.indexOf('<a:bodyPr/>') + '<a:bodyPr/>'.length, text.indexOf('</p:txBody>'));
}

test('new paragraphs look like the stored ones that they resemble', () => {
  const marked = { bulletFormatVisible: true };
  const text = replaced([
    { text: 'One\r\n', paragraph: marked },
    { text: 'Two\n', font: { bold: true, size: 32 }, paragraph: { bulletFormatVisible: false } },
  ]);
  // The item comes first: "One" asks for a bullet, which puts the headline at distance 100. Then
  // no stored paragraph is left, but "Two" states a look, so the search begins anew and finds the
  // headline.
  assert.equal(text, item.replace('Item', 'One') + head.replace('Head', 'Two'));
});

test('a longer text goes on like its last paragraph, and gets the bullets that it asks for', () => {
  const longer = ['Head', 'One', 'Two', 'Three'].map((text, index) => ({ text: index ? `\n${text}` : text }));
  const items = ['One', 'Two', 'Three'].map(text => item.replace('Item', text));
  assert.equal(replaced(longer), head + items.join(''));
  const marked = { bulletFormatVisible: true };
  const look = { bold: true, size: 32 };
  // Size and weight fit the headline, yet a differing bullet costs 100 and the item's other
  // differences at most 14.
  const text = replaced([{ text: 'x', font: look, paragraph: marked }]);
  assert.match(text, /<a:buChar char="•"\/>/);
  const only = replaced([{ text: 'x', font: look, paragraph: marked }], head);
  assert.match(only, /<a:pPr[^>]* marL="342900" indent="-342900"[^>]*>.*<a:buChar char="•"\/>/);
});

test('what a new text doesn’t set off looks as most of the old one did, wherever that was set off', () => {
  const run = (text: string, color = '') =>
    `<a:r><a:rPr${color && ' b="1"'}>${color && `<a:solidFill><a:srgbClr val="${color}"/></a:solidFill>`}</a:rPr><a:t>${text}</a:t></a:r>`;
  // Over both paragraphs the plain look has 48 letters and the red one 25, though red leads 18 to
  // 8 within the second.
  const stored = `<a:p>${run('Few if any ')}${run('differences among ')}${run('infants', 'C00000')}${run(' were found')}</a:p><a:p>${run('Exemplary colleges', 'C00000')}${run(' show it')}</a:p>`;
  const red = { text: 'Babys', font: { color: '#C00000' } };
  const text = replaced(
    [{ text: 'Kaum Unterschiede bei ' }, red, { text: ' gefunden\n' }, red, { text: ' zeigen es' }],
    stored,
  );
  // Set-off runs are bold too, and `b="1"` would be found before the color: a new red run must not
  // inherit the weight.
  const looks = [...text.matchAll(/<a:rPr(.*?)<a:t>/g)].map(([, look]) => /b="1"|C00000/.exec(look!)?.[0]);
  assert.deepEqual(looks, [undefined, 'C00000', undefined, 'C00000', undefined]);
});

test('a text without looks changes only the words that differ, and leaves blank lines between its paragraphs', () => {
  const red = '<a:rPr><a:solidFill><a:srgbClr val="C00000"/></a:solidFill></a:rPr>';
  const line = (plain: string, set: string, rest: string) =>
    `<a:p><a:r><a:t>${plain}</a:t></a:r><a:r>${red}<a:t>${set}</a:t></a:r><a:r><a:t>${rest}</a:t></a:r></a:p>`;
  const blank = '<a:p><a:endParaRPr sz="1000"/></a:p>';
  const [gaps, trends, ages] = [
    line('Racial ', 'IQ gaps', ' are small'),
    line('Trends for ', '9-year olds', ' show rapid progress'),
    line('Trends for ', '17-year olds', ' show rapid progress'),
  ];
  const stored = head + blank + gaps + trends + ages;
  const text = 'Head\nRacial IQ gaps are small\nTrends for 17-year olds show fast progress';
  // The 9-year line shares only 20 of 42 characters with the new one, not more than half, so the
  // 17-year line is the model and the other goes.
  assert.equal(replaced([{ text }], stored), head + blank + gaps + ages.replace('rapid', 'fast'));
});

test('run properties are taken as they stand, but only whole ones', () => {
  const override = '<a:rPr lang="de-DE"><a:latin typeface="X"/></a:rPr>';
  assert.match(replaced([{ text: 'x', rPrOverride: override }]), new RegExp(`<a:r>${override}<a:t>x`));
  // Unclosed, followed by an element, followed by text, an end tag alone, and one attribute given
  // twice.
  for (const bad of ['<a:rPr>', '<a:rPr/><a:t/>', '<a:rPr/>x', '</a:rPr>', '<a:rPr a="1" a="2"/>'])
    assert.throws(() => replaced([{ text: 'x', rPrOverride: bad }]), /one complete/, bad);
});
