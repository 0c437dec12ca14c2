// What needs a browser's own tools, but not the application.
import { build } from 'esbuild';
import { chromium, type Page } from 'playwright-core';
import { installedChromium } from './open-page.ts';

/** Gives `work` an empty page whose window has all that the module exports. */
export async function pageWith(module: string, work: (page: Page) => Promise<void>): Promise<void> {
  const contents = `import * as all from ${JSON.stringify(module)}; Object.assign(window, all);`;
  const stdin = { contents, resolveDir: import.meta.dirname, loader: 'ts' } as const;
  const bundle = await build({ stdin, bundle: true, write: false, format: 'iife' });
  const browser = await chromium.launch({ executablePath: installedChromium(), args: ['--no-sandbox'] });
  try {
    const page = await browser.newPage();
    await page.addScriptTag({ content: bundle.outputFiles[0].text });
    await work(page);
  } finally {
    await browser.close();
  }
}
