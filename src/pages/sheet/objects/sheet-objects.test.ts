/*
 * Drives the running application in a browser with mouse and keyboard, and judges each change by
 * the workbook that it saves. A small file with two boxes is written first; from then on every
 * step starts from what the steps before it left, so neither their order nor their distances can
 * change alone. After a step the test saves, parses the file anew and compares names and boxes, or
 * the letters of the first box. Mouse positions count in the window, while the expected boxes
 * count from the corner of the cells.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import sharp from 'sharp';
import { eventually } from '#test-support/eventually.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { objectLetters } from '#xlsx/drawings/object-letters.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('sheet-objects');
const file = join(folder, 'Plan.xlsx');
let running: RunningApplication | undefined;

const namespaces =
  'xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';
/**
 * Both offsets are zero, so a corner of a shape lies exactly on a corner of a cell.
 */
const marker = (name: string, column: number, row: number) =>
  `<xdr:${name}><xdr:col>${column}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
/**
 * From column 1 to 3 and over five rows, with cells of 64 by 20 pixels: row 2 gives a box at 64,
 * 40 that is 128 wide and 100 high.
 */
const shape = (id: number, row: number) =>
  `<xdr:twoCellAnchor>${marker('from', 1, row)}${marker('to', 3, row + 5)}<xdr:sp macro="" textlink=""><xdr:nvSpPr><xdr:cNvPr id="${id}" name="Box ${id}"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></xdr:spPr></xdr:sp><xdr:clientData/></xdr:twoCellAnchor>`;

/** The saved objects: their names and boxes, in pixels. */
function saved(): readonly string[] {
  const book = parseXlsx(readFileSync(file));
  const geometry = sheetGeometry(book.sheets[0], 7);
  // Rounded, so that fractions from converting units don't fail the comparison.
  return objectList(book, book.sheets[0], { geometry, pointsPerUnit: 1 }).map(({ name, box }) =>
    [name, ...[box.x, box.y, box.width, box.height].map(Math.round)].join(' '),
  );
}

/** The letters of the first shape; bold ones in capitals. */
function savedLetters(): readonly string[] {
  const book = parseXlsx(readFileSync(file));
  // '2' is the id that the first box gets in the drawing below.
  const letters = objectLetters(book, book.sheets[0], new Set(['2']), { from: 0, to: 0 });
  // Without runs the list is empty, which differs from any expected text instead of throwing.
  return (letters?.runs ?? []).map(({ text, look }) => (look.bold ? text.toUpperCase() : text));
}

/**
 * `read` is handed over as a function, so that the file can be read again after the save rather
 * than once before it. The page must be running already.
 */
async function savedAs(expected: readonly string[], read = saved): Promise<void> {
  await running!.page.keyboard.press('Control+s');
  await eventually(read, expected);
}

test('a shape on a sheet is moved, pulled larger and deleted', { skip: !installedChromium() }, async () => {
  const bytes = sheetFile(
    { Plan: '<sheetData/><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/drawings/drawing1.xml': `<xdr:wsDr ${namespaces}>${shape(2, 2)}${shape(3, 12)}</xdr:wsDr>`,
    },
  );
  // The file has to be there before the application starts, as it is opened by its path.
  writeFileSync(file, bytes);
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  // Takes a start and a distance, not an end. The way goes in two halves with pauses, so that the
  // page sees a pull under way before the button is let go.
  const drag = async ([x, y]: readonly [number, number], [across, down]: readonly [number, number]) => {
    await page.mouse.move(x, y);
    // Nobody pulls within a few milliseconds, or right behind a click.
    await page.waitForTimeout(600);
    await page.mouse.down();
    await page.waitForTimeout(100);
    await page.mouse.move(x + across / 2, y + down / 2, { steps: 4 });
    await page.waitForTimeout(100);
    await page.mouse.move(x + across, y + down, { steps: 4 });
    await page.waitForTimeout(100);
    await page.mouse.up();
  };
  await page.waitForSelector('.sheet-view');
  await savedAs(['Box 2 64 40 128 100', 'Box 3 64 240 128 100']);
  // Handles tell that the sheet has its shapes.
  for (const handles = page.locator('.object-handles [data-handle="se"]'); !(await handles.isVisible()); )
    await page.mouse.click(160, 310).then(() => page.waitForTimeout(200));
  // 64 + 192 = 256 and 40 + 20 = 60, with the size unchanged.
  await drag([160, 310], [192, 20]);
  await savedAs(['Box 2 256 60 128 100', 'Box 3 64 240 128 100']);
  // One of two words that are typed into it becomes bold.
  await page.keyboard.type('One two');
  // Selects the last word, so that bold reaches "two" and leaves "One " alone.
  await page.keyboard.press('Control+Shift+ArrowLeft');
  await page.keyboard.press('Control+b');
  // A span of its own for "two" shows that the look has come back to the field; leaving before
  // that would not test it.
  await page.locator('.shape-text span', { hasText: /^two$/ }).waitFor();
  await page.keyboard.press('Escape');
  await page.locator('.shape-text').waitFor({ state: 'hidden' });
  await savedAs(['One ', 'TWO'], savedLetters);
  // A click into the text means its place there, and not its end.
  await page.waitForTimeout(600);
  await page.mouse.click(304, 292);
  // The 9 stands in when there is no selection, and keeps the wait going. The caret at the end of
  // a text wouldn't pass either, unless that text is shorter than three letters.
  await page.waitForFunction(() => (getSelection()?.anchorOffset ?? 9) < 3);
  await page.keyboard.type('-');
  await page.keyboard.press('Escape');
  // The hyphen behind the first letter proves that the caret went where the click was, and the
  // bold word is still bold.
  await savedAs(['O-ne ', 'TWO'], savedLetters);
  // The handle is asked for its place because the box has moved; the pull starts at its middle.
  const corner = await page.locator('.object-handles [data-handle="se"]').boundingBox();
  await drag([corner!.x + corner!.width / 2, corner!.y + corner!.height / 2], [64, 40]);
  // 128 + 64 = 192 and 100 + 40 = 140, while the upper left corner stays.
  await savedAs(['Box 2 256 60 192 140', 'Box 3 64 240 128 100']);
  // Box 3 lies 200 pixels below where Box 2 began, so it is hit 200 below the first click, at 510
  // instead of 310.
  await page.mouse.click(160, 510);
  await page.keyboard.press('Delete');
  await savedAs(['Box 2 256 60 192 140']);
  await page.keyboard.press('Control+z');
  await savedAs(['Box 2 256 60 192 140', 'Box 3 64 240 128 100']);
  // Pulled and let go before the worker has told what lies there.
  await page.mouse.move(160, 510);
  // All four are sent without waiting for one another, so they reach the page as close together as
  // they can. From 160, 510 to 224, 530 makes 64 across and 20 down.
  await Promise.all([
    page.mouse.down(),
    page.mouse.move(200, 520),
    page.mouse.move(224, 530),
    page.mouse.up(),
  ]);
  await savedAs(['Box 2 256 60 192 140', 'Box 3 128 260 128 100']);
  const shows = (name: string) =>
    page.waitForFunction(
      wanted => document.querySelector<HTMLInputElement>('[aria-label="Name box"]')?.value === wanted,
      name,
    );
  // Two clicks right behind each other pull nothing from one place to the other.
  const { mouse } = page;
  // A click on a cell first, so that neither box is selected when the two clicks come.
  await mouse.click(70, 227);
  // The three calls begin at once and their promises are returned, so that both clicks can be
  // awaited together.
  const click = (x: number, y: number) => [mouse.move(x, y), mouse.down(), mouse.up()];
  await Promise.all([...click(352, 330), ...click(224, 530)]);
  await shows('Box 3');
  // Had the second press counted as part of the first, a box would lie elsewhere now.
  await savedAs(['Box 2 256 60 192 140', 'Box 3 128 260 128 100']);
  // Pictures come to the active cell, and are selected there.
  await page.mouse.click(70, 227);
  // Drawn in the page, as the clipboard belongs to it. Its 64 by 40 pixels are the size that is
  // expected below.
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(64, 40);
    canvas.getContext('2d')!.fillRect(0, 0, 64, 40);
    const picture = await canvas.convertToBlob();
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })]);
  });
  await page.keyboard.press('Control+v');
  const boxes = ['Box 2 256 60 192 140', 'Box 3 128 260 128 100', 'Picture 3 0 0 64 40'];
  await shows('Picture 3');
  await savedAs(boxes);
  // At 300 pixels per inch, 600 by 250 make 2 by 0.83 inches, which is 192 by 80 at the 96 pixels
  // per inch of the page.
  const sizes = { create: { width: 600, height: 250, channels: 3, background: 'red' } } as const;
  const photo = await sharp(sizes).withMetadata({ density: 300 }).png().toBuffer();
  await page.evaluate(
    async address => {
      const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="128" height="20"/>';
      // The drop is made by script, with real files in it. The drawing comes first and so becomes
      // Picture 4, the photo Picture 5.
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File([drawing], 'Line.svg', { type: 'image/svg+xml' }));
      const photo = await (await fetch(address)).blob();
      dataTransfer.items.add(new File([photo], 'Photo.png', { type: 'image/png' }));
      const drop = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
      document.elementFromPoint(600, 500)!.dispatchEvent(drop);
    },
    `data:image/png;base64,${photo.toString('base64')}`,
  );
  // The name of the second file shows that both have arrived, so the save below has them.
  await shows('Picture 5');
  // As large as its resolution says.
  await savedAs([...boxes, 'Picture 4 0 0 128 20', 'Picture 5 12 12 192 80']);
});
