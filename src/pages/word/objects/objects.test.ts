/*
 * Drives the running application in Chromium with pointer and keyboard, then mostly saves with
 * Ctrl+S and reads the written documents back, so that what is checked is what was stored. The
 * last test looks at the page count and the handles on the screen instead. The first test writes
 * all the documents and starts the one application that the others share, so they need it to run
 * before them. The second test also goes on with the table that the first one left in Offer.docx;
 * the others each open a tab of their own.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { parseDocx } from '#docx/read/open-document.ts';
import { floatingShape } from '#test-support/documents/floating-shape.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('word-objects');
const file = join(folder, 'Offer.docx');
const boxed = join(folder, 'Boxed.docx');
const paged = join(folder, 'Paged.docx');
const celled = join(folder, 'Celled.docx');
const pushed = join(folder, 'Pushed.docx');
const titled = join(folder, 'Titled.docx');
const lowered = join(folder, 'Lowered.docx');
/**
 * Set by the first test. The later ones read it with an exclamation mark, which holds because the
 * same check for Chromium skips them all together.
 */
let running: RunningApplication | undefined;

/**
 * The numbers are points, while the pointer moves in pixels, 4 to every 3 points: 40 by 20 is
 * about 53 by 27 on the screen.
 */
const square = (id: number, x: number, y: number) => floatingShape(id, { x, y, width: 40, height: 20 });
/** So low that several are in sight. */
const lowPages =
  '<w:sectPr><w:pgSz w:w="7200" w:h="3600"/><w:pgMar w:top="400" w:bottom="400" w:left="720" w:right="720" w:header="200" w:footer="200" w:gutter="0"/></w:sectPr>';
/**
 * Both shapes hang on the first paragraph, the second one 90 points to the right of the first and
 * 30 below it. A pull to the page of "Two" has to keep that distance.
 */
const twoPages = `<w:p>${square(2, 10, 20)}${square(3, 100, 50)}<w:r><w:t>One</w:t></w:r></w:p><w:p><w:pPr><w:pageBreakBefore/></w:pPr><w:r><w:t>Two</w:t></w:r></w:p>${lowPages}`;
const large = (id: number) =>
  floatingShape(id, { x: 0, y: 0, width: 200, height: 100 }).replaceAll('wp:anchor', 'wp:inline');
/** A shape on each page: the last lines of the paragraph don't part. */
const threePages = `<w:p><w:r><w:t>One</w:t><w:br/><w:t>Two</w:t><w:br/></w:r>${large(2)}${large(3)}</w:p>${lowPages}`;
/** Reaches over the middle of the shape behind it, and not to its end. */
const title = 'A long title that stands on a colored band';

/**
 * Takes the place from the top left corner of the visible surface, in pixels. The callback runs
 * inside the browser, where it can't see the variables of the test, so the place is handed over as
 * an argument. The picture is 80 by 40 pixels, from which the first test reckons its final size.
 */
const dropPicture = (page: Page, x: number, y: number) =>
  page.locator('.surface:visible').evaluate(
    async (surface, [across, down]) => {
      const canvas = new OffscreenCanvas(80, 40);
      canvas.getContext('2d')!.fillRect(0, 0, 80, 40);
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' }));
      const { left, top } = surface.getBoundingClientRect();
      const at = { clientX: left + across, clientY: top + down };
      surface.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true, ...at }));
    },
    [x, y] as const,
  );

/** Those in text boxes first. */
const textsOf = (path: string) => {
  // A block that is no paragraph, such as a table, gives an empty text, so the list keeps one
  // entry for each block.
  const { blocks, textBoxes } = parseDocx(readFileSync(path));
  return [...textBoxes.flatMap(({ paragraphs }) => paragraphs), ...blocks].map(block =>
    block.kind === 'paragraph' ? block.runs.map(({ text }) => text).join('') : '',
  );
};

/**
 * Reads the first table of the saved offer, row by row. The texts of a cell are joined without a
 * separator, and without a table the answer is undefined, which lets a caller ask again after the
 * next save.
 */
