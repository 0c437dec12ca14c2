// The same text gives the same lines wherever it is laid out: in the page that shows it and in the main process,
// which makes its thumbnails and its PDF.
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { chromium } from 'playwright-core';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { broughtFaces } from '#main/fonts/brought-faces.ts';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import { registerFaces } from '#render/fonts/registry.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { cases, contextOf, type LineRecord, linesOf } from './text-lines.cases.ts';

const require = createRequire(import.meta.url);

/** One file for each script, as canvases of Node.js take them. */
const scripts = ['arabic-arabic', 'hebrew-hebrew', 'jp-japanese', 'thai-thai'].map(name => {
  // The part before the hyphen names the package and the family, and the whole name names the
  // file: 'jp-japanese' gives 'Noto Sans JP', 'thai-thai' gives 'Noto Sans Thai'.
  const [font] = name.split('-') as [string];
  const family = `Noto Sans ${font === 'jp' ? 'JP' : font[0]!.toUpperCase() + font.slice(1)}`;
  const path = require.resolve(`@fontsource/noto-sans-${font}/files/noto-sans-${name}-400-normal.woff2`);
  return { family, weight: 400, italic: false, path };
});

/**
 * Bundled as if it stood in this folder, so its relative import finds the same cases that the test
 * lays out in Node.js. The faces are awaited before anything is measured, since a page without
 * them would measure with substitutes.
 */
const code = `
  import { addFontFaces, pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
  import { cases, contextOf, linesOf } from './text-lines.cases.ts';
  export async function lines(faces) {
    await addFontFaces(faces);
    const context = contextOf(pageMeasurer());
    return cases.map(each => linesOf(each, context));
  }`;

async function linesInPage(): Promise<LineRecord[][]> {
  const bundle = await build({
    stdin: { contents: code, resolveDir: fileURLToPath(new URL('.', import.meta.url)), loader: 'ts' },
    bundle: true,
    write: false,
    format: 'esm',
  });
  // A font's address is its index in this list. The script fonts come last, so their addresses
  // start at the number of brought files; another order would serve a family the wrong file.
  const files = [...broughtFontFiles(), ...scripts];
  const faces = [
    ...broughtFaces(file => `/${file}`),
    ...scripts.map(({ family }, index) => ({
      family,
      url: `/${broughtFontFiles().length + index}`,
      weight: 400,
      style: 'normal',
    })),
  ];
  const program = await chromium.launch({ executablePath: installedChromium()!, args: ['--no-sandbox'] });
  try {
    const page = await program.newPage();
    // No server is needed, as the route answers for this host: '/' gives an empty page, '/code.js'
    // the bundle, and a path such as '/3' the bytes of files[3].
    await page.route('http://fonts.test/**', route => {
      const { pathname } = new URL(route.request().url());
      if (pathname === '/') return route.fulfill({ contentType: 'text/html', body: '<!doctype html>' });
      if (pathname !== '/code.js')
        return route.fulfill({ body: readFileSync(files[Number(pathname.slice(1))]!.path) });
      return route.fulfill({ contentType: 'text/javascript', body: bundle.outputFiles[0]!.text });
    });
    await page.goto('http://fonts.test/');
    return await page.evaluate(async asked => {
      // With the address in a variable, TypeScript doesn't look for a module of that name when it
      // checks the import.
      const address = '/code.js';
      return (await import(address)).lines(asked) as Promise<LineRecord[][]>;
    }, faces);
  } finally {
    await program.close();
  }
}

test('a page breaks text as the main process does', { skip: !installedChromium() }, async () => {
  registerFaces(scripts);
  const shown = await linesInPage();
  const context = contextOf(nodeMeasurer());
  for (const [index, each] of cases.entries()) {
    const own = linesOf(each, context);
    // Texts are compared first: once they are equal, both sides have the same number of lines, and
    // the loop below finds a partner for each of its own.
    assert.deepEqual(
      shown[index]!.map(line => line.text),
      own.map(line => line.text),
      each.name,
    );
    for (const [at, line] of own.entries()) {
      for (const side of ['x', 'y', 'width'] as const) {
        const away = Math.abs(line[side] - shown[index]![at]![side]);
        assert.ok(away < 0.05, `${each.name}, line ${at + 1}: ${side} is ${away} away`);
      }
    }
  }
});
