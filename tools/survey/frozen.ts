// `node tools/survey/frozen.ts FOLDER [--only WORDS]`: opens each document of a folder in the window, beside its undamaged
// original from `originals` there, goes to its end and types a letter. Tells the longest time in which the window, its
// workbook or the application behind it answered nothing. `damaged.ts --keep FOLDER --slowest N` fills such a folder.
import { copyFileSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { extname, join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { automationChannels } from '#main/automation/install-automation.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { roads } from './roads.ts';
import { calm, noticed, type Standstill, watchThreads } from './standstill.ts';

/** Nobody notices less. */
const mostMs = 1000;
const calmMs = 1500;
const longestMs = 60_000;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { only: { type: 'string', default: '' } },
});
const source = resolve(positionals[0] ?? '.');
const names = readdirSync(source).filter(
  name => Object.hasOwn(roads, extname(name).slice(1).toLowerCase()) && name.includes(values.only),
);

async function opened({ page, ask }: RunningApplication, file: string): Promise<Standstill> {
  await ask(automationChannels.answerAhead, { paths: [file] });
  await noticed(page);
  await page.keyboard.press('Control+o');
  // A document that can't be read is refused in a dialog.
  await page.locator('.tab-strip [role=tab], [role=dialog], [role=alertdialog]').first().waitFor();
  await calm(page, calmMs, longestMs);
  await page.keyboard.press('Control+End');
  await page.keyboard.press('x');
  await calm(page, calmMs, longestMs);
  return noticed(page);
}

/** Also what asks something first, such as for a password. */
async function closeAll({ page, ask }: RunningApplication): Promise<void> {
  const tabs = page.locator('.tab-strip [role=tab]');
  for (let times = 0; times < 5 && (await tabs.count()) > 0; times++) {
    await page.keyboard.press('Escape');
    await ask(automationChannels.answerAhead, { button: "Don't Save" });
    await page.keyboard.press('Control+w');
    await page.waitForTimeout(500);
  }
}

const folder = mkdtempSync(join(tmpdir(), 'kestro-frozen-'));
const running = await startApplication(join(folder, 'data'));
await watchThreads(running.page);
let frozen = 0;
try {
  for (const name of names) {
    const found: Standstill[] = [];
    for (const from of [join(source, 'originals', name), join(source, name)]) {
      // Under a name of its own each time: nothing is known of it from before.
      const file = join(folder, `${found.length}-${name}`);
      copyFileSync(from, file);
      found.push(await opened(running, file));
      await closeAll(running);
    }
    const [before, after] = found.map(each => Math.max(...Object.values(each)));
    const isFrozen = after! > mostMs && after! > 2 * before!;
    if (isFrozen) frozen++;
    console.log(`${isFrozen ? 'FROZEN ' : ''}${name}: ${after} ms, undamaged ${before} ms`, found[1]);
  }
} finally {
  running.process.kill('SIGKILL');
  await running.browser.close().catch(() => {});
  rmSync(folder, { recursive: true, force: true, maxRetries: 9, retryDelay: 200 });
}
console.log(`${names.length} documents, ${frozen} that stand still for their damage`);
process.exit(frozen > 0 ? 1 : 0);
