/*
 * Looks fonts up in a made-up catalog with no embedded faces, so no files are written and only the
 * choice among installed ones is checked.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { FontCatalog } from '#main/fonts/catalog.ts';
import { pdfFontFiles } from './pdf-fonts.ts';

test('a family whose plain face lies in a collection isn’t given to a PDF by its bold one alone', async () => {
  const face = (family: string, path: string, weight: number, index?: number) => ({
    families: [family],
    path,
    weight,
    italic: false,
    ...(index !== undefined && { index }),
  });
  const catalog = new FontCatalog(async () => [
    face('Half', 'half.ttc', 400, 0),
    face('Half', 'half-bold.ttf', 700),
    face('Whole', 'whole.ttf', 400),
    face('Whole', 'whole.ttc', 400, 1),
  ]);
  const { fonts } = await pdfFontFiles(['Half', 'Whole', 'Missing'], [], catalog);
  // Half drops out although its bold has its own file; Missing has no faces, so no entry.
  assert.deepEqual(fonts, [['Whole', ['whole.ttf']]]);
});
