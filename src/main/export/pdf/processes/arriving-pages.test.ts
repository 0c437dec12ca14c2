/*
 * Runs long PDF exports from beginning to end, with scenes staged in encoded batches while
 * painting may already be under way. `begun` opens a job and hands back a sender, so each test
 * decides how many pages are there at which moment. `jobs.paint` then asks for the file, and
 * `readPages` reads it back page by page. The jobs share one temporary folder, which has to be
 * empty again after a job was painted or cancelled.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { getDocumentProxy } from 'unpdf';
import { PdfPainter } from '#main/export/pdf/paint-pdf.ts';
import { PdfJobs } from '#main/export/pdf/pdf-jobs.ts';
import type { PdfStructure } from '#painting/pdf/tags/structure.ts';
import { encodePdfSceneBatch, mostBatchPages } from '#painting/scene/scene-batch.ts';
import { longPdf } from '#shared/channels/export.ts';
import type { Scene } from '#types/scene.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-arriving-'));
after(() => rmSync(folder, { recursive: true }));

const font = { family: 'Calibri', size: 10, color: '#000000' };
const page = (index: number): Scene => ({
  width: 100,
  height: 100,
  diagnostics: [],
  primitives: [
    { kind: 'text', x: 10, y: 20, text: `Page ${index}`, font, source: { part: '', address: 'A1' } },
  ],
});
/**
 * The number in each text is the index from 0, so a missing, doubled or misplaced page shows up
 * when the texts are compared.
 */
const scenes = Array.from({ length: longPdf }, (_, index) => page(index));
const structure: PdfStructure = { children: [], cells: true };
const outline = [{ title: 'End', level: 1, page: longPdf - 1, top: 0 }];

/** The text of each page, with what a reader takes it for. */
async function readPages(pdf: Uint8Array): Promise<readonly string[]> {
  // The reader gets a copy, as it may take over the buffer it is given, and the first test still
  // searches the same bytes afterwards.
  const file = await getDocumentProxy(pdf.slice());
  return Promise.all(
    Array.from({ length: file.numPages }, async (_, at) => {
      const read = await file.getPage(at + 1);
      const { items } = await read.getTextContent();
      const [element] = (await read.getStructTree()).children as { role: string }[];
      return `${element!.role} ${items.map(item => ('str' in item ? item.str : '')).join('')}`;
    }),
  );
}

/** A job whose pages come as the test sends them. */
async function begun(id: string) {
  const jobs = new PdfJobs(folder, new PdfPainter(() => ({ bitmapCacheMb: 512, maxWorkers: 4 })));
  const painted = Promise.withResolvers<void>();
  await jobs.begin(1, { id, count: scenes.length, structure: JSON.stringify(structure) }, () =>
    painted.resolve(),
  );
  const send = async (from: number, to: number) => {
    // A batch holds at most `mostBatchPages` scenes. They are staged one after the other, because
    // the order of arrival is the order of the pages.
    for (let at = from; at < to; at += mostBatchPages) {
      const data = encodePdfSceneBatch(scenes.slice(at, Math.min(to, at + mostBatchPages)));
      assert.ok(await jobs.stage(1, { id, data }));
    }
  };
  return { jobs, send, painted: painted.promise };
}

test('a long PDF is painted while its last pages are still coming, and lacks nothing', async () => {
  const { jobs, send, painted } = await begun('job');
  // Exactly one batch is held back, so the job can't be complete when painting begins.
  const most = longPdf - mostBatchPages;
  await send(0, most);
  // With few processors one thread paints all pages, once they are there.
  if (availableParallelism() > 2) await painted;
  await send(most, longPdf);
  const file = await jobs.paint(1, { id: 'job', outline }, () => {});
  assert.deepEqual(
    await readPages(file),
    scenes.map((_, index) => `Document Page ${index}`),
  );
  assert.match(Buffer.from(file).toString('latin1'), /\/Title \(End\)/);
  assert.deepEqual(readdirSync(folder), []);
});

test('chosen otherwise in the end, or cancelled, it holds what was asked for, or nothing is left of it', async () => {
  const other = await begun('other');
  await other.send(0, longPdf);
  // `pages` counts from 1 and the texts from 0: `[2, 1]` gives `Page 1`, then `Page 0`. The choice
  // comes only now, after all pages were staged without it.
  const file = await other.jobs.paint(1, { id: 'other', pages: [2, 1] }, () => {});
  assert.deepEqual(await readPages(file), ['Document Page 1', 'Document Page 0']);
  const cancelled = await begun('cancelled');
  await cancelled.send(0, 12);
  await cancelled.jobs.cancel(1, 'cancelled');
  assert.deepEqual(readdirSync(folder), []);
  await assert.rejects(cancelled.jobs.paint(1, { id: 'cancelled' }, () => {}));
});
