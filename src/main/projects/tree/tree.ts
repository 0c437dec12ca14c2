// A folder of a project as the Files pane shows it.
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isIgnoredName } from '#shared/agent/project-files.ts';
import type { TreeNode } from '#shared/agent/projects.ts';

const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/**
 * What lies right in it, folders first: a large project shows at once, and the rest is read as it is opened. Links are
 * neither shown nor followed. Fails when the folder can't be listed.
 */
export async function nodesIn(folder: string, relPath: string): Promise<readonly TreeNode[]> {
  const entries = await readdir(folder, { withFileTypes: true });
  return entries
    .filter(entry => !isIgnoredName(entry.name) && (entry.isDirectory() || entry.isFile()))
    .map(
      (entry): TreeNode => ({
        name: entry.name,
        path: join(folder, entry.name),
        relPath: relPath ? `${relPath}/${entry.name}` : entry.name,
        type: entry.isDirectory() ? 'dir' : 'file',
      }),
    )
    .sort((one, other) =>
      one.type === other.type ? compare(one.name, other.name) : one.type === 'dir' ? -1 : 1,
    );
}
