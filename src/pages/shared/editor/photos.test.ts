/*
 * Runs the application on documents with one large generated photo and judges by pixels whether it
 * is drawn. The first test types into a text document, saves it and compares the photo in the file
 * byte for byte; the second writes notes to a slide and looks at the export preview. Both are
 * skipped where no Chromium is installed.
 */
import assert from 'node:assert/strict';
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { photoFile } from '#test-support/documents/photo-files.ts';
import { waitFor } from '#test-support/eventually.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('photos');

const [width, height] = [1500, 1300];

/** Red with some noise, so that it stays large: with such photos a document opens without them. */
function redPhoto(): Uint8Array {
  const random = seededRandom(5);
  // A bitmap has 54 bytes of headers, then three bytes for each pixel. A row takes 4500 bytes, a
  // multiple of four, so it needs no padding; another width might.
  const bytes = new Uint8Array(54 + width * height * 3);
  const head = new DataView(bytes.buffer);
  // Offsets and values of the header fields, little-endian. The last one fills two fields of 16
  // bits at once: one plane, and 24 bits for each pixel.
  for (const [at, value] of [
    [2, bytes.length],
    [10, 54],
    [14, 40],
    [18, width],
    [22, height],
    [26, 1 | (24 << 16)],
  ] as const)
    head.setUint32(at, value, true);
  bytes.set([0x42, 0x4d]);
  // Pixels are stored as blue, green, red, and 54 is divisible by three, so a remainder of 2 is
  // red. Noise below 64 keeps red under 254 and within its byte.
  for (let at = 54; at < bytes.length; at++) bytes[at] = (at % 3 === 2 ? 190 : 0) + random() * 64;
  return bytes;
}

test('photos that stay in the main process show, and are in the saved file', {
  skip: !installedChromium(),
  timeout: 120_000,
}, async () => {
  const file = join(folder, 'photos.docx');
  const photo = redPhoto();
  writeFileSync(file, photoFile('docx', [photo], 'bmp'));
  // The save is noticed by a new inode, so this must be read before the application starts.
  const before = statSync(file).ino;
  const { page } = await startApplication(join(folder, 'data'), [file]);
  await page.waitForFunction(
    () =>
      [...document.querySelectorAll<HTMLCanvasElement>('.surface canvas')].some(canvas => {
        const { width, height } = canvas;
        // One pixel in the middle is enough: the noise leaves red at 190 or more and green below
        // 64, well clear of both limits.
        const [red, green] = canvas.getContext('2d')!.getImageData(width >> 1, height >> 1, 1, 1).data;
        return red! > 150 && green! < 100;
      }),
    undefined,
    { timeout: 90_000 },
  );
  await page.keyboard.type('Holidays');
  await page.keyboard.press('Control+s');
  await waitFor(() => statSync(file).ino !== before, 'the file is saved');
  const saved = new OfficePackage(readFileSync(file));
  assert.equal(Buffer.compare(saved.bytes('word/media/image1.bmp'), photo), 0);
  assert.match(new TextDecoder().decode(saved.bytes('word/document.xml')), /Holidays/);
});

test('notes pages show the photo of their slide before they are exported', {
  skip: !installedChromium(),
  timeout: 120_000,
}, async () => {
  const file = join(folder, 'photos.pptx');
  writeFileSync(file, photoFile('pptx', [redPhoto()], 'bmp'));
  const { page } = await startApplication(join(folder, 'notes'), [file]);
  await page.getByRole('textbox', { name: 'Notes' }).click();
  // The notes master comes with the first notes.
  await page.keyboard.type('Say hello');
  await page.getByText('File', { exact: true }).first().click();
  await page.getByRole('menuitem', { name: 'Export' }).click();
  await page.getByRole('combobox', { name: 'Layout' }).click();
  await page.getByRole('option', { name: 'Notes pages' }).click();
  await page.waitForFunction(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('.page-preview-desk canvas');
    // The preview may still show a page that is wider than high; only an upright one is taken for
    // a notes page.
    if (!canvas || canvas.width > canvas.height) return false;
    const { width, height } = canvas;
    const [red, green] = canvas.getContext('2d')!.getImageData(width / 5, height / 6, 1, 1).data;
    return red! > 150 && green! < 100;
  });
});
