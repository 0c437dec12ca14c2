// Says whether a turn may write a path, and takes the path for it: its first state is kept before anything is written.
import { lstat, readdir } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import type { WriteGuard } from '#main/agent/tools/contract/turn.ts';
import { type FileLocks, fileLocks } from '#main/files/file-locks.ts';
import { isIgnoredName, roleOf } from '#shared/agent/project-files.ts';
import { diskRelative, liesInside, realTarget } from './project-paths.ts';

export interface GuardedProject {
  readonly root: string;
  readonly roleOverrides: Readonly<Record<string, string>>;
  /** The application's own folders, should they lie in the project. */
  readonly ownFolders: readonly string[];
}

/** Keeps how a file is, or all files of a folder, before the turn changes them. Comes with each claim. */
export type OnClaim = (projectPath: string) => Promise<void>;

interface Found {
  /** Where the path really leads. */
  readonly real: string;
  readonly projectPath: string;
}

export class TurnGuard implements WriteGuard {
  readonly #project: GuardedProject;
  readonly #onClaim: OnClaim;
  readonly #locks: FileLocks;
  #hasEnded = false;

  constructor(project: GuardedProject, onClaim: OnClaim, locks = fileLocks) {
    this.#project = project;
    this.#onClaim = onClaim;
    this.#locks = locks;
  }

  async check(absolute: string, { recursive = false, claim = true } = {}): Promise<void> {
    const found = await this.#find(absolute);
    await this.#refuseProtected(found, recursive);
    if (this.#hasEnded) throw new Error('The task has ended: nothing is written any longer.');
    if (this.#locks.isTaken(found.real, this)) throw takenByOthers(found.projectPath);
    if (!claim) return;
    if (!this.#locks.take(found.real, this)) throw takenByOthers(found.projectPath);
    await this.#onClaim(found.projectPath);
  }

  async checkRead(absolute: string): Promise<void> {
    const { root } = this.#project;
    const real = await realTarget(absolute);
    if (real === root) return;
    const projectPath = await diskRelative(root, real, isIgnoredName);
    const shown = relative(root, absolute).split(sep).join('/');
    if (projectPath === null)
      throw new Error(`${shown} is hidden, and not one of the project's files: the agent doesn't read it.`);
    if (this.#ownInProject().some(folder => liesInside(folder, real)))
      throw new Error(`${projectPath} belongs to the application and can't be read.`);
  }

  /** By which name the project knows the file to which the path leads. */
  async nameOf(absolute: string): Promise<string> {
    return (await this.#find(absolute)).projectPath;
  }

  /** The turn is over: a tool that still runs writes nothing any more. */
  close(): void {
    this.#hasEnded = true;
  }

  /** Others may have its files. */
  end(): void {
    this.close();
    this.#locks.freeAll(this);
  }

  async #find(absolute: string): Promise<Found> {
    const { root } = this.#project;
    const real = await realTarget(absolute);
    const projectPath = await diskRelative(root, real, isIgnoredName);
    if (projectPath !== null) return { real, projectPath };
    const shown = relative(root, absolute).split(sep).join('/') || 'The project folder';
    throw new Error(`${shown} is not a file of the project that can be changed.`);
  }

  async #refuseProtected({ real, projectPath }: Found, recursive: boolean): Promise<void> {
    if (
      this.#ownInProject().some(folder => liesInside(folder, real) || (recursive && liesInside(real, folder)))
    )
      throw new Error(`${projectPath} belongs to the application and can't be changed.`);
    await this.#refuseFile(real, projectPath);
    if (recursive) await this.#refuseBelow(real, projectPath);
  }

  /** A project may itself lie in the application's folder: only what lies in the project is meant. */
  #ownInProject(): readonly string[] {
    const { root, ownFolders } = this.#project;
    return ownFolders.filter(folder => liesInside(root, folder));
  }

  async #refuseFile(real: string, projectPath: string): Promise<void> {
    if (roleOf(projectPath, this.#project.roleOverrides) === 'source')
      throw new Error(`${projectPath} is source material and stays as it is. Write to another file.`);
    const file = await lstat(real).catch(() => undefined);
    if (file?.isFile() && file.nlink > 1)
      throw new Error(`${projectPath} is one file under several names. Make a copy and change that.`);
  }

  async #refuseBelow(real: string, projectPath: string): Promise<void> {
    const entries = await readdir(real, { withFileTypes: true }).catch(() => []);
    for (const entry of entries) {
      const [path, below] = [join(real, entry.name), `${projectPath}/${entry.name}`];
      if (entry.name === '.kestro') throw new Error(`${projectPath} holds a project of its own.`);
      if (isIgnoredName(entry.name)) continue;
      await this.#refuseFile(path, below);
      if (entry.isDirectory()) await this.#refuseBelow(path, below);
    }
  }
}

const takenByOthers = (projectPath: string) =>
  new Error(`Another task is working on ${projectPath}. Try again when it is done.`);
