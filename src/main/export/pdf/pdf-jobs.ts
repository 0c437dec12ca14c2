// PDFs of documents whose pages lay themselves out in a window: their scenes come ahead in batches, wait on
// disk, and are painted when the page asks for the file.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import type { FontCatalog } from '#main/fonts/catalog.ts';
import { isPdfDocumentInfo } from '#painting/pdf/document-info.ts';
import { isPdfOutline, outlineOnPages } from '#painting/pdf/outline.ts';
import { isPdfStructure, type PdfStructure } from '#painting/pdf/tags/structure.ts';
import { familiesOf, readPdfSceneBatch } from '#painting/scene/scene-batch.ts';
import { isScene } from '#painting/scene/scene-check.ts';
import {
  mostPdfPages,
  type PdfBatchPiece,
  type PdfBeginning,
  type PdfPages,
  type SentFace,
} from '#shared/channels/export.ts';
import type { WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { PdfSceneSpool } from './page-spool.ts';
import type { ArrivingPdf, PaintedSource, PdfPainter } from './paint-pdf.ts';
import { pdfEmbeddedFonts, pdfFontFiles } from './pdf-fonts.ts';
import type { PdfExtras } from './scenes-to-pdf.ts';

const mostJobs = 8;
/** A page that sends nothing for so long has given up; the person may still be looking for a place for the file. */
const abandonedMs = 30 * 60_000;
const mostBatchBytes = 512 * 1024 * 1024;

type Progress = (done: number, total: number) => void;

/** What a page said of a long PDF before its pages came. */
interface Beginning {
  readonly count: number;
  readonly structure: PdfStructure | undefined;
  readonly embedded: readonly SentFace[];
  readonly onProgress: Progress;
  /** The fonts that came along, written to files. */
  cleanup?: () => Promise<void>;
  pdf?: ArrivingPdf;
}

interface Job {
  readonly spool: PdfSceneSpool;
  beginning?: Beginning;
  readonly abort: AbortController;
  readonly lapse: NodeJS.Timeout;
  /** A batch that has come in part. */
  pieces: Uint8Array[];
  isPainting: boolean;
  /** Batches are stored one after the other. */
  storing: Promise<void>;
}

export class PdfJobs {
  readonly #root: string;
  readonly #painter: PdfPainter;
  readonly #catalog: FontCatalog | undefined;
  /** By window and the page's own name, so that no page reaches another one's job. */
  readonly #jobs = new Map<string, Job>();

  /** `root` is a folder on disk, not one that is held in memory. */
  constructor(root: string, painter: PdfPainter, catalog?: FontCatalog) {
    this.#root = root;
    this.#painter = painter;
    this.#catalog = catalog;
  }

  /** Pages of a long PDF will come: they are painted as they do. */
  async begin(window: WindowId, beginning: PdfBeginning, onProgress: Progress): Promise<boolean> {
    const { id, count } = beginning;
    if (!isJobId(id) || !Number.isSafeInteger(count) || count < 1 || count > mostPdfPages) return false;
    const job = this.#begin(window, id);
    if (!job) return false;
    // Pages follow at once, and wait for what is done here.
    job.storing = this.#paintAsTheyCome(job, beginning, onProgress).catch(error =>
      console.warn(`[pdf] The pages are painted when all are there: ${error.message}`),
    );
    await job.storing;
    return true;
  }

  async #paintAsTheyCome(
    job: Job,
    { count, structure: sent, embeddedFonts }: PdfBeginning,
    onProgress: Progress,
  ): Promise<void> {
    const structure = structureOf(sent);
    const embedded = pdfEmbeddedFonts(embeddedFonts);
    const beginning: Beginning = { count, structure, embedded, onProgress };
    job.beginning = beginning;
    const { fonts, cleanup } = await pdfFontFiles([], embedded, this.#catalog);
    beginning.cleanup = cleanup;
    const source = { pagesFolder: await job.spool.folder(), count };
    const options = { fonts, ...(structure && { structure }) };
    job.abort.signal.throwIfAborted();
    beginning.pdf = this.#painter.paintArriving(source, options, { signal: job.abort.signal, onProgress });
    // It may fail before somebody asks for the file.
    beginning.pdf?.file.catch(() => undefined);
  }

  /**
   * Takes a piece of a batch. A batch that can't be used ends its job; the page then starts over. Fails for pages that
   * are too much for one PDF.
   */
  async stage(window: WindowId, piece: PdfBatchPiece): Promise<boolean> {
    const { id, data, more } = piece;
    if (!isJobId(id) || !(data instanceof Uint8Array)) return false;
    const job = this.#jobs.get(keyOf(window, id)) ?? this.#begin(window, id);
    if (!job || job.isPainting) return false;
    job.lapse.refresh();
    job.pieces.push(data);
    if (job.pieces.reduce((sum, { length }) => sum + length, 0) > mostBatchBytes) {
      await this.cancel(window, id);
      return false;
    }
    if (more) return true;
    const { pieces } = job;
    job.pieces = [];
    try {
      const batch = readPdfSceneBatch(pieces.length === 1 ? data : joinArrays(pieces));
      job.storing = job.storing.then(async () => {
        const known = new Set(job.spool.families);
        await job.spool.add(batch);
        await this.#tell(job, known);
      });
      await job.storing;
      return true;
    } catch (error) {
      console.warn(`[pdf] ${(error as Error).message}`);
      await this.cancel(window, id);
      if (error instanceof UserFacingError) throw error;
      return false;
    }
  }

  /** Whoever paints hears of the pages that came, and gets the fonts of families that no page before had. */
  async #tell({ spool, beginning }: Job, known: ReadonlySet<string>): Promise<void> {
    if (!beginning?.pdf) return;
    const own = new Set(beginning.embedded.map(({ family }) => family));
    const families = spool.families.filter(family => !known.has(family) && !own.has(family));
    const { fonts } = await pdfFontFiles(families, [], this.#catalog);
    beginning.pdf.tell({ count: spool.count, fonts });
  }

  /** Paints the pages that went ahead, or those that the request itself holds, and ends the job. */
  async paint(
    window: WindowId,
    request: PdfPages,
    onProgress: (done: number, total: number) => void,
  ): Promise<Uint8Array> {
    const { id, scenes } = request;
    const key = keyOf(window, id);
    const job = scenes ? isJobId(id) && this.#begin(window, id) : this.#jobs.get(key);
    if (!job || job.isPainting) throw new UserFacingError(tr('The pages didn’t arrive. Try again.'));
    job.isPainting = true;
    clearTimeout(job.lapse);
    try {
      const { beginning } = job;
      const extras = extrasOf(request, beginning?.structure);
      if (beginning?.pdf && isAsBegun(request, beginning, job.spool)) {
        beginning.pdf.tell({ extras });
        return await beginning.pdf.file;
      }
      beginning?.pdf?.tell('cancelled');
      const source = await sourceOf(request, job.spool);
      const families = 'scenes' in source ? familiesOf(source.scenes) : job.spool.families;
      const { signal } = job.abort;
      const { fonts, cleanup } = await pdfFontFiles(
        families,
        request.embeddedFonts ? pdfEmbeddedFonts(request.embeddedFonts) : (beginning?.embedded ?? []),
        this.#catalog,
      );
      return await this.#painter.paint(source, { ...extras, fonts }, { signal, onProgress }).finally(cleanup);
    } finally {
      await this.#end(key);
    }
  }

  /** Ends a job of this window, painting or not. */
  async cancel(window: WindowId, id: string): Promise<void> {
    const key = keyOf(window, id);
    const job = this.#jobs.get(key);
    job?.abort.abort(new Error('The export was cancelled.'));
    job?.beginning?.pdf?.tell('cancelled');
    if (job && !job.isPainting) await this.#end(key);
  }

  /** The window's page is gone or shows something else. */
  async pageLeft(window: WindowId): Promise<void> {
    const own = [...this.#jobs.keys()].filter(key => key.startsWith(`${window}:`));
    await Promise.all(own.map(key => this.cancel(window, key.slice(key.indexOf(':') + 1))));
  }

  #begin(window: WindowId, id: string): Job | undefined {
    const key = keyOf(window, id);
    if (this.#jobs.size >= mostJobs || this.#jobs.has(key)) return undefined;
    const job: Job = {
      spool: new PdfSceneSpool(this.#root),
      abort: new AbortController(),
      lapse: setTimeout(() => void this.cancel(window, id), abandonedMs).unref(),
      pieces: [],
      isPainting: false,
      storing: Promise.resolve(),
    };
    this.#jobs.set(key, job);
    return job;
  }

  async #end(key: string): Promise<void> {
    const job = this.#jobs.get(key);
    if (!job) return;
    this.#jobs.delete(key);
    clearTimeout(job.lapse);
    await job.storing.catch(() => {});
    await job.beginning?.cleanup?.();
    await job.spool.remove().catch(error => console.warn('[pdf] Could not release an export', error));
  }
}

/** Whether the file has just the pages that were announced, in their order, and no fonts that came later. */
const isAsBegun = ({ pages, embeddedFonts }: PdfPages, { count }: Beginning, spool: PdfSceneSpool): boolean =>
  spool.count === count &&
  embeddedFonts === undefined &&
  (pages === undefined || (pages.length === count && pages.every((page, at) => page === at + 1)));

async function sourceOf({ scenes, pages }: PdfPages, spool: PdfSceneSpool): Promise<PaintedSource> {
  if (scenes) {
    const chosen = pdfPages(scenes, pages);
    if (!chosen) throw new UserFacingError(tr('The chosen pages aren’t in the document.'));
    return { scenes: chosen };
  }
  const { count } = spool;
  if (pages && !isPageList(pages, count))
    throw new UserFacingError(tr('The chosen pages aren’t in the document.'));
  return { pagesFolder: await spool.folder(), count, ...(pages && { pages }) };
}

const keyOf = (window: WindowId, id: string) => `${window}:${id}`;
const isJobId = (id: unknown): id is string => typeof id === 'string' && /^[\w-]{1,64}$/.test(id);

const isPageList = (pages: unknown, count: number): pages is readonly number[] =>
  Array.isArray(pages) &&
  pages.length >= 1 &&
  pages.length <= mostPdfPages &&
  pages.every(page => Number.isSafeInteger(page) && page >= 1 && page <= count);

/** The scenes in the order in which they are printed; nothing when the request is malformed. */
export function pdfPages(scenes: unknown, pages?: unknown): PdfPages['scenes'] {
  if (!Array.isArray(scenes) || !scenes.length || scenes.length > mostPdfPages || !scenes.every(isScene)) {
    return undefined;
  }
  if (pages === undefined) return scenes;
  return isPageList(pages, scenes.length) ? pages.map(page => scenes[page - 1]!) : undefined;
}

/** What the page says of the file, checked, with every place moved onto the printed pages. */
function extrasOf(
  { info, outline, destinations, pages, structure: sent }: PdfPages,
  begun: PdfStructure | undefined,
): PdfExtras {
  if (info !== undefined && !isPdfDocumentInfo(info)) throw new Error('Invalid document information.');
  if (outline !== undefined && !isPdfOutline(outline)) throw new Error('Invalid bookmarks.');
  const places = (destinations ?? []).flatMap(([anchor, page, top]) => {
    const printed = pages ? pages.indexOf(page + 1) : page;
    const isPlace = typeof anchor === 'string' && printed >= 0 && Number.isFinite(top);
    return isPlace ? [[anchor, { page: printed, top }] as const] : [];
  });
  const structure = structureOf(sent) ?? begun;
  return {
    ...(info && { info }),
    ...(structure && { structure }),
    ...(outline && { outline: outlineOnPages(outline, pages) }),
    destinations: places,
  };
}

/** A document whose structure is too large for a PDF is written without it. */
function structureOf(text: unknown): PdfStructure | undefined {
  if (typeof text !== 'string') return undefined;
  const structure: unknown = JSON.parse(text);
  if (isPdfStructure(structure)) return structure;
  console.warn('[pdf] The document’s structure can’t be written');
  return undefined;
}
