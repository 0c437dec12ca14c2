/*
 * Checks ink from file to shape: strokes in an ink part are read as outlines, and edits are run on
 * a builder whose parts are then parsed again. One helper builds a slide whose ink has only an
 * empty picture as its fallback, which makes the reader draw the strokes. Other tests insert ink
 * through a batch and follow it through moves and changes of look. Expected paths are fractions of
 * the shape's box, and expected places are in points.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';
import { valuesOf } from './ink.ts';

const brush = (name: string, value: string) => `<brushProperty name="${name}" value="${value}"/>`;

/** A slide with ink of which it keeps no picture. */
function slideWithInk(width: number, height: number): Uint8Array {
  const p14 = 'xmlns:p14="http://schemas.microsoft.com/office/powerpoint/2010/main"';
  // Sizes come in as points, at 12,700 EMU each; the offset of 1,270,000 EMU is 100 points.
  const place = `<p14:xfrm><a:off x="1270000" y="0"/><a:ext cx="${width * 12_700}" cy="${height * 12_700}"/></p14:xfrm>`;
  const ink = `<p:contentPart ${p14} r:id="rId1"><p14:nvContentPartPr><p14:cNvPr id="2" name="Ink"/></p14:nvContentPartPr>${place}</p:contentPart>`;
  // The blip is missing on purpose: no embedded picture means that the strokes are the only thing
  // to show.
  const picture = '<p:pic><p:nvPicPr><p:cNvPr id="2" name="Ink"/></p:nvPicPr><p:blipFill/><p:spPr/></p:pic>';
  const both = `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice Requires="p14">${ink}</mc:Choice><mc:Fallback xmlns="">${picture}</mc:Fallback></mc:AlternateContent>`;
  // Without a trace format each point has two channels, so the 9 after each pair is ignored. The
  // second trace has a single point and makes a dot.
  return slideFile([both], {
    'ppt/slides/_rels/slide1.xml.rels': relationships({ rId1: ['customXml', '../ink/ink1.xml'] }),
    'ppt/ink/ink1.xml': `<ink xmlns="http://www.w3.org/2003/InkML"><brush xml:id="b">${brush('width', '0.1')}${brush('color', '#7030A0')}</brush><trace brushRef="#b">10 20 9,20 25 9,30 20 9,50 20 9</trace><trace brushRef="#b">30 20</trace></ink>`,
  });
}

test('ink of which a file keeps no picture is drawn by its strokes', () => {
  const [shape] = parsePptx(slideWithInk(150, 75)).slides[0]!.shapes;
  const { id, left, width, height, outline, geometryPaths } = shape!;
  assert.deepEqual([id, left, width, height], [2, 100, 150, 75]);
  // A width without units is in centimeters: 0.1 cm is 36,000 EMU, divided by 12,700 for points.
  assert.deepEqual([outline?.color, outline?.widthPt], ['#7030a0', 36_000 / 12_700]);
  // x runs from 10 to 50 and y from 20 to 25, so 20 lands at 0.25 and 30 at 0.5. The dot ends one
  // EMU further right, which shows as 0.500001.
  assert.equal(geometryPaths?.join(), '[F:0]M 0 0 L 0.25 1 L 0.5 0 L 1 0 M 0.5 0 L 0.500001 0');
});

test('points of a stroke are told by themselves or by how they differ', () => {
  // `'` adds to the value before: 10 + 5 = 15. The mark stays in force for `5-5`, which gives 20
  // and 20 with steps 5 and -5. `"` adds to those steps as well: 20 + 5 + 5 = 30 and 20 + 5 - 5 =
  // 20.
  assert.deepEqual(valuesOf('10 20 9,\'5\'5,5-5,"5"5', 2), [
    [10, 20],
    [15, 25],
    [20, 20],
    [30, 20],
  ]);
});

test('ink goes where it is moved, also a dot', () => {
  // A box of no size can't give a scale, so the second case takes the fixed one in the reader.
  for (const [width, height] of [[200, 100] as const, [0, 0] as const]) {
    const builder = PptxBuilder.fromBuffer(slideWithInk(width, height));
    runBatch(builder, [{ type: 'shape.update', slideIndex: 0, shapeId: '2', updates: { left: 300 } }]);
    const [shape] = parsePptx(builder.parts).slides[0]!.shapes;
    assert.deepEqual([shape!.left, shape!.top, shape!.width, shape!.height], [300, 0, width, height]);
  }
});

test('what a pen drew is ink, and becomes a shape when it gets a look that ink has not', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const at = { slideIndex: 0, shapeId: '7' } as const;
  const strokes = [
    [
      { x: 0, y: 0 },
      { x: 1_270_000, y: 2_540_000 },
    ],
  ];
  runBatch(builder, [{ type: 'ink.insert', ...at, strokes, pen: { color: '#C00000', widthPt: 3 } }]);
  // Parses the parts anew at each call, so it sees what the last batch wrote.
  const facts = () => {
    const { isInk, left, width, height, outline, textEditable } = parsePptx(builder.parts).slides[0]!
      .shapes[0]!;
    return [
      isInk,
      left,
      Math.round(width),
      Math.round(height),
      outline?.color,
      outline?.widthPt,
      textEditable,
    ];
  };
  const inkParts = () => [...builder.parts.keys()].filter(name => name.includes('/ink/')).length;
  assert.deepEqual([facts(), inkParts()], [[true, 0, 100, 200, '#c00000', 3, false], 1]);
  const { id } = parsePptx(builder.parts).slides[0]!.shapes[0]!;
  const update = (updates: object) =>
    runBatch(builder, [{ type: 'shape.update', slideIndex: 0, shapeId: String(id), updates }]);
  update({ left: 10 });
  // Moving leaves it ink and keeps its part.
  assert.deepEqual([facts().slice(0, 2), inkParts()], [[true, 10], 1]);
  update({ outline: { color: '#00B050' } });
  // A new outline color ends its being ink and drops the part, while place, size and pen width
  // stay.
  assert.deepEqual([facts(), inkParts()], [[undefined, 10, 100, 200, '#00b050', 3, false], 0]);
});

test('a part of ink may have several pens, and one that is pressed harder draws wider', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  // A level stroke at height `y` in points, with a point every 100 points, one for each pressure.
  const line = (y: number, ...pressures: readonly number[]) =>
    pressures.map((pressure, at) => ({ x: at * 1_270_000, y: y * 12_700, pressure }));
  runBatch(builder, [
    {
      type: 'ink.insert',
      slideIndex: 0,
      strokes: [line(0, 0.5, 0.5, 1), line(50, 0.5, 0.5)],
      pen: { color: '#C00000', widthPt: 4 },
    },
  ]);
  const [shape] = parsePptx(builder.parts).slides[0]!.shapes;
  const pens = shape!.inkPens?.map(({ color, widthPt }) => [color, Math.round(widthPt)]);
  // Half pressure draws at the pen's width, 4. Full pressure gives 0.25 + 1.5 = 1.75 times that,
  // 7, and a piece takes the wider of its two ends.
  assert.deepEqual(pens, [
    ['#c00000', 4],
    ['#c00000', 7],
  ]);
  // One path for each pen, in the order of `inkPens`: the even pieces of both strokes share the
  // first.
  assert.deepEqual(shape!.geometryPaths, ['[F:0]M 0 0 L 0.5 0 M 0 1 L 0.5 1', '[F:0]M 0.5 0 L 1 0']);
});
