// What a document's file held before each save, for as long as there is room.
import { createHash } from 'node:crypto';
import { rename } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { fittingName } from '#main/files/fitting-name.ts';
import { Turns } from '#shared/turns.ts';
import { keepFile, pruneKept, readKept } from './kept-files.ts';

const mostVersions = 100;
/** AutoSave writes every few seconds: its versions stand at least this far apart. */
const automaticPauseMs = 10 * 60_000;

export class Versions {
  readonly #folder: string;
  readonly #turns = new Turns();

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** Where the versions of a document's file lie. */
  folderOf(filePath: string): string {
    const mark = createHash('sha256').update(filePath).digest('hex').slice(0, 16);
    return join(this.#folder, `${fittingName(basename(filePath, extname(filePath)), 60)} ${mark}`);
  }

  /** The document's file has another path now: its versions are found there. */
  async moved(from: string, to: string): Promise<void> {
    await this.#turns.run(this.folderOf(from), () =>
      rename(this.folderOf(from), this.folderOf(to)).catch(() => {}),
    );
  }

  /** Keeps the file that a save replaced. `backup` may go once this settles. */
  async keep(doc: DocumentRecord, backup: string, automatic: boolean, now = new Date()): Promise<void> {
    if (doc.filePath === null) return;
    const folder = this.folderOf(doc.filePath);
    const ext = extname(doc.filePath);
    const base = `${fittingName(basename(doc.filePath, ext), 200)} ${localTime(now)}`;
    await this.#turns.run(folder, async () => {
      const newest = Math.max(0, ...Object.values(await readKept(folder)));
      if (automatic && Math.abs(now.getTime() - newest) < automaticPauseMs) return;
      // The newest is the last to go, also after the clock was set back.
      await keepFile(backup, folder, { base, ext, keptAt: Math.max(now.getTime(), newest + 1) });
      await pruneKept(folder, mostVersions);
    });
  }
}

/** Sorts by name as by time, and every system takes it in a file's name. */
function localTime(time: Date): string {
  const two = (value: number) => String(value).padStart(2, '0');
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-');
  return `${day} ${[time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join('.')}`;
}
