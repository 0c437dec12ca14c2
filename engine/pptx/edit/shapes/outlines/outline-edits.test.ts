/*
 * Applies merge and freeform operations to one-slide decks written as raw markup, then judges the
 * result by reading the deck again. The helpers write the shapes, run a batch on a new deck and
 * ask whether a point of the slide lies inside a shape's outline. Geometry is thus checked by
 * sample points, sites and positions more than by exact markup. Each run builds its own deck, so
 * no state passes from one test to the next.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inside, polygonOf } from '#drawing/outlines/inside.ts';
import { slideOutline } from '#drawing/outlines/merge-shapes.ts';
import type { FreeformPath } from '#drawing/outlines/outline.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';
import { mergeInputOf } from './shape-outline.ts';

/**
 * The turn is spliced into the opening tag and so must start with a space; the text is a complete
 * text body.
 */
const box = (id: number, x: number, y: number, turn = '', text = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm${turn}><a:off x="${x}" y="${y}"/><a:ext cx="1000000" cy="1000000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr>${text}</p:sp>`;
/**
 * Only the start is attached, to shape 2, so a changed site number can be read from a single
 * element.
 */
const connector = (site: number) =>
  `<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="9" name="C"/><p:cNvCxnSpPr><a:stCxn id="2" idx="${site}"/></p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="10" cy="10"/></a:xfrm><a:prstGeom prst="line"><a:avLst/></a:prstGeom></p:spPr></p:cxnSp>`;
const text = '<p:txBody><a:bodyPr/><a:p><a:r><a:t>kept</a:t></a:r></a:p></p:txBody>';

/**
 * The shapes are parsed from the stored parts after the batch, so the tests see what was written.
 */
function edited(shapes: readonly string[], operations: readonly DeckOperation[]) {
  const builder = PptxBuilder.fromBuffer(slideFile([shapes.join('')]));
  runBatch(builder, operations);
  const markup = getPartXml(builder.parts, builder.getSlidePartPaths()[0]!)!;
  return { markup, shapes: parsePptx(builder.parts).slides[0]!.shapes };
}

/**
 * The point counts in EMU. No group is taken into account, so this suits shapes that stand
 * directly on the slide.
 */
const covers = (shape: SlideShape, x: number, y: number) => {
  const { loops } = slideOutline(mergeInputOf(shape, boxOfView(shape)));
  return inside({ x, y }, loops.map(polygonOf));
};

test('merged shapes stand where they stood, out of turned shapes and groups, and keep the first one’s text', () => {
  // The child extent is twice the group's own extent, so members appear at half their size.
  const group = (inner: string) =>
    `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="7" name="G"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="500000" y="500000"/><a:ext cx="1000000" cy="1000000"/><a:chOff x="0" y="0"/><a:chExt cx="2000000" cy="2000000"/></a:xfrm></p:grpSpPr>${inner}</p:grpSp>`;
  const merge = (mode: 'union' | 'subtract'): DeckOperation => ({
    type: 'shape.merge',
    slideIndex: 0,
    shapeIds: ['2', '3'],
    mode,
    resultIds: ['20'],
  });
  // The member covers half a million EMU from the group's corner.
  const shapes = [box(2, 0, 0, '', text), group(box(3, 0, 0) + box(4, 1_000_000, 1_000_000))];
  const united = edited(shapes, [merge('union')]).shapes;
  const [made] = united;
  assert.deepEqual([made!.id, made!.name, made!.textContent], [20, 'Freeform 19', 'kept']);
  assert.deepEqual(
    [3, 2].map(id => united.some(each => each.id === id)),
    [false, false],
  );
  // The first point lies in shape 2 alone and the second in both shapes, so subtracting loses just
  // the second while the union covers both.
  const cut = edited(shapes, [merge('subtract')]).shapes[0]!;
  assert.deepEqual(
    [cut, made!].map(shape => [covers(shape, 250_000, 250_000), covers(shape, 750_000, 750_000)]),
    [
      [true, false],
      [true, true],
    ],
  );
  // The rotation is 45 degrees, in units of 1/60,000 degree. The turned square's top corner
  // reaches y = 500,000 − 707,107 = −207,107, and at y = −150,000 it is about 57,000 wide on
  // either side of x = 500,000.
  const turned = edited([box(2, 0, 0), box(3, 0, 0, ' rot="2700000"')], [merge('union')]).shapes[0]!;
  assert.ok(covers(turned, 500_000, -150_000) && !covers(turned, 150_000, -150_000));
  // A connector takes the place of shape 3 here, and a line has no outline to merge.
  assert.throws(
    () => edited([box(2, 0, 0), connector(0).replace('id="9"', 'id="3"')], [merge('union')]),
    /outline/,
  );
});

/**
 * Extra points come between the start and the first corner, so each one raises the numbers of the
 * corners after it.
 */
const square = (...more: readonly [number, number][]): readonly FreeformPath[] => {
  const corners: readonly [number, number][] = [
    [1_000_000, 0],
    [1_000_000, 1_000_000],
    [0, 1_000_000],
  ];
  const segments = [...more, ...corners].map(([x, y]) => ({ kind: 'line', to: { x, y } }) as const);
  return [{ start: { x: 0, y: 0 }, closed: true, segments }];
};

test('connectors stay at their point when others come, and the shape stays in its place', () => {
  const reshape = (paths: readonly FreeformPath[]): DeckOperation => ({
    type: 'shape.freeform',
    slideIndex: 0,
    action: 'reshape',
    shapeId: '2',
    paths,
  });
  const shapes = [box(2, 0, 0), connector(3)];
  // Corners 1 and 2, at the top and bottom right, are equally far from the old site, so either
  // number is accepted.
  const first = edited(shapes, [reshape(square())]);
  // The right side's middle is nearest to a corner there.
  assert.match(first.markup, /<a:stCxn id="2" idx="[12]"\/>/);
  // The second reshape puts a point before both of those corners: the site number must rise by one
  // while the connector itself stays put.
  const more = edited(
    [box(2, 0, 0), connector(3)],
    [reshape(square()), reshape(square([500_000, -200_000]))],
  );
  const [before, after] = [first, more].map(({ shapes }) => shapes.find(({ id }) => id === 9)!);
  assert.deepEqual(
    [after!.connectorStart!.site, after!.left, after!.top],
    [before!.connectorStart!.site + 1, before!.left, before!.top],
  );
  const { left, top, height } = more.shapes[0]!;
  // In points of 12,700 EMU, the new peak at −200,000 is −15.7, and the height of 1,200,000 is
  // 94.5.
  assert.deepEqual([left, top, height].map(Math.round), [0, -16, 94]);
});

test('a drawn shape holds its paths in EMU, with a site for each point', () => {
  const { markup, shapes } = edited(
    [],
    [{ type: 'shape.freeform', slideIndex: 0, action: 'insert', shapeId: '5', paths: square() }],
  );
  assert.match(markup, /<a:path w="1000000" h="1000000"><a:moveTo><a:pt x="0" y="0"\/>/);
  // The start and three segments make four points; closing the path adds none.
  assert.equal(markup.match(/<a:cxn /g)?.length, 4);
  assert.deepEqual([shapes[0]!.id, shapes[0]!.width], [5, 1_000_000 / 12_700]);
});
