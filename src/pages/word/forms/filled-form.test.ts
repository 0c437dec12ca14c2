// A form as a person fills it: clicks, keys, and what is saved of them.
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('form');
const file = join(folder, 'Form.docx');
let running: RunningApplication | undefined;

const mark = (type: string, inside = '') =>
  `<w:r><w:fldChar w:fldCharType="${type}">${inside}</w:fldChar></w:r>`;
/**
 * The begin mark carries the form data, then come the instruction, the separator, the result and
 * the end mark. `stopsIn` passes over a field that isn't enabled, so Tab would never reach one
 * without `<w:enabled/>`.
 */
const field = (code: string, settings: string, result = '') =>
  `${mark('begin', `<w:ffData><w:name w:val="a"/><w:enabled/>${settings}</w:ffData>`)}<w:r><w:instrText> ${code} </w:instrText></w:r>${mark('separate')}${result}${mark('end')}`;
const number = field(
  'FORMTEXT',
  '<w:textInput><w:type w:val="number"/><w:format w:val="0.00"/></w:textInput>',
  '<w:r><w:t>\u2002\u2002\u2002\u2002\u2002</w:t></w:r>',
);
/**
 * Nothing in it says that it is ticked, so one press of the blank key must tick it.
 */
const box = field('FORMCHECKBOX', '<w:checkBox><w:sizeAuto/></w:checkBox>');
/**
 * Each entry shows one text and stores another: choosing `l` has to put "Large" into the document.
 */
const list = `<w:sdt><w:sdtPr><w:dropDownList><w:listItem w:displayText="Small" w:value="s"/><w:listItem w:displayText="Large" w:value="l"/></w:dropDownList></w:sdtPr><w:sdtContent><w:r><w:t>Choose</w:t></w:r></w:sdtContent></w:sdt>`;
const day = `<w:sdt><w:sdtPr><w:date w:fullDate="2026-03-31T00:00:00Z"><w:dateFormat w:val="dd.MM.yyyy"/></w:date></w:sdtPr><w:sdtContent><w:r><w:t>Which day?</w:t></w:r></w:sdtContent></w:sdt>`;

test('a protected form is filled by typing, Tab, the blank key and the mouse', {
  skip: !installedChromium(),
}, async () => {
  // Only under this protection does `begin` select the first field, and do arrow keys lead from
  // field to field.
  const settings = `<w:settings ${wordNamespaces}><w:documentProtection w:edit="forms" w:enforcement="1"/></w:settings>`;
  const body = `<w:p>${number}<w:r><w:t> </w:t></w:r>${box}</w:p><w:p>${list}</w:p><w:p>${day}</w:p><w:p>${day}</w:p>`;
  const parts = {
    'word/settings.xml': settings,
    'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
  };
  writeFileSync(file, wordFile(body, parts));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const surface = page.locator('.surface');
  // Half of what the surface has beyond 816, and 96 more: a surface 1280 wide gives 232 + 96 =
  // 328.
  const left = await surface.evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96);
  // The first field is chosen as soon as the form is there.
  await page.waitForFunction(() => document.activeElement?.ariaLabel === 'Document');
  // A field takes what is typed or pasted, and no look.
  const isOff = (name: RegExp) => page.getByRole('button', { name }).first().isDisabled();
  await eventually(async () => [await isOff(/^Bold/), await isOff(/^Paste \(/)], [true, false]);
  // The keys that select a line or everything stay in the field.
  await page.keyboard.type('34');
  // Each selection is typed over: 56 replaces 34, then 12 replaces 56. A key that selected less
  // would leave other digits in the saved number.
  await page.keyboard.press('Home');
  await page.keyboard.press('Shift+End');
  await page.keyboard.type('56');
  await page.keyboard.press('Control+a');
  await page.keyboard.type('12');
  // The caret stands at the field's end, so the arrow acts like Tab: 12 becomes 12.00 and the
  // checkbox is selected for the blank key.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press(' ');
  await surface.click({ position: { x: left + 12, y: 24 + 96 + 26 } });
  await page.getByRole('menuitemcheckbox', { name: 'Large' }).click();
  await surface.click({ position: { x: left + 12, y: 24 + 96 + 38 } });
  // The calendar opens at March 31; April has no such day, yet April must come next.
  await page.getByRole('button', { name: 'Next month' }).click();
  await page.getByRole('button', { name: 'Friday, April 3, 2026' }).click();
  await page.keyboard.press('Tab');
  // Without the calendar, the day is typed.
  await page.keyboard.press('Alt+ArrowDown');
  // The second date still has its own day, though the first is now April 3. It stays selected, so
  // typing replaces its prompt.
  await page.getByRole('button', { name: 'Tuesday, March 31, 2026' }).press('Escape');
  await page.keyboard.type('5.4.2026');
  // Leaving the field turns 5.4.2026 into 05.04.2026, as its format `dd.MM.yyyy` asks.
  await page.keyboard.press('Tab');
  if (process.env.KESTRO_SHOT) await page.screenshot({ path: process.env.KESTRO_SHOT });
  await page.keyboard.press('Control+s');
  const saved = () =>
    parseDocx(readFileSync(file)).blocks.map(block =>
      block.kind === 'paragraph' ? block.runs.map(run => run.display ?? run.text).join('') : '',
    );
  // Paragraphs are joined without a separator, so both dates stand directly behind "Large"; `.*`
  // allows for whatever the checkbox shows.
  const isFilled = () => /12\.00 .*Large03\.04\.202605\.04\.2026$/.test(saved().join(''));
  await waitFor(isFilled, 'the filled form is saved');
  const { package: pkg, part } = parseDocx(readFileSync(file));
  // The text doesn't tell whether the box is ticked, so the part's XML is searched.
  assert.match(new TextDecoder().decode(pkg.bytes(part)), /<w:checked w:val="1"\/>/);
});
