/*
 * Drives the running application in Chromium through presses, keys and commands on one small
 * presentation, and judges most results by parsing the file that Control+s wrote. The first test
 * writes that file and starts the application; the later ones take over the same page, slides and
 * undo steps, so they depend on running in this order. Many steps change the window slightly
 * before a save reaches the disk, so checks poll until the expected state appears. A change to
 * what one test leaves behind, such as the number of slides, alters the counts and positions that
 * later tests expect.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { onSlide, pullOnSlide } from '#test-support/slide-stage.ts';
import { slowWorkers } from '#test-support/slow-workers.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('slides');
const file = join(folder, 'Plan.pptx');
/**
 * Set by the first test and read with `running!` by the others, so none of those can run alone.
 * Without Chromium all of them are skipped, and the missing value is never touched.
 */
let running: RunningApplication | undefined;

/**
 * Text is anchored to the top of its box, so a press near the upper left corner, as at 67.5,
 * 56.25, lands on the first word. The link test needs this to select "The" with a double click.
 */
const title = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title"/><p:cNvSpPr/><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="609600" y="457200"/><a:ext cx="10972800" cy="1143000"/></a:xfrm></p:spPr><p:txBody><a:bodyPr anchor="t"/><a:lstStyle/><a:p><a:r><a:rPr lang="en-US" sz="4000"/><a:t>The plan</a:t></a:r></a:p></p:txBody></p:sp>`;

/**
 * Reads the file afresh on each call. A missing slide or shape gives undefined, which equals no
 * expected title, so the polling simply goes on.
 */
const savedTitle = () => parsePptx(readFileSync(file)).slides[0]?.shapes[0]?.textContent;

test('a title is typed into, taken back and saved', { skip: !installedChromium() }, async () => {
  writeFileSync(file, slideFile([title]));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  await page.locator('.slide-stage .surface').waitFor();
  await page.mouse.click(...(await onSlide(page, 67.5, 56.25)));
  // The press puts the caret somewhere inside the title; End brings it behind "The plan", so that
  // the typed words are appended.
  await page.keyboard.press('End');
  await page.keyboard.type(' for 2027');
  // Undo and redo must cancel out: "The plan for 2027" becomes "The plan" and then the long title
  // again, before the save.
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+y');
  await page.keyboard.press('Control+s');
  await waitFor(() => savedTitle() === 'The plan for 2027', 'the title is saved');
  // What was saved can still be taken back, and saved again.
  await page.keyboard.press('Control+z');
  // One undo must have taken back all of " for 2027", since the next check accepts nothing but the
  // exact old title.
  await page.keyboard.press('Control+s');
  await waitFor(() => savedTitle() === 'The plan', 'the old title is saved');
});

// The title is still open for typing from the test before, with all changes saved. Both are
// awaited first, so that the mark counted later can only come from the new letter.
test('the window knows of a letter before new content of the file could take its place', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.locator('.caret:not([hidden])').waitFor();
  const isUnsaved = () => page.locator('.unsaved-mark').count();
  await waitFor(async () => (await isUnsaved()) === 0, 'all is saved');
  const marks = await page.evaluate(async () => {
    const letter = { inputType: 'insertText', data: '!', bubbles: true, cancelable: true };
    // Sent from inside the page, so that no round trip between the test and the browser gives the
    // application extra time before the marks are counted.
    document.activeElement!.dispatchEvent(new InputEvent('beforeinput', letter));
    // Time to draw the mark, but none to wait for a pause.
    const { port1, port2 } = new MessageChannel();
    // Each message gives the page one more turn of its event loop without a timer. Ten turns let
    // pending work run, while a mark that appears only after a delay would still be absent.
    for (let turn = 0; turn < 10; turn++)
      await new Promise(next => {
        // Setting onmessage also starts the port, so no call of start() is needed. It is set anew
        // each turn because every promise has its own resolver.
        port1.onmessage = next;
        port2.postMessage(turn);
      });
    return document.querySelectorAll('.unsaved-mark').length;
  });
  assert.equal(marks, 1);
  // Undoing the letter leads back to the saved state, and the mark has to vanish without another
  // save.
  await page.keyboard.press('Control+z');
  await waitFor(async () => (await isUnsaved()) === 0, 'the letter is gone');
});

