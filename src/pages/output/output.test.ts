/*
 * Checks how a written range is read, and how `sendPages` lays out, stages and exports pages. The
 * sending tests put a fake bridge in place with `setKestro`, which has to happen before
 * `sendPages` is called, and record what it is asked for. Pages arrive there in batches, followed
 * by one request that either exports or cancels them. Where the order of steps matters, promises
 * hold an answer back until another step has happened, so a wrong order hangs instead of passing
 * by luck.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Kestro, useKestro as setKestro } from '#bridge/kestro.ts';
import { readPdfSceneBatch } from '#painting/scene/scene-batch.ts';
import { IPC } from '#shared/channels.ts';
import type { Scene } from '#types/scene.ts';
import { parsePageRange } from './page-range.ts';
import type { PrintedPages } from './printed-pages.ts';
import { sendPages } from './send-pages.ts';

test('pages are written down one by one or from one to another', () => {
  // Order and repeats are kept, an open end runs to page 9, and an open begin starts at 1. `12-15`
  // can be read but lies past the end, so it gives an empty list, whereas 0, a backward range and
  // words give undefined.
  const cases: [string, number[] | undefined][] = [
    ['1-3, 7', [1, 2, 3, 7]],
    ['5, 2; 2', [5, 2, 2]],
    ['8 –', [8, 9]],
    ['-2', [1, 2]],
    ['0', undefined],
    ['8-20', [8, 9]],
    ['12-15', []],
    ['3-1', undefined],
    ['all', undefined],
    ['', undefined],
  ];
  for (const [text, pages] of cases) assert.deepEqual(parsePageRange(text, 9), pages, text);
});

/**
 * The address carries the index from 0, so heading `p6` is found on the page with index 6. The
 * text sits at y 30 with size 10, and the outline below expects its top at 20.
 */
const scene = (index: number): Scene => ({
  width: 100,
  height: 100,
  diagnostics: [],
  primitives: [
    {
      kind: 'text',
      x: 0,
      y: 30,
      text: `Page ${index + 1}`,
      font: { family: 'Arial', size: 10, color: '#000000' },
      source: { part: 'word/document.xml', address: `p${index}` },
    },
  ],
});

test('only the chosen pages are laid out and sent, each once, and places count among them', async () => {
  const sent: (readonly unknown[])[] = [];
  // Holds the last question that isn't a batch of pages, which is the export.
  let request: Record<string, unknown> = {};
  const bridge = {
    on: () => () => {},
    request: async ({ name }: { name: string }, question: Record<string, unknown>) => {
      if (name === IPC.stagePdfScenes.name) sent.push(readPdfSceneBatch(question.data as Uint8Array).pages);
      else request = question;
      // Staging is answered with true, the export with its result.
      return name === IPC.stagePdfScenes.name || { ok: true, filePath: 'a.pdf' };
    },
  };
  setKestro(bridge as unknown as Kestro);
  const laidOut: number[] = [];
  const document: PrintedPages = {
    count: 9,
    page(index) {
      laidOut.push(index);
      return scene(index);
    },
    headings: [
      { address: 'p1', text: 'Two', level: 1 },
      { address: 'p6', text: 'Seven', level: 1 },
      { address: 'p8', text: 'Nine', level: 1 },
    ],
    destinations: [
      ['seven', 6, 40],
      ['nine', 8, 40],
    ],
  };
  const answer = await sendPages(
    document,
    { kind: 'file', token: 't' },
    { pages: [7, 2, 3, 4, 5, 7], signal: new AbortController().signal, onProgress: () => {} },
  );
  assert.equal(answer.ok, true);
  // Page 7 is asked for twice but laid out once, at its first place. Five different pages make
  // batches of four and one.
  assert.deepEqual(laidOut, [6, 1, 2, 3, 4]);
  assert.deepEqual(
    sent.map(batch => batch.length),
    [4, 1],
  );
  // The test doesn't hand in the `id`, so it is left out of the comparison.
  const { id: _, ...rest } = request;
  // `pages` counts the sent pages from 1 and names the first one twice, for page 7. Outline and
  // destinations count them from 0: index 6 was sent first and becomes 0, index 1 becomes 1. Index
  // 8 wasn't chosen, so its heading and destination are gone.
  assert.deepEqual(rest, {
    token: 't',
    pages: [1, 2, 3, 4, 5, 1],
    outline: [
      { title: 'Two', level: 1, page: 1, top: 20 },
      { title: 'Seven', level: 1, page: 0, top: 20 },
    ],
    destinations: [['seven', 0, 40]],
  });
});

