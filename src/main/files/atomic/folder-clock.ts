// The time as a folder's own file system tells it: on a shared folder, file times are those of another machine.
import { randomUUID } from 'node:crypto';
import { open, rm } from 'node:fs/promises';
import { join } from 'node:path';

/** Milliseconds since 1970, or nothing where the folder takes no file. */
export async function folderNow(folder: string): Promise<number | null> {
  const path = join(folder, `.kestro-clock-${randomUUID()}`);
  try {
    const file = await open(path, 'wx');
    try {
      await file.write('t');
      return (await file.stat()).mtimeMs;
    } finally {
      await file.close();
      await rm(path);
    }
  } catch {
    return null;
  }
}