// Leaves the presentation as it found it, with the title alone on the slide, because the next test
// counts shapes from there.
test('cells that are pasted where somebody would begin to write come as a table', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Text Box', exact: true }).click();
  await pullOnSlide(page, [150, 400], [600, 450]);
  await page.locator('.caret:not([hidden])').waitFor();
  await page.evaluate(() => {
    const data = new DataTransfer();
    // The same four cells come as tabbed text and as HTML, as spreadsheets offer them. The HTML
    // leaves out closing tags, which a browser's parser supplies, so it still makes two rows of
    // two cells.
    data.setData('text/plain', 'a\tb\nc\td');
    data.setData('text/html', '<table><tr><td>a<td>b<tr><td>c<td>d</table>');
    const paste = new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true });
    document.activeElement!.dispatchEvent(paste);
  });
  const shapes = () => parsePptx(readFileSync(file)).slides[0]!.shapes;
  // Saves again before each look at the file, as a single save could come before the change has
  // been applied.
  const saved = (holds: () => boolean, what: string) =>
    waitFor(async () => {
      await page.keyboard.press('Control+s');
      return holds();
    }, what);
  await saved(() => shapes().some(({ tableData }) => tableData?.rowData.length === 2), 'the table is saved');
  // Two steps are taken back, first the pasted table and then the empty text box, which leaves
  // only the title.
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await saved(() => shapes().length === 1, 'the table and the box are gone');
});

/** From 0 to 255, of the brightest upright line where the caret stands in the window. */
async function caretBrightness(page: Page): Promise<number> {
  // boundingBox gives null for a hidden element, and taking it apart would then throw, so the
  // caret has to be visible before this is called.
  const { x, y, height } = (await page.locator('.caret').boundingBox())!;
  // Stays within the caret's height and reaches one pixel to its left. A box at x 100.4, y 50.2
  // and height 20.6 gives x 99, y 51, width 4 and height 19, ending at 70 and so above the box's
  // end at 70.8.
  const clip = { x: Math.floor(x) - 1, y: Math.ceil(y), width: 4, height: Math.floor(height) - 1 };
  const picture = (await page.screenshot({ clip })).toString('base64');
  // Arguments of evaluate have to be serialisable, so the picture travels as base64 text and is
  // turned back into bytes in the page.
  return page.evaluate(async text => {
    const bytes = Uint8Array.from(atob(text), letter => letter.charCodeAt(0));
    const image = await createImageBitmap(new Blob([bytes]));
    const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
    context.drawImage(image, 0, 0);
    // Averages the red of each column, every fourth value of the RGBA data. Red is enough to tell
    // white from a dark fill, and the mean keeps a single bright pixel from counting as a caret.
    const lines = Array.from({ length: image.width }, (_, x) => {
      const { data } = context.getImageData(x, 0, 1, image.height);
      return data.filter((_, index) => index % 4 === 0).reduce((sum, red) => sum + red, 0) / image.height;
    });
    return Math.max(...lines);
  }, picture);
}

