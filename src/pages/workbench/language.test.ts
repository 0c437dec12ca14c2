// The real window in another language: its texts are there before the first module that has one.
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { textsOf } from '#tools/language/tables.ts';

const data = testFolder('german');

test('a window in German shows no English', async () => {
  writeFileSync(join(data, 'settings.json'), JSON.stringify({ uiLocale: 'de' }));
  const file = join(data, '1.xlsx');
  writeFileSync(file, sheetFile({ A: '<sheetData/>' }));
  const { page } = await startApplication(data, [file], { LC_ALL: 'de_AT.UTF-8' });
  // Menus come from the main process, the ribbon from the page, the status from the sheet's worker.
  await page.getByRole('menuitem', { name: 'Datei' }).waitFor();
  await page.getByRole('tab', { name: 'Einfügen' }).click();
  const shown = await page.evaluate(() =>
    [...document.querySelectorAll('*')].flatMap(element => [
      element.getAttribute('aria-label') ?? '',
      ...[...element.childNodes].flatMap(node => (node instanceof Text ? node.data.trim() : [])),
    ]),
  );
  const german = new Set(textsOf('de').values());
  const english = [...textsOf('de')].filter(([text, own]) => text !== own && !german.has(text));
  const left = new Set(english.map(([text]) => text)).intersection(new Set(shown));
  assert.deepEqual([...left], []);
  assert.equal(
    await page.evaluate(() => navigator.language),
    'de-AT',
    'numbers and dates follow the desktop',
  );
});
