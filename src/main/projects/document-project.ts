// From an open document to the project in which an agent may work on it.
import { copyFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, extname, join, parse } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { FolderQuestion } from '#shared/channels/agent/projects.ts';
import { tr } from '#types/tr.ts';
import type { WorkspaceManager } from './list/workspace-manager.ts';

/** Folders that hold much more than the work on one document, by their names on all systems. */
const broadFolders = ['', 'Desktop', 'Documents', 'Downloads', 'Library', 'OneDrive'];

export function isBroadFolder(folder: string, home = homedir()): boolean {
  const isOutside = folder === parse(folder).root || dirname(home).startsWith(folder);
  return isOutside || broadFolders.some(name => folder === join(home, name));
}

export const folderQuestion = (path: string): FolderQuestion => {
  const folder = dirname(path);
  return { folder: basename(folder) || folder, copyOnly: isBroadFolder(folder) };
};

/** A new project with a copy of the document, or with `content` in its place; answers where the copy lies. */
export async function projectWithCopy(
  workspaces: WorkspaceManager,
  path: string,
  content?: Uint8Array,
): Promise<{ readonly workspaceId: string; readonly copy: string }> {
  const { id, path: folder } = await workspaces.create(basename(path, extname(path)));
  // Two tabs of one name would be taken for each other.
  const ending = extname(path);
  const copy = join(folder, `${tr('{name} (copy)', { name: basename(path, ending) })}${ending}`);
  if (content) await writeAtomically(copy, content, { overwrite: false });
  else await copyFile(path, copy);
  return { workspaceId: id, copy };
}
