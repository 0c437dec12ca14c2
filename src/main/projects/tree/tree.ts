// A project's folder as the Files pane shows it.
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isIgnoredName } from '#shared/project-files.ts';
import type { TreeNode } from '#shared/projects.ts';

const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** Folders first. Those at the last level come without what is in them. Fails when `folder` can't be listed. */
export async function treeOf(folder: string, relPath = '', levels = 9): Promise<readonly TreeNode[]> {
  const entries = (await readdir(folder, { withFileTypes: true })).filter(
    entry => !isIgnoredName(entry.name) && (entry.isDirectory() || entry.isFile()),
  );
  const nodes = await Promise.all(
    entries.map(async (entry): Promise<TreeNode> => {
      const { name } = entry;
      const path = join(folder, name);
      const below = relPath ? `${relPath}/${name}` : name;
      const isFolder = entry.isDirectory();
      const children = isFolder && levels > 1 ? await treeOf(path, below, levels - 1).catch(() => []) : [];
      return { name, path, relPath: below, type: isFolder ? 'dir' : 'file', children };
    }),
  );
  return nodes.sort((one, other) =>
    one.type === other.type ? compare(one.name, other.name) : one.type === 'dir' ? -1 : 1,
  );
}
