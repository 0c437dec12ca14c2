// Where files go that a person removes from a project, so that one click brings them back. The system's own Trash takes
// no entry back; it gets what lies here when the application starts the next time.
import { randomUUID } from 'node:crypto';
import { cp, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { exists } from '#main/files/recent/same-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const place = 'place.json';

export class AppTrash {
  readonly #folder: string;
  readonly #toSystemTrash: (path: string) => Promise<void>;

  constructor(folder: string, toSystemTrash: (path: string) => Promise<void>) {
    this.#folder = folder;
    this.#toSystemTrash = toSystemTrash;
  }

  /** Answers the token that brings the entry back. */
  async trash(path: string): Promise<string> {
    const token = randomUUID();
    const folder = join(this.#folder, token);
    await mkdir(folder, { recursive: true });
    await writeFile(join(folder, place), JSON.stringify(path));
    await mkdir(join(folder, 'entry'));
    await moveAnywhere(path, join(folder, 'entry', basename(path)));
    return token;
  }

  /** Answers where the entry is again. */
  async restore(token: string): Promise<string> {
    const folder = join(this.#folder, basename(token));
    const path = JSON.parse(await readFile(join(folder, place), 'utf8')) as string;
    if (await exists(path))
      throw new UserFacingError(tr('"{name}" already exists there.', { name: basename(path) }));
    await mkdir(dirname(path), { recursive: true });
    await moveAnywhere(join(folder, 'entry', basename(path)), path);
    await rm(folder, { recursive: true });
    return path;
  }

  /** What the system's Trash doesn't take stays here. */
  async clear(): Promise<void> {
    for (const token of await readdir(this.#folder).catch(() => [])) {
      const entries = join(this.#folder, token, 'entry');
      for (const name of await readdir(entries).catch(() => []))
        await this.#toSystemTrash(join(entries, name));
      await rm(join(this.#folder, token), { recursive: true });
    }
  }
}

/** Also to another disk: there the copy is whole before the original goes. */
async function moveAnywhere(from: string, to: string): Promise<void> {
  try {
    await rename(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error;
    await cp(from, to, { recursive: true, preserveTimestamps: true, errorOnExist: true, force: false });
    await rm(from, { recursive: true });
  }
}
