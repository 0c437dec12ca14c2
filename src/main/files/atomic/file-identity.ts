// Tells whether a path still holds the same file, and whether that file is one that this process installed.
import type { BigIntStats } from 'node:fs';
import { type FileHandle, lstat, stat } from 'node:fs/promises';

export interface FileIdentity {
  readonly dev: bigint;
  readonly ino: bigint;
}

export const sameFile = (one: FileIdentity, other: FileIdentity) =>
  one.dev === other.dev && one.ino === other.ino;

/** Nothing where no file is; any other failure is thrown. */
export async function statOrNone(path: string): Promise<BigIntStats | undefined> {
  return stat(path, { bigint: true }).catch(missingIsNone);
}

/** The same for a link itself. */
export async function lstatOrNone(path: string): Promise<BigIntStats | undefined> {
  return lstat(path, { bigint: true }).catch(missingIsNone);
}

export const identityOf = (file: FileHandle): Promise<BigIntStats> => file.stat({ bigint: true });

function missingIsNone(error: NodeJS.ErrnoException): undefined {
  if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return undefined;
  throw error;
}

const longestMemory = 2000;
const committed = new Map<string, string>();

const keyOf = (file: FileIdentity) => `${file.dev}:${file.ino}`;
const stateOf = (file: BigIntStats) => `${file.size}:${file.mtimeNs}:${file.ctimeNs}`;

export function rememberCommitted(file: BigIntStats): void {
  committed.delete(keyOf(file));
  committed.set(keyOf(file), stateOf(file));
  if (committed.size > longestMemory) committed.delete(committed.keys().next().value!);
}

/** Whether a commit of this process installed this very file, and nothing has touched it since. */
export const isCommittedFile = (file: BigIntStats): boolean => committed.get(keyOf(file)) === stateOf(file);

/** Whether this process wrote and synced this file's content; what was done to it later doesn't count. */
export const isDurable = (file: FileIdentity): boolean => committed.has(keyOf(file));
