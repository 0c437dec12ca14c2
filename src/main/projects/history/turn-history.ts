// The turns of one project, as far as its files go: how each file was before a turn first took it, and how the turn
// left it. A turn has a file of first states, and one of last states once it has ended.
import { randomBytes } from 'node:crypto';
import { mkdir, readdir, readFile, rm, rmdir, stat } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { confinedPath } from '#main/guards/path-security.ts';
import { isIgnoredName, movedKeys } from '#shared/agent/project-files.ts';
import { Turns } from '#shared/turns.ts';
import { type FileState, type FileStates, isFileStates, stateOf } from './file-states.ts';
import { KeptBytes } from './kept-bytes.ts';

/** `left` holds what the turn wrote so far, for a turn that never came to its end; `folders` those that it made. */
type Marker = 'left' | 'end' | 'undone' | 'folders';

const manifestName = /^([a-z0-9]+)-[a-z0-9]+\.json$/;

/** Begins with the time at which the turn started. */
export const newTurnId = (now = Date.now()): string =>
  `${now.toString(36)}-${randomBytes(5).toString('hex')}`;

export class TurnHistory {
  readonly #root: string;
  readonly #folder: string;
  readonly kept: KeptBytes;
  readonly #turns = new Turns();

  /** `folder` belongs to the history alone. */
  constructor(root: string, folder: string) {
    this.#root = root;
    this.#folder = folder;
    this.kept = new KeptBytes(join(folder, 'files'));
  }

  pathOf(projectPath: string): string {
    return confinedPath(this.#root, projectPath);
  }

  /** How a file is now. */
  current(projectPath: string): Promise<FileState> {
    return stateOf(this.pathOf(projectPath));
  }

  /** The same, and its bytes are kept. */
  original(projectPath: string): Promise<FileState> {
    return stateOf(this.pathOf(projectPath), path => this.kept.keep(path));
  }

  /** A file, or each file of a folder, as it is now; with its bytes. */
  async originalsIn(projectPath: string): Promise<FileStates> {
    const found = await stat(this.pathOf(projectPath)).catch(() => undefined);
    if (!found) return {};
    const paths = found.isDirectory() ? await this.filesIn(projectPath) : [projectPath];
    const states: Record<string, FileState> = {};
    for (const path of paths) states[path] = await this.original(path);
    return states;
  }

  /** The files below a folder; links are neither followed nor told. */
  async filesIn(projectFolder: string): Promise<readonly string[]> {
    const entries = await readdir(this.pathOf(projectFolder), { withFileTypes: true }).catch(() => []);
    const files: string[] = [];
    for (const entry of entries) {
      const path = `${projectFolder}/${entry.name}`;
      if (isIgnoredName(entry.name)) continue;
      if (entry.isDirectory()) files.push(...(await this.filesIn(path)));
      else if (entry.isFile()) files.push(path);
    }
    return files;
  }

  /** Notes how files were before the turn changed them. */
  record(turn: string, states: FileStates): Promise<void> {
    return this.#add(`${turn}.json`, states);
  }

  /** Notes how the turn left files for now. */
  recordLeft(turn: string, states: FileStates): Promise<void> {
    return this.#add(this.#markerName(turn, 'left'), states);
  }

  /** Notes which folders around a new file aren't there yet: the turn is about to make them. */
  async recordFoldersAround(turn: string, projectPath: string): Promise<void> {
    const missing: Record<string, null> = {};
    for (let folder = posix.dirname(projectPath); folder !== '.'; folder = posix.dirname(folder)) {
      if (await stat(this.pathOf(folder)).catch(() => undefined)) break;
      missing[folder] = null;
    }
    await this.#add(this.#markerName(turn, 'folders'), missing);
  }

  /** The folders that the turn made go again, unless something lies in them. */
  async removeFoldersOf(turn: string): Promise<void> {
    const folders = Object.keys((await this.#read(this.#markerName(turn, 'folders'))) ?? {});
    for (const folder of folders.sort().reverse()) await rmdir(this.pathOf(folder)).catch(() => undefined);
  }

  #add(name: string, states: FileStates): Promise<void> {
    return this.#turns.run('manifests', async () => {
      if (Object.keys(states).length > 0) await this.#write(name, { ...(await this.#read(name)), ...states });
    });
  }

