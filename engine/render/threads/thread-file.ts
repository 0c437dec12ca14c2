// Where the code of a thread lies: tests and tools run the sources, the application runs from its bundles.
import { basename, dirname, join } from 'node:path';

/** `source` is the address of a `NAME.thread.ts`, whose bundle lies as `NAME.js` beside that of the main process. */
export function threadFile(source: URL): URL | string {
  const here = import.meta.filename;
  if (here.endsWith('.ts')) return source;
  const folder = dirname(here);
  const bundles = basename(folder) === 'chunks' ? dirname(folder) : folder;
  return join(bundles, `${basename(source.pathname, '.thread.ts')}.js`);
}
