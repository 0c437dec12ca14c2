// The one check before any tool reads a file that a model names.
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { insideWorkspace } from './project-paths.ts';

/** The absolute path of one of the project's files or folders; fails for all others, hidden ones included. */
export async function readablePath(
  { root, guard }: Pick<AgentToolContext, 'root' | 'guard'>,
  path: string,
): Promise<string> {
  const absolute = await insideWorkspace(root, path);
  await guard.checkRead(absolute);
  return absolute;
}
