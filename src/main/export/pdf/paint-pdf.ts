// Paints PDFs and SVG pictures off the main process's event loop: one thread for each export, started ahead when a
// person opens the dialog that leads to one, and ended with it, which gives all its memory back. For a long document it
// starts processes that paint its pages.
import { availableParallelism } from 'node:os';
import type { Worker } from 'node:worker_threads';
import { startThread } from '#main/threads/thread-file.ts';
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import type { Scene } from '#types/scene.ts';
import type { Arrival } from './processes/arriving-pages.ts';
import { type SpooledSource, worthwhileProcesses } from './processes/page-processes.ts';
import type { PdfExtras, PdfOptions } from './scenes-to-pdf.ts';

export type PaintedSource =
  /** One page, to be written as an SVG picture; its letters may be forms that need no font. */
  | { readonly picture: Scene; readonly hasOutlines?: true }
  | { readonly scenes: readonly Scene[] }
  | SpooledSource;

export interface PainterRequest {
  readonly source: PaintedSource;
  readonly options: PdfExtras & Pick<PdfOptions, 'fonts'>;
  /** The pages are still coming: what tells of them follows. */
  readonly isArriving: boolean;
  readonly pageBatchSize: number;
  /** How many may paint a long document. */
  readonly processes: number;
  /** One whole number that becomes 1 when nobody wants the PDF any longer. */
  readonly cancelFlag: SharedArrayBuffer;
}

/** So many processes are likely to paint the next document; the thread itself where it is one. */
export interface PainterPreparation {
  readonly prepare: number;
}

export type PainterReply =
  | { readonly progress: { readonly done: number; readonly total: number } }
  | { readonly error: string }
  | { readonly file: Uint8Array };

/** How long a thread that was started ahead waits for its job. */
const lapseMs = 120_000;
const stopMs = 2_000;
/** More would wait for pages to be laid out. */
const mostProcesses = 6;

interface Painting {
  readonly signal?: AbortSignal;
  readonly onProgress?: (done: number, total: number) => void;
}

/** A PDF that is painted while its last pages are still coming. */
export interface ArrivingPdf {
  readonly file: Promise<Uint8Array>;
  tell(arrival: Arrival): void;
}

type Budgets = Pick<DeviceBudgets, 'bitmapCacheMb' | 'maxWorkers'>;

/** How many pages are painted before they are written: large runs share fonts, small ones spare memory. */
export function wordPdfBatchSize({ bitmapCacheMb, maxWorkers }: Budgets): number {
  const share = Math.min(1, Math.max(0, bitmapCacheMb / 512));
  if (share === 1 && maxWorkers > 1) return 256;
  return bitmapCacheMb <= 128 ? 4 : Math.max(16, Math.round(64 * share));
}

/** How many processes may paint a long document. Each holds fonts and pages of its own. */
function pdfProcesses({ bitmapCacheMb, maxWorkers }: Budgets): number {
  if (bitmapCacheMb <= 128) return 1;
  return Math.max(1, Math.min(mostProcesses, maxWorkers - 1, availableParallelism() - 1));
}

export class PdfPainter {
  readonly #budgets: () => Budgets;
  #ready: { readonly thread: Worker; readonly lapse: NodeJS.Timeout } | undefined;

  constructor(budgets: () => Budgets) {
    this.#budgets = budgets;
  }

  /** Starts a thread ahead of an export that is likely to come. Told how many pages it has, all who will paint get ready. */
  prepare(pages?: number): void {
    this.#prepareThread();
    if (pages === undefined) return;
    const prepare = worthwhileProcesses({ count: pages }, pdfProcesses(this.#budgets()));
    this.#ready?.thread.postMessage({ prepare } satisfies PainterPreparation);
  }

  #prepareThread(): void {
    if (this.#ready) {
      this.#ready.lapse.refresh();
      return;
    }
    const thread = this.#start();
    const lapse = setTimeout(() => this.release(), lapseMs).unref();
    thread.unref();
    this.#ready = { thread, lapse };
    const forget = () => {
      if (this.#ready?.thread === thread) this.#forget();
    };
    thread.once('error', forget);
    thread.once('exit', forget);
  }

  /** Ends the thread that waits, and its processes: nobody needs them any longer, or memory is short. */
  release(): void {
    const thread = this.#forget();
    if (thread) void stop(thread);
  }

  /**
   * The finished file. Aborting fails with the signal's reason at once where painting hasn't begun, and before
   * the next page where it has.
   */
  async paint(
    source: PaintedSource,
    options: PainterRequest['options'] = {},
    painting: Painting = {},
  ): Promise<Uint8Array> {
    painting.signal?.throwIfAborted();
    return this.#paint(this.#take(), { source, options, isArriving: false }, painting);
  }

  /** The same for pages that are still coming; nothing where one thread paints them all, which would only wait. */
  paintArriving(
    source: SpooledSource,
    options: PainterRequest['options'],
    painting: Painting,
  ): ArrivingPdf | undefined {
    if (worthwhileProcesses(source, pdfProcesses(this.#budgets())) === 1) return undefined;
    const thread = this.#take();
    const file = this.#paint(thread, { source, options, isArriving: true }, painting);
    return { file, tell: arrival => thread.postMessage(arrival) };
  }

  async #paint(
    thread: Worker,
    request: Pick<PainterRequest, 'source' | 'options' | 'isArriving'>,
    { signal, onProgress }: Painting,
  ): Promise<Uint8Array> {
    const cancelFlag = new SharedArrayBuffer(4);
    const cancel = () => Atomics.store(new Int32Array(cancelFlag), 0, 1);
    signal?.addEventListener('abort', cancel, { once: true });
    const budgets = this.#budgets();
    const [pageBatchSize, processes] = [wordPdfBatchSize(budgets), pdfProcesses(budgets)];
    try {
      return await new Promise<Uint8Array>((done, fail) => {
        thread.on('message', (reply: PainterReply) => {
          if ('progress' in reply) onProgress?.(reply.progress.done, reply.progress.total);
          else if ('error' in reply) fail(new Error(reply.error));
          else done(reply.file);
        });
        thread.once('error', fail);
        thread.once('exit', code => fail(new Error(`The PDF painter stopped (${code}).`)));
        thread.postMessage({
          ...request,
          pageBatchSize,
          processes,
          cancelFlag,
        } satisfies PainterRequest);
      });
    } finally {
      signal?.removeEventListener('abort', cancel);
      void stop(thread);
    }
  }

  #start(): Worker {
    const isSmall = this.#budgets().bitmapCacheMb <= 128;
    return startThread(new URL('./pdf-painter.thread.ts', import.meta.url), {
      ...(isSmall && { resourceLimits: { maxOldGenerationSizeMb: 256, maxYoungGenerationSizeMb: 16 } }),
    });
  }

  #forget(): Worker | undefined {
    const ready = this.#ready;
    this.#ready = undefined;
    clearTimeout(ready?.lapse);
    return ready?.thread;
  }

  #take(): Worker {
    const thread = this.#forget();
    if (!thread || thread.threadId < 0) return this.#start();
    thread.ref();
    return thread;
  }
}

/** Its canvas may be writing; it gets a moment before it is ended. */
async function stop(thread: Worker): Promise<void> {
  thread.removeAllListeners('error').on('error', () => {});
  const late = setTimeout(() => void thread.terminate(), stopMs).unref();
  thread.once('exit', () => clearTimeout(late));
  thread.unref();
}
