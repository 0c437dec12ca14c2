// While a dead lock is looked at and removed, nobody else may do the same: two who both find it dead could
// otherwise remove the fresh lock that a third has just put in its place.
import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rename, rm, rmdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { DestinationBusyError } from './atomic-write-error.ts';
import { lstatOrNone, sameFile } from './file-identity.ts';
import { isOwnerGone, newOwnerRecord, parseOwner } from './owner.ts';

/** After this long without a sign of life, an owner that can't be asked counts as gone. */
export const RECLAIM_STALE_MS = 120_000;

/** Makes the directory `reclaim`, which only one can; answers the call that gives it back. */
export async function acquireReclaimMutex(reclaim: string): Promise<() => Promise<void>> {
  const record = newOwnerRecord();
  if (!(await take(reclaim, record))) {
    if (!(await breakStaleReclaim(reclaim)) || !(await take(reclaim, record))) {
      throw new DestinationBusyError('Another program is saving this file');
    }
  }
  return async () => {
    const owner = join(reclaim, 'owner');
    if ((await readOwner(reclaim)) === record) await rm(owner, { force: true }).catch(() => {});
    await rmdir(reclaim).catch(() => {});
  };
}

async function take(reclaim: string, record: string): Promise<boolean> {
  try {
    await mkdir(reclaim, { mode: 0o700 });
  } catch {
    return false;
  }
  await writeFile(join(reclaim, 'owner'), record, { flag: 'wx' }).catch(() => {});
  return true;
}

/** Frees a mutex whose owner died while holding it; true when it is free now. */
export async function breakStaleReclaim(reclaim: string): Promise<boolean> {
  const found = await lstatOrNone(reclaim);
  if (!found) return true;
  if (!found.isDirectory()) return false;
  const text = await readOwner(reclaim);
  const owner = text === undefined ? undefined : parseOwner(text);
  const stale = (owner && isOwnerGone(owner)) || Date.now() - Number(found.mtimeMs) >= RECLAIM_STALE_MS;
  if (!stale) return false;

  const aside = `${reclaim}.stale-${randomUUID()}`;
  try {
    await rename(reclaim, aside);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT';
  }
  const moved = await lstatOrNone(aside);
  if (!moved || !sameFile(moved, found) || (await readOwner(aside)) !== text) {
    // Between the look and the rename somebody else took it: it goes back to them.
    await rename(aside, reclaim).catch(() => {});
    return false;
  }
  await rm(aside, { recursive: true, force: true }).catch(() => {});
  return true;
}

const readOwner = (reclaim: string): Promise<string | undefined> =>
  readFile(join(reclaim, 'owner'), 'utf8').catch(() => undefined);
