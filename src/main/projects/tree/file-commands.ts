// What a person does with the files of a project: never over an existing one, and never while an agent works on it.
import { link, mkdir, realpath, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, extname, join, relative, sep } from 'node:path';
import { renamedName } from '#main/documents/renaming/renaming.ts';
import { copyAtomically, writeAtomically } from '#main/files/atomic/write.ts';
import { refuseWhileAgentEdits } from '#main/files/file-locks.ts';
import { freePath } from '#main/files/free-path.ts';
import { exists, namesSameFile } from '#main/files/recent/same-file.ts';
import { TurnHistory } from '#main/projects/history/turn-history.ts';
import type { WorkspaceManager } from '#main/projects/list/workspace-manager.ts';
import { movedKeys } from '#shared/agent/project-files.ts';
import {
  NEW_ENTRY_KINDS,
  type NewEntryKind,
  type ProjectManifest,
  type TreeNode,
} from '#shared/agent/projects.ts';
import { UserFacingError } from '#types/errors.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import type { AppTrash } from './app-trash.ts';
import { nodesIn } from './tree.ts';

/**
 * Carries out what is done to the entries of a project: creating, renaming, moving, trashing,
 * restoring and importing. Paths that come with a project id pass through `workspaces.inside`
 * before the disk is touched, and the manifest is changed only after the disk has been. Renames
 * and moves end in one shared step, in which the host follows the move first, then the turn
 * history, then the marks in the manifest. Trashing takes marks out of the manifest and holds them
 * in memory under the Trash's token, from where restoring merges them back.
 */
export interface FileCommandsHost {
  readonly workspaces: WorkspaceManager;
  readonly trash: AppTrash;
  readonly blank: (kind: OfficeKind) => Promise<Uint8Array>;
  /** Open documents, recovery copies and recent files follow. */
  readonly followMove: (from: string, to: string) => Promise<void>;
}

const existsError = (name: string) => new UserFacingError(tr('"{name}" already exists.', { name }));
const existsThere = (name: string) => new UserFacingError(tr('"{name}" already exists there.', { name }));

export class FileCommands {
  readonly #host: FileCommandsHost;
  /** Of what lies in the Trash, by its token. */
  readonly #lostMarks = new Map<
    string,
    Pick<ProjectManifest, 'roleOverrides' | 'template'> & { readonly id: string }
  >();

  constructor(host: FileCommandsHost) {
    this.#host = host;
  }

  /** One level, so that a large project shows at once. */
  async folder(id: string, path: string): Promise<readonly TreeNode[]> {
    const { workspaces } = this.#host;
    const folder = workspaces.inside(id, path);
    try {
      return await nodesIn(folder, workspaces.relPath(id, folder));
    } catch {
      // The listing may have failed because the whole project folder is gone or locked. The check
      // runs on its own and updates the project's marks, while the pane gets an empty level right
      // away.
      void workspaces.folders.checkFolder(id).catch(() => {});
      return [];
    }
  }

  /** The files whose names and folders answer a typed search best. */
  async find(id: string, query: string): Promise<readonly TreeNode[]> {
    const { workspaces } = this.#host;
    const found = await workspaces.files.find(id, workspaces.index.record(id).path, query, 100);
    return found.map(file => ({ ...file, type: 'file' }));
  }

  /** Where the file lies. Fails for one that is gone, or that a link leads to outside of the project. */
  async fileToOpen(id: string, path: string): Promise<string> {
    const { workspaces } = this.#host;
    const file = workspaces.inside(id, path);
    // Any failure to resolve the path gets the same readable message; the real error stays with it
    // as the cause.
    const real = await realpath(file).catch(cause => {
      const message = tr('“{name}” is no longer in the project.', { name: basename(file) });
      throw new UserFacingError(message, { cause });
    });
    // The first check saw the path as written, this one sees it with links resolved, so a link in
    // the project that leads elsewhere fails here. The resolved path serves only this check: the
    // answer is the path as it appears in the project.
    workspaces.inside(id, real);
    return file;
  }