// Builds the two grouped ovals and the second slide that the following tests work with.
test('shapes are drawn, copied, moved and grouped, and slides added', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('option', { name: 'Oval', exact: true }).first().click();
  await pullOnSlide(page, [150, 225], [300, 337.5]);
  // Typing goes straight into the oval just drawn, without a press inside it.
  await page.keyboard.type('Start');
  await page.locator('.caret:not([hidden])').waitFor();
  await waitFor(async () => (await caretBrightness(page)) > 200, 'the caret is white on the dark oval');
  // Leaves the text but keeps the oval selected, so that Control+d copies the shape.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+d');
  const shapes = () => parsePptx(readFileSync(file)).slides[0]!.shapes;
  const save = async (holds: () => boolean, what: string) => {
    await waitFor(async () => {
      await page.keyboard.press('Control+s');
      return holds();
    }, what);
  };
  // The title, the oval and its copy make three.
  await save(() => shapes().length === 3, 'the copy is saved');
  // Drags the selected copy by 600 - 225 = 375 to the right, which uncovers the first oval for the
  // press with Shift.
  await pullOnSlide(page, [225, 330], [600, 330]);
  await page.keyboard.down('Shift');
  await page.mouse.click(...(await onSlide(page, 225, 247.5)));
  await page.keyboard.up('Shift');
  await page.keyboard.press('Control+g');
  await save(() => shapes().some(({ shapeType }) => shapeType === 'GROUP'), 'the group is saved');
  // In the selected group a click takes one shape alone, the next click another one.
  for (const x of [225, 600]) await page.mouse.click(...(await onSlide(page, x, 247.5)));
  // Only the shape pressed last, the moved copy, may turn bold; the comparison below expects the
  // first oval to stay as it was.
  await page.keyboard.press('Control+b');
  await page.keyboard.press('Control+m');
  await save(() => parsePptx(readFileSync(file)).slides.length === 2, 'the new slide is saved');
  const group = shapes().find(({ shapeType }) => shapeType === 'GROUP');
  // Members of a group stand in the same flat list as the group itself and point to it by its id.
  const members = shapes().filter(({ parentGroupId }) => parentGroupId === group?.id);
  assert.deepEqual(
    members.map(({ textContent, textLines }) => [textContent, textLines?.[0]?.runs[0]?.bold ?? false]),
    [
      ['Start', false],
      ['Start', true],
    ],
  );
  assert.ok(members[1]!.left - members[0]!.left > 300, 'the copy was moved');
});

test('the small picture of a slide goes with it to another place', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const pictureAt = (index: number) => page.locator('.slide-thumbnails > li').nth(index).locator('canvas');
  // Marks the canvas element itself. If the list drew new pictures instead of moving the old ones,
  // the mark would be lost and the wait would fail.
  await pictureAt(0).evaluate(picture => picture.setAttribute('data-first', ''));
  const holdsFirst = (index: number) =>
    waitFor(
      async () => (await pictureAt(index).getAttribute('data-first')) !== null,
      `picture ${index + 1} is that of the first slide`,
    );
  await pictureAt(0).click();
  await page.keyboard.press('Control+ArrowDown');
  await holdsFirst(1);
  await page.keyboard.press('Control+z');
  await holdsFirst(0);
});

// Cut, press and paste follow each other without a wait. Were the press on the oval to overtake
// the cut, the oval would go instead of the title.
test('a cut takes what was selected, and comes back, whatever follows at once', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.locator('.slide-thumbnails > *').first().click();
  await page.mouse.click(...(await onSlide(page, 67.5, 56.25)));
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+x');
  await page.mouse.click(...(await onSlide(page, 225, 247.5)));
  await page.keyboard.press('Control+v');
  const texts = () => parsePptx(readFileSync(file)).slides[0]!.shapes.map(shape => shape.textContent ?? '');
  await waitFor(async () => {
    await page.keyboard.press('Control+s');
    // The title was the first shape before the cut and is pasted as the last one, so this cannot
    // hold for the old file.
    return texts().at(-1) === 'The plan';
  }, 'the pasted title is saved');
  // A group has no text of its own, so empty texts are dropped before comparing.
  assert.deepEqual(texts().filter(Boolean), ['Start', 'Start', 'The plan']);
});

