// How every tool writes a file, or takes one away: whole or not at all, and only over what the tool has read.
import { createHash } from 'node:crypto';
import { realpath } from 'node:fs/promises';
import { basename } from 'node:path';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import type { AgentFiles } from '#main/documents/file-changes/agent-files.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { exists } from '#main/files/recent/same-file.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { refuseUnsavedEdits } from './assert-writable.ts';

export interface CheckedWriteOptions {
  /** The file as the tool read it; null where there was none. */
  readonly read: Uint8Array | null;
  /** How messages name the file. */
  readonly display?: string;
}

/** Writes a file that `assertWritable` has accepted. */
export type CheckedWrite = (path: string, bytes: Uint8Array, options: CheckedWriteOptions) => Promise<void>;

/** Takes a file or folder away that `assertWritable` has accepted with all that is in it. */
export type CheckedRemoval = (
  path: string,
  remove: (path: string) => Promise<void>,
  options?: Partial<CheckedWriteOptions>,
) => Promise<void>;

export interface FileWork {
  readonly write: CheckedWrite;
  readonly remove: CheckedRemoval;
}

/** Who notes for Undo what the turn does. */
export interface WorkNotes {
  /** Somebody may have changed the file since the turn took it. */
  changing(path: string): Promise<void>;
  wrote(path: string, digest: string, size: number): Promise<void>;
  removed(path: string): Promise<void>;
}

type Context = Pick<AgentToolContext, 'root' | 'guard' | 'hasUnsavedEdits' | 'signal'>;
type Open = Pick<AgentFiles, 'willWrite' | 'written'>;

export function checkedFileWork(context: Context, open: Open, notes: WorkNotes): FileWork {
  /** Somebody may have typed, or saved, since the tool read the file. */
  const assertSame = async (
    path: string,
    { read, display = basename(path) }: Partial<CheckedWriteOptions>,
  ) => {
    context.signal.throwIfAborted();
    await context.guard.check(path, { claim: false });
    await refuseUnsavedEdits(context, path, display);
    if (read !== undefined && !(await holds(path, read)))
      throw new Error(`${display} was changed by somebody else just now. Read it again, then edit it.`);
    await notes.changing(path);
  };
  return {
    async write(path, bytes, options) {
      const digest = createHash('sha256').update(bytes).digest('hex');
      open.willWrite(digest);
      await writeAtomically(path, bytes, {
        overwrite: options.read !== null,
        beforeCommit: () => assertSame(path, options),
      });
      await notes.wrote(path, digest, bytes.length);
      await open.written(path);
    },
    async remove(path, remove, options = {}) {
      await assertSame(path, options);
      // A link that is thrown away leaves the file that it leads to.
      const shown = await realpath(path).catch(() => path);
      await remove(path);
      await notes.removed(shown);
      await open.written(shown);
    },
  };
}

/** The file as a tool finds it before it writes there; null where there is none. */
export const presentBytes = (path: string): Promise<Uint8Array | null> =>
  readBytes(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });

async function holds(path: string, read: Uint8Array | null): Promise<boolean> {
  if (read === null) return !(await exists(path));
  const now = await readBytes(path).catch(() => undefined);
  return now !== undefined && Buffer.compare(now, read) === 0;
}
