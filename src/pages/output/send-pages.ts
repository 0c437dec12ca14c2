// Sends a document's pages to the main process, a few at a time, and has them printed written as a PDF, or sent as one.
import { kestro } from '#bridge/kestro.ts';
import { facesForPdfs } from '#pages/shared/fonts/register-face.ts';
import { type Bookmark, HeadingSearch } from '#painting/pdf/outline.ts';
import { encodePdfSceneBatch, mostBatchPages } from '#painting/scene/scene-batch.ts';
import {
  type ExportAnswer,
  longPdf,
  type PdfPages,
  type PrinterChoice,
  type SentFace,
} from '#shared/channels/export.ts';
import { IPC } from '#shared/channels.ts';
import type { Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { PrintedPages } from './printed-pages.ts';

export type Destination =
  | { readonly kind: 'file'; readonly token: string }
  | { readonly kind: 'printer'; readonly choice: PrinterChoice }
  /** `name` is the PDF's. */
  | { readonly kind: 'mail'; readonly docId: string; readonly name: string };

export interface Sending {
  /** The chosen pages in their order, counted from 1; all of them when missing. */
  readonly pages?: readonly number[];
  readonly signal: AbortSignal;
  /** The share that is done, from 0 to 1. */
  readonly onProgress: (share: number) => void;
}

/** Bytes in one message; a batch with large pictures comes in several. */
const pieceLength = 8 * 1024 * 1024;
/** How many batches another thread is asked for ahead, and how many the main process may still have to take. */
const batchesAhead = 3;
/** Whoever watches sees no more, and drawing each page's share would take as long as the page. */
const tellEveryMs = 100;
/** Laying a page out takes about as long as painting it. */
const layoutShare = 0.5;

/**
 * Settles when the file is written, or the printer or the mail program has the pages. The destination may still be chosen
 * meanwhile. Without one, and after an abort, the answer is that it was cancelled.
 */
export async function sendPages(
  document: PrintedPages,
  chosen: Destination | Promise<Destination | undefined>,
  { pages, signal, onProgress }: Sending,
): Promise<ExportAnswer> {
  const id = crypto.randomUUID();
  const wanted = [...new Set(pages ?? Array.from({ length: document.count }, (_, index) => index + 1))];
  const stop = () => void kestro().request(IPC.cancelPdfExport, id);
  const share = { laidOut: 0, painted: 0 };
  let toldAt = 0;
  const tell = (change: Partial<typeof share>) => {
    Object.assign(share, change);
    if (performance.now() < toldAt + tellEveryMs) return;
    toldAt = performance.now();
    onProgress(layoutShare * share.laidOut + (1 - layoutShare) * share.painted);
  };
  const stopListening = kestro().on(IPC.pdfProgress, ({ id: other, done, total }) => {
    if (other === id) tell({ painted: done / total });
  });
  signal.addEventListener('abort', stop, { once: true });
  try {
    const beginning = wanted.length >= longPdf ? begin(id, document, wanted.length) : undefined;
    // Whoever takes the pages may fail first.
    beginning?.catch(() => undefined);
    const headings = new HeadingSearch(document.headings ?? []);
    /** The next pages are laid out while these are on their way. */
    const onTheWay: Promise<void>[] = [];
    const batches = document.packed
      ? packedThere(document.packed, wanted)
      : packedHere(document, wanted, headings, signal);
    for (let first = 0; first < wanted.length; first += mostBatchPages) {
      const end = Math.min(wanted.length, first + mostBatchPages);
      const batch = await batches(first, end);
      if (onTheWay.length === batchesAhead && !signal.aborted) await onTheWay.shift();
      if (signal.aborted || !batch) return { ok: false, cancelled: true };
      onTheWay.push((await stage(id, batch)).taken);
      tell({ laidOut: end / wanted.length });
    }
    await Promise.all(onTheWay);
    const begun = await beginning;
    if (signal.aborted) return { ok: false, cancelled: true };
    const request = {
      ...staged(id, document, wanted, headings.bookmarks(), pages),
      ...(begun?.fonts !== facesForPdfs().length && fontsOf(facesForPdfs())),
      ...(!begun && structureOf(document)),
    };
    const destination = await chosen;
    if (!destination || signal.aborted) {
      stop();
      return { ok: false, cancelled: true };
    }
    const answer = await handOver(request, destination);
    return signal.aborted ? { ok: false, cancelled: true } : answer;
  } catch (error) {
    // Pages that followed the one that failed would wait for others.
    stop();
    throw error;
  } finally {
    stopListening();
    signal.removeEventListener('abort', stop);
  }
}

/** A long PDF is painted while its last pages are laid out. Answers how many fonts went ahead. */
async function begin(
  id: string,
  document: PrintedPages,
  count: number,
): Promise<{ readonly fonts: number } | undefined> {
  const faces = facesForPdfs();
  const beginning = { id, count, ...structureOf(document), ...fontsOf(faces) };
  return (await kestro().request(IPC.beginPdf, beginning)) ? { fonts: faces.length } : undefined;
}

const structureOf = ({ structure }: PrintedPages) => structure && { structure: JSON.stringify(structure) };

const fontsOf = (embeddedFonts: readonly SentFace[]) => embeddedFonts.length > 0 && { embeddedFonts };

/** The pages from one place to before another; nothing when nobody wants them any longer. */
type Batches = (first: number, end: number) => Promise<Uint8Array | undefined>;

function packedHere(
  document: PrintedPages,
  wanted: readonly number[],
  headings: HeadingSearch,
  signal: AbortSignal,
): Batches {
  const page = pagesAhead(document, wanted);
  return async (first, end) => {
    const scenes: Scene[] = [];
    for (let place = first; place < end; place++) {
      if (signal.aborted) return undefined;
      const scene = await page(place);
      headings.look(scene, place);
      scenes.push(scene);
    }
    return encodePdfSceneBatch(scenes);
  };
}

/** The thread that lays them out goes on with the next ones meanwhile. */
function packedThere(packed: NonNullable<PrintedPages['packed']>, wanted: readonly number[]): Batches {
  const asked: Promise<Uint8Array>[] = [];
  return first => {
    const batch = first / mostBatchPages;
    while (asked.length <= batch + batchesAhead && asked.length * mostBatchPages < wanted.length) {
      const from = asked.length * mostBatchPages;
      const pages = wanted.slice(from, from + mostBatchPages).map(page => page - 1);
      const answer = packed(pages);
      // An earlier one may fail first.
      answer.catch(() => undefined);
      asked.push(answer);
    }
    const answer = asked[batch]!;
    delete asked[batch];
    return answer;
  };
}

/** Gives one page after the other. The next ones are asked for before they are needed: another thread may lay them out. */
function pagesAhead(document: PrintedPages, wanted: readonly number[]): (place: number) => Promise<Scene> {
  const asked: Promise<Scene>[] = [];
  return place => {
    while (asked.length < Math.min(wanted.length, place + 1 + mostBatchPages)) {
      const page = document.page(wanted[asked.length]! - 1);
      const scene = Promise.resolve(page);
      // An earlier one may fail first.
      scene.catch(() => undefined);
      asked.push(scene);
      // Laid out on this thread.
      if (!(page instanceof Promise)) break;
    }
    const scene = asked[place]!;
    delete asked[place];
    return scene;
  };
}

function handOver(request: PdfPages, destination: Destination): Promise<ExportAnswer> {
  if (destination.kind === 'printer')
    return kestro().request(IPC.printPages, { ...request, choice: destination.choice });
  const { kind, ...target } = destination;
  return 'token' in target
    ? kestro().request(IPC.exportPdf, { ...request, ...target })
    : kestro().request(IPC.mailPdf, { ...request, ...target });
}

/** Settles when the next batch may follow, and `taken` when the main process has this one. */
async function stage(id: string, batch: Uint8Array): Promise<{ readonly taken: Promise<void> }> {
  const send = async (at: number, more: boolean) => {
    const data = batch.subarray(at, at + pieceLength);
    const isTaken = await kestro().request(IPC.stagePdfScenes, { id, data, ...(more && { more }) });
    if (!isTaken) throw new Error(tr('The pages could not be sent.'));
  };
  let at = 0;
  for (; at + pieceLength < batch.length; at += pieceLength) await send(at, true);
  const taken = send(at, false);
  // Laying out the next pages may fail first.
  taken.catch(() => undefined);
  return { taken };
}

/** Only the wanted pages went ahead, each once, so every place counts among those. */
function staged(
  id: string,
  { info, destinations = [] }: PrintedPages,
  wanted: readonly number[],
  outline: readonly Bookmark[],
  pages: readonly number[] | undefined,
): PdfPages {
  const places = destinations.flatMap(([anchor, page, top]) => {
    const sent = wanted.indexOf(page + 1);
    return sent < 0 ? [] : [[anchor, sent, top] as const];
  });
  return {
    id,
    outline,
    destinations: places,
    ...(info && { info }),
    ...(pages && { pages: pages.map(page => wanted.indexOf(page) + 1) }),
  };
}
