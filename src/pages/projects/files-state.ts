// What the Files pane shows of a project: the folders that are open, and what the person just removed.
import { kestro } from '#bridge/kestro.ts';
import { Store } from '#pages/shared/store.ts';
import type { NewEntryKind, TreeNode } from '#shared/agent/projects.ts';
import type { ArtifactPage } from '#shared/channels/agent/artifacts.ts';
import { IPC } from '#shared/channels.ts';

/**
 * The keys of folders double as the list of what is open: a key with an empty list is an open,
 * empty folder, and no key means closed.
 */
export interface FilesState {
  /** By their project paths; the project's own folder is the empty one. */
  readonly folders: ReadonlyMap<string, readonly TreeNode[]>;
  /** What a search found; undefined while nothing is searched for. */
  readonly found: readonly TreeNode[] | undefined;
  /** Those that the agent made. */
  readonly pages: readonly ArtifactPage[];
  /**
   * Project path of the entry whose name is being typed. Node puts the field there, and Nodes
   * shows enough entries to reach it.
   */
  readonly renaming: string | undefined;
  /**
   * Holds one removal: the next replaces it, and then only that one can be undone here.
   */
  readonly removed: { readonly name: string; readonly token: string } | undefined;
}

/**
 * “docs/a/b.md” gives “docs/a”. “b.md” has no slash, so -1 becomes 0 and the result is the
 * project's own folder; slice with -1 would give “b.m”.
 */
const folderOf = (path: string) => path.slice(0, Math.max(0, path.lastIndexOf('/')));

export class ProjectFiles extends Store<FilesState> {
  readonly workspaceId: string;
  /** Where new files go: the open folder in which the person was last. */
  #chosen = '';
  #query = '';

  constructor(workspaceId: string) {
    super({ folders: new Map(), found: undefined, pages: [], renaming: undefined, removed: undefined });
    this.workspaceId = workspaceId;
  }

  /** Answers the call that ends it. */
  start(fail: (error: unknown) => void): () => void {
    // Used for the first reading and for each later change, so both report errors through fail.
    const read = () => void Promise.all([this.refresh(), this.#readPages()]).catch(fail);
    read();
    return kestro().on(IPC.filesChanged, ({ workspaceId }) => workspaceId === this.workspaceId && read());
  }

  /** Reads every folder that is open. */
  async refresh(): Promise<void> {
    // The empty path is added so that the first call, with nothing open yet, reads the top level.
    // Later it is among the keys already, and the Set keeps it from being read twice.
    await Promise.all([...new Set(['', ...this.state().folders.keys()])].map(path => this.open(path)));
  }

  async #readPages(): Promise<void> {
    this.update({ pages: await kestro().request(IPC.listArtifacts, { workspaceId: this.workspaceId }) });
  }

  async removePage(page: ArtifactPage): Promise<void> {
    await kestro().request(IPC.removeArtifact, page);
    await this.#readPages();
  }

  /** Answers that come late are for what nobody looks for any more. */
  async find(query: string): Promise<void> {
    // Noted before the request: if “re” is answered after “rep” was typed, the two differ and the
    // answer is dropped. An emptied field is noted as well, so a late answer can't bring results
    // back.
    this.#query = query;
    if (!query.trim()) return this.update({ found: undefined });
    const found = await kestro().request(IPC.findFiles, { workspaceId: this.workspaceId, query });
    if (this.#query === query) this.update({ found });
  }

  async open(path: string): Promise<void> {
    const { workspaceId } = this;
    const nodes = await kestro().request(IPC.listFolder, { workspaceId, path });
    // The state is read after the answer, not before the request. refresh opens many folders at
    // the same time, and each has to add to what the others have just written.
    this.update({ folders: new Map([...this.state().folders, [path, nodes]]) });
  }

  async openFile(path: string): Promise<void> {
    await kestro().request(IPC.openProjectFile, { workspaceId: this.workspaceId, path });
  }

  choose({ type, relPath }: TreeNode): void {
    this.#chosen = type === 'dir' ? relPath : folderOf(relPath);
  }

  close(path: string): void {
    // New files must not go to a folder that is closed now, so its parent is chosen. The slash
    // keeps closing “docs” from touching “docs-old”.
    if (this.#chosen === path || this.#chosen.startsWith(`${path}/`)) this.#chosen = folderOf(path);
    const folders = new Map(this.state().folders);
    // Folders inside are forgotten too: they would otherwise be read at each refresh, and be open
    // again with their parent.
    for (const open of folders.keys()) if (open === path || open.startsWith(`${path}/`)) folders.delete(open);
    this.update({ folders });
  }

  async create(kind: NewEntryKind, folder = this.#chosen): Promise<string> {
    const made = await kestro().request(IPC.createEntry, { workspaceId: this.workspaceId, folder, kind });
    // Reads the folder first, which also opens it, so that the new entry is in the list when its
    // name field is asked for. The request answers a path that is compared with path, while
    // renaming needs relPath.
    await this.open(folder);
    const node = this.state()
      .folders.get(folder)
      ?.find(({ path }) => path === made);
    this.update({ renaming: node?.relPath });
    return made;
  }

  async rename(path: string, name: string): Promise<void> {
    // Comes first, so the field goes away also when the name is blank or unchanged and nothing is
    // sent.
    this.update({ renaming: undefined });
    if (name.trim() === '' || name === path.split('/').at(-1)) return;
    await kestro().request(IPC.renameEntry, { workspaceId: this.workspaceId, path, name });
    await this.refresh();
  }

  async move(path: string, folder: string): Promise<void> {
    await kestro().request(IPC.moveEntry, { workspaceId: this.workspaceId, path, folder });
    await this.refresh();
  }

  async remove({ relPath, name }: TreeNode): Promise<void> {
    const { workspaceId } = this;
    const token = await kestro().request(IPC.trashEntry, { workspaceId, path: relPath });
    // After the request, so a failure leaves the pane as it was, but before refresh, which would
    // otherwise ask for the listing of a folder that is gone.
    this.close(relPath);
    this.update({ removed: { name, token } });
    await this.refresh();
  }

  async restore(): Promise<void> {
    const { removed } = this.state();
    // Cleared before the request: the notice goes at once, and a second click finds nothing to
    // restore.
    this.update({ removed: undefined });
    if (removed) await kestro().request(IPC.restoreEntry, { token: removed.token });
    await this.refresh();
  }

  async bring(folder = this.#chosen): Promise<void> {
    await kestro().request(IPC.importFiles, { workspaceId: this.workspaceId, folder });
    // Opens the folder even if it was closed, so that what was brought in can be seen.
    await this.open(folder);
    await this.refresh();
  }

  /** Files from elsewhere, dropped on a folder, are copied. */
  async take(dropped: readonly File[], folder: string): Promise<void> {
    const { workspaceId } = this;
    // One after the other, so only one file's bytes are read at a time. If one fails, those before
    // it are already copied and the rest are not tried.
    for (const file of dropped) {
      const bytes = new Uint8Array(await file.arrayBuffer());
      await kestro().request(IPC.importBytes, { workspaceId, folder, name: file.name, bytes });
    }
    await this.refresh();
  }

  async setClientFacing(path: string, on: boolean): Promise<void> {
    await kestro().request(IPC.setClientFacing, { workspaceId: this.workspaceId, path, on });
  }

  async setRole(path: string, role: string | null): Promise<void> {
    await kestro().request(IPC.setFileRole, { workspaceId: this.workspaceId, path, role });
  }
}