const cellTexts = () =>
  parseDocx(readFileSync(file))
    .blocks.find(block => block.kind === 'table')
    ?.rows.map(({ cells }) =>
      cells.map(cell => cell.paragraphs.flatMap(({ runs }) => runs.map(({ text }) => text)).join('')),
    );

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
  writeFileSync(paged, wordFile(twoPages));
  // The shape hangs on the cell's own paragraph, and the paragraph "Below" is the last block of
  // the document: that is the one which must hold the shape once it is pulled out.
  const cell = `<w:tbl><w:tblPr><w:tblW w:w="4000" w:type="dxa"/></w:tblPr><w:tblGrid><w:gridCol w:w="4000"/></w:tblGrid><w:tr><w:tc><w:tcPr><w:tcW w:w="4000" w:type="dxa"/></w:tcPr><w:p>${square(2, 10, 0)}</w:p></w:tc></w:tr></w:tbl>`;
  writeFileSync(celled, wordFile(`${cell}<w:p><w:r><w:t>Below</w:t></w:r></w:p>`));
  writeFileSync(pushed, wordFile(threePages));
  const band = floatingShape(2, { x: 0, y: 0, width: 300, height: 20 }).replace(
    'behindDoc="0"',
    'behindDoc="1"',
  );
  writeFileSync(titled, wordFile(`<w:p>${band}<w:r><w:t>${title}</w:t></w:r></w:p>`));
  // 9000 twentieths of a point are 450 points, or 600 pixels, of room after the line, which puts
  // the shape far down the page.
  const above = '<w:p><w:pPr><w:spacing w:after="9000"/></w:pPr><w:r><w:t>Above</w:t></w:r></w:p>';
  writeFileSync(lowered, wordFile(`${above}<w:p>${large(2)}</w:p>`));
  const others = [boxed, paged, celled, pushed, titled, lowered];
  // The offer comes last and is the document in sight after the start, so this test works on it
  // without picking a tab.
  running = await startApplication(join(folder, 'data'), [...others, file]);
  const { page } = running;
  await page.locator('.surface:visible').click({ position: { x: 700, y: 135 } });
  await page.keyboard.press('Control+End');
  await page.locator('.ribbon-tabs button', { hasText: 'Insert' }).click();
  await page.getByRole('button', { name: 'Table', exact: true }).click();
  await page.locator('[data-size="2x1"]').click();
  // The picked table has two cells in a single row. Tab after "3" leaves its last cell and so adds
  // the second row for "Pears"; the "2" is typed without a Tab behind it, as that would add a
  // third.
  for (const text of ['Apples', '3', 'Pears']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Tab');
  }
  await page.keyboard.type('2');
  // Leaves the table for the end of the document, so that the picture and the closing text don't
  // land in a cell.
  await page.keyboard.press('Control+End');
  await dropPicture(page, 700, 600);
  const corner = await page.locator('.object-handles [data-handle="se"]:visible').boundingBox();
  // The middle of the handle, so that the distance pulled is exactly the distance by which the
  // corner moves.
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
  // The key press returns before the file is written. The document had no picture at first, so
  // finding one shows that the new content has arrived.
  await waitFor(() => parseDocx(readFileSync(file)).images.length > 0, 'the offer is saved');
  const { images } = parseDocx(readFileSync(file));
  assert.deepEqual(cellTexts(), [
    ['Apples', '3'],
    ['Pears', '2'],
  ]);
  // The corner went 80 pixels across and 40 down, which makes 160 by 80 pixels of 80 by 40. The
  // document counts in points, so that is 120 by 60.
  assert.deepEqual([Math.round(images[0]!.width), Math.round(images[0]!.height)], [120, 60]);
});

test('Tab leads from a picture that was put into a cell to the next one', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const surface = page.locator('.surface:visible');
  // The page is 816 pixels wide, centered in the surface, with a margin of 96: this is where its
  // text begins. In the same way 24 pixels lie above the first page and 96 more above its text.
  const left = await surface.evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96);
  await dropPicture(page, left + 100, 24 + 96 + 30);
  await page.locator('.object-handles [data-handle="se"]:visible').waitFor();
  await page.keyboard.press('Tab');
  await page.keyboard.type('4');
  await page.keyboard.press('Control+s');
  // The cell held "3" before. Getting "4" and not "34" shows that Tab selected what was in the
  // cell, and that typing replaced it.
  await eventually(() => cellTexts()?.[0]?.[1], '4');
});

