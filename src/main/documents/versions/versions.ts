// What a document's file held before each save, for as long as there is room.
import { createHash } from 'node:crypto';
import { basename, extname, join } from 'node:path';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { Turns } from '#main/files/atomic/turns.ts';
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
    return join(this.#folder, `${basename(filePath, extname(filePath)).slice(0, 60)} ${mark}`);
  }

  /** Keeps the file that a save replaced. `backup` may go once this settles. */
  async keep(doc: DocumentRecord, backup: string, automatic: boolean, now = new Date()): Promise<void> {
    if (doc.filePath === null) return;
    const folder = this.folderOf(doc.filePath);
    const ext = extname(doc.filePath);
    const base = `${basename(doc.filePath, ext)} ${localTime(now)}`;
    await this.#turns.run(folder, async () => {
      if (automatic) {
        const newest = Math.max(0, ...Object.values(await readKept(folder)));
        if (now.getTime() - newest < automaticPauseMs) return;
      }
      await keepFile(backup, folder, { base, ext, keptAt: now.getTime() });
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
