/*
 * Paints a small sheet to PDF and checks it in two ways: the text read back must hold each cut-off
 * text whole and once, and the rendered page must stay white where a clip hides it. Both are done
 * with and without a structure, since either way must give the same result.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import sharp from 'sharp';
import { renderPageAsImage } from 'unpdf';
import { pdfText } from '#main/office/pdf-text.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { scenesToPdf } from './scenes-to-pdf.ts';

const font = { family: 'Arial', size: 10, color: '#000000' };
/**
 * The clip reaches from 10 above the baseline to 3 below it: a `y` of 20 gives 10 to 23.
 */
const cell = (
  address: string,
  text: string,
  x: number,
  y: number,
  left: number,
  width: number,
): Primitive => ({
  kind: 'text',
  x,
  y,
  text,
  font,
  clip: { x: left, y: y - 10, width, height: 13 },
  source: { part: 'sheet', address },
});

test('text that a cell cuts off can be found once, whichever side is cut, and isn’t seen', async () => {
  const scene: Scene = {
    width: 300,
    height: 100,
    diagnostics: [],
    primitives: [
      cell('A1', 'First second third fourth', 10, 20, 10, 50),
      cell('B1', 'Next', 150, 20, 150, 50),
      cell('A2', 'Wide words to the right', 10, 40, 70, 50),
      { ...cell('A3', 'Lower line', 10, 60, 10, 90), clip: { x: 10, y: 65, width: 90, height: 10 } },
      cell('A4', 'Whole', 10, 90, 10, 50),
      cell('H4', 'On the next page', 210, 90, 10, 200),
    ],
  };
  // H4 is left out: its text starts at x 210, exactly where its clip ends, so nothing of it shows
  // and it isn't expected in the text either.
  const structure = {
    children: ['A1', 'B1', 'A2', 'A3', 'A4'].map(address => ({ type: 'TD' as const, address })),
  };
  for (const options of [{}, { structure }]) {
    const pdf = await scenesToPdf({ count: 1, page: () => scene }, options);
    assert.deepEqual((await pdfText(pdf)).slice(1), [
      'First second third fourth Next',
      'Wide words to the right',
      'Lower line',
      'Whole',
    ]);
    const png = await renderPageAsImage(pdf, 1, { canvasImport: () => import('@napi-rs/canvas') });
    const shown = sharp(Buffer.from(png)).flatten({ background: '#ffffff' });
    // The cut piece is encoded first because sharp takes `stats` from the input image, not from
    // the result of `extract`.
    const darkest = async (left: number, top: number) =>
      (
        await sharp(
          await shown.clone().extract({ left, top, width: 50, height: 13 }).png().toBuffer(),
        ).stats()
      ).channels[0]!.min;
    assert.ok((await darkest(10, 10)) < 128, 'the beginning is seen');
    // Each box lies just outside a clip: right of A1's, which ends at x 60; left of A2's, which
    // starts at 70; above A3's, which starts at y 65.
    for (const [left, top] of [
      [62, 10],
      [18, 30],
      [10, 50],
    ] as const) {
      assert.equal(await darkest(left, top), 255, `${left}, ${top}`);
    }
  }
});