  async firstStates(turn: string): Promise<FileStates> {
    return (await this.#read(`${turn}.json`)) ?? {};
  }

  /** How the turn left its files; what is known of it where it never came to its end. */
  async lastStates(turn: string): Promise<FileStates> {
    const end = await this.#read(this.#markerName(turn, 'end'));
    return end ?? (await this.#read(this.#markerName(turn, 'left'))) ?? {};
  }

  /** The turn has ended, and left its files so. */
  end(turn: string, states: FileStates): Promise<void> {
    return this.#write(this.#markerName(turn, 'end'), states);
  }

  markUndone(turn: string): Promise<void> {
    return this.#write(this.#markerName(turn, 'undone'), {});
  }

  /** The person renamed or moved a file or folder: what turns did to it can be taken back where it is now. */
  moved(from: string, to: string): Promise<void> {
    const isMoved = (path: string) => path === from || path.startsWith(`${from}/`);
    return this.#turns.run('manifests', async () => {
      const names = await readdir(this.#folder).catch((): string[] => []);
      for (const name of names.filter(each => each.endsWith('.json'))) {
        const states = await this.#read(name);
        if (states && Object.keys(states).some(isMoved)) await this.#write(name, movedKeys(states, from, to));
      }
    });
  }

  /** The turn can't be taken back any more. */
  async forget(turn: string): Promise<void> {
    const markers = (['left', 'end', 'undone', 'folders'] as const).map(marker =>
      this.#markerName(turn, marker),
    );
    for (const name of [...markers, `${turn}.json`]) await rm(join(this.#folder, name), { force: true });
  }

  /**
   * Of a turn that was undone: the files that turns since then took, each with the states in which those left it.
   * Nothing can be said of a file while one of them still runs.
   */
  async claimedSince(turn: string): Promise<ReadonlyMap<string, readonly FileState[] | 'running'>> {
    const later = new Map<string, FileState[] | 'running'>();
    const undone = await stat(join(this.#folder, this.#markerName(turn, 'undone'))).catch(() => undefined);
    if (!undone) return later;
    for (const other of await this.turnsSince(Math.floor(undone.mtimeMs))) {
      if (other === turn) continue;
      const end = await this.#read(this.#markerName(other, 'end'));
      for (const path of Object.keys(await this.firstStates(other))) {
        const states = later.get(path) ?? [];
        if (!end || states === 'running') later.set(path, 'running');
        else later.set(path, [...states, end[path] ?? null]);
      }
    }
    return later;
  }

  /** The turns that started at that time or later. */
  async turnsSince(time: number): Promise<readonly string[]> {
    const names = await readdir(this.#folder).catch((): string[] => []);
    return names.flatMap(name => {
      const start = manifestName.exec(name)?.[1];
      return start !== undefined && Number.parseInt(start, 36) >= time ? [name.slice(0, -5)] : [];
    });
  }

  readonly #markerName = (turn: string, marker: Marker) => `${turn}.${marker}.json`;

  /** A file that is missing or damaged says nothing. */
  async #read(name: string): Promise<FileStates | undefined> {
    try {
      const states: unknown = JSON.parse(await readFile(join(this.#folder, name), 'utf8'));
      return isFileStates(states) ? states : undefined;
    } catch {
      return undefined;
    }
  }

  async #write(name: string, states: FileStates): Promise<void> {
    await mkdir(this.#folder, { recursive: true });
    await writeAtomically(join(this.#folder, name), JSON.stringify(states));
  }
}
