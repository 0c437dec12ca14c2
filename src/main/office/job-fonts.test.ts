/*
 * Renders one slide through OfficeThreads, with a local server in the role of the font service.
 * The server writes down what it is asked for, which shows when fonts are fetched and when the
 * folder suffices. The three pictures must be taken in this order, because they share that folder.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { FontCatalog } from '#main/fonts/catalog.ts';
import { ThreadFonts } from '#main/fonts/thread-fonts.ts';
import { fontService, WebFonts } from '#main/fonts/web-fonts.ts';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import { slideFile } from '#test-support/office-file.ts';
import { OfficeThreads } from './office-threads.ts';

/**
 * The text is mostly narrow letters, so it looks clearly different once the fixed-width face that
 * the server sends takes effect.
 */
const slide = slideFile([
  '<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="3000000" cy="3000000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:rPr lang="en-US" sz="3200"><a:latin typeface="Marsh Grotesk"/></a:rPr><a:t>Little illicit lilies will fill it</a:t></a:r></a:p></p:txBody></p:sp>',
]);

test('pictures without a page show the fonts of the service, whose files are fetched once', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-job-fonts-'));
  const fixed = broughtFontFiles().find(({ family }) => family === 'Kestro Cousine')!;
  const asked: string[] = [];
  // Stylesheet requests get a face that points back here, all others the font file. `base` is
  // declared further down, but is read only when a request arrives, after the port is known.
  const service = createServer(({ url = '' }, response) => {
    asked.push(url);
    const face = `@font-face { font-family: 'Marsh Grotesk'; src: url(${base}/s/marsh.ttf); }`;
    response.end(url.startsWith('/css') ? face : readFileSync(fixed.path));
  });
  await new Promise<void>(ready => service.listen(0, '127.0.0.1', ready));
  const base = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  // Catalog, service and threads are new on each call, and the catalog finds no fonts. What one
  // call fetched can reach the next through the folder alone.
  const picture = async (mayFetch: boolean) => {
    const web = new WebFonts(url => url, fontService({ KESTRO_FONT_SERVICE: base }));
    const fonts = new ThreadFonts(new FontCatalog(async () => []), folder, () => mayFetch, web);
    const threads = new OfficeThreads();
    threads.findFonts = families => fonts.filesFor(families);
    const { pictures } = await threads.run({
      ask: 'pictures',
      bytes: slide,
      slides: [0],
      width: 400,
    });
    return Buffer.from(pictures[0]!.png).toString('base64');
  };
  try {
    // This has to come first: once a call has filled the folder, a picture without fetching could
    // show the font too.
    const without = await picture(false);
    assert.deepEqual(asked, []);
    const shown = await picture(true);
    assert.ok(shown !== without);
    const { length } = asked;
    assert.ok((await picture(true)) === shown);
    assert.equal(asked.length, length);
  } finally {
    // Closing the server ends the listening, while connections kept open for reuse could still
    // hold up the process; they are closed as well.
    service.close();
    service.closeAllConnections();
    rmSync(folder, { recursive: true });
  }
});
