// How every tool writes a file: whole or not at all, and only over what the tool has read.
import { createHash } from 'node:crypto';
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

type Open = Pick<AgentFiles, 'willWrite' | 'written'>;

/** `left` is told how the turn left the file. */
export const checkedWrite =
  (
    context: Pick<AgentToolContext, 'root' | 'guard' | 'hasUnsavedEdits' | 'signal'>,
    open: Open,
    left: (path: string, digest: string, size: number) => Promise<void>,
  ): CheckedWrite =>
  async (path, bytes, { read, display = basename(path) }) => {
    const digest = createHash('sha256').update(bytes).digest('hex');
    open.willWrite(digest);
    await writeAtomically(path, bytes, {
      overwrite: read !== null,
      async beforeCommit() {
        context.signal.throwIfAborted();
        await context.guard.check(path, { claim: false });
        // Somebody may have typed, or saved, since the tool read the file.
        await refuseUnsavedEdits(context, path, display);
        if (!(await holds(path, read)))
          throw new Error(`${display} was changed by somebody else just now. Read it again, then edit it.`);
      },
    });
    await left(path, digest, bytes.length);
    await open.written(path);
  };

async function holds(path: string, read: Uint8Array | null): Promise<boolean> {
  if (read === null) return !(await exists(path));
  const now = await readBytes(path).catch(() => undefined);
  return now !== undefined && Buffer.compare(now, read) === 0;
}
