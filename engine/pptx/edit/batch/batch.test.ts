/*
 * Runs batches of edits against one-slide decks held in memory and checks what is stored
 * afterwards. Shapes are written as raw XML, loaded into a builder, changed by `runBatch`, then
 * read back by parsing the builder's parts or by matching the slide's XML. Positions go in as EMU
 * and come back as points, 12700 EMU to the point. The tests cover checking before any change,
 * limits on distances, ids within a batch, partial runs, and shapes whose place depends on a group
 * or is stored more than once.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { DeckOperation } from './operation-kinds.ts';
import { runBatch } from './run-batch.ts';

/**
 * The square measures 952500 EMU, which is 75 points a side. Its `text` goes unescaped into the
 * paragraph, so it has to be XML such as runs, not plain words.
 */
const box = (id: number, x: number, text = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="0"/><a:ext cx="952500" cy="952500"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:p>${text}</a:p></p:txBody></p:sp>`;

/**
 * Joining the shapes first puts them all on one slide; each entry of the array given to
 * `slideFile` is a slide's content.
 */
const builderOf = (...shapes: readonly string[]) => PptxBuilder.fromBuffer(slideFile([shapes.join('')]));
/**
 * Parses the parts afresh on each call, so a check sees what was written; a result taken before an
 * edit doesn't follow it.
 */
const shapesOf = (builder: PptxBuilder): readonly SlideShape[] => parsePptx(builder.parts).slides[0]!.shapes;
const slide = '/ppt/slides/slide1.xml';

test('a batch names every fault at once and changes nothing', () => {
  const builder = builderOf(box(2, 0));
  const before = builder.parts.get(slide);
  // The first operation is valid and would delete the only shape, so the unchanged slide at the
  // end shows that checking finishes before anything is applied.
  const operations = [
    { type: 'shape.delete', slideIndex: 0, shapeId: '2' },
    { type: 'shape.explode', slideIndex: 0 },
    {
      type: 'shape.update',
      slideIndex: -1,
      shapeId: 2,
      updates: { width: 'wide', fill: { type: 'mud' }, heigth: 5 },
    },
    { type: 'deck.duplicateSlide', slideIndex: 0, sldId: 300 },
  ];
  assert.throws(
    () => runBatch(builder, operations),
    (error: { faults?: string[] }) => {
      // Only the path before the first space is compared, so messages may be reworded but the
      // order of the faults may not change. The misspelt `heigth` is reported at `updates`, the
      // object that holds it, after the faults in its known fields.
      assert.deepEqual(
        error.faults?.map(fault => fault.split(' ')[0]),
        [
          'operations[1]:',
          'operations[2].slideIndex',
          'operations[2].shapeId',
          'operations[2].updates.width',
          'operations[2].updates.fill.type',
          'operations[2].updates',
          'operations[3]',
        ],
      );
      return true;
    },
  );
  assert.equal(builder.parts.get(slide), before);
});

test('distances that files can’t hold are refused, but for what a file itself had', () => {
  // The cast lets each case give just the field it is about, without the compiler asking for a
  // complete operation.
  const text = (line: object): DeckOperation =>
    ({ type: 'shape.textLines', slideIndex: 0, shapeId: '2', lines: [{ text: 'a', ...line }] }) as never;
  const set = (change: object): DeckOperation =>
    ({ type: 'text.setParagraphs', slideIndex: 0, shapeId: '2', ...change }) as never;
  const cases: readonly (readonly [DeckOperation, isRefused: boolean])[] = [
    [text({ marginLeftPt: -20 }), true],
    [text({ spaceBeforePt: -6 }), true],
    [text({ lineSpacingPct: 15_000 }), true],
    [text({ bulletSizePct: 10 }), true],
    [text({ letterSpacing: 5000 }), true],
    [text({ indentPt: -20, lineSpacingPct: 90 }), false],
    [set({ lines: 150 }), true],
    [set({ firstLine: -20, lines: 1.5 }), false],
  ];
  for (const [operation, isRefused] of cases) {
    // Each run gets a fresh deck, so no case meets what an earlier one wrote.
    const run = (isStrict: boolean) => runBatch(builderOf(box(2, 0)), [operation], { isStrict });
    if (isRefused) assert.throws(() => run(true), /must be a number from/, JSON.stringify(operation));
    else run(true);
    // The same lines must pass when not strict, even a margin of -20 that was refused just before.
    // Paragraph settings are tried only strictly.
    if (operation.type === 'shape.textLines') run(false);
  }
});

test('later operations find a new shape by the id that was asked for, and connectors let go of removed ones', () => {
  const builder = builderOf(box(2, 0), box(7, 952_500));
  // Id 7 is already taken, so the inserted shape is stored as 3, yet the later update for '7' must
  // reach it and not the old shape 7.
  const operations: DeckOperation[] = [
    {
      type: 'shape.insert',
      slideIndex: 0,
      shapeId: '7',
      shape: { left: 10, top: 20, width: 30, height: 40 },
    },
    {
      type: 'shape.insert',
      slideIndex: 0,
      shapeId: 'line',
      shape: { autoShapeType: 'straightConnector1', width: 5, connectorStart: { shapeId: '2', site: 1 } },
    },
    {
      type: 'shape.update',
      slideIndex: 0,
      shapeId: '7',
      updates: { rotation: 90, fill: { type: 'solid', color: 'theme:dk1' } },
    },
    { type: 'shape.delete', slideIndex: 0, shapeId: '2' },
  ];
  runBatch(builder, operations);
  // Shape 2 is gone by now, so the list starts with the old shape 7, followed by the two inserted
  // ones in the order of their operations.
  const [old, made, line] = shapesOf(builder);
  assert.deepEqual([old!.id, made!.id, made!.left, made!.rotation], [7, 3, 10, 90]);
  assert.equal(made!.fill?.color, 'theme:dk1');
  assert.match(getPartXml(builder.parts, slide)!, /schemeClr val="tx1"/);
  assert.equal(line!.connectorStart, undefined);
});

test('of a batch kept against a crash only what fails is left out, whole', () => {
  const builder = builderOf(box(2, 0));
  const leftOut = runBatch(
    builder,
    [
      { type: 'shape.update', slideIndex: 0, shapeId: '2', updates: { left: 50 } },
      { type: 'shape.delete', slideIndex: 0, shapeId: '99' },
      { type: 'shape.update', slideIndex: 0, shapeId: '2', updates: { top: 60 } },
    ],
    { partial: true },
  );
  // The operation after the failed one still has to run, which the top of 60 below proves.
  assert.equal(leftOut.length, 1);
  const [shape] = shapesOf(builder);
  assert.deepEqual([shape!.left, shape!.top], [50, 60]);
});

test('a member of a turned and mirrored group comes to stand where it was put', () => {
  // The turn is 90 degrees, in 60000ths of a degree. Children are scaled by 1905000 / 952500 = 2
  // across and by 1 down, so a wrong order of scaling, mirroring and turning shows in the numbers.
  const group = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="9" name="G"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm rot="5400000" flipH="1"><a:off x="952500" y="0"/><a:ext cx="1905000" cy="952500"/><a:chOff x="100" y="100"/><a:chExt cx="952500" cy="952500"/></a:xfrm></p:grpSpPr>${box(2, 100)}</p:grpSp>`;
  const builder = builderOf(group);
  const updates = { left: 30, top: 40, width: 50, height: 20, rotation: 0, flipH: false };
  runBatch(builder, [{ type: 'shape.update', slideIndex: 0, shapeId: '2', updates }]);
  const shape = shapesOf(builder).find(each => each.id === 2)!;
  // Stored places are whole EMU, so the way back through the group can leave small fractions of a
  // point.
  const placed = [shape.left, shape.top, shape.width, shape.height].map(Math.round);
  assert.deepEqual(placed, [30, 40, 50, 20]);
  assert.deepEqual([shape.rotation ?? 0, shape.flipH ?? false], [0, false]);
});

