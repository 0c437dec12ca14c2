/*
 * Opens a text document, a workbook and a presentation in the running application, each with three
 * things in it, and drives all three editors through the same course of keys. A record for each
 * editor holds its file, its keys and a reader that tells from the saved file which things are
 * bold. The test judges by that file alone, so the edit, its repetition and the saving all have to
 * work.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually } from '#test-support/eventually.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('repeat');
const path = (name: string) => join(folder, name);
let running: RunningApplication | undefined;

const p = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
const row = (at: number) => `<row r="${at}"><c r="A${at}"><v>${at}</v></c></row>`;
/**
 * Lengths are in EMU, 914400 to the inch. The tops used below lie 1828800 apart and a box is
 * 1219200 high, which leaves 609600 between them, so no box covers another.
 */
const box = (id: number, top: number) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box ${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="609600" y="${top}"/><a:ext cx="6096000" cy="1219200"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:t>Box ${id}</a:t></a:r></a:p></p:txBody></p:sp>`;

interface Editor {
  readonly file: Uint8Array;
  /** Shows once the document is open. */
  readonly shows: string;
  /** What selects the first thing, and the next one. */
  readonly first: readonly string[];
  /**
   * Pressed right after Control+b, so it has to start from the first thing while that is still
   * selected.
   */
  readonly next: readonly string[];
  /** What changes the third thing in a way that can't be repeated, and leaves it selected. */
  readonly last: readonly string[];
  /** Which of the things are bold in the saved file. */
  readonly bold: (file: Uint8Array) => readonly boolean[];
}

const editors: Readonly<Record<string, Editor>> = {
  'Letter.docx': {
    shows: '.surface',
    file: wordFile(p('one') + p('two') + p('three')),
    first: ['Control+Home', 'Shift+End'],
    next: ['ArrowRight', 'ArrowRight', 'Shift+End'],
    last: ['ArrowRight', 'ArrowRight', 'x', 'Shift+Home'],
    bold: file =>
      parseDocx(file).blocks.map(block => block.kind === 'paragraph' && block.runs[0]?.font.bold === true),
  },
  'Costs.xlsx': {
    shows: '.sheet-view',
    file: sheetFile({ One: `<sheetData>${[1, 2, 3].map(row).join('')}</sheetData>` }),
    first: ['Control+Home'],
    next: ['ArrowDown'],
    last: ['ArrowDown', '7', 'Enter', 'ArrowUp'],
    // Row first, then column, both counted from 1: these are A1 to A3, which `row` wrote.
    bold: file => {
      const { cells } = parseXlsx(file).sheets[0]!;
      return [1, 2, 3].map(at => cells.at(at, 1)?.style.font.bold === true);
    },
  },
  'Plan.pptx': {
    shows: '.slide-stage .surface',
    file: slideFile([box(2, 609600) + box(3, 2438400) + box(4, 4267200)]),
    first: ['Escape', 'Escape', 'Tab'],
    next: ['Tab'],
    last: ['Tab', 'ArrowRight'],
    bold: file =>
      parsePptx(file).slides[0]!.shapes.map(({ textLines }) => textLines?.[0]?.runs[0]?.bold === true),
  },
};

test('F4 makes the last edit again on what is selected, never an older one', {
  skip: !installedChromium(),
}, async () => {
  for (const [name, { file }] of Object.entries(editors)) writeFileSync(path(name), file);
  running = await startApplication(join(folder, 'data'), Object.keys(editors).map(path));
  const { page } = running;
  const machine = await page.context().newCDPSession(page);
  // The rate is a divisor: 15 makes the page fifteen times slower, 1 gives it back its full speed.
  const slowedDown = (rate: number) => machine.send('Emulation.setCPUThrottlingRate', { rate });
  for (const [name, { shows, first, next, last, bold }] of Object.entries(editors)) {
    await page.getByRole('tab', { name: new RegExp(name.replace(/\..*/, '')) }).click();
    await page.locator(`${shows}:visible`).first().waitFor();
    // Keys come before the window has heard of those before them.
    await slowedDown(15);
    // Where neither text nor a shape is.
    await page.mouse.click(900, 600);
    // In the workbook: A1 becomes bold, F4 repeats that on A2, then 7 is typed into A3. Enter
    // leads to A4 and ArrowUp back to A3, where the second F4 must not reach back to the bold.
    const keys = [...first, 'Control+b', ...next, 'F4', ...last, 'F4', 'Control+s'];
    for (const key of keys) await page.keyboard.press(key);
    await slowedDown(1);
    // Saving goes on after the key press has returned, so the file is read until it matches.
    await eventually(() => bold(readFileSync(path(name))), [true, true, false]);
  }
});
