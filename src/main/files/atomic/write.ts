// Replaces a file whole or not at all. The new bytes are written and synced beside the destination, then renamed
// over it, so that a crash, a full disk or a pulled plug leaves either the old file or the new one.
import { constants } from 'node:fs';
import { copyFile, type FileHandle, link, open, rm } from 'node:fs/promises';
import { basename, dirname, resolve } from 'node:path';
import { Turns } from '#shared/turns.ts';
import { tr } from '#types/tr.ts';
import { AtomicWriteError, type WriteOutcome } from './atomic-write-error.ts';
import { backUpDestination } from './backup.ts';
import {
  canonicalTarget,
  destinationChanged,
  type HeldFile,
  holdDestination,
  putInPlace,
} from './destination.ts';
import { rememberCommitted, statOrNone } from './file-identity.ts';
import { keepBeside } from './keep-beside.ts';
import { lockDestination } from './lock.ts';
import { backupPath, temporaryPath } from './names.ts';
import { writing } from './writing-now.ts';

export interface WriteOptions {
  /** False fails when a file is at the destination; the default replaces it. */
  readonly overwrite?: boolean;
  /** The rights of a new file. A replaced file's rights stay. */
  readonly mode?: number;
  /** Runs when the new bytes are on disk; its failure leaves the destination alone and reaches the caller as it is. */
  readonly beforeCommit?: () => Promise<void>;
}

export interface StagedWriteOptions extends WriteOptions {
  readonly onStaged?: () => void;
  /** Gets a copy of the replaced file to keep or to link to; the copy goes when this settles. */
  readonly replaced?: (backup: string) => Promise<void>;
}

const turns = new Turns();

/** What a file gets; pieces are written one behind the other. */
export type FileContent = Uint8Array | string | readonly Uint8Array[];

type Fill = (temporary: string, mode: number | undefined) => Promise<void>;

/** Resolves when the new file is durable; fails with an `AtomicWriteError` that a person can read. */
export function writeAtomically(
  target: string,
  data: FileContent,
  options: WriteOptions = {},
): Promise<void> {
  return install(target, fillWith(data), options);
}

/** The same for a document saved over its own file, with a backup of what it replaces. */
export function writeStaged(
  target: string,
  data: FileContent,
  options: StagedWriteOptions = {},
): Promise<void> {
  return install(target, fillWith(data), { ...options, replaced: options.replaced ?? (async () => {}) });
}

/** The same for a copy of the file `source`. */
export function copyAtomically(source: string, target: string, options: WriteOptions = {}): Promise<void> {
  const fill: Fill = async temporary => {
    await copyFile(source, temporary, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE);
    await withFile(temporary, 'r+', file => file.sync());
  };
  return install(target, fill, options);
}

function fillWith(data: FileContent): Fill {
  return (temporary, mode) =>
    withFile(
      temporary,
      'wx',
      async file => {
        await file.writeFile(data);
        await file.sync();
      },
      mode,
    );
}

/** What one write knows as it goes; its failure is told from this. */
interface Progress {
  replacing?: boolean;
  committed?: boolean;
  backup?: string;
}

async function install(target: string, fill: Fill, options: StagedWriteOptions): Promise<void> {
  const progress: Progress = {};
  let path = resolve(target);
  try {
    await turns.run(`asked ${path}`, async () => {
      path = await canonicalTarget(path);
      await turns.run(`real ${path}`, () => replaceFile(path, fill, options, progress));
    });
  } catch (error) {
    if (error instanceof CommitRefused) throw error.cause;
    throw new AtomicWriteError(path, error, await outcomeOf(path, progress));
  }
}

/** Carries a failure of the caller's own check past the messages about disks and rights. */
class CommitRefused extends Error {}

