// Removes what interrupted writes left: temporary files, backups and locks whose writer is gone.
import type { Dirent } from 'node:fs';
import { readdir, readFile, realpath, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { lstatOrNone, sameFile } from './file-identity.ts';
import { folderNow } from './folder-clock.ts';
import { removeDeadLock } from './lock.ts';
import { isLockName, isOwnerName, temporaryFileOf } from './names.ts';
import { isOwnerGone, isProcessAlive, machineMark, parseOwner } from './owner.ts';
import { breakStaleReclaim, RECLAIM_STALE_MS } from './reclaim-mutex.ts';
import { writing } from './writing-now.ts';

export interface SweepOptions {
  /** How many levels of folders below to sweep as well. */
  readonly depth?: number;
  /** Files whose writer can't be asked go only at this age. */
  readonly minAgeMs?: number;
  /** The time to measure ages by, or a call that tells a folder's own. */
  readonly now?: number | ((folder: string) => Promise<number | null>);
}

/** Answers how many files went. It never fails: what can't be read or removed stays. */
export async function removeStaleTempFiles(folder: string, options: SweepOptions = {}): Promise<number> {
  const { depth = 0, minAgeMs = 600_000, now = Date.now() } = options;
  const path = await realpath(folder).catch(() => folder);
  const entries = await readdir(path, { withFileTypes: true }).catch((): Dirent[] => []);
  let clock: Promise<number | null> | undefined;
  const time = () => (clock ??= Promise.resolve(typeof now === 'number' ? now : now(path)));

  let removed = 0;
  for (const entry of entries) {
    const file = join(path, entry.name);
    if (entry.isDirectory()) {
      if (/^\.kestro-lock-.*\.reclaim/.test(entry.name)) await breakStaleReclaim(file);
      else if (depth > 0) {
        const below = typeof now === 'number' ? now : time;
        removed += await removeStaleTempFiles(file, { depth: depth - 1, minAgeMs, now: below });
      }
      continue;
    }
    if (!entry.isFile()) continue;
    const gone = await removeIfStale(file, entry.name, minAgeMs, time).catch(() => false);
    if (gone) removed += 1;
  }
  return removed;
}

async function removeIfStale(
  path: string,
  name: string,
  minAgeMs: number,
  time: () => Promise<number | null>,
): Promise<boolean> {
  if (isLockName(name)) return removeDeadLock(path);
  const made = temporaryFileOf(name);
  if (!made || writing.has(path)) return false;
  if (made.pid !== undefined && made.machine === machineMark) {
    if (!Number.isSafeInteger(made.pid) || isProcessAlive(made.pid)) return false;
    return removeFile(path, () => true);
  }
  if (isOwnerName(name)) return removeDeadOwner(path);
  const now = await time();
  return removeFile(path, modifiedMs => now !== null && now - modifiedMs >= minAgeMs);
}

async function removeFile(path: string, isStale: (modifiedMs: number) => boolean): Promise<boolean> {
  const found = await lstatOrNone(path);
  if (!found?.isFile() || !isStale(Number(found.mtimeMs))) return false;
  await rm(path);
  return true;
}

/** Without a readable record, only a file to which no lock is linked goes, and only when it is old. */
async function removeDeadOwner(path: string): Promise<boolean> {
  const owner = parseOwner(await readFile(path, 'utf8').catch(() => ''));
  if (owner) return isOwnerGone(owner) ? removeFile(path, () => true) : false;
  const found = await lstatOrNone(path);
  if (!found?.isFile() || found.nlink !== 1n) return false;
  const now = await folderNow(join(path, '..'));
  if (now === null || now - Number(found.mtimeMs) < RECLAIM_STALE_MS) return false;
  const again = await lstatOrNone(path);
  const untouched =
    again?.isFile() && again.nlink === 1n && sameFile(again, found) && again.ctimeNs === found.ctimeNs;
  if (!untouched) return false;
  await rm(path);
  return true;
}
