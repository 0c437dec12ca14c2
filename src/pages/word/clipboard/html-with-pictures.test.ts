/*
 * Copies a small document with a floating shape in a real browser page, because painting the
 * picture needs a canvas, and checks both where the picture stands in the HTML and how large it
 * is.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { floatingShape } from '#test-support/documents/floating-shape.ts';
import { wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { pageWith } from '#test-support/page-with.ts';

const floating = floatingShape(2, { x: 100, y: 200, width: 100, height: 50 });

test('a shape that floats beside copied text comes along as a picture behind its paragraph', {
  skip: !installedChromium(),
}, async () => {
  const text = (says: string) => `<w:r><w:t>${says}</w:t></w:r>`;
  const copied = wordFile(`<w:p>${floating}${text('Bring chairs')}</w:p><w:p>${text('Bye')}</w:p>`);
  await pageWith('#pages/word/clipboard/html-with-pictures.ts', async page => {
    // The bytes travel to the page as a plain array of numbers and become a `Uint8Array` again
    // there.
    const html = await page.evaluate(
      bytes =>
        (window as never as typeof import('./html-with-pictures.ts')).htmlWithPictures(new Uint8Array(bytes)),
      [...copied],
    );
    const order =
      /Bring chairs.*<img src="data:image\/png;base64,[^"]+" width="(\d+)" height="(\d+)">.*Bye/.exec(html);
    // The shape is 100 × 50 points; at 96 pixels to 72 points that is 133.3 × 66.7, rounded to 133
    // × 67.
    assert.deepEqual(order?.slice(1).map(Number), [133, 67], html);
  });
});
