/*
 * Checks that painting a spool with several processes gives the same file as painting it on one
 * thread, and that failures arrive as the right kind of error. `spooled` writes scenes to a
 * folder, from which `paintedByProcesses` lets each process read its own runs; `joinedPages` puts
 * the results together. The test pages share paragraphs and figures across page borders, so the
 * structure has to be joined correctly between runs. Painting ends its processes in any case, so
 * each call needs new ones.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { PdfSceneSpool, spooledPages } from '#main/export/pdf/page-spool.ts';
import type { PaintedPages } from '#main/export/pdf/paint-pages.ts';
import { joinedPages, scenesToPdf } from '#main/export/pdf/scenes-to-pdf.ts';
import type { PdfStructure } from '#painting/pdf/tags/structure.ts';
import { encodePdfSceneBatch, mostBatchPages, readPdfSceneBatch } from '#painting/scene/scene-batch.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { LostProcess, PageProcess, paintedByProcesses, worthwhileProcesses } from './page-processes.ts';

// As the processes do.
registerNativeCodecs();
const folder = mkdtempSync(join(tmpdir(), 'kestro-pages-'));
after(() => rmSync(folder, { recursive: true }));

const font = { family: 'Calibri', size: 10, color: '#000000' };
/**
 * Two pages in a row share a paragraph: indexes 2 and 3 both give `b/1`. The 18 pages of the first
 * test reach `b/8`, so `b/9` in the structure stays without content.
 */
const address = (page: number) => `b/${Math.floor(page / 2)}`;

/** Each paragraph goes on on the next page, with a link in it; a figure stands behind. */
function page(index: number): Scene {
  const text = {
    kind: 'text',
    x: 10,
    y: 20,
    font,
    source: { part: 'main', address: address(index) },
  } as const;
  const hyperlink = { uri: `https://example.com/${index}` };
  const figure = { part: 'main', address: 'f', objectId: `main#${index}` };
  const primitives: Primitive[] = [
    { ...text, text: `Page ${index}` },
    { ...text, text: 'linked', y: 40, hyperlink, hyperlinkWidth: 20 },
    { kind: 'rect', x: 10, y: 60, width: 9, height: 9, fill: '#ff0000', source: figure },
  ];
  // Each page has a width of its own, so pages in the wrong order differ in size as well as in
  // text.
  return { width: 100 + index, height: 100, diagnostics: [], primitives };
}

const structure: PdfStructure = {
  children: [
    ...Array.from({ length: 10 }, (_, at) => ({ type: 'P', address: `b/${at}` })),
    { type: 'Figure', address: 'f' },
  ],
  figures: { 'main#3': { alt: 'The third' }, 'main#9': { alt: 'The ninth' } },
};

async function spooled(count: number, pages?: readonly number[]) {
  const spool = new PdfSceneSpool(folder);
  const scenes = Array.from({ length: count }, (_, index) => page(index));
  for (let at = 0; at < count; at += mostBatchPages) {
    // Encoded and read back, so the spool gets scenes in the form in which a batch delivers them.
    await spool.add(readPdfSceneBatch(encodePdfSceneBatch(scenes.slice(at, at + mostBatchPages))));
  }
  return { pagesFolder: await spool.folder(), count, ...(pages && { pages }) };
}

const two = () => [new PageProcess(), new PageProcess()];

/**
 * Two files made one after the other may differ in their times, both in PDF dates (`D:` and
 * digits) and in ISO dates of the metadata. Without these, the rest can be compared byte for byte.
 */
const withoutDates = (pdf: Uint8Array) =>
  Buffer.from(pdf)
    .toString('latin1')
    .replace(/D:\d+|\d{4}-\d\d-\d\dT[\d:]+/g, '');

test('several processes paint the same file as one thread', async () => {
  // Pages 2 to 18, then 1: the order differs from that of the spool, and the first page is painted
  // in the last run.
  const order = [...Array.from({ length: 17 }, (_, at) => at + 2), 1];
  const source = await spooled(18, order);
  let painted = 0;
  // A run gets 2 pages here: 18 pages / 2 processes / 6 runs, rounded up, is 2, below the 8 / 2 =
  // 4 that each process may hold.
  const job = { structure, processes: two(), pageBatchSize: 8, onPage: () => painted++ };
  const together = await joinedPages(paintedByProcesses(source, job), { structure }, {});
  // Batches of 2 match the runs above, so both ways hand the same pieces to the merger.
  const alone = await scenesToPdf(spooledPages(source.pagesFolder, 18, order), {
    structure,
    pageBatchSize: 2,
  });
  assert.equal(painted, 18);
  assert.match(withoutDates(together), /\/Count 18\n/);
  assert.ok(withoutDates(together) === withoutDates(alone));
});

test('an export that is cancelled, or whose pages are gone, fails; a lost process is told apart', async () => {
  const source = await spooled(6);
  const failing = async (more: object, pagesFolder = source.pagesFolder) => {
    const pages: PaintedPages[] = [];
    try {
      const job = { processes: two(), pageBatchSize: 4, ...more };
      for await (const each of paintedByProcesses({ ...source, pagesFolder }, job)) pages.push(each);
    } catch (error) {
      return error as Error;
    }
    // Stands behind the `try`, so that its own error isn't caught and taken for the expected one.
    return assert.fail(`${pages.length} runs were painted`);
  };
  assert.match((await failing({ isCancelled: () => true })).message, /cancelled/);
  // The process itself runs into the missing folder and replies with the message, which arrives as
  // a plain `Error`. A `LostProcess` would say that the pages are still good.
  const gone = await failing({}, join(folder, 'nowhere'));
  assert.match(gone.message, /ENOENT/);
  assert.ok(!(gone instanceof LostProcess));
  const { execPath } = process;
  // `fork` starts the program at `process.execPath`, so a path without a program makes the start
  // fail. It has to be put back in any case, as it applies to the whole test process.
  process.execPath = join(folder, 'no-program');
  try {
    assert.ok((await failing({})) instanceof LostProcess);
  } finally {
    process.execPath = execPath;
  }
});

test('only long documents are worth further processes', () => {
  const source = { pagesFolder: '', count: 400 };
  // Changes to the source, the most processes allowed, and the number expected. Each process needs
  // 15 pages: 29 pages are worth one, 30 are worth two, and 400 would be worth 26 but stay at the
  // limit. Chosen pages count instead of the whole document.
  const cases: [object, number, number][] = [
    [{}, 4, 4],
    [{}, 1, 1],
    [{ pages: [1, 2, 3] }, 4, 1],
    [{ count: 29 }, 4, 1],
    [{ count: 30 }, 4, 2],
  ];
  for (const [more, most, expected] of cases) {
    assert.equal(worthwhileProcesses({ ...source, ...more }, most), expected);
  }
});
