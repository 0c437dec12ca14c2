// Keeps two writers, also of two machines on a shared folder, from writing one destination at once. The owner's
// record stands in a file of its own that is linked under the lock's name: a link either appears whole or fails.
import { link, open, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { DestinationBusyError } from './atomic-write-error.ts';
import { type FileIdentity, identityOf, lstatOrNone, sameFile } from './file-identity.ts';
import { folderNow } from './folder-clock.ts';
import { lockPath, ownerPath } from './names.ts';
import { isOwnerGone, newOwnerRecord, parseOwner } from './owner.ts';
import { acquireReclaimMutex, RECLAIM_STALE_MS } from './reclaim-mutex.ts';

const heartbeatMs = 10_000;
/** A dead lock is looked at and removed in a moment. */
const reclaimMs = 25;
const mostAttempts = 20;
/** Locks that this program let go of without being able to remove them, as while a network drive was away. */
const letGo = new Set<string>();
const noHardLinks = new Set(['EPERM', 'ENOTSUP', 'EOPNOTSUPP', 'ENOSYS', 'EXDEV', 'EMLINK', 'EINVAL']);

/** Takes the lock of `target` and answers its release, which never fails; where the disk has no hard links, there is no lock. */
export async function lockDestination(target: string): Promise<() => Promise<void>> {
  const lock = lockPath(target);
  const owner = ownerPath(target);
  const record = newOwnerRecord();
  // What stays behind goes with the next sweep.
  const removeOwner = () => rm(owner, { force: true }).catch(() => {});
  const identity = await takeLock(lock, owner, record).catch(async error => {
    await removeOwner();
    throw error;
  });
  if (!identity) return removeOwner;
  const heartbeat = setInterval(() => touchOwnedLock(lock, identity, record), heartbeatMs).unref();
  return async () => {
    clearInterval(heartbeat);
    if (!(await removeOwnedLock(lock, identity, record))) letGo.add(record);
    await removeOwner();
  };
}

/** Once the lock stands, nothing fails any more that could leave it behind. */
async function takeLock(lock: string, owner: string, record: string): Promise<FileIdentity | undefined> {
  await writeFile(owner, record, { flag: 'wx', mode: 0o600 });
  const identity = await lstatOrNone(owner);
  return identity && (await linkLock(owner, lock)) ? identity : undefined;
}

/** False where the disk can't link; a lock that a living writer holds fails. */
async function linkLock(owner: string, lock: string): Promise<boolean> {
  let removed = 0;
  for (let attempt = 1; ; attempt++) {
    try {
      await link(owner, lock);
      return true;
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if (code && noHardLinks.has(code)) return false;
      if (code !== 'EEXIST') throw error;
      const found = await reclaim(lock);
      // Somebody else has just found it dead, such as whoever opened the file.
      if (found === 'reclaimed' && attempt < mostAttempts) await sleep(reclaimMs);
      else if (found !== 'removed' || ++removed === 3)
        throw new DestinationBusyError('Another program is saving this file', { cause: error });
    }
  }
}

/** Renews the lock's time, as long as it is still this owner's. */
async function touchOwnedLock(lock: string, identity: FileIdentity, record: string): Promise<void> {
  try {
    const file = await open(lock, 'r+');
    try {
      if (!sameFile(await identityOf(file), identity)) return;
      const buffer = Buffer.alloc(Buffer.byteLength(record) + 1);
      const { bytesRead } = await file.read(buffer, 0, buffer.length, 0);
      if (buffer.toString('utf8', 0, bytesRead) === record) await file.write(record, 0);
    } finally {
      await file.close();
    }
  } catch {
    // A heartbeat that fails leaves the lock to age; the write itself notices a destination that changed.
  }
}

/** Removes the lock only while it is this very file and, where given, holds this record. False where it may still be there. */
async function removeOwnedLock(lock: string, identity: FileIdentity, record?: string): Promise<boolean> {
  try {
    const file = await open(lock, 'r');
    try {
      if (!sameFile(await identityOf(file), identity)) return true;
      if (record !== undefined && (await file.readFile('utf8')) !== record) return true;
    } finally {
      await file.close();
    }
    await rm(lock);
    return true;
  } catch {
    // Someone else removed it, or its folder is away and comes back with it.
    return false;
  }
}

/** Removes a lock whose owner is gone; answers whether it did. */
export const removeDeadLock = async (lock: string): Promise<boolean> => (await reclaim(lock)) === 'removed';

/** `reclaimed`: somebody else is at it. */
async function reclaim(lock: string): Promise<'removed' | 'held' | 'reclaimed'> {
  let release: () => Promise<void>;
  try {
    release = await acquireReclaimMutex(`${lock}.reclaim`);
  } catch {
    return 'reclaimed';
  }
  try {
    const found = await lstatOrNone(lock);
    if (!found) return 'removed';
    const text = await readText(lock);
    const owner = text === undefined ? undefined : parseOwner(text);
    const gone = owner ? letGo.has(text!) || isOwnerGone(owner) : false;
    if (!gone && !(await isAbandoned(lock, Number(found.mtimeMs)))) return 'held';
    await removeOwnedLock(lock, found, text);
    return (await lstatOrNone(lock)) ? 'held' : 'removed';
  } catch {
    return 'held';
  } finally {
    await release();
  }
}

/** A living owner renews its lock; one of another machine that stopped doing so is gone too. */
async function isAbandoned(lock: string, renewedAt: number): Promise<boolean> {
  const now = await folderNow(dirname(lock));
  return now !== null && now - renewedAt >= RECLAIM_STALE_MS;
}

async function readText(path: string): Promise<string | undefined> {
  try {
    const file = await open(path, 'r');
    try {
      return await file.readFile('utf8');
    } finally {
      await file.close();
    }
  } catch {
    return undefined;
  }
}
