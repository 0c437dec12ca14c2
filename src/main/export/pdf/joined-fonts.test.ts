/*
 * Paints the same three pages one by one and all in one batch, and compares the fonts embedded in
 * both PDFs. Batches must not leave a font behind for each page, nor lose letters that just one
 * page uses. At the end the text is read back, to show that the letters still map to the right
 * characters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateSync } from 'node:zlib';
import { getDocumentProxy } from 'unpdf';
import { OutlineFont } from '#painting/metafiles/embedded-pdf/outline-font.ts';
import { latin1 } from '#painting/pdf/pdf-syntax.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { scenesToPdf } from './scenes-to-pdf.ts';

const text = (content: string, y: number, more = {}): Primitive => ({
  kind: 'text',
  x: 10,
  y,
  text: content,
  font: { family: 'Calibri', size: 10, color: '#000000', ...more },
});
const page = (...primitives: Primitive[]): Scene => ({
  width: 300,
  height: 100,
  diagnostics: [],
  primitives,
});

/** The font files of a PDF. */
function fontsIn(pdf: Uint8Array): readonly Buffer[] {
  const file = Buffer.from(pdf);
  // Latin-1 gives one character per byte, so an index in the text is also an offset in the file.
  const heads = latin1(pdf).matchAll(/<<\/Length1 \d+[^>]*\/Length (\d+)>>\nstream\n/g);
  return Array.from(heads, ({ index, 0: head, 1: length }) =>
    inflateSync(file.subarray(index + head.length, index + head.length + Number(length))),
  );
}

test('pages painted apart share each font, which has the letters of all of them', async () => {
  const pages = [
    page(text('Amber wheel', 20), text('bold', 40, { bold: true })),
    page(text('Quiz, 1957', 20)),
    page(text('fjord Çelik', 20), text('BOLD', 40, { bold: true })),
  ];
  const source = { count: pages.length, page: (index: number) => pages[index]! };
  const pdf = await scenesToPdf(source, { pageBatchSize: 1 });
  const fonts = fontsIn(pdf);
  // One regular and one bold font, although the regular one is used on three pages and the bold
  // one on two.
  assert.equal(fonts.length, 2);
  const whole = fontsIn(await scenesToPdf(source, { pageBatchSize: 3 }));
  const outlinesOf = (font: Buffer) => {
    const outlines = new OutlineFont(font);
    // Outlines are compared glyph by glyph, for the indexes 0 to 599, so the font files needn't
    // match byte for byte.
    return Array.from({ length: 600 }, (_, glyph) => outlines.path(glyph));
  };
  assert.deepEqual(fonts.map(outlinesOf), whole.map(outlinesOf));
  const read = await getDocumentProxy(pdf);
  const texts = await Promise.all(
    pages.map(async (_, at) => {
      const { items } = await (await read.getPage(at + 1)).getTextContent();
      return items.map(item => ('str' in item ? item.str : '')).join('|');
    }),
  );
  // An empty item between two texts would give 'Amber wheel||bold', which is folded to a single
  // bar.
  assert.deepEqual(
    texts.map(each => each.replaceAll('||', '|')),
    ['Amber wheel|bold', 'Quiz, 1957', 'fjord Çelik|BOLD'],
  );
});
