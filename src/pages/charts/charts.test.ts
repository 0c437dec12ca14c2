import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Chart } from '#charts/model/chart.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('charts');
const file = join(folder, 'Talk.pptx');
let running: RunningApplication | undefined;

const stored = (): Chart | undefined =>
  parsePptx(readFileSync(file), {}).slides[0]!.shapes.find(({ chartData }) => chartData)?.chartData?.chart;

async function saved(told: (chart: Chart) => unknown, expected: unknown): Promise<void> {
  await running!.page.keyboard.press('Control+s');
  await eventually(() => {
    const chart = stored();
    return chart && told(chart);
  }, expected);
}

test('a person puts a chart on a slide, types a number into its cells and takes that back', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile(['']));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Chart', exact: true }).click();
  await page
    .getByTitle('Clustered Column')
    .or(page.getByRole('option', { name: 'Clustered Column' }))
    .first()
    .click();
  const cells = page.locator('.chart-data-grid canvas').first();
  await cells.waitFor();
  // The keyboard is in the cells; with nothing typed there, the last step is the chart itself.
  await page.waitForFunction(() => document.activeElement?.closest('.chart-data-grid'));
  await page.keyboard.press('Control+z');
  await page.getByRole('button', { name: /^Redo Insert Chart/ }).click();
  await page.getByRole('button', { name: 'Edit Data', exact: true }).click();
  await cells.waitFor();
  const { x, y } = (await cells.boundingBox())!;
  const first = ({ groups: [group] }: Chart) => group!.series[0]!.values[0];
  await page.mouse.click(x + 120, y + 50);
  await page.keyboard.type('9');
  await page.keyboard.press('Tab');
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>('.chart-data-grid .name-box')?.value === 'C2',
  );
  // The save waits for the entry, which is one step of the presentation.
  await saved(first, 9);
  // What the chart doesn't show is taken back in its cells, too.
  const barSays = (text: string) =>
    page.waitForFunction(
      expected =>
        document.querySelector<HTMLTextAreaElement>('.chart-data-grid .bar-field textarea')?.value ===
        expected,
      text,
    );
  await page.mouse.click(x + 120, y + 190);
  await page.keyboard.type('note');
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowUp');
  await barSays('note');
  await page.keyboard.press('Control+z');
  await barSays('');
  // Without a pause: what comes behind the undo goes to the cell whose entry was taken back.
  await page.mouse.click(x + 120, y + 50);
  for (const key of ['5', 'Enter', 'Control+z', '6', 'Enter']) await page.keyboard.press(key);
  await saved(first, 6);
  await page.keyboard.press('Control+z');
  await saved(first, 9);
  // A menu of the cells is for them, not for the chart.
  await page.mouse.click(x + 120, y + 50, { button: 'right' });
  await page.getByRole('menuitem', { name: /^Cut/ }).click();
  await saved(first, 9);
  await page.getByRole('button', { name: 'Close Chart Data' }).click();
  await page.keyboard.press('Control+z');
  await page.getByRole('button', { name: /^Undo Insert Chart/ }).waitFor();
  await saved(first, 4.3);
  await page.getByRole('button', { name: 'Edit Data', exact: true }).click();
  await cells.waitFor();
  await page.mouse.click(x + 120, y + 50);
  await page.keyboard.type('7');
  // A click beside the chart closes its cells, and ends the entry.
  const slide = (await page.locator('.slide-stage .surface').boundingBox())!;
  await page.mouse.click(slide.x + slide.width / 2, slide.y + slide.height - 4);
  await cells.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Close Chart Data' }).waitFor({ state: 'detached' });
  await saved(first, 7);
  await page.keyboard.press('Control+z');
  await page.getByRole('button', { name: /^Undo Insert Chart/ }).waitFor();
  await saved(first, 4.3);
  const wide = (await page.locator('.slide-stage .surface').boundingBox())!;
  await page.mouse.click(wide.x + wide.width / 2, wide.y + wide.height / 2);
  await page.getByRole('button', { name: 'Edit Data', exact: true }).click();
  await cells.waitFor();
  // The frame of the cells, pulled at its corner, takes two of the columns away. It comes a moment after the chart.
  const corner = { x: x + 35 + 4 * 64, y: y + 20 + 5 * 20 };
  for (let tries = 0; (await cells.evaluate(({ style }) => style.cursor)) !== 'nwse-resize'; tries++) {
    assert.ok(tries < 600);
    await page.mouse.move(corner.x - (tries % 2), corner.y);
    await sleep(100);
  }
  await page.mouse.down();
  await page.mouse.move(x + 35 + 64 * 1.5, y + 20 + 4.5 * 20, { steps: 4 });
  await page.mouse.up();
  await saved(({ groups: [group] }) => group!.series.length, 1);
  await page.getByRole('button', { name: 'Switch Row/Column' }).click();
  await saved(({ groups: [group] }) => group!.series.length, 4);
  // Whoever pulled a handle of the chart means that with Delete, and no number of it.
  await page.mouse.click(x + 120, y + 50);
  const handle = (await page.locator('.object-handles [data-handle="se"]').first().boundingBox())!;
  await page.mouse.move(handle.x + 4, handle.y + 4);
  await page.mouse.down();
  await page.mouse.move(handle.x - 20, handle.y - 20, { steps: 3 });
  await page.mouse.up();
  await page.keyboard.press('Delete');
  await cells.waitFor({ state: 'detached' });
  await page.keyboard.press('Control+s');
  await eventually(stored, undefined);
});