test('pages go ahead while the person chooses a file, and are given up without one', async () => {
  const asked: string[] = [];
  const staged = Promise.withResolvers<void>();
  const bridge = {
    on: () => () => {},
    request: async ({ name }: { name: string }) => {
      asked.push(name);
      if (name === IPC.stagePdfScenes.name) staged.resolve();
      return true;
    },
  };
  setKestro(bridge as unknown as Kestro);
  const chosen = Promise.withResolvers<undefined>();
  const sending = { signal: new AbortController().signal, onProgress: () => {} };
  const answer = sendPages({ count: 1, page: scene }, chosen.promise, sending);
  // The choice is settled only after a batch has arrived. If `sendPages` waited for the file
  // first, this line would never be passed.
  await staged.promise;
  chosen.resolve(undefined);
  assert.deepEqual(await answer, { ok: false, cancelled: true });
  assert.deepEqual(asked, [IPC.stagePdfScenes.name, IPC.cancelPdfExport.name]);
});

test('pages are laid out while those before them are on their way, and nothing follows a cancelled one', async () => {
  const asked: string[] = [];
  // One gate for each page, opened when it is laid out. They stay open after the first run, so
  // only that run proves that laying out and sending overlap.
  const laidOut = Array.from({ length: 9 }, () => Promise.withResolvers<void>());
  let accepts = true;
  let stop = new AbortController();
  let stopAt = 9;
  const bridge = {
    on: () => () => {},
    request: async ({ name }: { name: string }) => {
      asked.push(name);
      // Counts this request too, as its name was pushed just before. The first batch, pages 0 to
      // 3, waits for page 4, and the second and third for page 8.
      const staged = asked.filter(each => each === IPC.stagePdfScenes.name).length;
      // The answer comes only when the next page is there.
      if (name === IPC.stagePdfScenes.name) await laidOut[Math.min(8, 4 * staged)]!.promise;
      if (staged === stopAt) stop.abort();
      return name === IPC.stagePdfScenes.name ? accepts : { ok: true, filePath: 'a.pdf' };
    },
  };
  setKestro(bridge as unknown as Kestro);
  const send = () => {
    // Emptied in place, since the bridge goes on pushing into the same array.
    asked.length = 0;
    const page = (index: number) => {
      laidOut[index]!.resolve();
      return scene(index);
    };
    const sending = { signal: stop.signal, onProgress: () => {} };
    return sendPages({ count: 9, page }, { kind: 'file', token: 't' }, sending);
  };
  const { stagePdfScenes: stage, exportPdf, cancelPdfExport } = IPC;
  assert.equal((await send()).ok, true);
  assert.deepEqual(asked, [stage.name, stage.name, stage.name, exportPdf.name]);
  // Aborts while the third and last batch is being answered: all pages are staged, yet a cancel
  // has to follow and no export.
  stopAt = 3;
  assert.deepEqual(await send(), { ok: false, cancelled: true });
  assert.deepEqual(asked, [stage.name, stage.name, stage.name, cancelPdfExport.name]);
  // An aborted controller stays aborted, so the last run needs a new one to fail by the refused
  // batch alone.
  stop = new AbortController();
  stopAt = 9;
  accepts = false;
  await assert.rejects(send(), /could not be sent/);
  assert.ok(!asked.includes(exportPdf.name));
});
