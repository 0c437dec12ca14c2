// Which running turn works on which file: one table for the application, so that two agents never write one file.
import { basename, sep } from 'node:path';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Equal for all spellings that a disk may take for one file. */
const keyOf = (path: string) => path.normalize('NFC').toLowerCase();

export class FileLocks {
  /** By the key of a file, or of a folder with all that is in it. */
  readonly #turns = new Map<string, object>();

  /** Whether another turn than `turn` works on the path, on something in it or on a folder around it. */
  isTaken(path: string, turn?: object): boolean {
    const key = keyOf(path);
    return [...this.#turns].some(([taken, by]) => {
      const meets = taken === key || taken.startsWith(key + sep) || key.startsWith(taken + sep);
      return by !== turn && meets;
    });
  }

  /** False where another turn was first. */
  take(path: string, turn: object): boolean {
    if (this.isTaken(path, turn)) return false;
    this.#turns.set(keyOf(path), turn);
    return true;
  }

  /** The turn has ended. */
  freeAll(turn: object): void {
    for (const [taken, by] of this.#turns) if (by === turn) this.#turns.delete(taken);
  }

  /** Follows a renamed file or folder. */
  moved(from: string, to: string): void {
    const [source, target] = [keyOf(from), keyOf(to)];
    for (const [taken, by] of [...this.#turns]) {
      if (taken !== source && !taken.startsWith(source + sep)) continue;
      this.#turns.delete(taken);
      this.#turns.set(target + taken.slice(source.length), by);
    }
  }
}

export const fileLocks = new FileLocks();

/** Before the application renames, moves or removes something. */
export function refuseWhileAgentEdits(path: string): void {
  if (!fileLocks.isTaken(path)) return;
  throw new UserFacingError(
    tr('The agent is working on “{name}”. Wait until it is done, or stop it.', { name: basename(path) }),
  );
}
