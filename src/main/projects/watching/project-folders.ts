// Follows the folders of projects: they lie outside the application, and may be moved, locked or changed at any time.
import { opendir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { newestFileMtime } from '#main/projects/files/list-files.ts';
import type { ProjectIndex } from '#main/projects/list/project-index.ts';
import type { WorkspaceRecord } from '#main/projects/list/records.ts';
import { inTime } from '#shell/desktop/in-time.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { TreeWatches } from './watch-trees.ts';

/**
 * Knows for each project whether its folder can be used, and tells listeners when something in it
 * changes. Names from a watch are gathered until it is quiet for a moment; then the activity time
 * is stamped, the listeners are called and the folder is checked again. That check updates the
 * missing and denied marks, and with them begins or ends the watch. Only active projects are
 * watched. Once closed, no new watch or timer begins, and `settled` waits for the work still under
 * way.
 */
const refreshAfterMs = 250;
const FILE_ACTIVITY_RESEND_MS = 60_000;

type FilesListener = (id: string, paths: readonly string[]) => void;

/**
 * `sentAt` is when windows last heard of the project; `trailing` is there only while a later
 * signal is waiting.
 */
interface Activity {
  readonly sentAt: number;
  readonly trailing?: NodeJS.Timeout;
}

export class ProjectFolders {
  readonly #index: ProjectIndex;
  readonly #syncManifest: (record: WorkspaceRecord) => Promise<void>;
  /** Folders that are watched and read; of the others only their existence is known. */
  readonly #active = new Set<string>();
  /**
   * A denied folder is in this set as well, because anything but `found` counts as missing.
   */
  readonly #missing = new Set<string>();
  readonly #denied = new Set<string>();
  readonly #watches = new TreeWatches();
  /** The calls that end each watch. */
  readonly #watchers = new Map<string, () => void>();
  readonly #pending = new Map<string, { timer: NodeJS.Timeout; readonly paths: Set<string> }>();
  readonly #activity = new Map<string, Activity>();
  readonly #listeners = new Set<FilesListener>();
  readonly #background = new Set<Promise<unknown>>();
  #pass: Promise<void> | undefined;
  #closed = false;

  constructor(index: ProjectIndex, syncManifest: (record: WorkspaceRecord) => Promise<void>) {
    this.#index = index;
    this.#syncManifest = syncManifest;
  }

  /**
   * Spreading `false` adds nothing, so a mark that doesn't hold is absent rather than false.
   */
  marks(id: string): { readonly missing?: true; readonly accessDenied?: true } {
    return {
      ...(this.#missing.has(id) && { missing: true }),
      ...(this.#denied.has(id) && { accessDenied: true }),
    };
  }

  /** After each refresh, with the paths that changed, as far as they are known. */
  onFiles(listener: FilesListener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Whether the folder is there and can be listed. */
  async checkFolder(id: string): Promise<boolean> {
    const record = this.#index.find(id);
    if (!record) return false;
    const state = await folderState(record.path, this.#active.has(id));
    // During the wait the application may have closed, or the project may have been removed or
    // relocated. The answer still holds for the old path, but it must not change the marks of the
    // new one.
    if (this.#closed || this.#index.find(id)?.path !== record.path) return state === 'found';
    const isFound = state === 'found';
    if (isFound && this.#active.has(id)) await this.#syncManifest(record);
    const wasDenied = this.#denied.has(id);
    set(this.#denied, id, state === 'denied');
    // True when presence is as it was before. A folder that goes from missing to denied ends here
    // too, yet windows must hear of it since the reason changed.
    if (this.#missing.has(id) === !isFound) {
      if (wasDenied !== this.#denied.has(id)) this.#index.emit();
      return isFound;
    }
    set(this.#missing, id, !isFound);
    if (!isFound) this.stopWatching(id);
    else if (this.#active.has(id)) {
      // Back again: the old watch ended when it went missing, and what changed meanwhile was not
      // seen, so a refresh follows. The mark had to be cleared above, or no watch would begin.
      this.startWatching(record);
      this.scheduleRefresh(id);
    }
    this.#index.emit();
    return isFound;
  }

  async checkFolders(): Promise<void> {
    await Promise.all(this.#index.records.map(({ id }) => this.checkFolder(id)));
  }

  /** Watches and reads the project from now on. */
  async activate(id: string): Promise<boolean> {
    const record = this.#index.record(id);
    // Before the check, which lists the folder and syncs the manifest only for active projects.
    this.#active.add(id);
    const isFound = await this.checkFolder(id);
    // The check begins a watch only when a missing folder reappears, so the usual first activation
    // needs this. It does nothing if a watch already runs.
    if (isFound) this.startWatching(record);
    return isFound;
  }

  open(id: string): Promise<boolean> {
    return this.activate(id);
  }

  /** Fails with what the person can do when the folder can't be used. */
  async requireFolder(id: string): Promise<void> {
    const isFound = await this.open(id);
    const { name, path } = this.#index.record(id);
    // Denied is asked first, as such a folder is marked missing too and would get the wrong
    // advice.
    if (!isFound) throw this.#denied.has(id) ? accessDenied(name) : folderGone(name);
    try {
      // Opened once more, so that a refusal at this moment also becomes the message the person can
      // act on; other errors pass unchanged.
      await (await opendir(path)).close();
    } catch (error) {
      throw isRefusal(error) ? accessDenied(name) : error;
    }
  }

  /** The project works in another folder now. */
  relocated(record: WorkspaceRecord): void {
    // The old watch has to end first: `startWatching` does nothing while the id has one, nor while
    // it is marked missing.
    this.stopWatching(record.id);
    this.#missing.delete(record.id);
    this.#denied.delete(record.id);
    this.#active.add(record.id);
    this.startWatching(record);
    this.scheduleRefresh(record.id);
  }

  forget(id: string): void {
    this.stopWatching(id);
    // Timers are stopped before their entries go, or they would still fire for a project that is
    // no longer held.
    clearTimeout(this.#pending.get(id)?.timer);
    clearTimeout(this.#activity.get(id)?.trailing);
    for (const held of [this.#active, this.#missing, this.#denied, this.#pending, this.#activity])
      held.delete(id);
  }

  startWatching({ id, path }: WorkspaceRecord): void {
    if (this.#closed || this.#missing.has(id) || this.#watchers.has(id)) return;
    const end = this.#watches.watch(path, {
      // Names come relative to the folder and leave as full paths. An empty list still schedules a
      // refresh, just without known paths.
      changed: names => this.scheduleRefresh(id, ...names.map(name => join(path, name))),
      failed: () => {
        // The watch is already over, so there is nothing to end, but its entry would keep a new
        // one from beginning.
        this.#watchers.delete(id);
        this.#behind(this.checkFolder(id));
      },
    });
    this.#watchers.set(id, end);
  }

  stopWatching(id: string): void {
    this.#watchers.get(id)?.();
    this.#watchers.delete(id);
  }

  scheduleRefresh(id: string, ...changed: readonly string[]): void {
    if (this.#closed) return;
    // Paths gathered so far are carried over while the timer starts again, so the refresh comes
    // 250 ms after the last change, with all of them.
    const paths = this.#pending.get(id)?.paths ?? new Set();
    clearTimeout(this.#pending.get(id)?.timer);
    for (const path of changed) paths.add(path);
    const timer = setTimeout(() => this.#refresh(id), refreshAfterMs);
    timer.unref();
    this.#pending.set(id, { timer, paths });
  }

  #refresh(id: string): void {
    const paths = [...(this.#pending.get(id)?.paths ?? [])];
    // Removed before the listeners run, so a change they cause begins a new round.
    this.#pending.delete(id);
    // A refresh without known paths, as after relocating, doesn't count as activity.
    if (paths.length > 0) this.filesChanged(id);
    for (const listener of this.#listeners) listener(id, paths);
    this.#behind(this.checkFolder(id));
  }

  /** Orders the list of projects; windows hear of it at most once a minute, and of the last change always. */
  filesChanged(id: string): void {
    if (this.#closed || !this.#index.find(id)) return;
    this.#index.change(id, record => ({ ...record, filesChangedAt: Date.now() }));
    const { sentAt = 0, trailing } = this.#activity.get(id) ?? {};
    // With a signal at 0 s, a change at 10 s sets a timer for the remaining 50 s; one at 30 s
    // finds it waiting and adds nothing; windows hear at 60 s. A project never signalled has
    // `sentAt` 0 and is sent at once.
    const rest = sentAt + FILE_ACTIVITY_RESEND_MS - Date.now();
    if (rest <= 0) this.#sendActivity(id);
    if (rest <= 0 || trailing) return;
    const timer = setTimeout(() => this.#sendActivity(id), rest);
    timer.unref();
    this.#activity.set(id, { sentAt, trailing: timer });
  }

  #sendActivity(id: string): void {
    clearTimeout(this.#activity.get(id)?.trailing);
    // The new entry has no `trailing`, which lets the next change set a timer again.
    this.#activity.set(id, { sentAt: Date.now() });
    this.#index.emit();
  }

  /** Looks at all projects, one after the other, whenever nothing else goes on. One pass runs at a time. */
  activateAll(whenIdle: () => Promise<void>): Promise<void> {
    this.#pass ??= this.#activateAllWhenIdle(whenIdle).finally(() => {
      this.#pass = undefined;
    });
    return this.#pass;
  }

  async #activateAllWhenIdle(whenIdle: () => Promise<void>): Promise<void> {
    for (const { id, path, filesChangedAt = 0 } of this.#index.records) {
      await whenIdle();
      if (this.#closed) return;
      const newest = await newestFileMtime(path);
      if (this.#closed) return;
      // Removed or relocated while its files were read: the time found belongs to the old folder.
      if (this.#index.find(id)?.path !== path) continue;
      // The time only moves forward here, and windows are told only then.
      if (newest > filesChangedAt) {
        this.#index.change(id, record => ({ ...record, filesChangedAt: newest }));
        this.#index.emit();
      }
      // A recursive watch costs a handle for each folder there.
      if (process.platform !== 'linux' && !this.#active.has(id)) await this.activate(id).catch(() => {});
      await new Promise(turn => setImmediate(turn));
    }
  }

  #behind(work: Promise<unknown>): void {
    // Errors are swallowed first, so the kept promise can't reject. The callback runs later, when
    // `settled` has its value.
    const settled = work.catch(() => {}).finally(() => this.#background.delete(settled));
    this.#background.add(settled);
  }

  close(): void {
    this.#closed = true;
    // Works on a copy of the keys, since `stopWatching` deletes from the map.
    for (const id of [...this.#watchers.keys()]) this.stopWatching(id);
    for (const { timer } of this.#pending.values()) clearTimeout(timer);
    for (const { trailing } of this.#activity.values()) clearTimeout(trailing);
  }

  /** Waits for what `close` found under way. */
  async settled(): Promise<void> {
    // Work that ends may have begun more, so it looks again until nothing is left.
    while (this.#background.size > 0 || this.#pass) await Promise.all([...this.#background, this.#pass]);
  }
}

const set = (marks: Set<string>, id: string, on: boolean) => (on ? marks.add(id) : marks.delete(id));

const isRefusal = (error: unknown) => /^(?:EPERM|EACCES)$/.test((error as NodeJS.ErrnoException).code ?? '');

/** `isListed`: listing it may ask the person for access on some systems, so only folders in use are. */
function folderState(path: string, isListed: boolean): Promise<'found' | 'missing' | 'denied'> {
  const look = async () => {
    try {
      // A file in the folder's place counts as missing.
      if (!(await stat(path)).isDirectory()) return 'missing';
      if (isListed) await (await opendir(path)).close();
      return 'found';
    } catch (error) {
      return isRefusal(error) ? 'denied' : 'missing';
    }
  };
  return inTime(path, look, 'missing');
}

const folderGone = (name: string) =>
  new UserFacingError(
    tr(
      'The folder of "{name}" can\'t be found. It was moved, renamed or deleted outside kestro. Locate the folder or remove the project.',
      { name },
    ),
  );

const accessDenied = (name: string) =>
  new UserFacingError(
    tr('kestro may not read the folder of "{name}". Allow it in the system’s settings, then try again.', {
      name,
    }),
  );
