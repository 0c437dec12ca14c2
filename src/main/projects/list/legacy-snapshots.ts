// Earlier versions kept whole copies of projects, which nothing reads any more.
import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { SAFE_ID } from './records.ts';

const left = ['blobs', 'checkpoints', 'versions.json', 'scan-cache.json'];

/** What can't be removed stays until the next start. */
export async function removeLegacySnapshots(dataFolder: string): Promise<void> {
  const folder = join(dataFolder, 'workspaces');
  for (const id of await readdir(folder).catch(() => [] as string[])) {
    if (!SAFE_ID.test(id)) continue;
    for (const name of left)
      await rm(join(folder, id, name), { recursive: true, force: true }).catch(() => {});
  }
}
