// Keeps what a save replaces. A hard link costs nothing; where the disk has none, the content is copied.
import { constants } from 'node:fs';
import { chmod, copyFile, link, open, rm } from 'node:fs/promises';
import type { HeldFile } from './destination.ts';
import { isDurable, lstatOrNone, sameFile, statOrNone } from './file-identity.ts';

/** Leaves at `backup` the content of the held file, whatever another program has put at `target` meanwhile. */
export async function backUpDestination(target: string, backup: string, held: HeldFile): Promise<void> {
  const now = await statOrNone(target);
  if (!now || !sameFile(now, held)) return copyHeldFile(held, backup);
  try {
    await link(target, backup);
  } catch {
    await copyFile(target, backup, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE);
    await chmod(backup, 0o600);
    return syncFile(backup);
  }
  const linked = await lstatOrNone(backup);
  if (linked && sameFile(linked, held)) return isDurable(held) ? undefined : syncFile(backup);
  await rm(backup, { force: true });
  return copyHeldFile(held, backup);
}

async function copyHeldFile(held: HeldFile, backup: string): Promise<void> {
  const copy = await open(backup, 'wx', 0o600);
  try {
    for await (const piece of held.file.createReadStream({ start: 0, autoClose: false }))
      await copy.write(piece);
    await copy.sync();
  } finally {
    await copy.close();
  }
}

async function syncFile(path: string): Promise<void> {
  const file = await open(path, 'r');
  try {
    await file.sync();
  } catch (error) {
    // Windows syncs only files that are open for writing; the original was on disk before.
    if (process.platform !== 'win32') throw error;
  } finally {
    await file.close();
  }
}