test('what is typed right after a table was inserted goes into its first cell, and Delete empties cells', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.locator('.slide-thumbnails > *').first().click();
  // The new slide follows the one in front, so it becomes the second of three and is found at
  // index 1.
  await page.keyboard.press('Control+m');
  await page.getByText('Slide 2 of 3').waitFor();
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Table', exact: true }).click();
  await page.locator('[data-size="2x2"]').click();
  await page.locator('.caret:not([hidden])').waitFor();
  // In one go: a pause between letters would begin another step, and one undo not be enough.
  await page.keyboard.insertText('First');
  const cell = () =>
    parsePptx(readFileSync(file)).slides[1]?.shapes.find(({ tableData }) => tableData)?.tableData?.rowData[0]
      ?.cells[0]?.text;
  await waitFor(async () => {
    await page.keyboard.press('Control+s');
    return cell() === 'First';
  }, 'the cell is saved');
  // Delete means the text of selected cells, not their table.
  await pullOnSlide(page, [225, 176.25], [675, 176.25]);
  await page.keyboard.press('Delete');
  await waitFor(async () => {
    await page.keyboard.press('Control+s');
    return cell() === '';
  }, 'the cell is empty');
  // Four steps are taken back: the emptied cells, the typed word, the table and the new slide. The
  // file keeps the last save until a later test saves again.
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await page.getByText('Slide 1 of 2').waitFor();
});

test('Delete takes what was just inserted, and not the slide that was clicked before', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.locator('.slide-thumbnails > *').first().click();
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Icons', exact: true }).click();
  await page.getByRole('option', { name: 'Rocket', exact: true }).click();
  const format = page.getByRole('tab', { name: 'Picture Format', exact: true });
  // This tab shows that the icon has arrived and is selected. Delete pressed earlier could hit the
  // slide, as its thumbnail was clicked last.
  await format.waitFor();
  await page.keyboard.press('Delete');
  await format.waitFor({ state: 'detached' });
  assert.equal(await page.getByText('Slide 1 of 2').count(), 1);
});

test('Ctrl and a click follow a link that was set, also when its slide was cut and pasted', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.locator('.slide-thumbnails > *').first().click();
  // A double click selects the word "The", which alone gets the link.
  await page.mouse.dblclick(...(await onSlide(page, 67.5, 56.25)));
  await page.keyboard.press('Control+k');
  await page.getByLabel('Link to').selectOption({ label: 'Place in this document' });
  await page.getByLabel('Place', { exact: true }).selectOption({ label: 'Slide 2' });
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.getByText('Slide 1 of 2').waitFor();
  await page.keyboard.down('Control');
  await page.mouse.click(...(await onSlide(page, 67.5, 56.25)));
  await page.keyboard.up('Control');
  await page.getByText('Slide 2 of 2').waitFor();
  // Cutting the target leaves the link without its slide for a while; after the paste it has to
  // lead there again.
  await page.locator('.slide-thumbnails > *').nth(1).click();
  await page.keyboard.press('Control+x');
  await page.getByText('Slide 1 of 1').waitFor();
  await page.keyboard.press('Control+v');
  await page.getByText('Slide 2 of 2').waitFor();
  await page.keyboard.press('Control+s');
  // One pair of text and link for each linked run. The doubled brackets are needed because flatMap
  // takes one level away.
  const links = () =>
    parsePptx(readFileSync(file)).slides[0]!.shapes.flatMap(({ textLines = [] }) =>
      textLines.flatMap(({ runs }) =>
        runs.flatMap(run => (run.hyperlink ? [[run.text, run.hyperlink]] : [])),
      ),
    );
  // Slides count from 0 here, so "Slide 2" in the dialog is slideIndex 1.
  await eventually(links, [['The', { kind: 'slide', slideIndex: 1 }]]);
});