test('a right click into a text box means its text', { skip: !installedChromium() }, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Boxed.docx' }).click();
  const surface = page.locator('.surface:visible');
  const box = (await surface.boundingBox())!;
  const left = await surface.evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96);
  // The box begins 100 points, or 133 pixels, below the top of the text and is 120 pixels high, so
  // 180 is inside it, but below its single line. The caret then stands behind "Box", where "ed"
  // makes it "Boxed".
  await page.mouse.click(box.x + left + 200, box.y + 24 + 96 + 180, { button: 'right' });
  await page.getByRole('menuitem', { name: 'Paragraph…' }).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.type('ed');
  await page.keyboard.press('Control+s');
  await eventually(() => textsOf(boxed), ['Boxed', 'Body']);
});

test('letters and new lines go into the selected shape, also where a title stands on its middle', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Titled.docx' }).click();
  await page.getByRole('tab', { name: 'Titled.docx', selected: true }).waitFor();
  const { x, y, width } = (await page.locator('.surface:visible').boundingBox())!;
  // The band is 300 points, or 400 pixels, wide. At 370 the click is past the end of the title and
  // hits the shape, though the title covers its middle at 200.
  await page.mouse.click(x + (width - 816) / 2 + 96 + 370, y + 24 + 96 + 10);
  await page.locator('.object-handles:visible').waitFor();
  await page.keyboard.type('Street');
  // The shape is selected by its frame again.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Town');
  await page.keyboard.press('Control+s');
  // The title must come out unchanged: letters that went to the text on top of the shape would
  // show up in it.
  await eventually(() => textsOf(titled), ['Street', 'Town', title]);
});

test('a double click means the same shape twice, also where only its top is in sight', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Lowered.docx' }).click();
  await page.getByRole('tab', { name: 'Lowered.docx', selected: true }).waitFor();
  const surface = page.locator('.surface:visible');
  const { x, y, width, height } = (await surface.boundingBox())!;
  // The text above it is one line and 600 pixels high.
  const top = 24 + 96 + 18 + 600;
  // Brings the top of the shape 20 pixels above the lower edge of the surface. The listener is
  // added before the scrolling starts, and the promise is emptied because an event can't be handed
  // back from the browser.
  await surface.evaluate(
    (element, to) => {
      const { promise, resolve } = Promise.withResolvers<Event>();
      element.addEventListener('scroll', resolve, { once: true });
      element.scrollTo(0, to);
      return promise.then(() => {});
    },
    top + 20 - height,
  );
  // This is 12 pixels below the top of the shape, while its middle is still out of sight. If the
  // first click scrolled the page, the second would meet something else.
  await page.mouse.dblclick(x + (width - 816) / 2 + 96 + 60, y + height - 8);
  await page.keyboard.type('Street');
  await page.keyboard.press('Control+s');
  // The last entry is the character that stands in the paragraph's text for the shape in its line.
  await eventually(() => textsOf(lowered), ['Street', 'Above', '\ufffc']);
});

