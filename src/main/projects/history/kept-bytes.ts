// The bytes of files as they were before a turn, each content once.
import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { copyFile, mkdir, open, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { digestOfFile } from './file-states.ts';

export class KeptBytes {
  readonly folder: string;

  constructor(folder: string) {
    this.folder = folder;
  }

  /** Where the bytes with that digest lie. */
  pathOf(hash: string): string {
    return join(this.folder, hash);
  }

  /** Keeps a copy of the file, which survives a power cut; answers its digest. */
  async keep(path: string): Promise<string> {
    await mkdir(this.folder, { recursive: true });
    const copy = join(this.folder, `new-${randomUUID()}`);
    try {
      await copyFile(path, copy, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE);
      // The copy counts: the file itself may change meanwhile.
      const hash = await digestOfFile(copy);
      const file = await open(copy, 'r+');
      await file.sync().finally(() => file.close());
      await rename(copy, this.pathOf(hash));
      return hash;
    } finally {
      await rm(copy, { force: true });
    }
  }
}
