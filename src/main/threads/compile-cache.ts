// Compiled code of the main process and its threads, kept between launches.
import { enableCompileCache, flushCompileCache } from 'node:module';
import { join } from 'node:path';

const flushAfterMs = 8000;

let folder: string | undefined;

/** Without it everything works as well, only later. */
export function turnOnCompileCache(dataFolder: string): void {
  folder = enableCompileCache(join(dataFolder, 'compile-cache')).directory;
}

/** Once the start is over: writing takes time that the first window needs. */
export function keepCompiledCode(): void {
  if (folder) setTimeout(flushCompileCache, flushAfterMs).unref();
}

/** The environment of a thread, which shares the cache while it is on. */
export const workerCompileCacheEnv = (): NodeJS.ProcessEnv =>
  folder ? { ...process.env, NODE_COMPILE_CACHE: folder } : process.env;