async function replaceFile(
  path: string,
  fill: Fill,
  options: StagedWriteOptions,
  progress: Progress,
): Promise<void> {
  const held = await holdDestination(path);
  progress.replacing = held !== undefined;
  const temporary = temporaryPath(path);
  writing.add(temporary);
  let unlock: (() => Promise<void>) | undefined;
  try {
    if (held && options.overwrite === false) throw alreadyThere(path);
    unlock = await lockDestination(path);
    // Nobody may read through the new file what the old one keeps to itself.
    await fill(temporary, held ? 0o600 : options.mode);
    if (held) await keepRights(temporary, held);
    options.onStaged?.();
    await options.beforeCommit?.().catch((cause: unknown) => {
      throw new CommitRefused('', { cause });
    });
    if (held && options.replaced) {
      const backup = backupPath(path);
      writing.add(backup);
      progress.backup = backup;
      await backUpDestination(path, backup, held);
    }
    await commit(temporary, path, held, options.overwrite !== false);
    progress.committed = true;
    await syncDirectory(dirname(path));
    const installed = await statOrNone(path).catch(() => undefined);
    if (installed) rememberCommitted(installed);
    if (progress.backup) await keepBackup(progress.backup, options);
    delete progress.backup;
  } finally {
    await held?.file.close().catch(() => {});
    await rm(temporary, { force: true }).catch(() => {});
    await unlock?.();
    writing.delete(temporary);
  }
}

/** A new file appears by a link, which never replaces one that came meanwhile; where links fail, by a rename. */
async function commit(
  temporary: string,
  path: string,
  held: HeldFile | undefined,
  overwrite: boolean,
): Promise<void> {
  if (held) {
    // Windows replaces no file that is open here.
    await held.file.close();
    return putInPlace(temporary, path, held);
  }
  try {
    await link(temporary, path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') {
      throw overwrite ? destinationChanged() : error;
    }
    return putInPlace(temporary, path, undefined);
  }
  // The file is there, whatever becomes of its other name.
  await rm(temporary).catch(() => {});
}

async function keepRights(temporary: string, held: HeldFile): Promise<void> {
  await withFile(temporary, 'r+', async file => {
    const made = await file.stat({ bigint: true });
    if (made.uid !== held.uid || made.gid !== held.gid) {
      // Only the superuser can give a file away; a file saved by someone else then is theirs, as anywhere.
      await file.chown(Number(held.uid), Number(held.gid)).catch(() => {});
    }
    if (made.mode !== held.mode) {
      // A disk that keeps no rights refuses; there is nothing to lose on it.
      await file.chmod(Number(held.mode & 0o7777n)).catch(() => {});
    }
  });
}

/** The new file is in place by now: a version that can't be kept is no failure of the save. */
async function keepBackup(backup: string, options: StagedWriteOptions): Promise<void> {
  try {
    await options.replaced?.(backup);
  } catch (error) {
    console.error('[atomic-files] the replaced file was not kept', error);
  } finally {
    await rm(backup, { force: true }).catch(() => {});
    writing.delete(backup);
  }
}

/** What the person is told; a backup that is their only way back gets a name that they can find. */
async function outcomeOf(path: string, progress: Progress): Promise<WriteOutcome> {
  const { replacing, committed = false, backup } = progress;
  const known = { committed, ...(replacing === undefined ? {} : { replacing }) };
  if (!backup) return known;
  writing.delete(backup);
  if (!committed) {
    await rm(backup, { force: true }).catch(() => {});
    return known;
  }
  return { ...known, recoveryPath: await keepBeside(backup, path) };
}

function alreadyThere(path: string): Error {
  return Object.assign(new Error(tr('“{name}” already exists', { name: basename(path) })), {
    code: 'EEXIST',
  });
}

/** Makes a rename in `folder` survive a power cut. */
async function syncDirectory(folder: string): Promise<void> {
  const ignored = process.platform === 'win32' ? ['EISDIR', 'EPERM', 'EINVAL', 'ENOTSUP'] : [];
  try {
    await withFile(folder, 'r', file => file.sync());
  } catch (error) {
    if (!ignored.includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
  }
}

async function withFile(
  path: string,
  flags: string,
  work: (file: FileHandle) => Promise<void>,
  mode?: number,
): Promise<void> {
  const file = await open(path, flags, mode);
  try {
    await work(file);
  } finally {
    await file.close();
  }
}
