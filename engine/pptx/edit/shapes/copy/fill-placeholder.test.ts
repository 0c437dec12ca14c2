/*
 * Clones a cropped picture and a plain shape from the first slide onto three slides that each hold
 * one empty placeholder, all in one batch, and then reads the slides back. The markup is built
 * from small strings in which sizes are given in points, so the expected lines can be checked by
 * hand. Each line holds the tag, placeholder index, box and, for pictures, the left and right crop
 * in percent.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';

const box = (x: number, y: number, width: number, height: number) =>
  `<a:xfrm><a:off x="${x * 12700}" y="${y * 12700}"/><a:ext cx="${width * 12700}" cy="${height * 12700}"/></a:xfrm>`;
/**
 * Twice as wide as high and already cropped by a fifth on the left, so fitting and covering a
 * square give different boxes, and a new crop has to build on the old one.
 */
const picture = `<p:pic><p:nvPicPr><p:cNvPr id="2" name="Lake"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:srcRect l="20000"/><a:stretch/></p:blipFill><p:spPr>${box(0, 0, 200, 100)}<a:prstGeom prst="rect"/></p:spPr></p:pic>`;
const shape = `<p:sp><p:nvSpPr><p:cNvPr id="3" name="Box"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${box(9, 9, 50, 50)}<a:prstGeom prst="rect"/></p:spPr></p:sp>`;
const empty = (type: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="7" name="Place"/><p:cNvSpPr/><p:nvPr><p:ph${type} idx="4"/></p:nvPr></p:nvSpPr><p:spPr>${box(100, 100, 300, 300)}</p:spPr></p:sp>`;

test('a copied picture fills an empty placeholder, as large as fits or covering it, and a shape leaves it empty', () => {
  const builder = PptxBuilder.fromBuffer(
    slideFile([picture + shape, empty(''), empty(' type="pic"'), empty('')]),
  );
  const copies = [
    [1, '2'],
    [2, '2'],
    [3, '3'],
  ] as const;
  runBatch(
    builder,
    copies.map(
      ([slideIndex, sourceShapeId]) =>
        ({
          type: 'shape.clone',
          slideIndex,
          sourceShapeId,
          source: { slideIndex: 0 },
          placeholderShapeId: '7',
        }) as const,
    ),
  );
  const seen = parsePptx(builder.parts).slides.map(({ shapes }) =>
    shapes.map(({ elementTag, placeholderIdx, left, top, width, height, imageCrop }) => {
      const crop = imageCrop && [imageCrop.left, imageCrop.right].map(each => Math.round(each * 100));
      return [elementTag, placeholderIdx ?? '-', left, top, width, height, ...(crop ?? [])].join(' ');
    }),
  );
  // Fitted, 200 by 100 grows by 1.5 to 300 by 150 and sits 75 lower. Covering cuts a quarter of
  // the visible 80 percent from each side: 20 + 20 on the left, 0 + 20 on the right.
  assert.deepEqual(seen.slice(1), [
    ['p:pic 4 100 175 300 150 20 0'],
    ['p:pic 4 100 100 300 300 40 20'],
    ['p:sp 4 100 100 300 300', 'p:sp - 9 9 50 50'],
  ]);
});
