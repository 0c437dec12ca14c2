// Goes through a folder, one path at a time.
import { readdir } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { isIgnoredName } from '#shared/agent/project-files.ts';

/** A folder comes with a separator at its end, and right after it all that it holds. Links are told, not followed. */
export async function* walk(folder: string): AsyncGenerator<string> {
  for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
    if (isIgnoredName(entry.name)) continue;
    const path = join(folder, entry.name);
    if (!entry.isDirectory()) yield path;
    else {
      yield path + sep;
      yield* walk(path);
    }
  }
}
