// Projects: folders of the person's own in which an agent works. Everything that happens to one goes through here.
import { randomUUID } from 'node:crypto';
import { mkdir, readdir, realpath, rm, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { type ChatModels, ProjectChats } from '#main/projects/chats/project-chats.ts';
import { FileFinder } from '#main/projects/files/file-finder.ts';
import { ensureBrief } from '#main/projects/manifest/brief.ts';
import {
  blankManifest,
  ensureManifest,
  freeText,
  type ManifestRead,
  type ProjectDetails,
  readManifest,
  writeManifest,
} from '#main/projects/manifest/manifest.ts';
import { workspaceDisplayName, workspaceFolderName } from '#main/projects/manifest/names.ts';
import { ProjectFolders } from '#main/projects/watching/project-folders.ts';
import { FILE_ROLES } from '#shared/agent/file-roles.ts';
import { roleOf } from '#shared/agent/project-files.ts';
import type { ProjectManifest, WorkspaceSummary } from '#shared/agent/projects.ts';
import { Turns } from '#shared/turns.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { ProjectIndex } from './project-index.ts';
import { SAFE_ID, type WorkspaceRecord } from './records.ts';

/**
 * The usual 8-4-4-4-12 form, in either case. An id read from a folder is kept only if it looks
 * like this, because ids become names of files.
 */
const uuid = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i;

/**
 * For each project. With 499 answers known and 3 new ones, the first 2 of the 502 are dropped.
 */
const mostAnswers = 500;

/**
 * Most changes take the same way: first the index in memory, then the manifest in the folder if it
 * is concerned, then persist, then emit, so that listeners hear of a change once it is saved. A
 * folder that can't be written never stops this, for the index has its own copy of the manifest.
 */
export class WorkspaceManager {
  readonly index: ProjectIndex;
  readonly chats: ProjectChats;
  readonly folders: ProjectFolders;
  readonly files = new FileFinder();
  /**
   * Runs the writes of manifests by project id. syncManifest stands back while an id is busy here,
   * and settled waits until none is.
   */
  readonly #manifests = new Turns();
  /** Folders that took no manifest: the application's copy counts for them. */
  readonly #readOnly = new Set<string>();
  /**
   * From a project's id to where its broken manifest was set aside, relative to the project. Kept
   * in memory only, so summaries no longer tell of it after a restart.
   */
  readonly #recovered = new Map<string, string>();
  /** How often the application began to save a project's manifest. */
  readonly #saveCounts = new Map<string, number>();

  constructor(dataFolder: string, models: ChatModels) {
    this.index = new ProjectIndex(dataFolder);
    // The index comes first: chats and folders work on this same one.
    this.chats = new ProjectChats(this.index, models);
    this.folders = new ProjectFolders(this.index, record => this.syncManifest(record));
    this.folders.onFiles(id => this.files.invalidate(id));
  }

  /** Settles when it is known which folders are there. */
  async load(): Promise<void> {
    // The folders to check are known only from the list. If it can't be read, this rejects and no
    // folder is looked at.
    await this.index.load();
    await this.folders.checkFolders();
  }

  list(): readonly WorkspaceSummary[] {
    return this.index.records.map(record => this.summary(record.id));
  }

  /** With the few chats of each that every window shows. */
  listSummaries(): readonly WorkspaceSummary[] {
    return this.index.records.map(record => ({
      ...this.summary(record.id),
      chats: this.chats.recentChats(record),
    }));
  }

  /**
   * Archived chats are counted but not listed: of 5 chats with 2 archived, `chats` and chatCount
   * show 3 and archivedChatCount 2. Fields spread in under a condition are absent, not false or
   * undefined, when there is nothing to tell.
   */
  summary(id: string): WorkspaceSummary {
    const { name, path, project, createdAt, updatedAt, filesChangedAt, chats } = this.index.record(id);
    const { client, codename, archived, template, roleOverrides, clientFacing } = project;
    const open = chats.filter(({ archivedAt }) => archivedAt === undefined);
    const revisions = this.chats.revisions(id);
    const manifestRecovered = this.#recovered.get(id);
    return {
      id,
      name,
      path,
      client,
      codename,
      archived,
      template,
      roleOverrides,
      clientFacing,
      createdAt,
      updatedAt,
      ...(filesChangedAt && { filesChangedAt }),
      chats: open.map(chat => this.chats.chatSummary(id, chat)),
      chatCount: open.length,
      archivedChatCount: chats.length - open.length,
      archivedChatRevision: revisions.archived,
      chatRevision: revisions.chats,
      ...this.folders.marks(id),
      ...(manifestRecovered && { manifestRecovered }),
    };
  }

  /** The project whose folder holds the file: the innermost one. */
  projectOf(path: string): WorkspaceRecord | undefined {
    // With projects at /a and /a/b, both hold /a/b/c.txt, and the longer path wins. Folders that
    // are missing don't count, and a project's own folder isn't below itself. The filter makes a
    // new array, so sorting leaves the index as it is.
    return this.index.records
      .filter(record => !this.folders.marks(record.id).missing && isBelow(record.path, path))
      .sort((one, other) => other.path.length - one.path.length)[0];
  }

  /** A new folder below the person's documents, with a folder for each role. */
  async create(name: string, details: ProjectDetails = {}): Promise<WorkspaceSummary> {
    const untitled = tr('Untitled project');
    const shown = workspaceDisplayName(name) || untitled;
    const parent = projectsFolder();
    await mkdir(parent, { recursive: true });
    // The shown name and the folder's may differ: "CON" is shown so but lies in "CON workspace",
    // and "..." leaves no folder name at all, so the untitled one steps in.
    const { folder, suffix } = await newFolder(parent, workspaceFolderName(shown) || untitled);
    await makeRoleFolders(folder);
    // Stored paths are canonical, or addFolder wouldn't recognize the folder later. The suffix
    // joins the shown name too: a second "Report" is shown as "Report 2".
    return this.#add(await realpath(folder), `${shown}${suffix}`, details);
  }

  /** What the person said of instructions in the project's folder. The oldest answers are forgotten. */
  async answerInstructions(id: string, digests: readonly string[], agreed: boolean): Promise<void> {
    this.index.change(id, record => {
      // Earlier answers to the same digests are taken out and added again at the end, so a renewed
      // answer counts as the newest and is forgotten last.
      const known = Object.entries(record.instructionAnswers ?? {});
      const others = known.filter(([digest]) => !digests.includes(digest));
      const now = [...others, ...digests.map(digest => [digest, agreed] as const)];
      return { ...record, instructionAnswers: Object.fromEntries(now.slice(-mostAnswers)) };
    });
    // Nothing is emitted, since no summary carries the answers.
    await this.index.persist();
  }

  /** A folder that is a project already is given back as it is. */
  async addFolder(folder: string): Promise<WorkspaceSummary> {
    // Canonical, so that a link to a project's folder finds that project instead of making a
    // second one.
    const path = await folderPath(folder);
    const known = this.index.records.find(record => record.path === path);
    if (known) return this.summary(known.id);
    // A manifest that can't be read leaves this undefined: the folder is then neither adopted nor
    // filled with role folders, but still added under its own name.
    const read = await readManifest(path).catch((): ManifestRead | undefined => undefined);
    if (read?.state === 'ok') return this.#adopt(path, read.manifest);
    // Only a folder with nothing in it gets the role folders; one with files keeps its own order.
    // If they can't be made, the folder is added without them.
    if (read?.state === 'missing' && (await readdir(path)).length === 0)
      await makeRoleFolders(path).catch(() => {});
    return this.#add(path, basename(path));
  }

  #adopt(path: string, manifest: ProjectManifest): Promise<WorkspaceSummary> {
    // A copied project folder carries the id of its original. Two records with one id would share
    // chats and state, so the copy gets a new id.
    const isOwn = uuid.test(manifest.id) && !this.index.find(manifest.id);
    const name = workspaceDisplayName(manifest.name) || basename(path);
    return this.#add(path, name, {}, { ...manifest, id: isOwn ? manifest.id : randomUUID() });
  }

  async #add(
    path: string,
    name: string,
    details: ProjectDetails = {},
    adopted?: ProjectManifest,
  ): Promise<WorkspaceSummary> {
    // Record and manifest have to carry the same id, so an adopted one is taken over here.
    const id = adopted?.id ?? randomUUID();
    const project = adopted ? { ...adopted, name } : blankManifest(id, name, details);
    const now = Date.now();
    const record: WorkspaceRecord = { id, name, path, project, createdAt: now, updatedAt: now, chats: [] };
    await this.#describe(record, adopted !== undefined);
    // The record has to be in the index before a chat can be made for its id, and the chat before
    // the list is saved, so that both are stored together.
    this.index.add(record);
    this.chats.createChat(id);
    await this.index.persist();
    await this.folders.activate(id);
    this.index.emit();
    return this.summary(id);
  }

  /** A folder that takes no description works all the same. */
  async #describe({ id, path, project }: WorkspaceRecord, isAdopted: boolean): Promise<void> {
    try {
      // An adopted manifest may have got another id or a tidied name, so it is written back.
      // Otherwise a file already there isn't simply replaced: ensureManifest sets a broken one
      // aside first.
      if (isAdopted) await writeManifest(path, project);
      else await this.#ensureManifest(id, path, project);
      await ensureBrief(path, project);
    } catch {
      this.#readOnly.add(id);
    }
  }

  async #ensureManifest(id: string, path: string, project: ProjectManifest): Promise<ProjectManifest> {
    const { manifest, recovered } = await ensureManifest(path, project);
    // Forward slashes on each platform, as in the other paths that summaries carry.
    if (recovered) this.#recovered.set(id, relative(path, recovered).split(sep).join('/'));
    return manifest;
  }

  /**
   * Fields that the patch leaves out stay; a blank client, codename or template becomes null,
   * while a blank name keeps the old one.
   */
  async update(id: string, patch: ProjectDetails & { readonly name?: string }): Promise<void> {
    const record = this.index.record(id);
    const name = workspaceDisplayName(patch.name ?? '') || record.name;
    const { client, codename, archived, template } = patch;
    const project: ProjectManifest = {
      ...record.project,
      name,
      ...(client !== undefined && { client: freeText(client) }),
      ...(codename !== undefined && { codename: freeText(codename) }),
      ...(archived !== undefined && { archived }),
      ...(template !== undefined && { template: template?.trim() || null }),
    };
    // An unchanged project is neither written nor given a new updatedAt. Comparing the text works
    // because the spread keeps the order of the keys.
    if (name === record.name && JSON.stringify(project) === JSON.stringify(record.project)) return;
    if (name !== record.name) this.chats.searchesChanged();
    // Has to come before saveProject, which takes the name from the record and not from the
    // project handed to it.
    this.index.change(id, now => ({ ...now, name }));
    await this.saveProject(id, project);
  }

  /** Changes what the folder says of itself, there and in the list. */
  async saveProject(id: string, project: ProjectManifest): Promise<void> {
    // Changed before the first await, so summaries show it at once. Id and name come from the
    // record, whatever the caller's project says.
    this.index.change(id, record => ({
      ...record,
      project: { ...project, id, name: record.name },
      updatedAt: Date.now(),
    }));
    // Counted before anything is awaited: a syncManifest that is just reading sees the new count
    // and drops what it read.
    this.#saveCounts.set(id, this.#saveCount(id) + 1);
    await this.#manifests.run(id, async () => {
      // Read anew when the turn comes, since the project may have been removed or changed while
      // waiting. Each queued write thus stores the latest state.
      const record = this.index.find(id);
      if (!record || this.folders.marks(id).missing) return;
      // A failed write isn't thrown. The id goes into #readOnly, which makes syncManifest write
      // the application's copy before it reads the older file.
      await writeManifest(record.path, record.project).then(
        () => this.#readOnly.delete(id),
        () => this.#readOnly.add(id),
      );
    });
    await this.index.persist();
    this.index.emit();
  }

  /** Null gives the path the role of its folder again. Nothing is stored for a role that it has anyway. */
  async setRole(id: string, path: string, role: string | null): Promise<void> {
    // Relative with forward slashes, and empty for the project folder itself.
    const key = this.relPath(id, path);
    if (!key) throw new UserFacingError(tr('The project folder itself has no role.'));
    const { project } = this.index.record(id);
    const others = Object.fromEntries(
      Object.entries(project.roleOverrides).filter(([other]) => !samePath(other, key)),
    );
    // Asked without the path's own entry: if the remaining entries already give this role, a new
    // one would say nothing more.
    const isInherited = role === null || roleOf(key, others) === role;
    await this.saveProject(id, {
      ...project,
      roleOverrides: isInherited ? others : { ...others, [key]: role },
    });
  }

  /** Whether clients get to see the file. */
  async setClientFacing(id: string, path: string, on: boolean): Promise<void> {
    const key = this.relPath(id, path);
    if (!key) throw new UserFacingError(tr('Mark a file as client-facing, not the project folder.'));
    const { project } = this.index.record(id);
    const others = Object.entries(project.clientFacing).filter(([other]) => !samePath(other, key));
    // A mark taken away leaves no entry, rather than one with false.
    await this.saveProject(id, {
      ...project,
      clientFacing: { ...Object.fromEntries(others), ...(on && { [key]: true as const }) },
    });
  }

  #saveCount(id: string): number {
    return this.#saveCounts.get(id) ?? 0;
  }

  /** Takes over what a person or another program wrote into the folder's description. */
  async syncManifest({ id, path, project }: WorkspaceRecord): Promise<void> {
    // A save under way has newer content than the file.
    if (this.#manifests.isBusy(id)) return;
    const saves = this.#saveCount(id);
    try {
      if (this.#readOnly.has(id)) {
        await writeManifest(path, project);
        this.#readOnly.delete(id);
      }
      const found = await this.#ensureManifest(id, path, project);
      await ensureBrief(path, project);
      const record = this.index.find(id);
      // Much may have happened during the awaits: a save, a removal or a move to another folder.
      // What was read is then out of date and must not replace the record.
      if (this.#saveCount(id) !== saves || record?.path !== path) return;
      const name = workspaceDisplayName(found.name) || record.name;
      const read = { ...found, id, name };
      if (name === record.name && JSON.stringify(read) === JSON.stringify(record.project)) return;
      if (name !== record.name) this.chats.searchesChanged();
      // updatedAt stays, unlike in saveProject.
      this.index.change(id, now => ({ ...now, name, project: read }));
      await this.index.persist();
      this.index.emit();
    } catch {
      // The next look at the folder tries again.
    }
  }

  async relocate(id: string, folder: string): Promise<WorkspaceSummary> {
    const path = await folderPath(folder);
    // Two projects in one folder would write the same manifest. Choosing the folder that the
    // project already has is allowed.
    const other = this.index.records.find(record => record.path === path && record.id !== id);
    if (other) throw new UserFacingError(tr('"{name}" already works in that folder.', { name: other.name }));
    this.index.record(id);
    this.index.change(id, record => ({ ...record, path, updatedAt: Date.now() }));
    await this.index.persist();
    // That path was relative to the old folder.
    this.#recovered.delete(id);
    this.folders.relocated(this.index.record(id));
    this.index.emit();
    return this.summary(id);
  }

  /** Folder and files stay; its chats go. */
  async remove(id: string): Promise<void> {
    this.folders.forget(id);
    this.files.invalidate(id);
    this.#readOnly.delete(id);
    this.#recovered.delete(id);
    this.index.remove(id);
    this.chats.searchesChanged();
    await this.index.persist();
    // The id becomes part of a path that is deleted with all below it; one such as ".." doesn't
    // match. The list is saved first, so a failed save leaves the chats' files in place.
    if (SAFE_ID.test(id)) await rm(this.index.storeDir(id), { recursive: true, force: true });
    this.index.emit();
  }

  /** The absolute path of one in the project. */
  inside(id: string, path: string): string {
    // Takes relative and absolute paths. With the root /p, "a/../b" gives /p/b and "/p/b" stays,
    // while "../x" and "/etc" throw. The root itself passes, and nothing needs to exist there.
    const { path: root } = this.index.record(id);
    const full = resolve(root, path);
    if (full !== root && !isBelow(root, full))
      throw new UserFacingError(tr('{path} is outside the project folder.', { path }));
    return full;
  }

  relPath(id: string, path: string): string {
    return relative(this.index.record(id).path, this.inside(id, path)).split(sep).join('/');
  }

  close(): void {
    this.files.close();
    this.folders.close();
  }

  /**
   * Call close first, as this waits only for work already begun.
   */
  async settled(): Promise<void> {
    await this.#manifests.allIdle();
    await this.folders.settled();
  }
}

/**
 * Only `one` is trimmed, so "/b/c/" matches "b/c"; `other` has to come from relPath.
 */
const samePath = (one: string, other: string) => one.replace(/^\/+|\/+$/g, '') === other;

/**
 * Strictly below: "/a" doesn't hold itself, nor "/a 2/x", which a comparison of beginnings would
 * let through. A name such as "..x" is fine, hence the separator after the dots. Between two
 * drives on Windows, relative gives an absolute path.
 */
function isBelow(folder: string, path: string): boolean {
  const below = relative(folder, path);
  return below !== '' && below !== '..' && !below.startsWith(`..${sep}`) && !isAbsolute(below);
}

export const projectsFolder = (): string =>
  process.env.KESTRO_DESKTOP_WORKSPACES_DIR ?? join(homedir(), 'Documents', 'kestro Projects');

async function folderPath(folder: string): Promise<string> {
  // Rejects if nothing is there.
  const path = await realpath(folder);
  if (!(await stat(path)).isDirectory()) throw new UserFacingError(tr('{path} is not a folder.', { path }));
  return path;
}

/** The first of "Name", "Name 2", "Name 3" … that isn't there yet. */
async function newFolder(parent: string, name: string) {
  for (let count = 1; ; count++) {
    const suffix = count === 1 ? '' : ` ${count}`;
    const folder = join(parent, `${name}${suffix}`);
    try {
      // Without `recursive`, mkdir fails on a folder that exists, so looking and claiming are one
      // step and two calls can't get the same folder.
      await mkdir(folder);
      return { folder, suffix };
    } catch (error) {
      // Any other failure would come back for each number, and the loop would never end.
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}

async function makeRoleFolders(folder: string): Promise<void> {
  // Roles without a folder of their own are passed over. A folder that exists makes this fail, so
  // callers hand in an empty one.
  for (const { folder: name } of FILE_ROLES) if (name) await mkdir(join(folder, name));
}