test('a connector drawn between shapes follows them, and what is put on the master shows behind slides', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const deck = () => parsePptx(readFileSync(file));
  const saved = (holds: () => boolean, what: string) =>
    waitFor(async () => {
      await page.keyboard.press('Control+s');
      return holds();
    }, what);
  // What was drawn brings its own tab to the front.
  const gallery = async (name: string) => {
    await page.getByRole('tab', { name: 'Insert', exact: true }).click();
    await page.getByRole('option', { name, exact: true }).first().click();
  };
  const shapes = () => deck().slides[1]?.shapes ?? [];
  await gallery('Rectangle');
  await pullOnSlide(page, [75, 375], [150, 450]);
  await saved(() => shapes().some(({ left }) => Math.abs(left - 75) < 2), 'the first shape is saved');
  await gallery('Rectangle');
  await pullOnSlide(page, [525, 375], [600, 450]);
  await saved(() => shapes().some(({ left }) => Math.abs(left - 525) < 2), 'the second shape is saved');
  await gallery('Elbow Connector');
  // Begins and ends within about two units of the middle of the facing edges, near 150, 412.5 and
  // 525, 412.5, so the ends have to catch on to the rectangles.
  await pullOnSlide(page, [149.25, 413.25], [526.5, 411]);
  const line = () => shapes().find(({ elementTag }) => elementTag === 'p:cxnSp');
  await saved(() => line()?.connectorEnd !== undefined, 'the connector is saved');
  // The first one is selected and has its handle where the second one begins.
  await gallery('Elbow Connector');
  await pullOnSlide(page, [149.25, 413.25], [526.5, 411]);
  const lines = () => shapes().filter(({ elementTag }) => elementTag === 'p:cxnSp');
  await saved(() => lines().length === 2, 'the second connector is saved');
  // Lifts the second rectangle by 435 - 285 = 150. The connector was nearly level before, so a
  // height of about 150 shows that its end went along.
  await pullOnSlide(page, [562.5, 435], [562.5, 285]);
  await saved(() => Math.abs((line()?.height ?? 0) - 150) < 3, 'the connector follows');
  // The sites are numbered against the clock from the top: 3 is the right edge of the first
  // rectangle, 1 the left edge of the second.
  assert.deepEqual([line()?.connectorStart?.site, line()?.connectorEnd?.site], [3, 1]);

  await page.getByRole('tab', { name: 'View', exact: true }).click();
  await page.getByRole('button', { name: 'Slide Master' }).click();
  await page.locator('.slides-view[data-masters] .slide-thumbnails > li').first().click();
  await page.keyboard.press('Escape');
  await gallery('Oval');
  await pullOnSlide(page, [825, 450], [900, 525]);
  // What was drawn on the master is looked for among the shapes of the first layout. With no
  // layout the chain gives undefined, hence the comparison with true.
  await saved(() => deck().layouts[0]?.shapes.some(({ left }) => left > 750) === true, 'the master is saved');
});

test('however busy the machine is, presses, keys and commands follow what was typed before them', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const { keyboard } = page;
  await page.locator('.status-bar').getByRole('button', { name: 'Normal' }).click();
  await page.locator('.slides-view:not([data-masters])').waitFor();
  await page.locator('.slide-thumbnails > li').last().click();
  await keyboard.press('Control+m');
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  // Comes after the view, the slide and the tab are ready, so that only the input below meets slow
  // workers.
  await slowWorkers(page, 150);
  // Needs the Insert tab in front. It types without waiting for a caret, since letters sent too
  // early are just what is tested.
  const write = async (top: number, text: string) => {
    await page.getByRole('button', { name: 'Text Box', exact: true }).click();
    await pullOnSlide(page, [150, top], [400, top + 40]);
    await keyboard.type(text);
  };
  await write(300, 'one');
  await write(400, 'two');
  // Makes "two" bold, leaves its text and copies the box. The copy is then selected, so "three"
  // replaces its text and keeps the bold.
  for (const key of ['Control+a', 'Control+b', 'Escape', 'Control+d']) await keyboard.press(key);
  await keyboard.type('three');
  await page.mouse.click(...(await onSlide(page, 900, 500)));
  // Saved only once, unlike above: this one save must already hold everything that was typed
  // before it.
  await keyboard.press('Control+s');
  const boxes = () => {
    const shapes = parsePptx(readFileSync(file))
      .slides.at(-1)!
      .shapes.filter(shape => shape.textContent);
    return shapes.map(({ textContent, textLines }) => `${textContent} ${textLines?.[0]?.runs[0]?.bold}`);
  };
  await eventually(boxes, ['one undefined', 'two true', 'three true']);
});