  /**
   * Makes an entry under a free name and answers its path. An extension that was typed along is
   * taken off and put back by `freePath`, so for the kind `md` both `Plan` and `Plan.md` lead to
   * `Plan.md`.
   */
  async createEntry(id: string, parentDir: string, kind: NewEntryKind, name?: string): Promise<string> {
    // Checked at run time too, because `kind` becomes an extension and part of a regular
    // expression. `Object.hasOwn` also refuses inherited keys such as `toString`.
    if (!Object.hasOwn(NEW_ENTRY_KINDS, kind))
      throw new UserFacingError(tr("This kind of file can't be created here."));
    if (name !== undefined && (typeof name !== 'string' || name.length > 255))
      throw new UserFacingError(tr('Invalid file name.'));
    const { workspaces, blank } = this.#host;
    await workspaces.folders.requireFolder(id);
    const parent = workspaces.inside(id, parentDir);
    const extension = kind === 'folder' ? '' : `.${kind}`;
    // The backslash escapes the first character: `.md` gives the pattern `\.md$`, and a folder,
    // which has no extension, gives `\/$`. Case doesn't matter, so `Plan.MD` loses its ending as
    // well.
    const typed = renamedName(name ?? '', '').replace(new RegExp(`\\${extension || '/'}$`, 'i'), '');
    // When nothing is left of the typed name, or none was given, the default name of the kind is
    // used.
    const target = await freePath(parent, typed || NEW_ENTRY_KINDS[kind], extension);
    if (kind === 'folder') await mkdir(target, { recursive: true });
    else {
      await mkdir(parent, { recursive: true });
      // Text files begin empty; the other kinds need valid content from the start, which the host
      // supplies.
      const bytes = kind === 'md' || kind === 'txt' ? '' : await blank(kind);
      await writeAtomically(target, bytes, { overwrite: false });
    }
    return target;
  }

  /**
   * Changes the name within the same folder. The marks and the history follow only once the disk
   * has the new name, so a failed rename leaves them as they were.
   */
  async renameEntry(id: string, path: string, typed: string): Promise<string> {
    const source = this.#host.workspaces.inside(id, path);
    refuseWhileAgentEdits(source);
    const isFolder = (await stat(source)).isDirectory();
    const name = renamedName(typed, isFolder ? '' : basename(source));
    if (!name) throw new UserFacingError(tr('Enter a name.'));
    const target = join(dirname(source), name);
    // Must come before the check for an existing target, which would otherwise find the entry
    // itself.
    if (target === source) return target;
    if (await exists(target)) {
      // On a disk that ignores case, renaming `report.docx` to `Report.docx` finds the target
      // "taken" by the very same file. That is allowed; where the two names are different files,
      // the error stands.
      const isCaseAlone = target.toLowerCase() === source.toLowerCase();
      if (!isCaseAlone || !(await namesSameFile(source, target))) throw existsError(name);
      // A plain rename, since making a link would fail here: the name already exists, as the file
      // itself.
      await rename(source, target);
    } else await moveWithoutReplacing(source, target, isFolder, existsError(name));
    await this.#moved(id, source, target);
    return target;
  }

