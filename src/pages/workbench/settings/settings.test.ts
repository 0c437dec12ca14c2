/*
 * Opens a page with one text file, changes settings with the keyboard and the form's fields, and
 * looks at the requests that the page made. Escape must then remove the settings and leave the
 * file's tab selected. The opened page is kept outside the test, so that it is closed even when an
 * assertion fails.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { installedChromium, type OpenPage, openPage } from '#test-support/open-page.ts';

let open: OpenPage | undefined;
after(() => open?.close());

test('settings open over a document, take effect one by one, and lead back to it', {
  skip: !installedChromium(),
}, async () => {
  open = await openPage({ files: { '/a.txt': 'text' }, session: ['/a.txt'] });
  const { page, asked } = open;
  await page.getByRole('textbox').first().waitFor();
  await page.keyboard.press('Control+,');
  await page.getByLabel('Numbers and dates are written as in').selectOption('de-DE');
  await page.getByLabel('Lengths are measured in').selectOption('in');
  const name = page.getByLabel('Stands beside your changes and comments');
  await name.fill('Eve');
  await name.press('Enter');
  // The arguments of the latest request on a channel. Earlier changes went over the same one, so
  // only the last tells of the name, and it must hold nothing but that.
  const last = async (channel: string) => (await asked()).findLast(([each]) => each === channel)?.[1];
  assert.deepEqual(await last('settings:change'), { userName: 'Eve' });
  await page.keyboard.press('Escape');
  await page.locator('.settings').waitFor({ state: 'detached' });
  assert.equal(await page.getByRole('tab', { name: 'a.txt' }).getAttribute('aria-selected'), 'true');
});
