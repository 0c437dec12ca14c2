// Puts the files of a turn back as they were before it. What somebody changed since stays, and is named.
import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { TurnUndone } from '#main/agent/tools/contract/turn.ts';
import { copyAtomically } from '#main/files/atomic/write.ts';
import { type FileLocks, fileLocks } from '#main/files/file-locks.ts';
import { type FileState, isSameFile, isUntouched, UNAVAILABLE } from '#main/projects/history/file-states.ts';
import type { TurnHistory } from '#main/projects/history/turn-history.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface UndoParts {
  readonly history: TurnHistory;
  readonly hasUnsavedEdits: (path: string) => Promise<boolean>;
  readonly moveToTrash: (path: string) => Promise<void>;
  /** The file is about to get the bytes with this digest. */
  readonly willWrite?: (digest: string) => void;
  /** Windows that show the file follow. */
  readonly written: (path: string) => Promise<void>;
  readonly locks?: FileLocks;
}

/** A file stays as it is, for this reason. */
class Kept extends Error {}

/** The same, until the person has saved or the agent is done. */
class KeptForNow extends Kept {}

/** Files that are as before the turn already are told neither way. */
export async function undoTurn(turn: string, parts: UndoParts): Promise<TurnUndone> {
  const { history } = parts;
  const [first, last] = await Promise.all([history.firstStates(turn), history.lastStates(turn)]);
  if (Object.keys(first).length === 0)
    throw new UserFacingError(
      tr('This can’t be undone any more: how the files were before is kept for two months at most.'),
    );
  const restored: string[] = [];
  const kept: TurnUndone['kept'][number][] = [];
  for (const path of Object.keys(first).sort()) {
    try {
      if (await restore(parts, path, first[path]!, last[path])) restored.push(path);
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error);
      // A full disk or a file that another program holds: the next try may succeed, too.
      const isLasting = error instanceof Kept && !(error instanceof KeptForNow);
      kept.push({ path, reason, ...(!isLasting && { later: true }) });
    }
  }
  await history.removeFoldersOf(turn);
  await history.markUndone(turn);
  return { restored, kept };
}

async function restore(
  parts: UndoParts,
  projectPath: string,
  first: FileState,
  last: FileState | undefined,
): Promise<boolean> {
  const { history, locks = fileLocks } = parts;
  const path = history.pathOf(projectPath);
  if (last !== undefined && isUntouched(first, last)) return false;
  if (isSameFile(first, await history.current(projectPath))) return false;
  if (first === UNAVAILABLE) throw new Kept(tr('It was too large to be kept.'));
  const undo = {};
  if (!locks.take(path, undo)) throw new KeptForNow(tr('The agent is working on it.'));
  try {
    const assertUntouched = async () => {
      if (await parts.hasUnsavedEdits(path)) throw new KeptForNow(tr('It has unsaved changes.'));
      if (!isSameFile(last, await history.current(projectPath))) throw new Kept(tr('It was changed since.'));
    };
    await assertUntouched();
    if (first === null) {
      await parts.moveToTrash(path);
    } else {
      await mkdir(dirname(path), { recursive: true });
      parts.willWrite?.(first.hash);
      await copyAtomically(history.kept.pathOf(first.hash), path, { beforeCommit: assertUntouched });
    }
  } finally {
    locks.freeAll(undo);
  }
  await parts.written(path);
  return true;
}
