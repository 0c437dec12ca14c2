// Movies come in pieces: they may be longer than one message, or the memory of the main process, can hold. The file takes
// its place when it is whole.
import { randomUUID } from 'node:crypto';
import { appendFile, mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { copyAtomically } from '#main/files/atomic/write.ts';
import type { ExportAnswer, MoviePiece } from '#shared/channels/export.ts';
import type { WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { movieFolderPrefix } from './leftovers.ts';
import { type ExportTargets, refused } from './targets.ts';

interface BegunMovie {
  readonly window: WindowId;
  readonly path: string;
  readonly folder: string;
}

export class Movies {
  readonly #targets: Pick<ExportTargets, 'take'>;
  readonly #dataFolder: string;
  /** By the token of the chosen file. */
  readonly #begun = new Map<string, BegunMovie>();

  constructor(targets: Pick<ExportTargets, 'take'>, dataFolder: string) {
    this.#targets = targets;
    this.#dataFolder = dataFolder;
  }

  /** The page sends a piece when the one before it was answered. */
  async write(window: WindowId, { token, piece, isLast }: MoviePiece): Promise<ExportAnswer> {
    const movie = this.#begun.get(token) ?? (await this.#begin(window, token));
    if (!movie) return refused(tr('No file was chosen for this movie.'));
    const { path, folder } = movie;
    const collected = join(folder, 'movie');
    let isOver = isLast;
    try {
      await appendFile(collected, piece);
      if (isLast) await copyAtomically(collected, path);
      return { ok: true, filePath: path };
    } catch (error) {
      isOver = true;
      throw error;
    } finally {
      if (isOver) await this.#drop(token);
    }
  }

  async #begin(window: WindowId, token: string): Promise<BegunMovie | undefined> {
    const path = this.#targets.take(token, 'movie');
    if (path === undefined) return undefined;
    const folder = join(this.#dataFolder, movieFolderPrefix + randomUUID());
    await mkdir(folder, { mode: 0o700 });
    const movie = { window, path, folder };
    this.#begun.set(token, movie);
    return movie;
  }

  async #drop(token: string): Promise<void> {
    const movie = this.#begun.get(token);
    this.#begun.delete(token);
    if (movie) await rm(movie.folder, { recursive: true, force: true });
  }

  /** Nobody sends the rest of what its page began. */
  pageLeft(window: WindowId): void {
    for (const [token, movie] of this.#begun)
      if (movie.window === window) this.#drop(token).catch(error => console.warn('[export]', error));
  }
}
