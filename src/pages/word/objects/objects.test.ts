import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('word-objects');
const file = join(folder, 'Offer.docx');
const boxed = join(folder, 'Boxed.docx');
let running: RunningApplication | undefined;

test('a table is picked and filled, a picture dropped and pulled larger', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, wordFile('<w:p><w:r><w:t>Our offer</w:t></w:r></w:p><w:p/>'));
  const box =
    '<v:rect style="position:absolute;margin-left:0;margin-top:100pt;width:300pt;height:90pt"><v:textbox><w:txbxContent><w:p><w:r><w:t>Box</w:t></w:r></w:p></w:txbxContent></v:textbox></v:rect>';
  writeFileSync(
    boxed,
    wordFile(
      `<w:p><w:r><w:t>Body</w:t></w:r><w:r><w:pict xmlns:v="urn:schemas-microsoft-com:vml">${box}</w:pict></w:r></w:p>`,
    ),
  );
  running = await startApplication(join(folder, 'data'), [boxed, file]);
  const { page } = running;
  await page.locator('.surface:visible').click({ position: { x: 700, y: 135 } });
  await page.keyboard.press('Control+End');
  await page.locator('.ribbon-tabs button', { hasText: 'Insert' }).click();
  await page.getByRole('button', { name: 'Table', exact: true }).click();
  await page.locator('[data-size="2x1"]').click();
  for (const text of ['Apples', '3', 'Pears']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Tab');
  }
  await page.keyboard.type('2');
  await page.keyboard.press('Control+End');
  await page.locator('.surface:visible').evaluate(async surface => {
    const canvas = new OffscreenCanvas(80, 40);
    canvas.getContext('2d')!.fillRect(0, 0, 80, 40);
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' }));
    const { left, top } = surface.getBoundingClientRect();
    const at = { clientX: left + 700, clientY: top + 600 };
    surface.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true, ...at }));
  });
  const corner = await page.locator('.object-handles [data-handle="se"]:visible').boundingBox();
  const from = { x: corner!.x + corner!.width / 2, y: corner!.y + corner!.height / 2 };
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + 40, from.y + 20, { steps: 4 });
  await page.mouse.move(from.x + 80, from.y + 40, { steps: 4 });
  await page.mouse.up();
  // Whoever leaves the picture types behind it.
  await page.keyboard.press('Escape');
  await page.keyboard.type('Thanks');
  await page.keyboard.press('Control+s');
  await waitFor(() => parseDocx(readFileSync(file)).images.length > 0, 'the offer is saved');
  const { blocks, images } = parseDocx(readFileSync(file));
  const table = blocks.find(block => block.kind === 'table');
  const texts = table?.rows.map(({ cells }) =>
    cells.map(cell => cell.paragraphs.flatMap(({ runs }) => runs.map(({ text }) => text)).join('')),
  );
  assert.deepEqual(texts, [
    ['Apples', '3'],
    ['Pears', '2'],
  ]);
  assert.deepEqual([Math.round(images[0]!.width), Math.round(images[0]!.height)], [120, 60]);
});

test('a right click into a text box means its text', { skip: !installedChromium() }, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Boxed.docx' }).click();
  const surface = page.locator('.surface:visible');
  const box = (await surface.boundingBox())!;
  const left = await surface.evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96);
  await page.mouse.click(box.x + left + 200, box.y + 24 + 96 + 180, { button: 'right' });
  await page.getByRole('menuitem', { name: 'Paragraph…' }).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.type('ed');
  await page.keyboard.press('Control+s');
  const texts = () => {
    const { blocks, textBoxes } = parseDocx(readFileSync(boxed));
    return [...textBoxes.flatMap(({ paragraphs }) => paragraphs), ...blocks].map(block =>
      block.kind === 'paragraph' ? block.runs.map(({ text }) => text).join('') : '',
    );
  };
  await eventually(texts, ['Boxed', 'Body']);
});
