import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually } from '#test-support/eventually.ts';
import { slideFile, wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('diagrams');
const file = join(folder, 'Diagram.pptx');
const report = join(folder, 'Report.docx');
let running: RunningApplication | undefined;

const placeholder = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Content"/><p:cNvSpPr/><p:nvPr><p:ph idx="1"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="609600" y="1600200"/><a:ext cx="10972800" cy="4525963"/></a:xfrm></p:spPr><p:txBody><a:bodyPr/><a:lstStyle/><a:p/></p:txBody></p:sp>`;

test('a diagram is made, written in its pane and in its shapes, and found', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile([placeholder]));
  writeFileSync(report, wordFile('<w:p/>'));
  running = await startApplication(join(folder, 'data'), [report, file]);
  const { page } = running;
  const { keyboard } = page;
  // Wide enough for all groups of the ribbon.
  await page.setViewportSize({ width: 1500, height: 900 });
  await page.locator('.slide-stage .surface').waitFor();
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  const isInText = () => page.waitForFunction(() => document.activeElement?.closest('.diagram-text'));
  const insert = async (layout: string) => {
    await page.getByRole('button', { name: 'SmartArt', exact: true }).click();
    await page.getByText(layout, { exact: true }).click();
    await isInText();
  };
  // The wrong one is taken back from where the keyboard is.
  await insert('Cycle');
  await keyboard.press('Control+z');
  await page.locator('.diagram-text').waitFor({ state: 'detached' });
  await insert('Process');
  await keyboard.press('Escape');
  await keyboard.press('Enter');
  await isInText();
  for (const text of ['Plan', 'Build', 'Test']) {
    await keyboard.type(text);
    await keyboard.press('Enter');
  }
  await keyboard.press('Backspace');
  await keyboard.press('Shift+Alt+ArrowUp');
  await keyboard.press('Escape');
  // It shows the found word in its shape, where typing goes on.
  await keyboard.press('Control+f');
  await keyboard.type('build');
  await page.getByText(/^[1–].\/.1$/).waitFor();
  await keyboard.press('Enter');
  await keyboard.press('Escape');
  await keyboard.type('Make');
  const saved = () => parsePptx(readFileSync(file)).slides[0]!.shapes;
  const made = () => saved().find(({ textContent }) => textContent === 'Make');
  const savedWhen = async (isSo: () => boolean) => {
    for (let tries = 0; !isSo(); tries++) {
      assert.ok(tries < 300, `Waited in vain: ${saved().map(({ textContent }) => textContent)}`);
      await keyboard.press('Control+s');
      await sleep(150);
    }
  };
  await savedWhen(() => made() !== undefined);
  const items = saved()[0]!.diagram!.items!.map(({ text }) => text);
  assert.deepEqual(items.filter(Boolean), ['Plan', 'Test', 'Make']);
  // By its edge it is moved alone.
  const [{ top }, whole] = [made()!, saved()[0]!.top];
  const grip = (await page.locator('.slide-stage [data-handle="n"]:visible').boundingBox())!;
  const [x, y] = [grip.x + grip.width / 2 + 14, grip.y + grip.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x, y + 60, { steps: 4 });
  await page.mouse.up();
  await savedWhen(() => made()!.top > top + 10);
  assert.equal(saved()[0]!.top, whole);
  // A new shape is written in at once, and Delete takes away that one alone.
  await page.getByRole('tab', { name: 'SmartArt Design' }).click();
  await page.getByRole('button', { name: 'Add Shape', exact: true }).first().click();
  await page.getByRole('menuitem', { name: 'Add Shape After' }).click();
  await keyboard.type('Next');
  const texts = () => saved().map(({ textContent }) => textContent);
  await savedWhen(() => texts().includes('Next'));
  await keyboard.press('Escape');
  await keyboard.press('Delete');
  await savedWhen(() => !texts().includes('Next') && texts().includes('Make'));
  // Cut and pasted it is whole, although its empty placeholder was left meanwhile.
  await keyboard.press('Control+x');
  await savedWhen(() => !texts().includes('Make'));
  await keyboard.press('Control+v');
  await savedWhen(() => texts().includes('Make'));
  // A click beside the text of a shape takes that shape alone, also where another one was selected.
  const corner = async (handle: string) => {
    const box = await page.locator(`.slide-stage [data-handle="${handle}"]:visible`).boundingBox();
    return { x: box!.x + box!.width / 2, y: box!.y + box!.height / 2 };
  };
  const [from, to] = [await corner('nw'), await corner('se')];
  const diagram = saved().find(each => each.diagram)!;
  const scale = (to.x - from.x) / diagram.width;
  // Not in the middle, where the diagram has its handle.
  const clickAt = (text: string) => {
    const shape = saved().find(({ textContent }) => textContent === text)!;
    return page.mouse.click(
      from.x + (shape.left - diagram.left + 8) * scale,
      from.y + (shape.top - diagram.top + shape.height / 5) * scale,
    );
  };
  await clickAt('Make');
  await clickAt('Test');
  await keyboard.press('Delete');
  await savedWhen(() => !texts().includes('Test') && texts().includes('Make'));
  // In a row of the pane, Ctrl+B is for that one alone.
  await page.locator('.diagram-row textarea:visible').first().focus();
  await keyboard.press('Control+b');
  const isBold = ({ textLines = [] }: SlideShape) => textLines.some(({ runs }) => runs.some(run => run.bold));
  await savedWhen(() => saved().filter(isBold).length === 1);
  // With Shift, another shape joins the first one: both take a look, and they are copied as their texts.
  await clickAt('Plan');
  await keyboard.down('Shift');
  await clickAt('Make');
  await keyboard.up('Shift');
  await keyboard.press('Control+i');
  const isSlanted = ({ textLines = [] }: SlideShape) =>
    textLines.some(({ runs }) => runs.some(run => run.italic));
  await savedWhen(() => saved().filter(isSlanted).length === 2);
  await keyboard.press('Control+c');
  await keyboard.press('Control+v');
  await savedWhen(() => texts().some(text => /^Plan\s+Make$/.test(text)));
  assert.equal(saved().filter(each => each.diagram).length, 1);

  // In a document, its shapes lie in the page: the text is typed where it stands, too.
  await page.getByRole('tab', { name: 'Report.docx' }).click();
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'SmartArt' }).click();
  await page.getByText('Process', { exact: true }).click();
  const prompts = page.locator('[data-mark="prompt"]');
  const rows = page.locator('.diagram-row textarea:visible');
  await rows.first().and(page.locator(':focus')).waitFor();
  // The page makes room for the pane.
  for (let last = '', isStill = false; !isStill; await sleep(50)) {
    const box = await prompts.nth(1).boundingBox();
    isStill = box !== null && JSON.stringify(box) === last;
    last = JSON.stringify(box);
    if (isStill) await page.mouse.dblclick(box!.x + box!.width / 2, box!.y + box!.height / 2);
  }
  const field = page.locator('.inner-text:focus');
  await field.waitFor();
  await keyboard.type('Build');
  await keyboard.press('Control+b');
  await keyboard.type(' it');
  await keyboard.press('Escape');
  await page.waitForFunction(() => document.querySelectorAll('[data-mark="prompt"]').length === 2);
  // The pane hears of it a moment later.
  await eventually(() => rows.nth(1).inputValue(), 'Build it');
  // Whoever clicks into the pane goes on there, whatever the field that is left still changes.
  await keyboard.press('F2');
  await field.waitFor();
  await keyboard.press('End');
  await keyboard.type(' well');
  await rows.first().click();
  await keyboard.type('Plan');
  await page.getByRole('tab', { name: 'Home', exact: true }).click();
  await page.getByRole('combobox', { name: 'Font Size' }).click();
  await keyboard.type('9');
  await rows.nth(2).click();
  await keyboard.type('Test');
  const written = () => rows.evaluateAll(all => all.map(row => (row as HTMLTextAreaElement).value).join());
  await eventually(written, 'Plan,Build it well,Test');
  await rows.nth(1).click();
  await keyboard.press('Escape');
  // It opens again as it looks.
  await keyboard.press('F2');
  await eventually(() => field.evaluate(({ style }) => style.fontWeight), 'bold');
  await keyboard.press('Escape');
  // Its shape still has a frame: that alone is deleted.
  const before = await rows.count();
  await keyboard.press('Delete');
  await eventually(() => rows.count(), before - 1);
  // The next one has a frame then, and is cut alone.
  await keyboard.press('Control+x');
  await eventually(() => rows.count(), before - 2);
});
