/*
 * Builds a slide with two empty picture placeholders, one under a red rectangle and one under a
 * text, and clicks the middle of each in the running application. Delete after each click takes
 * out whatever that click selected, so the ids left in the saved file tell which shapes were hit.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { startApplication } from '#test-support/running-application.ts';
import { onSlide } from '#test-support/slide-stage.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { emuPerPoint } from '#types/units.ts';

const shape = (id: number, [x, y, cx, cy]: readonly number[], placeholder: string, look: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Shape ${id}"/><p:cNvSpPr/><p:nvPr>${placeholder}</p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x! * emuPerPoint}" y="${y! * emuPerPoint}"/><a:ext cx="${cx! * emuPerPoint}" cy="${cy! * emuPerPoint}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>${look}</p:spPr></p:sp>`;

/** Its letters stand far from its middle. */
const words =
  '<p:txBody><a:bodyPr/><a:p><a:pPr algn="r"/><a:r><a:rPr lang="en-GB"/><a:t>Hi</a:t></a:r></a:p></p:txBody>';

test('a click on a shape or text that lies over the icon of an empty placeholder is for what covers it', {
  skip: !installedChromium(),
}, async () => {
  const folder = testFolder('covered-icons');
  const file = join(folder, 'Photos.pptx');
  const red = '<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>';
  const place = shape(2, [300, 150, 360, 240], '<p:ph type="pic" idx="1"/>', '');
  const other = shape(4, [20, 150, 240, 240], '<p:ph type="pic" idx="2"/>', '');
  const text = shape(5, [40, 255, 200, 30], '', '').replace('</p:sp>', `${words}</p:sp>`);
  // Later shapes are painted over earlier ones, so each cover has to follow its placeholder.
  writeFileSync(file, slideFile([place + shape(3, [430, 220, 100, 100], '', red) + other + text]));
  const { page } = await startApplication(join(folder, 'data'), [file]);
  await page.locator('.slide-stage .surface').waitFor();
  // The middle of the first placeholder, 300 + 360 / 2 and 150 + 240 / 2, which the red shape
  // covers from 430 to 530 and from 220 to 320.
  await page.mouse.click(...(await onSlide(page, 480, 270)));
  await page.keyboard.press('Delete');
  // Inside the text's box, 40 to 240 by 255 to 285, yet away from its right-aligned letters: the
  // box has to count here.
  await page.mouse.click(...(await onSlide(page, 140, 270)));
  await page.keyboard.press('Delete');
  await page.keyboard.press('Control+s');
  await eventually(() => parsePptx(readFileSync(file)).slides[0]!.shapes.map(({ id }) => id), [2, 4]);
});
