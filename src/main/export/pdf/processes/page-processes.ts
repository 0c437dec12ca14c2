// Long documents are painted by several processes, a run of pages each. Threads would take as long as one alone: the
// canvases of a process wait for each other.
import { type ChildProcess, fork } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { serialize } from 'node:v8';
import type { PagePainting, PaintedPages } from '#main/export/pdf/paint-pages.ts';
import { workerCompileCacheEnv } from '#main/threads/compile-cache.ts';
import { threadFile } from '#render/threads/thread-file.ts';

/** Pages of a spool; `pages` picks and orders them, counted from 1. */
export interface SpooledSource {
  readonly pagesFolder: string;
  readonly count: number;
  readonly pages?: readonly number[];
}

export interface PagesStart extends Pick<PagePainting, 'fonts'> {
  readonly source: SpooledSource;
  /** The document's structure would be long on its way to each process. */
  readonly structureFile?: string;
}

export interface PageRun extends Pick<PagePainting, 'fonts'> {
  readonly first: number;
  readonly end: number;
}

export type PagesReply =
  | 'page'
  | { readonly first: number; readonly written: PaintedPages }
  | { readonly first: number; readonly error: string };

export interface PagesJob extends PagePainting {
  readonly processes: readonly PageProcess[];
  /** As many pages as one thread alone would hold: the processes share them. */
  readonly pageBatchSize: number;
  /** Settles when all pages before this one are there, with the fonts that they need; without it they are. */
  readonly arrived?: (end: number) => Promise<PagePainting['fonts']>;
}

/** A process went away or can't be started: the pages are as good as before. */
export class LostProcess extends Error {}

/** For fewer pages another process isn't worth its memory. */
const fewestPages = 15;
/** Runs for each process: the first ones are joined while the others are painted, and all end together. */
const runsEach = 6;
/** How many runs a process is given ahead. */
const runsAhead = 2;

const pagesIn = ({ count, pages }: Omit<SpooledSource, 'pagesFolder'>): number => pages?.length ?? count;

/** How many of these processes a document is worth; 1 when it is painted as quickly without them. */
export const worthwhileProcesses = (source: Omit<SpooledSource, 'pagesFolder'>, most: number): number =>
  Math.max(1, Math.min(most, Math.floor(pagesIn(source) / fewestPages)));

/** The pages in their order. Throws when cancelled, and ends the processes in any case. */
export async function* paintedByProcesses(
  source: SpooledSource,
  job: PagesJob,
): AsyncGenerator<PaintedPages> {
  const { structure, fonts, processes, pageBatchSize, arrived } = job;
  const total = pagesIn(source);
  const count = processes.length;
  const size = Math.max(1, Math.min(Math.ceil(total / count / runsEach), Math.floor(pageBatchSize / count)));
  const runs = new Map<number, Promise<PaintedPages>>();
  const paintRun = (run: number) => {
    const first = run * size;
    if (first >= total) return;
    const end = Math.min(total, first + size);
    const paint = (more?: PagePainting['fonts']) =>
      processes
        .reduce((one, other) => (other.runs < one.runs ? other : one))
        .paint({ first, end, ...(more && { fonts: more }) });
    const painted = arrived ? arrived(end).then(paint) : paint();
    // An earlier one may fail first.
    painted.catch(() => undefined);
    runs.set(run, painted);
  };
  try {
    const structureFile = structure && join(source.pagesFolder, 'structure');
    if (structureFile) await writeFile(structureFile, serialize(structure));
    for (const process of processes)
      process.begin({ source, ...(fonts && { fonts }), ...(structureFile && { structureFile }) }, job);
    for (let run = 0; run < runsAhead * count; run++) paintRun(run);
    for (let run = 0; runs.has(run); run++) {
      const painted = await runs.get(run)!;
      runs.delete(run);
      paintRun(run + runsAhead * count);
      yield painted;
    }
  } finally {
    for (const process of processes) process.end();
  }
}

interface Waiting {
  readonly done: (pages: PaintedPages) => void;
  readonly fail: (error: Error) => void;
}

type Watcher = Pick<PagePainting, 'onPage' | 'isCancelled'>;

/** Gets ready as soon as it is there, and paints the pages of one document. */
export class PageProcess {
  readonly #process: ChildProcess;
  readonly #waiting = new Map<number, Waiting>();
  #watcher: Watcher = {};
  #failure: Error | undefined;

  constructor() {
    const file = threadFile(new URL('./pdf-pages.thread.ts', import.meta.url));
    this.#process = fork(typeof file === 'string' ? file : fileURLToPath(file), {
      serialization: 'advanced',
      execArgv: [],
      env: workerCompileCacheEnv(),
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    });
    this.#process.on('message', (reply: PagesReply) => {
      if (this.#watcher.isCancelled?.()) this.#fail(new Error('The export was cancelled.'));
      else if (reply === 'page') this.#watcher.onPage?.();
      else this.#answer(reply);
    });
    this.#process.once('error', error => this.#fail(new LostProcess(error.message)));
    this.#process.once('exit', (code, signal) =>
      this.#fail(new LostProcess(`It ended (${signal ?? code}).`)),
    );
  }

  /** How many runs it was given that aren't painted. */
  get runs(): number {
    return this.#waiting.size;
  }

  begin(start: PagesStart, watcher: Watcher): void {
    this.#watcher = watcher;
    this.#send(start);
  }

  paint(run: PageRun): Promise<PaintedPages> {
    if (this.#failure) return Promise.reject(this.#failure);
    return new Promise((done, fail) => {
      this.#waiting.set(run.first, { done, fail });
      this.#send(run);
    });
  }

  /** Whatever it still paints, nobody wants any longer. */
  end(): void {
    this.#process.kill('SIGKILL');
  }

  #send(message: PagesStart | PageRun): void {
    this.#process.send(message, error => {
      if (error) this.#fail(new LostProcess(error.message));
    });
  }

  #answer(reply: Exclude<PagesReply, 'page'>): void {
    const waiting = this.#waiting.get(reply.first);
    this.#waiting.delete(reply.first);
    if ('error' in reply) waiting?.fail(new Error(reply.error));
    else waiting?.done(reply.written);
  }

  #fail(error: Error): void {
    this.#failure ??= error;
    for (const { fail } of this.#waiting.values()) fail(error);
    this.#waiting.clear();
  }
}
