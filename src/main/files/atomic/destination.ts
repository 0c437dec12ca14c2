// The file that a write is about to replace: which one it is, and whether it is still there when the new one is ready.
import { type BigIntStats, constants, renameSync, statSync } from 'node:fs';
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
  readonly size: bigint;
  readonly mtimeNs: bigint;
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
  const found = await statOrNone(target);
  if (!found) return undefined;
  // A folder, a device or a pipe: a rename would take it away, and a pipe opens only when somebody writes to it.
  if (!found.isFile()) throw noFile();
  await access(target, constants.W_OK);
  const file = await open(target, 'r');
  try {
    const { dev, ino, mode, uid, gid, size, mtimeNs } = await identityOf(file);
    return { file, dev, ino, mode, uid, gid, size, mtimeNs };
  } catch (error) {
    await file.close();
    throw error;
  }
}

const noFile = () =>
  Object.assign(new Error(tr('There is something else than a file at this place. Choose another name')), {
    code: 'EINVAL',
  });

export const destinationChanged = () =>
  new Error(tr('Another program changed the file while it was being saved'));

/**
 * Puts the new file in place of the held one, or where none was. Fails when another program wrote, replaced,
 * removed or made the destination since. Look and rename follow without a pause, so that nobody comes between.
 */
export function putInPlace(temporary: string, target: string, held: HeldFile | undefined): void {
  const now = statSync(target, { bigint: true, throwIfNoEntry: false });
  if (held ? !now || !isUntouched(now, held) : now) throw destinationChanged();
  renameSync(temporary, target);
}

const isUntouched = (now: BigIntStats, held: HeldFile) =>
  sameFile(now, held) && now.mode === held.mode && now.size === held.size && now.mtimeNs === held.mtimeNs;
