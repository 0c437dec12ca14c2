// The films and sounds that people put on slides, until their presentations are saved with them: files of their own, by
// names that only this application gives.
import { randomUUID } from 'node:crypto';
import { constants, readFileSync, rmSync } from 'node:fs';
import { appendFile, copyFile, mkdir, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { lowerExtension } from '#main/files/picked/file-types.ts';

const ownName = /^[\da-f-]{36}\.[a-z\d]{1,8}$/;

export class KeptClips {
  readonly #folder: string;

  /** Edits of an earlier run are saved or gone, and so are their clips. */
  constructor(folder: string) {
    this.#folder = folder;
    rmSync(folder, { recursive: true, force: true });
  }

  /** Copies a file, which takes no room where the disk can share it. */
  async copy(path: string): Promise<string> {
    const name = await this.#newName(path);
    await copyFile(path, this.pathOf(name), constants.COPYFILE_FICLONE);
    return name;
  }

  /** Begins a clip with its first piece, or puts another piece behind those of `name`; answers how large it is now. */
  async add(
    fileName: string,
    piece: Uint8Array,
    name?: string,
  ): Promise<{ readonly name: string; readonly size: number }> {
    const kept = name ?? (await this.#newName(fileName));
    await appendFile(this.pathOf(kept), piece);
    return { name: kept, size: (await stat(this.pathOf(kept))).size };
  }

  drop(name: string): void {
    rmSync(this.pathOf(name), { force: true });
  }

  /** Fails for names that weren't given here. */
  pathOf(name: string): string {
    return keptClipPath(this.#folder, name);
  }

  async #newName(path: string): Promise<string> {
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    return `${randomUUID()}${lowerExtension(basename(path))}`;
  }
}

function keptClipPath(folder: string, name: string): string {
  if (!ownName.test(name)) throw new Error('There is no such clip');
  return join(folder, name);
}

/** For threads that apply edits. */
export const readKeptClip =
  (folder: string) =>
  (name: string): Uint8Array => {
    const { buffer, byteOffset, length } = readFileSync(keptClipPath(folder, name));
    // Stretches of a buffer would share its memory, which goes along when one is sent.
    return new Uint8Array(buffer, byteOffset, length);
  };
