import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import type { DiagramItem } from '#smartart/create/diagram-items.ts';
import { diagramLayouts } from '#smartart/create/layouts.ts';
import { slideFile } from '#test-support/office-file.ts';

const items: readonly DiagramItem[] = [
  { level: 0, text: 'Head & tail' },
  { level: 2, text: 'One' },
  { level: 1, text: 'Two' },
  { level: 0, text: 'Last' },
];
const box = { left: 0, top: 0, width: 600, height: 400 };

test('each layout shows all items, with those below others where their level puts them', () => {
  for (const { id, label } of diagramLayouts) {
    const builder = PptxBuilder.fromBuffer(slideFile(['']));
    runBatch(builder, [{ type: 'smartart.insert', slideIndex: 0, unit: 'pt', box, layoutId: id, items }]);
    const { shapes } = parsePptx(builder.parts).slides[0]!;
    const [frame, ...drawn] = shapes;
    assert.deepEqual(
      frame!.diagram?.items?.map(({ level, text }) => `${level} ${text}`),
      ['0 Head & tail', '1 One', '1 Two', '0 Last'],
      label,
    );
    const texts = drawn.flatMap(({ textLines = [] }) => textLines.map(({ text }) => text));
    assert.deepEqual(texts.filter(Boolean).sort(), ['Head & tail', 'Last', 'One', 'Two'], label);
    assert.ok(
      drawn.every(({ left, top, width, height }) => left + width <= 801 && top + height <= 534),
      `${label} stays in its frame`,
    );
  }
});

test('a diagram gets other items and another layout, and takes its parts along when it goes', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const run = (...operations: DeckOperation[]) => runBatch(builder, operations);
  const [blocks, list] = diagramLayouts;
  run({ type: 'smartart.insert', slideIndex: 0, unit: 'pt', frameId: '7', box, layoutId: blocks!.id });
  const seen = () => parsePptx(builder.parts).slides[0]!.shapes;
  assert.deepEqual(
    seen()[0]!.diagram?.items,
    [0, 0, 0].map(level => ({ level, text: '' })),
  );
  run({
    type: 'smartart.items',
    slideIndex: 0,
    shapeId: '7',
    layoutId: list!.id,
    items: [{ level: 0, text: 'Only' }],
  });
  assert.deepEqual(
    seen().map(({ textContent, width }) => [textContent, Math.round(width)]),
    [
      ['', 800],
      ['Only', 800],
    ],
  );
  run({ type: 'shape.delete', slideIndex: 0, shapeId: '7' });
  assert.deepEqual(
    [...builder.parts.keys()].filter(part => part.includes('diagram')),
    [],
  );
});

test('a diagram becomes a group of shapes that show the same where it stood', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const at = { left: 30, top: 60, width: 600, height: 400 };
  const layoutId = diagramLayouts[0]!.id;
  const seen = () =>
    parsePptx(builder.parts)
      .slides[0]!.shapes.filter(({ shapeType }) => !['GROUP', 'DIAGRAM'].includes(shapeType))
      .map(({ textContent, left, top, width, height }) => [
        textContent,
        ...[left, top, width, height].map(Math.round),
      ]);
  runBatch(builder, [
    { type: 'smartart.insert', slideIndex: 0, unit: 'pt', frameId: '7', box: at, layoutId, items },
  ]);
  const before = seen();
  runBatch(builder, [{ type: 'smartart.convert', slideIndex: 0, shapeId: '7', to: 'shapes' }]);
  assert.deepEqual(seen(), before);
  assert.equal(parsePptx(builder.parts).slides[0]!.shapes[0]!.shapeType, 'GROUP');
  assert.ok([...builder.parts.keys()].every(part => !part.includes('diagram')));
});

test('items must begin at the top, and there must be one', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const insert = (given: readonly DiagramItem[]) => () =>
    runBatch(builder, [
      { type: 'smartart.insert', slideIndex: 0, box, layoutId: diagramLayouts[0]!.id, items: given },
    ]);
  assert.throws(insert([]), /items must hold an item/);
  assert.throws(insert([{ level: 1, text: 'a' }]), /items\[0\]\.level must be 0/);
});
