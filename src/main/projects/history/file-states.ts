// How a project's file was at some moment, as the history of turns notes it.
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { lstat } from 'node:fs/promises';

export interface FileStamp {
  /** SHA-256 of its bytes. */
  readonly hash: string;
  readonly size: number;
  readonly mtimeMs: number;
}

/** A file was there, but too large to be kept, or nothing that can be read. */
export const UNAVAILABLE = 'unavailable';

/** Null where no file was. */
export type FileState = FileStamp | null | typeof UNAVAILABLE;

/** By project path. */
export type FileStates = Readonly<Record<string, FileState>>;

/** A larger file can't be taken back. */
export const MAX_TRACKED_BYTES = 256 * 1024 ** 2;

/** The bytes are the same; of what is unavailable nobody knows. */
export const isSameFile = (one: FileState | undefined, other: FileState | undefined): boolean =>
  one === null ? other === null : typeof one === 'object' && (other as FileStamp | null)?.hash === one.hash;

/** The turn left the file as it had found it. */
export const isUntouched = (first: FileState, last: FileState): boolean =>
  first === last || isSameFile(first, last);

export async function digestOfFile(path: string): Promise<string> {
  const hash = createHash('sha256');
  for await (const piece of createReadStream(path, { highWaterMark: 1 << 20 })) hash.update(piece);
  return hash.digest('hex');
}

/** It isn't the file's fault that its bytes can't be kept. */
const noRoom: ReadonlySet<string> = new Set(['ENOSPC', 'EDQUOT', 'EROFS', 'EMFILE', 'ENFILE']);

/** The file as it is now; what `digest` does with the path gives its hash. Null where there is none. */
export async function stateOf(path: string, digest = digestOfFile): Promise<FileState> {
  const file = await lstat(path).catch(() => undefined);
  if (!file || file.isDirectory()) return null;
  if (!file.isFile() || file.size > MAX_TRACKED_BYTES) return UNAVAILABLE;
  try {
    return { hash: await digest(path), size: file.size, mtimeMs: file.mtimeMs };
  } catch (error) {
    if (noRoom.has((error as NodeJS.ErrnoException).code ?? ''))
      throw new Error('There is no room left to keep the file as it is, for Undo. It was not changed.');
    return UNAVAILABLE;
  }
}

export function isFileStates(value: unknown): value is FileStates {
  const isState = (state: unknown) =>
    state === null ||
    state === UNAVAILABLE ||
    (typeof state === 'object' && /^[0-9a-f]{64}$/.test(String((state as FileStamp).hash)));
  return typeof value === 'object' && value !== null && Object.values(value).every(isState);
}
