// Where the code of a thread lies: tests and tools run the sources, the application runs from its bundles.
import { basename, dirname, join } from 'node:path';
import { Worker, type WorkerOptions } from 'node:worker_threads';
import { workerCompileCacheEnv } from './compile-cache.ts';

/** `source` is the address of a `NAME.thread.ts`, whose bundle lies as `NAME.js` beside that of the main process. */
export function threadFile(source: URL): URL | string {
  const here = import.meta.filename;
  if (here.endsWith('.ts')) return source;
  const folder = dirname(here);
  const bundles = basename(folder) === 'chunks' ? dirname(folder) : folder;
  return join(bundles, `${basename(source.pathname, '.thread.ts')}.js`);
}

/** Starts a `NAME.thread.ts`, which shares the compiled code of earlier launches. */
export const startThread = (source: URL, options: WorkerOptions = {}): Worker =>
  new Worker(threadFile(source), { env: workerCompileCacheEnv(), ...options });
