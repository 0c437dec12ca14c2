// What one running turn does to the files of its project, noted such that it can be taken back. A person works beside
// it: what they save meanwhile is theirs, and Undo gives it back or leaves it alone.
import {
  type FileStamp,
  type FileState,
  type FileStates,
  isSameFile,
  UNAVAILABLE,
} from '#main/projects/history/file-states.ts';
import { newTurnId, type TurnHistory } from '#main/projects/history/turn-history.ts';

export class TurnRecord {
  readonly id = newTurnId();
  readonly #history: TurnHistory;
  /** As the files that the turn took were before it changed them. */
  readonly #first = new Map<string, FileState>();
  /** As the turn left those that it changed, or was about to change. */
  readonly #left = new Map<string, FileState>();
  /** Those in which somebody else's work came between two changes of the turn: nobody can part them again. */
  readonly #mixed = new Set<string>();

  constructor(history: TurnHistory) {
    this.#history = history;
  }

  /** A tool may change the file, or all files of the folder: keeps them as they are, unless the turn has changed them. */
  async take(projectPath: string): Promise<void> {
    const found = Object.entries(await this.#history.originalsIn(projectPath));
    // A file that isn't there yet is one, too.
    const states: readonly (readonly [string, FileState])[] =
      found.length > 0 ? found : [[projectPath, null]];
    const unchanged = states.filter(([path]) => !this.#left.has(path));
    for (const [path, state] of unchanged) this.#first.set(path, state);
    await this.#history.record(this.id, Object.fromEntries(unchanged));
    if (found.length === 0) await this.#history.recordFoldersAround(this.id, projectPath);
  }

  /** To be called just before a tool changes what it took. */
  async changing(projectPath: string): Promise<void> {
    for (const path of this.#takenIn(projectPath)) {
      const now = await this.#history.current(path);
      const isFirst = !this.#left.has(path);
      const isKnown = isSameFile(isFirst ? this.#first.get(path) : this.#left.get(path), now);
      if (isFirst && !isKnown) await this.take(path);
      if (isFirst) this.#left.set(path, this.#first.get(path)!);
      else if (!isKnown) this.#mixed.add(path);
    }
  }

  async wrote(projectPath: string, state: FileStamp): Promise<void> {
    await this.#leave({ [projectPath]: state });
  }

  /** The file or folder was thrown away. Where it was a link, what it led to is still there. */
  async removed(projectPath: string): Promise<void> {
    const gone: Record<string, null> = {};
    for (const path of this.#takenIn(projectPath))
      if ((await this.#history.current(path)) === null) gone[path] = null;
    await this.#leave(gone);
  }

  /** How the files were and are, once the turn has ended. */
  async end(): Promise<{ readonly first: FileStates; readonly last: FileStates }> {
    const first = Object.fromEntries(this.#first);
    const last = { ...first, ...this.#lastOf(this.#left.keys()) };
    // What it left is on the disk already: without this note, Undo knows as much.
    await this.#history.end(this.id, last).catch(error => console.warn('[agent] the end of a turn:', error));
    return { first, last };
  }

  async #leave(states: FileStates): Promise<void> {
    for (const [path, state] of Object.entries(states)) this.#left.set(path, state);
    await this.#history.recordLeft(this.id, this.#lastOf(Object.keys(states)));
  }

  #lastOf(paths: Iterable<string>): FileStates {
    return Object.fromEntries(
      Array.from(paths, path => [path, this.#mixed.has(path) ? UNAVAILABLE : this.#left.get(path)!]),
    );
  }

  #takenIn(projectPath: string): readonly string[] {
    return [...this.#first.keys()].filter(path => path === projectPath || path.startsWith(`${projectPath}/`));
  }
}