test('a 3-D model stands where it was put, in its frame and in the picture for other programs', () => {
  const place = '<a:off x="0" y="0"/><a:ext cx="952500" cy="952500"/>';
  const wrapper = (name: string, locks: string) =>
    `<p:nv${name}Pr><p:cNvPr id="4" name="Model"/><p:cNv${name}Pr>${locks}</p:cNv${name}Pr><p:nvPr/></p:nv${name}Pr>`;
  const am3d = 'xmlns:am3d="http://schemas.microsoft.com/office/drawing/2017/model3d"';
  const frame = `<p:graphicFrame>${wrapper('GraphicFrame', '<a:graphicFrameLocks noChangeAspect="1"/>')}<p:xfrm>${place}</p:xfrm><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/drawing/2017/model3d"><am3d:model3d><am3d:spPr><a:xfrm>${place}</a:xfrm></am3d:spPr></am3d:model3d></a:graphicData></a:graphic></p:graphicFrame>`;
  const picture = `<p:pic>${wrapper('Pic', '<a:picLocks noMove="1" noResize="1"/>')}<p:blipFill><a:blip/></p:blipFill><p:spPr><a:xfrm>${place}</a:xfrm></p:spPr></p:pic>`;
  const builder = builderOf(
    `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice ${am3d} Requires="am3d">${frame}</mc:Choice><mc:Fallback>${picture}</mc:Fallback></mc:AlternateContent>`,
  );
  const [model] = shapesOf(builder);
  // The model is read from the `Choice` branch, so its locks are those of the frame; the picture's
  // `noMove` and `noResize` don't appear.
  assert.deepEqual([model!.elementTag, model!.locks], ['p:graphicFrame', { aspect: true }]);
  const updates = { left: 10, top: 20, width: 50, height: 40 };
  runBatch(builder, [{ type: 'shape.update', slideIndex: 0, shapeId: '4', updates }]);
  const stored = getPartXml(builder.parts, slide)!;
  // 10 and 20 points are 127000 and 254000 EMU. Three transforms are stored, but only two take the
  // new offset, while all three take the new size of 635000 by 508000.
  assert.equal(stored.match(/<a:off x="127000" y="254000"\/>/g)?.length, 2);
  assert.equal(stored.match(/<a:ext cx="635000" cy="508000"\/>/g)?.length, 3);
});
