// Keeps the source index of each project up to date: within a moment when somebody searches, and ahead of that in short
// slices while nothing else goes on.
import { sep } from 'node:path';
import type { WorkspaceManager } from '#main/projects/list/workspace-manager.ts';
import { roleOf } from '#shared/agent/project-files.ts';
import { Turns } from '#shared/turns.ts';
import { Extraction } from './extraction.ts';
import { sourceFiles } from './source-files.ts';
import { type SourceHits, SourceIndex } from './source-index.ts';

const nextSliceMs = 250;
const slice = { budgetMs: 5000, fileMs: 10_000 };
const search = { budgetMs: 8000, fileMs: 8000 };

export interface StartupGate {
  isIdle(): boolean;
  whenIdle(): Promise<void>;
}

export class ProjectSources {
  readonly #workspaces: WorkspaceManager;
  readonly #gate: StartupGate;
  readonly #extraction = new Extraction();
  readonly #indexes = new Map<string, SourceIndex>();
  readonly #uses = new Turns();
  readonly #timers = new Map<string, NodeJS.Timeout>();
  readonly #warmed = new Set<string>();

  constructor(workspaces: WorkspaceManager, gate: StartupGate) {
    this.#workspaces = workspaces;
    this.#gate = gate;
    workspaces.folders.onFiles((id, paths) => {
      if (this.#warmed.has(id) && paths.some(path => this.#isSource(id, path))) this.warmSources(id);
    });
  }

  #isSource(id: string, path: string): boolean {
    try {
      const { roleOverrides } = this.#workspaces.index.record(id).project;
      return roleOf(this.#workspaces.relPath(id, path), roleOverrides) === 'source';
    } catch {
      return false;
    }
  }

  search(
    id: string,
    query: string,
    options: { readonly limit?: number; readonly within?: string } = {},
  ): Promise<SourceHits> {
    return this.withSourceIndex(
      id,
      search.budgetMs,
      (index, pending) => index.search(query, options, pending),
      search.fileMs,
    );
  }

  /** One use of an index at a time: nothing is replaced while it is read. */
  withSourceIndex<Result>(
    id: string,
    budgetMs: number,
    use: (index: SourceIndex, pending: number) => Promise<Result>,
    fileTimeoutMs: number,
    shouldYield?: () => boolean,
  ): Promise<Result> {
    const { path: root, project } = this.#workspaces.index.record(id);
    const index = this.#indexes.get(id) ?? this.#open(id);
    return this.#uses.run(id, async () => {
      const files = await sourceFiles(root, project.roleOverrides);
      const pending = await index.refresh(root, files, Date.now() + budgetMs, fileTimeoutMs, shouldYield);
      return use(index, pending);
    });
  }

  #open(id: string): SourceIndex {
    const index = new SourceIndex(
      `${this.#workspaces.index.storeDir(id)}${sep}source-index`,
      this.#extraction,
    );
    this.#indexes.set(id, index);
    return index;
  }

  /** Somebody works in the project: from now on its sources are read ahead. */
  readAhead(id: string): void {
    if (!this.#warmed.has(id)) this.warmSources(id);
  }

  /** Reads ahead, so that the agent's first search rarely waits. */
  warmSources(id: string, delayMs = 1500): void {
    this.#warmed.add(id);
    clearTimeout(this.#timers.get(id));
    const timer = setTimeout(() => void this.#warm(id).catch(() => {}), delayMs);
    timer.unref();
    this.#timers.set(id, timer);
  }

  async #warm(id: string): Promise<void> {
    this.#timers.delete(id);
    const isThere = () =>
      this.#warmed.has(id) && this.#workspaces.index.find(id) && !this.#workspaces.folders.marks(id).missing;
    if (!isThere()) return;
    if (!this.#gate.isIdle()) return this.warmSources(id, nextSliceMs);
    const pending = await this.withSourceIndex(
      id,
      slice.budgetMs,
      async (_, left) => left,
      slice.fileMs,
      () => !this.#gate.isIdle() || !this.#warmed.has(id),
    );
    if (pending > 0 && isThere()) this.warmSources(id, nextSliceMs);
  }

  /** The project is about to leave the list, and what is kept of its texts with it. */
  async forget(id: string): Promise<void> {
    clearTimeout(this.#timers.get(id));
    this.#timers.delete(id);
    this.#warmed.delete(id);
    await this.#uses.idle(id);
    this.#indexes.delete(id);
  }

  close(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#extraction.close();
  }
}
