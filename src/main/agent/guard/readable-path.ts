// The one check before any tool reads a file that a model names.
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { isAttachedPath } from '#main/agent/turns/attachments.ts';
import { insideWorkspace } from './project-paths.ts';

/**
 * The absolute path of one of the project's files or folders, or of an attached file; fails for all others, hidden ones
 * included.
 */
export async function readablePath(
  { root, guard, attachedFile }: Pick<AgentToolContext, 'root' | 'guard' | 'attachedFile'>,
  path: string,
): Promise<string> {
  if (attachedFile && isAttachedPath(path)) return attachedFile(path);
  const absolute = await insideWorkspace(
    root,
    path,
    `${path} is outside the project folder. Ask the person to attach the file, or to put it into the project.`,
  );
  await guard.checkRead(absolute);
  return absolute;
}
