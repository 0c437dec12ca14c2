// The file that a write is about to replace: which one it is, and whether it is still there when the new one is ready.
import { constants } from 'node:fs';
import { access, type FileHandle, open, realpath } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { tr } from '#types/tr.ts';
import { type FileIdentity, identityOf, lstatOrNone, sameFile, statOrNone } from './file-identity.ts';

/** Held open, so that the file system can't give its number to another file meanwhile. */
export interface HeldFile extends FileIdentity {
  readonly file: FileHandle;
  readonly mode: bigint;
  readonly uid: bigint;
  readonly gid: bigint;
  readonly modifiedMs: number;
}

/** Where a write to `path` really goes: links are followed, and the file itself need not exist. */
export async function canonicalTarget(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
  if ((await lstatOrNone(path))?.isSymbolicLink()) {
    throw Object.assign(
      new Error(tr('The destination is a dangling symbolic link; choose a valid file location')),
      { code: 'EINVAL' },
    );
  }
  const folder = await realpath(dirname(path)).catch(error => {
    // The message is about the file that can't be written, not about its folder's parent.
    throw Object.assign(error, { path });
  });
  return join(folder, basename(path));
}

/** Nothing when no file is there. A file that may not be written fails here: a rename alone wouldn't ask it. */
export async function holdDestination(target: string): Promise<HeldFile | undefined> {
  if (!(await statOrNone(target))) return undefined;
  await access(target, constants.W_OK);
  const file = await open(target, 'r');
  try {
    const { dev, ino, mode, uid, gid, mtimeMs } = await identityOf(file);
    return { file, dev, ino, mode, uid, gid, modifiedMs: Number(mtimeMs) };
  } catch (error) {
    await file.close();
    throw error;
  }
}

/** Fails when another program replaced, removed, made or changed the rights of the destination since it was held. */
export async function assertStillDestination(target: string, held: HeldFile | undefined): Promise<void> {
  const now = await statOrNone(target);
  const same = held ? now && sameFile(now, held) && now.mode === held.mode : !now;
  if (!same) throw new Error(tr('Another program changed the file while it was being saved'));
}
