// A folder of kept files with a record of when each was kept.
import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { copyFile, link, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

const recordName = 'kept.json';
const mostNames = 1000;

type Place = (source: string, path: string) => Promise<void>;
const asCopy: Place = (source, path) =>
  copyFile(source, path, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE);

/** Puts a file under the first free name: base, base (2), base (3) and so on; answers that name. */
async function placeExclusive(
  place: Place,
  source: string,
  folder: string,
  base: string,
  ext: string,
): Promise<string> {
  for (let count = 1; ; count++) {
    const name = `${base}${count === 1 ? '' : ` (${count})`}${ext}`;
    try {
      await place(source, join(folder, name));
      return name;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST' || count === mostNames) throw error;
    }
  }
}

/** Keeps a file without writing its bytes again, where the disk can link; else a copy. */
async function linkExclusive(source: string, folder: string, base: string, ext: string): Promise<string> {
  try {
    return await placeExclusive(link, source, folder, base, ext);
  } catch {
    return placeExclusive(asCopy, source, folder, base, ext);
  }
}

/** When each file was kept; a record that is missing or damaged counts as empty. */
export async function readKept(folder: string): Promise<Readonly<Record<string, number>>> {
  try {
    const value: unknown = JSON.parse(await readFile(join(folder, recordName), 'utf8'));
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return {};
    return Object.fromEntries(Object.entries(value).filter(([, time]) => Number.isFinite(time)));
  } catch {
    return {};
  }
}

async function recordKept(folder: string, name: string, keptAt: number): Promise<void> {
  const there = new Set(await readdir(folder));
  const kept = Object.entries(await readKept(folder)).filter(([entry]) => there.has(entry));
  const record = join(folder, recordName);
  const temporary = `${record}.${process.pid}.${randomUUID()}.tmp`;
  await writeFile(temporary, JSON.stringify({ ...Object.fromEntries(kept), [name]: keptAt }));
  await renameOver(temporary, record);
}

/** On Windows a file that is being read or replaced can't be renamed over for a moment. */
async function renameOver(from: string, to: string): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await rename(from, to);
    } catch (error) {
      const busy = ['EPERM', 'EACCES', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '');
      if (process.platform !== 'win32' || !busy || attempt === 20) throw error;
      await sleep(5 * attempt);
    }
  }
}

/** Answers the name of the kept file. */
export async function keepFile(
  source: string,
  folder: string,
  { base, ext, keptAt }: { readonly base: string; readonly ext: string; readonly keptAt: number },
): Promise<string> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const name = await linkExclusive(source, folder, base, ext);
  await recordKept(folder, name, keptAt);
  return name;
}

/** Removes the oldest files beyond `most`. */
export async function pruneKept(folder: string, most: number): Promise<void> {
  const kept = Object.entries(await readKept(folder)).sort(([, one], [, other]) => other - one);
  await Promise.all(kept.slice(most).map(([name]) => rm(join(folder, name), { force: true })));
}