  async moveEntry(id: string, path: string, targetDir: string): Promise<string> {
    const { workspaces } = this.#host;
    await workspaces.folders.requireFolder(id);
    const source = workspaces.inside(id, path);
    refuseWhileAgentEdits(source);
    const folder = workspaces.inside(id, targetDir);
    if (source === workspaces.index.record(id).path)
      throw new UserFacingError(tr("The project folder can't be moved."));
    if (!(await stat(folder)).isDirectory()) throw new UserFacingError(tr('Drop it on a folder.'));
    // The separators at the end keep siblings apart: `/p/ab/` doesn't begin with `/p/a/`, so `a`
    // may go into `ab`, while `/p/a/b/` and `/p/a/` itself are refused.
    if (`${folder}${sep}`.startsWith(`${source}${sep}`))
      throw new UserFacingError(tr("A folder can't be moved into itself."));
    const target = join(folder, basename(source));
    // Dropped on the folder where it already lies: nothing to do, and no error about a name that
    // is its own.
    if (target === source) return target;
    const taken = existsThere(basename(source));
    if (await exists(target)) throw taken;
    await moveWithoutReplacing(source, target, (await stat(source)).isDirectory(), taken);
    await this.#moved(id, source, target);
    return target;
  }

  /** Answers the token by which `restoreEntry` brings it back. */
  async trashEntry(id: string, path: string): Promise<string> {
    const { workspaces, trash } = this.#host;
    const source = workspaces.inside(id, path);
    const { path: root, project } = workspaces.index.record(id);
    if (source === root) throw new UserFacingError(tr('Remove the project instead.'));
    refuseWhileAgentEdits(source);
    // First the disk: when this fails, the manifest still has all its marks.
    const token = await trash.trash(source);
    const key = workspaces.relPath(id, source);
    // Covers the entry and, for a folder, all below it: `a/b` matches `a/b/c.md` but not
    // `a/bc.md`.
    const isGone = (other: string) => other === key || other.startsWith(`${key}/`);
    // Overrides with the role `source` stay in the manifest even when their file goes. `groupBy`
    // leaves out a group without members, hence the defaults.
    const { gone = [], kept = [] } = Object.groupBy(Object.entries(project.roleOverrides), ([other, role]) =>
      role !== 'source' && isGone(other) ? 'gone' : 'kept',
    );
    const isTemplate = project.template !== null && isGone(project.template);
    // The key is the token that also names the folder in the Trash, so one token brings back both
    // the entry and its marks.
    this.#lostMarks.set(token, {
      id,
      roleOverrides: Object.fromEntries(gone),
      template: isTemplate ? project.template : null,
    });
    await this.#saveChanged(id, {
      ...project,
      roleOverrides: Object.fromEntries(kept),
      ...(isTemplate && { template: null }),
    });
    return token;
  }

  /** With the marks that it had. */
  async restoreEntry(token: string): Promise<string> {
    // Comes before the marks are taken from the map: if the old place is occupied this throws, and
    // a later try still finds them.
    const path = await this.#host.trash.restore(token);
    const marks = this.#lostMarks.get(token);
    this.#lostMarks.delete(token);
    // The project may have been removed in the meantime; then the entry comes back without marks.
    const project = marks && this.#host.workspaces.index.find(marks.id)?.project;
    // What was set since then wins: kept overrides are spread first, and the old template returns
    // only if there is none now.
    if (project)
      await this.#saveChanged(marks.id, {
        ...project,
        roleOverrides: { ...marks.roleOverrides, ...project.roleOverrides },
        template: project.template ?? marks.template,
      });
    return path;
  }

  /** Files from elsewhere are copied; answers where they are now. */
  async importFiles(id: string, targetDir: string, paths: readonly string[]): Promise<readonly string[]> {
    const { workspaces } = this.#host;
    await workspaces.folders.requireFolder(id);
    const folder = workspaces.inside(id, targetDir);
    await mkdir(folder, { recursive: true });
    const written: string[] = [];
    for (const path of paths) {
      const file = await stat(path).catch(() => undefined);
      // Folders, missing files and files already lying right in the target are passed over, so the
      // answer can be shorter than `paths`.
      if (!file?.isFile() || dirname(path) === folder) continue;
      const extension = extname(path);
      // Asked anew for each file after the one before was written, so two files with the same name
      // from different folders don't meet.
      const target = await freePath(folder, basename(path, extension), extension);
      await copyAtomically(path, target, { overwrite: false });
      written.push(target);
    }
    return written;
  }

  /** A file that came without a path. */
  async addFile(id: string, targetDir: string, name: string, bytes: Uint8Array): Promise<string> {
    const { workspaces } = this.#host;
    await workspaces.folders.requireFolder(id);
    const folder = workspaces.inside(id, targetDir);
    // If the cleaned name is empty, the default name for a text file steps in, without an
    // extension of its own being added here.
    const safe = renamedName(name, '') || NEW_ENTRY_KINDS.txt;
    const extension = extname(safe);
    const target = await freePath(folder, basename(safe, extension), extension);
    await writeAtomically(target, bytes, { overwrite: false });
    return target;
  }

  async #moved(id: string, from: string, to: string): Promise<void> {
    await this.#host.followMove(from, to);
    await this.movedEntry(id, from, to);
  }

  /** The marks of a file go along with it, and so does what turns did to it. */
  readonly movedEntry = async (id: string, from: string, to: string): Promise<void> => {
    const { path: root } = this.#host.workspaces.index.record(id);
    const [source, target] = pathsIn(root, from, to);
    // An empty source is the project folder itself, which has no key in the manifest.
    if (!source || source === target) return;
    const turns = join(this.#host.workspaces.index.storeDir(id), 'turns');
    // A history that can't be updated costs only the undo of earlier turns; the marks are still
    // moved.
    await new TurnHistory(root, turns)
      .moved(source, target)
      .catch(error => console.warn('[workspaces] Undo of earlier turns misses a moved file:', error));
    await this.movedMarks(id, from, to);
  };

  readonly movedMarks = async (id: string, from: string, to: string): Promise<void> => {
    const { path: root, project } = this.#host.workspaces.index.record(id);
    const [source, target] = pathsIn(root, from, to);
    if (!source || source === target) return;
    // Works on records keyed by path. The template is a single path, so below it is wrapped as a
    // record with one key and the key read back; null stays null.
    const moved = <Value>(marks: Readonly<Record<string, Value>>) => movedKeys(marks, source, target);
    const [template = null] =
      project.template === null ? [] : Object.keys(moved({ [project.template]: true }));
    await this.#saveChanged(id, {
      ...project,
      roleOverrides: moved(project.roleOverrides),
      clientFacing: moved(project.clientFacing),
      template,
    });
  };

  /**
   * Saves only a real difference, so moving a file without marks writes nothing. The comparison is
   * by JSON text, where the order of keys counts too.
   */
  async #saveChanged(id: string, project: ProjectManifest): Promise<void> {
    const { workspaces } = this.#host;
    if (JSON.stringify(project) !== JSON.stringify(workspaces.index.record(id).project))
      await workspaces.saveProject(id, project);
  }
}

/** A link fails when something appeared there just now; a rename would replace it. */
async function moveWithoutReplacing(
  from: string,
  to: string,
  isFolder: boolean,
  taken: UserFacingError,
): Promise<void> {
  // Folders can't be hard-linked, so they are renamed; the callers have looked for an existing
  // target beforehand.
  if (isFolder) return rename(from, to);
  try {
    await link(from, to);
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException;
    if (code === 'EEXIST') throw taken;
    // Some file systems have no hard links. There a second look and a rename take their place;
    // other errors go to the caller.
    if (!/^(?:EPERM|ENOTSUP|EOPNOTSUPP)$/.test(code)) throw error;
    if (await exists(to)) throw taken;
    return rename(from, to);
  }
  // Until here the file has both names, so its content is never without one.
  await rm(from);
}

/**
 * Keys in the manifest are relative and use `/` on every system: with the root `/p`, `/p/a/b.md`
 * becomes `a/b.md`, and the root itself becomes an empty string.
 */
const pathsIn = (root: string, from: string, to: string): readonly [string, string] => {
  const inProject = (path: string) => relative(root, path).split(sep).join('/');
  return [inProject(from), inProject(to)];
};
