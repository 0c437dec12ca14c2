// `node tools/survey/restless.ts FOLDER [--minutes N] [--seed N] [--keep FOLDER]`: somebody who can't sit still. Opens a document
// of each kind from a folder, clicks on whatever the ribbon offers, types and drags, saves, and opens what was saved. Tells
// each message that says no more than "That didn't work", what the page threw, and files that can't be opened any more, with
// the last things that were done. What shows depends on the machine's pace: a seed alone doesn't bring a failure back.
import { copyFileSync, globSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, extname, join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { parseDocx } from '#docx/read/open-document.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { startApplication } from '#test-support/running-application.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { randomFrom } from './damage.ts';
import { calm, watchThreads } from './standstill.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    minutes: { type: 'string', default: '10' },
    seed: { type: 'string', default: '1' },
    keep: { type: 'string' },
  },
});
const kinds = {
  docx: (bytes: Uint8Array) => parseDocx(bytes),
  xlsx: (bytes: Uint8Array) => parseXlsx(bytes),
  pptx: (bytes: Uint8Array) => parsePptx(bytes),
};
type Kind = keyof typeof kinds;

const random = randomFrom(Number(values.seed));
const oneOf = <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)]!;
const source = resolve(positionals[0] ?? '.');
const files = (kind: Kind) => globSync(`**/*.${kind}`, { cwd: source }).map(name => join(source, name));

const keys =
  'Enter Tab Backspace Delete ArrowUp ArrowDown Home End Escape Control+z Control+y Control+a Control+c Control+v Control+x Control+b F4'.split(
    ' ',
  );
const texts = ['A few words. ', '42', '=SUM(A1:A9)', 'مرحبا', '7 %', 'https://e.org/#a'];
const actionsInDocument = 40;
/** What can't be clicked by then lies under something else. */
const patienceMs = 1_000;

/** One thing that a person could do now, told so that another one can do it. */
async function act(page: Page): Promise<string> {
  const choice = random();
  const dialog = page.locator('[role=dialog], [role=alertdialog], [role=menu]').last();
  const area = (await dialog.count()) > 0 ? dialog : page.locator('.ribbon:visible').first();
  if (choice < 0.45) {
    const offered = area.locator(
      'button:enabled:visible, [role=tab]:visible, [role=menuitem]:visible, input:enabled:visible',
    );
    const at = Math.floor(random() * (await offered.count()));
    const control = offered.nth(at);
    const name = (await control.getAttribute('aria-label')) ?? (await control.innerText());
    await control.click({ timeout: patienceMs });
    return `clicked “${name.trim().replace(/\s+/g, ' ')}”`;
  }
  if (choice < 0.65) {
    const text = oneOf(texts);
    await page.keyboard.type(text);
    return `typed “${text}”`;
  }
  if (choice < 0.85) {
    const key = oneOf(keys);
    await page.keyboard.press(key);
    return `pressed ${key}`;
  }
  const box = await page.locator('.document:not([hidden]) .document-host').boundingBox();
  if (!box) return 'looked for the document in vain';
  const place = () => [box.x + random() * box.width, box.y + random() * box.height] as const;
  const [from, to] = [place(), place()];
  await page.mouse.move(...from);
  await page.mouse.down();
  if (random() < 0.5) await page.mouse.move(...to, { steps: 4 });
  await page.mouse.up();
  return `clicked or dragged from ${from.map(Math.round).join(', ')} to ${to.map(Math.round).join(', ')}`;
}

/** A damaged file brings a question in place of a document. */
function isReadable(file: string, kind: Kind): boolean {
  try {
    return kinds[kind](new Uint8Array(readFileSync(file))) !== undefined;
  } catch {
    return false;
  }
}

const folder = mkdtempSync(join(tmpdir(), 'kestro-restless-'));
const end = Date.now() + Number(values.minutes) * 60_000;
let failures = 0;
for (let round = 1; Date.now() < end; round++) {
  const kind = oneOf(Object.keys(kinds) as Kind[]);
  const original = oneOf(files(kind));
  if (!original || !isReadable(original, kind)) continue;
  const file = join(folder, `${round}${extname(original)}`);
  copyFileSync(original, file);
  const running = await startApplication(join(folder, `data ${round}`), [file]);
  const { page } = running;
  const done: string[] = [];
  const fail = (what: string) => {
    failures++;
    console.log(`\n${basename(original)}: ${what}\n${done.slice(-8).join('\n')}`);
    if (!values.keep) return;
    mkdirSync(values.keep, { recursive: true });
    copyFileSync(file, join(values.keep, basename(file)));
  };
  page.on('pageerror', error => fail(error.message));
  try {
    await page.setViewportSize({ width: 1600, height: 900 });
    await page.locator('.document:not([hidden]) .document-host').waitFor();
    await watchThreads(page);
    for (let step = 0; step < actionsInDocument && Date.now() < end; step++) {
      // What is gone by the time of the click was nothing to click on.
      done.push(await act(page).catch(error => `failed to act: ${(error as Error).message.split('\n')[0]}`));
      const broken = page.getByText('That didn’t work', { exact: false });
      if ((await broken.count()) > 0) fail(await broken.first().innerText());
    }
    while ((await page.locator('[role=dialog], [role=alertdialog]').count()) > 0 && done.length < 99)
      done.push(await page.keyboard.press('Escape').then(() => 'pressed Escape'));
    await page.keyboard.press('Control+s');
    await calm(page, 1500, 30_000);
    kinds[kind](new Uint8Array(readFileSync(file)));
  } catch (error) {
    fail((error as Error).message);
  }
  running.process.kill('SIGKILL');
  await running.ended;
  process.stdout.write('.');
}
rmSync(folder, { recursive: true, force: true });
console.log(`\n${failures} failures`);
process.exitCode = failures > 0 ? 1 : 0;
