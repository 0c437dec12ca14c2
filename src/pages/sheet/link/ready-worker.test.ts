/*
 * Checks that a workbook reopened in a worker that painted ahead looks exactly as it did in its
 * first one. The test builds a small workbook that names an unusual font, serves that font from a
 * local server, and starts the application with both. Each showing is read back from the canvas as
 * a data URL, so the comparison is by pixel. A second reopening happens after the window has
 * changed size, and there only the canvas size is checked. All waiting is polling, since painting
 * and font loading happen in workers.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { startApplication } from '#test-support/running-application.ts';

/**
 * The workbook's style, the served face rule and the count of faces in workers must all use this
 * same name.
 */
const font = 'Marsh Sans';
const styles = `<styleSheet ${sheetNamespaces}><fonts count="1"><font><sz val="14"/><name val="${font}"/></font></fonts><fills count="1"><fill><patternFill patternType="none"/></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs><cellXfs count="1"><xf/></cellXfs></styleSheet>`;
const rows = Array.from(
  { length: 12 },
  (_, at) => `<row r="${at + 1}"><c r="B${at + 1}" t="str"><v>Row ${at}</v></c></row>`,
);
const workbook = sheetFile(
  { Rows: `<sheetData>${rows.join('')}</sheetData>` },
  {
    'xl/styles.xml': styles,
    'xl/_rels/workbook.xml.rels': relationships({
      rId1: ['worksheet', 'worksheets/sheet1.xml'],
      rId2: ['styles', 'styles.xml'],
    }),
  },
);

/** Runs in the page: the cells as they show, in full size. */
const picture = (): string => {
  const canvas = document.querySelector<HTMLCanvasElement>('.grid-view canvas');
  if (!canvas) return '';
  const copy = Object.assign(document.createElement('canvas'), {
    width: canvas.width,
    height: canvas.height,
  });
  // The shown canvas has handed its control to a worker, so the page can't get a context from it.
  // Drawing it as an image onto a copy still works.
  copy.getContext('2d')!.drawImage(canvas, 0, 0);
  return copy.toDataURL();
};

/** Fails when it takes too long, so that the application is ended in any case. */
async function until(what: string, isSo: () => boolean | Promise<boolean>, everyMs = 200): Promise<void> {
  for (const since = Date.now(); !(await isSo()); await sleep(everyMs))
    assert.ok(Date.now() - since < 120_000, `Too late: ${what}`);
}

async function atRest(page: Page): Promise<string> {
  let last = '';
  const isSame = async () => {
    const before = last;
    last = await page.evaluate(picture);
    // Two pictures in a row, a second apart, must be equal. The first round can't succeed, because
    // `before` is still empty then, and a missing canvas gives an empty picture that never counts.
    return last !== '' && last === before;
  };
  await until('the cells stand', isSame, 1000);
  return last;
}

async function closeTab(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Close Rows.xlsx' }).click();
  await page.waitForSelector('.start .recent-document');
}

/** How many faces of that family the workers of the page have; of all families without a name. */
async function facesInWorkers(page: Page, family?: string): Promise<number> {
  // A worker may end while it is asked; it then counts as having no faces instead of failing the
  // test.
  const counts = page.workers().map(worker =>
    worker
      .evaluate(name => {
        const { fonts } = globalThis as unknown as { readonly fonts: Iterable<FontFace> };
        return [...fonts].filter(face => !name || face.family.includes(name)).length;
      }, family)
      .catch(() => 0),
  );
  return (await Promise.all(counts)).reduce((sum, count) => sum + count, 0);
}

/**
 * The worker that waits has fonts before any workbook names one. Small devices keep none: there a new one has to show the
 * same.
 */
async function paintedAhead(page: Page): Promise<void> {
  // Unlike `until`, this gives up quietly after 15 seconds, and the test goes on with a worker
  // that hasn't painted.
  for (const since = Date.now(); Date.now() - since < 15_000; await sleep(200))
    if ((await facesInWorkers(page)) > 0) return;
}

test('a workbook shows the same, in the font that it names, from a worker that painted ahead', {
  skip: !installedChromium(),
  timeout: 300_000,
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-ready-'));
  const file = join(folder, 'Rows.xlsx');
  writeFileSync(file, workbook);
  // Paths that start with /css get the face rule, others the bytes of a font file of the
  // application. `base` is set further down, once the port is known, which is before any request
  // can come.
  const service = createServer(({ url = '' }, response) => {
    const face = `@font-face { font-family: '${font}'; src: url(${base}/s/marsh.woff2); }`;
    response.end(url.startsWith('/css') ? face : readFileSync(broughtFontFiles()[0].path));
  });
  await new Promise<void>(ready => service.listen(0, '127.0.0.1', ready));
  const base = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  const running = await startApplication(join(folder, 'data'), [file], { KESTRO_FONT_SERVICE: base });
  try {
    const { page } = running;
    await page.waitForSelector('.grid-view canvas');
    const fontShows = () => until('the font shows', async () => (await facesInWorkers(page, font)) > 0);
    // Cells could also stand still in a substitute font, so the face has to be there before the
    // first picture is taken.
    await fontShows();
    const first = await atRest(page);
    await closeTab(page);
    await paintedAhead(page);
    const open = () => page.locator('.recent-document').first().click();
    await open();
    await fontShows();
    await until('the same cells', async () => (await page.evaluate(picture)) === first);

    // The room for cells may be another one by then.
    await closeTab(page);
    await paintedAhead(page);
    // The waiting worker was prepared for the old size, so the canvas it hands over has to be
    // adjusted on opening.
    await page.setViewportSize({ width: 1100, height: 700 });
    await open();
    const fits = () => {
      // The defaults differ, so a missing canvas doesn't count as fitting. The comparison holds
      // only where one canvas pixel is one page pixel.
      const { width = 0, clientWidth = 1 } =
        document.querySelector<HTMLCanvasElement>('.grid-view canvas') ?? {};
      return width === clientWidth;
    };
    await until('the canvas fits', () => page.evaluate(fits));
  } finally {
    // The application goes first, as it uses both the server and the folder. Connections that are
    // kept open would otherwise hold the server, and files may be released late, hence the
    // retries.
    running.process.kill('SIGKILL');
    service.close();
    service.closeAllConnections();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
});
