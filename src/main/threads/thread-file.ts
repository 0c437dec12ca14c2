// Starts the threads of the main process.
import { Worker, type WorkerOptions } from 'node:worker_threads';
import { threadFile } from '#render/threads/thread-file.ts';
import { workerCompileCacheEnv } from './compile-cache.ts';

/** Starts a `NAME.thread.ts`, which shares the compiled code of earlier launches. */
export const startThread = (source: URL, options: WorkerOptions = {}): Worker =>
  new Worker(threadFile(source), { env: workerCompileCacheEnv(), ...options });
