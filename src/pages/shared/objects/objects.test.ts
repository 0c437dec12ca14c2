/*
 * Writes a presentation, a letter and a workbook that hold the same two shapes, opens them in one
 * running application and takes each through the same steps with mouse and keys. What differs
 * between the formats is kept in `cases`. Results are judged by the markup in the saved file,
 * which `saved` reads again until it fits. The steps build on each other: the middles noted while
 * selecting by name are clicked later, and the undo steps at the end must lead back to the shapes
 * as they were first written.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { waitFor } from '#test-support/eventually.ts';
import { contentTypes, relationships, sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('objects');
let running: RunningApplication | undefined;

/**
 * For the page and the sheet's drawing. The slide's shapes use the prefix without declaring it, so
 * it has to come from what slideFile puts around them.
 */
const main = 'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';
/**
 * 1270000 by 635000 EMU are 100 by 50 points, at 12700 to the point. The list of adjustments is
 * empty, so one that is found later comes from dragging the corner.
 */
const look =
  '<a:xfrm><a:off x="X" y="Y"/><a:ext cx="1270000" cy="635000"/></a:xfrm><a:prstGeom prst="roundRect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="4472C4"/></a:solidFill>';
/** In EMU; the second one lies further down. */
const shapes = [
  { id: 2, name: 'Left', x: 1270000, y: 1270000 },
  { id: 3, name: 'Right', x: 3810000, y: 2540000 },
];
type Shape = (typeof shapes)[number];
/**
 * The quotes are part of what is replaced, so no other letter of the markup can match.
 */
const lookOf = ({ x, y }: Shape) => look.replace('"X"', `"${x}"`).replace('"Y"', `"${y}"`);

const onSlide = (shape: Shape) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${shape.id}" name="${shape.name}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${lookOf(shape)}</p:spPr></p:sp>`;

/**
 * Stands both as the namespace and as the `uri` that tells what kind of graphic it is; the two
 * must be the same.
 */
const wps = 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape';
/**
 * Where the shape lies on the page is told by the two `posOffset`, which is why `top` reads the
 * vertical one here and not the `a:off` within the shape.
 */
const onPage = (shape: Shape) =>
  `<w:r><w:drawing><wp:anchor xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" ${main} xmlns:wps="${wps}" simplePos="0" relativeHeight="${shape.id}" behindDoc="0" locked="0" layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/><wp:positionH relativeFrom="page"><wp:posOffset>${shape.x}</wp:posOffset></wp:positionH><wp:positionV relativeFrom="page"><wp:posOffset>${shape.y}</wp:posOffset></wp:positionV><wp:extent cx="1270000" cy="635000"/><wp:wrapNone/><wp:docPr id="${shape.id}" name="${shape.name}"/><wp:cNvGraphicFramePr/><a:graphic><a:graphicData uri="${wps}"><wps:wsp><wps:cNvSpPr/><wps:spPr>${lookOf(shape)}</wps:spPr><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>`;

/**
 * An absolute anchor places the shape by lengths alone, so the sheet needs no rows or columns for
 * it.
 */
const onSheet = (shape: Shape) =>
  `<xdr:absoluteAnchor><xdr:pos x="${shape.x}" y="${shape.y}"/><xdr:ext cx="1270000" cy="635000"/><xdr:sp><xdr:nvSpPr><xdr:cNvPr id="${shape.id}" name="${shape.name}"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr>${lookOf(shape)}</xdr:spPr></xdr:sp><xdr:clientData/></xdr:absoluteAnchor>`;

const all = (write: (shape: Shape) => string) => shapes.map(write).join('');

interface Case {
  /**
   * Also the name of the document's tab in the window, by which the test finds it.
   */
  readonly file: string;
  readonly bytes: Uint8Array;
  /** Where the shapes are stored, and what tells there how far down each lies. */
  readonly part: string;
  /**
   * Its first group is the distance from the top in EMU. It needs the `g` flag, without which
   * matchAll throws.
   */
  readonly top: RegExp;
}

/**
 * The workbook takes the most wiring: `rId1` in the sheet leads through the relationships to the
 * drawing, and the content types must name that part, too.
 */
const cases: readonly Case[] = [
  {
    file: 'Deck.pptx',
    bytes: slideFile([all(onSlide)]),
    part: 'ppt/slides/slide1.xml',
    top: /<a:off x="\d+" y="(\d+)"/g,
  },
  {
    file: 'Letter.docx',
    bytes: wordFile(`<w:p>${all(onPage)}<w:r><w:t>Dear reader</w:t></w:r></w:p>`),
    part: 'word/document.xml',
    top: /<wp:positionV[^>]*><wp:posOffset>(\d+)/g,
  },
  {
    file: 'Plan.xlsx',
    bytes: sheetFile(
      { Plan: '<sheetData/><drawing r:id="rId1"/>' },
      {
        '[Content_Types].xml': contentTypes({
          'xl/workbook.xml': 'spreadsheetml.sheet.main',
          'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
          'xl/drawings/drawing1.xml': 'drawing',
        }),
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({
          rId1: ['drawing', '../drawings/drawing1.xml'],
        }),
        'xl/drawings/drawing1.xml': `<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" ${main}>${all(onSheet)}</xdr:wsDr>`,
      },
    ),
    part: 'xl/drawings/drawing1.xml',
    top: /<xdr:pos x="\d+" y="(\d+)"/g,
  },
];

