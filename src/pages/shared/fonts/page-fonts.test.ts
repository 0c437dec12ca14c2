/*
 * Measures the same texts in a Chromium page and in this process, and expects widths and ascents
 * to differ by less than 0.01. The page's side is bundled from the string `code`, where the order
 * matters: the bridge is set before `readyFonts` asks it for faces, and `readyLetters` has
 * finished before the widths that count are taken. Routes under one made-up host serve the page,
 * the bundle and the font files.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync } from 'node:fs';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { chromium } from 'playwright-core';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { broughtFaces } from '#main/fonts/brought-faces.ts';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import type { SceneFont } from '#types/scene.ts';

/**
 * Undefined where neither path exists; the test is skipped then, so `browser!` below holds.
 */
const browser = ['/usr/bin/chromium', '/usr/bin/google-chrome'].find(existsSync);

const code = `
  import { useKestro } from '#bridge/kestro.ts';
  import { pageMeasurer, readyFonts, readyLetters } from './page-fonts.ts';
  export async function widths(faces, texts) {
    useKestro({ request: async () => faces });
    await readyFonts();
    const { measure, fontTableMetrics } = pageMeasurer();
    // What was measured too early is measured again.
    for (const [text, font] of texts) measure(text, font);
    await readyLetters(texts.map(([text]) => text));
    for (const [text, font] of texts) measure(text, font);
    await document.fonts.ready;
    return texts.map(([text, font]) => [measure(text, font), fontTableMetrics(font).ascent]);
  }`;

const families = ['Calibri', 'Cambria', 'Arial', 'Times New Roman', 'Courier New', 'A font that nobody has'];
const texts = ['Offices, AVAVA To', 'Łódź Привет Ελλάδα', 'm', 'مرحبا بالعالم 12', 'x ∈ 𝐴 ⇒ ∑𝑥'];
const styles: Partial<SceneFont>[] = [
  {},
  { bold: true },
  { italic: true, kerning: false },
  { letterSpacing: 1.5, size: 7 },
];

test('a page measures text as the main process does', { skip: !browser }, async () => {
  const bundle = await build({
    stdin: { contents: code, resolveDir: fileURLToPath(new URL('.', import.meta.url)), loader: 'ts' },
    bundle: true,
    write: false,
    format: 'esm',
  });
  // 6 families, 4 styles and 5 texts make 120 runs. The style is spread last, so its `size: 7`
  // takes the place of 11.
  const runs = families.flatMap(family =>
    styles.flatMap(style =>
      texts.map(text => [text, { family, size: 11, color: '#000000', ...style } as SceneFont] as const),
    ),
  );
  const program = await chromium.launch({ executablePath: browser!, args: ['--no-sandbox'] });
  try {
    const page = await program.newPage();
    await page.route('http://fonts.test/**', route => {
      const { pathname } = new URL(route.request().url());
      if (pathname === '/') return route.fulfill({ contentType: 'text/html', body: '<!doctype html>' });
      if (pathname === '/code.js')
        return route.fulfill({ contentType: 'text/javascript', body: bundle.outputFiles[0]!.text });
      // A path such as `/3` is an index into `broughtFontFiles`, the same number from which
      // `broughtFaces` makes its addresses below.
      return route.fulfill({ body: readFileSync(broughtFontFiles()[Number(pathname.slice(1))]!.path) });
    });
    await page.goto('http://fonts.test/');
    const measured = await page.evaluate(
      async ([faces, asked]) => {
        // Through a variable the type checker doesn't try to resolve the path as a module; the
        // browser imports it from the route above.
        const address = '/code.js';
        return (await import(address)).widths(faces, asked) as Promise<number[][]>;
      },
      [broughtFaces(file => `/${file}`), runs] as const,
    );
    const { measure, fontTableMetrics } = nodeMeasurer();
    // The page answers in the order of `runs`, so the index alone pairs a run with its width and
    // ascent.
    for (const [index, [text, font]] of runs.entries()) {
      const [width, ascent] = measured[index]!;
      const name = `${text} in ${JSON.stringify(font)}`;
      assert.ok(Math.abs(width! - measure(text, font)) < 0.01, `${name}: ${width}, ${measure(text, font)}`);
      assert.ok(Math.abs(ascent! - fontTableMetrics(font)!.ascent) < 0.01, name);
    }
  } finally {
    // Also after a failed assertion, so that no browser is left running.
    await program.close();
  }
});
