// What a document's file held before each save, for as long as there is room.
import { createHash, randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readdir, rename, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { type FileContent, piecesOf, wholeOf } from '#core/zip/pieced-file.ts';
import { type DocumentRecord, isStreamed } from '#main/documents/registry/document-record.ts';
import { digestOf, digestOfFile } from '#main/documents/registry/own-writes.ts';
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

  async has(filePath: string): Promise<boolean> {
    return (await newestIn(this.folderOf(filePath))) > 0;
  }

  /** The document's file has another path now: its versions are found there. Never fails: the file has moved. */
  async moved(from: string, to: string): Promise<void> {
    const [old, own] = [this.folderOf(from), this.folderOf(to)];
    if (old === own) return;
    // Always in the same order: two files may change places.
    const [first, second] = [old, own].sort();
    await this.#turns
      .run(first!, () =>
        this.#turns.run(second!, async () => {
          await putAside(own);
          if (existsSync(old)) await rename(old, own);
        }),
      )
      .catch(error => console.error('[versions] a renamed document’s versions stayed behind', error));
  }

  /** Keeps the file that a save replaced, under the time of its own last change. `backup` may go once this settles. */
  async keep(filePath: string, backup: string, automatic: boolean, now = new Date()): Promise<void> {
    const folder = this.folderOf(filePath);
    await this.#turns.run(folder, async () => {
      const newest = await newestIn(folder);
      if (automatic && Math.abs(now.getTime() - newest) < automaticPauseMs) return;
      const { size, mtime } = await stat(backup);
      // A file made by another program, which nobody has written in yet.
      if (size > 0) await keepAsNewest(backup, filePath, folder, now, mtime);
    });
  }

  /**
   * Keeps what the document's file held until another program replaced it, unless it is among the versions already;
   * answers its name there.
   */
  async keepContent(filePath: string, content: FileContent, now = new Date()): Promise<string> {
    const folder = this.folderOf(filePath);
    return this.#turns.run(folder, async () => {
      const known = await versionHolding(folder, content);
      if (known !== undefined) return known;
      await mkdir(folder, { recursive: true, mode: 0o700 });
      const temporary = join(folder, `.kestro-${randomUUID()}`);
      try {
        await writeFile(temporary, piecesOf(content), { mode: 0o600 });
        return await keepAsNewest(temporary, filePath, folder, now);
      } finally {
        await rm(temporary, { force: true });
      }
    });
  }
}

/** What the document's file held as far as this window knows, locked as it was. Never fails: the file has changed. */
export async function keepOwnContent(versions: Versions, doc: DocumentRecord): Promise<string | undefined> {
  try {
    return await keepWork(versions, doc, doc.bytes, doc.fileBytes);
  } catch (error) {
    console.error('[versions] what another program replaced was not kept', error);
    return undefined;
  }
}

/** The document with this content, locked as its file. Answers the version's name. */
export async function keepWork(
  versions: Versions,
  { filePath, kind, openPassword }: DocumentRecord,
  bytes: FileContent,
  fileBytes?: Uint8Array,
): Promise<string | undefined> {
  if (filePath === null || isStreamed(kind)) return undefined;
  const isPlain = fileBytes === undefined && openPassword !== undefined;
  const content = isPlain
    ? await encryptPackageWithPassword(wholeOf(bytes), openPassword)
    : (fileBytes ?? bytes);
  return versions.keepContent(filePath, content);
}

const newestIn = async (folder: string) => Math.max(0, ...Object.values(await readKept(folder)));

/** The newest is the last to go, also after the clock was set back. */
async function keepAsNewest(
  source: string,
  filePath: string,
  folder: string,
  now: Date,
  named = now,
): Promise<string> {
  const ext = extname(filePath);
  const base = `${fittingName(basename(filePath, ext), 200)} ${localTime(named)}`;
  const keptAt = Math.max(now.getTime(), (await newestIn(folder)) + 1);
  const kept = await keepFile(source, folder, { base, ext, keptAt });
  await pruneKept(folder, mostVersions);
  return kept;
}

async function versionHolding(folder: string, content: FileContent): Promise<string | undefined> {
  for (const name of Object.keys(await readKept(folder))) {
    const path = join(folder, name);
    const found = await stat(path).catch(() => undefined);
    if (found?.size === content.length && (await digestOfFile(path)).digest === digestOf(content))
      return name;
  }
  return undefined;
}

/** An earlier file of the same name left its versions: they are another document's. */
async function putAside(folder: string): Promise<void> {
  const names = await readdir(dirname(folder)).catch((): string[] => []);
  if (!names.includes(basename(folder))) return;
  let count = 2;
  while (names.includes(`${basename(folder)} (${count})`)) count++;
  await rename(folder, `${folder} (${count})`);
}

/** Sorts by name as by time, and every system takes it in a file's name. */
function localTime(time: Date): string {
  const two = (value: number) => String(value).padStart(2, '0');
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-');
  return `${day} ${[time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join('.')}`;
}