test('two shapes of a slide, a page and a sheet are formed, aligned, filled and sized by the same tools', {
  skip: !installedChromium(),
}, async () => {
  for (const { file, bytes } of cases) writeFileSync(join(folder, file), bytes);
  running = await startApplication(
    join(folder, 'data'),
    cases.map(({ file }) => join(folder, file)),
  );
  const { page } = running;
  const { keyboard, mouse } = page;
  for (const { file, part, top } of cases) {
    // All three documents are open in one page, so only what is visible counts.
    const seen = (selector: string) => page.locator(selector).filter({ visible: true });
    // Reads the file from disk at each call, so that waiting sees a save as soon as it is written.
    const stored = () => strFromU8(unzipSync(readFileSync(join(folder, file)))[part]!);
    // The key press returns before the file is written, so the markup is asked until it holds what
    // is expected.
    const saved = async (holds: (markup: string) => boolean, what: string) => {
      await keyboard.press('Control+s');
      await waitFor(() => holds(stored()), `${what} in ${file}`);
    };
    await page.getByRole('tab', { name: file }).click();
    // Keys are for the document once it shows.
    await seen('[data-document] :is(.surface, .grid-surface)').first().waitFor();
    await page.getByRole('tab', { name: file, selected: true }).waitFor();
    await page.waitForFunction(() => document.activeElement?.closest('[data-document]'));
    // Shows the names of the objects, which the loop below clicks.
    await keyboard.press('Alt+F10');
    const middles: { readonly x: number; readonly y: number }[] = [];
    const middleOfHandles = async () => {
      const box = await seen('.object-handles[data-rotates="true"]').boundingBox();
      return { x: box!.x + box!.width / 2, y: box!.y + box!.height / 2 };
    };
    for (const { name } of shapes) {
      await page.getByLabel(`Name of ${name}`).filter({ visible: true }).click();
      // Until its handles come, those of the shape before are still there.
      const isSelected = async () => (await middleOfHandles()).y !== middles.at(-1)?.y;
      await waitFor(isSelected, `${name} is selected in ${file}`);
      middles.push(await middleOfHandles());
    }
    // Gives nothing until a handle for the form is visible, and so waits for one. It belongs to
    // the shape selected last, the right one.
    const corner = await page.waitForFunction(() => {
      const all = [...document.querySelectorAll('.point-handle[data-kind="form"]')];
      const rect = all.find(each => each.getClientRects().length > 0)?.getBoundingClientRect();
      return rect && { x: rect.x, y: rect.y };
    });
    const { x, y } = (await corner.jsonValue())!;
    await mouse.move(x, y);
    await mouse.down();
    // Goes in two steps, so that the page gets moves while the button is down, as in a real drag.
    await mouse.move(x + 6, y, { steps: 2 });
    await mouse.up();
    await saved(markup => /fmla="val \d+"/.test(markup), 'the corners of one are rounder');
    // Takes the rounding back, so that the undo steps at the end have only the later changes
    // before them.
    await page.getByRole('button', { name: /^Undo/ }).click();

    // From here on the shapes are selected in the document itself: a plain click takes the first
    // alone, and one with Shift adds the second.
    await mouse.click(middles[0]!.x, middles[0]!.y);
    await keyboard.down('Shift');
    await mouse.click(middles[1]!.x, middles[1]!.y);
    await keyboard.up('Shift');
    // Counted from zero, so this waits for a second frame: both shapes are selected.
    await seen('.object-marks [data-mark="frame"]').nth(1).waitFor();
    // The menu that a key opens is for them, too, and leaves them selected.
    await keyboard.press('Shift+F10');
    await page.getByRole('menuitem', { name: /^Group/ }).waitFor();
    await keyboard.press('Escape');
    await seen('.object-marks [data-mark="frame"]').nth(1).waitFor();

    // So does a search that finds nothing.
    await keyboard.press('Control+f');
    // None of the three documents holds this text.
    await keyboard.type('qqq');
    await keyboard.press('Escape');
    await seen('.object-marks [data-mark="frame"]').nth(1).waitFor();

    await page.getByRole('tab', { name: 'Shape Format' }).click();
    await page.getByRole('button', { name: 'Align', exact: true }).click();
    await page.getByRole('menuitem', { name: 'Align Top' }).click();
    await page.getByRole('button', { name: 'Format Shape', exact: true }).click();
    const pane = seen('.form-pane');
    await pane.getByLabel('Fill', { exact: true }).selectOption('gradient');
    await pane.getByLabel('Height').fill('2 cm');
    // Leaves the height, which applies it, and goes on to the next field, the width, where the
    // typing continues.
    await keyboard.press('Tab');
    // The save takes what is still being typed.
    await keyboard.type('3 cm');
    // A centimetre is 360000 EMU, so 3 by 2 cm are 1080000 by 720000. A Word document stores the
    // size of each shape both in the anchor's extent and in the shape, so there can be more than
    // two matches.
    const isSized = (markup: string) => markup.match(/cx="1080000" cy="720000"/g)?.length ?? 0;
    // Both shapes must have the gradient and the new size, and a single distance from the top
    // between them, which shows that they are aligned.
    await saved(
      markup =>
        markup.match(/<a:gradFill/g)?.length === 2 &&
        isSized(markup) >= 2 &&
        new Set([...markup.matchAll(top)].map(([, y]) => y)).size === 1,
      'both are changed',
    );

    // A field in which nothing is being typed leaves Ctrl+Z to the document.
    for (let step = 0; step < 4; step++) await keyboard.press('Control+z');
    // The four undo steps are for width, height, fill and alignment, each of which changed both
    // shapes at once.
    await saved(markup => !/gradFill/.test(markup) && isSized(markup) === 0, 'both are as they were');
  }
});
