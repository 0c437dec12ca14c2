// Removes what exports of a crashed application left on disk.
import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { spoolPrefix } from './pdf/page-spool.ts';
import { fontFolderPrefix } from './pdf/pdf-fonts.ts';

/** What a folder is called in which a PDF waits for the printer. */
export const printFolderPrefix = 'kestro-print-';

/** … and in which a movie is collected. */
export const movieFolderPrefix = 'kestro-movie-';

const prefixes = [spoolPrefix, fontFolderPrefix, printFolderPrefix, movieFolderPrefix];
const staleMs = 24 * 60 * 60 * 1000;

/** Folders that an export still uses are younger. Never fails. */
export async function removeStaleFolders(root: string, now = Date.now(), age = staleMs): Promise<void> {
  const entries = await readdir(root, { withFileTypes: true }).catch(() => []);
  const remove = async (folder: string) => {
    const { mtimeMs } = await stat(folder);
    if (now - mtimeMs >= age) await rm(folder, { recursive: true, force: true });
  };
  const own = entries.filter(
    entry => entry.isDirectory() && prefixes.some(prefix => entry.name.startsWith(prefix)),
  );
  await Promise.allSettled(own.map(entry => remove(join(root, entry.name))));
}