test('shapes that are pulled to another page stand there as they were let go', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const { keyboard, mouse } = page;
  await page.getByRole('tab', { name: 'Paged.docx' }).click();
  const surface = page.locator('.surface:visible');
  await page.getByRole('tab', { name: 'Paged.docx', selected: true }).waitFor();
  const { x, y, width } = (await surface.boundingBox())!;
  // The middle of the first one: the page is 480 pixels wide, with margins of 48 and 27.
  const first = { x: x + (width - 480) / 2 + 48 + 40, y: y + 24 + 27 + 40 };
  await mouse.click(first.x, first.y);
  await keyboard.down('Shift');
  // The middle of the second shape: 90 points across and 30 down from the first are 120 and 40
  // pixels.
  await mouse.click(first.x + 120, first.y + 40);
  await keyboard.up('Shift');
  // Two frames mean that both are selected; the command that follows must apply to both.
  await page.locator('.object-marks [data-mark="frame"]:visible').nth(1).waitFor();
  await page.locator('.ribbon-tabs button', { hasText: 'Shape Format' }).click();
  await page.getByRole('button', { name: 'Wrap Text' }).click();
  await page.getByText('Behind Text', { exact: true }).click();
  // Each call saves before it reads, so asking again also sees a change that came after the last
  // save.
  const areBehind = async () => {
    await keyboard.press('Control+s');
    return parseDocx(readFileSync(paged)).images.map(({ behindText }) => behindText);
  };
  await eventually(areBehind, [true, true]);
  await keyboard.press('Control+z');
  await eventually(areBehind, [false, false]);
  const pull = async () => {
    await mouse.move(first.x, first.y);
    await mouse.down();
    await mouse.move(first.x + 40, first.y + 100, { steps: 4 });
    // The second page begins 258 pixels below the first, so 260 down is almost the same height on
    // the next page.
    await mouse.move(first.x + 80, first.y + 260, { steps: 4 });
    await mouse.up();
  };
  await pull();
  // For each shape: whether it hangs on the second paragraph, its distance from the column, and
  // its height against the first shape, so that the exact height of the drop doesn't matter.
  const places = async () => {
    await keyboard.press('Control+s');
    const { images, blocks } = parseDocx(readFileSync(paged));
    const [, second] = blocks;
    return images.map(({ x, y, anchorParagraph }) => [
      anchorParagraph.address === second?.source.address,
      Math.round(x),
      Math.round(y - images[0]!.y),
    ]);
  };
  // 80 pixels are 60 points, which takes 10 to 70 and 100 to 160. The second shape stays 30 below
  // the first.
  const expected = [
    [true, 70, 0],
    [true, 160, 30],
  ];
  await eventually(places, expected);
  // It was one step.
  await keyboard.press('Control+z');
  await waitFor(async () => (await places()).every(([isMoved]) => !isMoved), 'both are back');
  // With Ctrl only a copy goes there.
  await keyboard.press('Escape');
  await mouse.click(first.x, first.y);
  await page.locator('.object-handles:visible').waitFor();
  await keyboard.down('Control');
  await pull();
  await keyboard.up('Control');
  // The two shapes stay with the first paragraph; the third entry is the copy, which hangs on the
  // second.
  await eventually(async () => (await places()).map(([isMoved]) => isMoved), [false, false, true]);
});

test('a shape that is pulled out of a cell leaves it', { skip: !installedChromium() }, async () => {
  const { page } = running!;
  const { keyboard, mouse } = page;
  await page.getByRole('tab', { name: 'Celled.docx' }).click();
  await page.getByRole('tab', { name: 'Celled.docx', selected: true }).waitFor();
  const { x, y, width } = (await page.locator('.surface:visible').boundingBox())!;
  // Between its handles.
  const [left, top] = [x + (width - 816) / 2 + 96 + 27, y + 24 + 96 + 13];
  await mouse.click(left, top);
  await page.locator('.object-handles:visible').waitFor();
  await mouse.move(left, top);
  await mouse.down();
  await mouse.move(left, top + 100, { steps: 4 });
  await mouse.move(left, top + 200, { steps: 4 });
  await mouse.up();
  await waitFor(async () => {
    await keyboard.press('Control+s');
    const { images, blocks } = parseDocx(readFileSync(celled));
    return images[0]!.anchorParagraph.address === blocks.at(-1)!.source.address;
  }, 'the text below holds it');
});

test('a shape that gets smaller stays selected, however far it goes back', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Pushed.docx' }).click();
  await page.getByRole('tab', { name: 'Pushed.docx', selected: true }).waitFor();
  const { x, y, width } = (await page.locator('.surface:visible').boundingBox())!;
  await page.getByText('Page 1 of 3').waitFor();
  // Pages follow each other every 258 pixels, 240 of page and 18 between them, so twice that leads
  // to the shape on the third page.
  await page.mouse.click(x + (width - 480) / 2 + 48 + 130, y + 24 + 2 * 258 + 27 + 60);
  await page.locator('.ribbon-tabs button', { hasText: 'Shape Format' }).click();
  // Half an inch is 48 pixels. Next to the other shape of 267 that fits into the 384 pixels
  // between the margins, so both share a line and the selected one goes back two pages.
  await page.getByRole('combobox', { name: 'Width' }).fill('0.5');
  await page.keyboard.press('Enter');
  await page.getByText('Page 1 of 1').waitFor();
  await page.locator('.object-handles:visible').waitFor();
});
