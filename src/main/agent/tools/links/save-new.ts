// New files in the project's folder for what tools bring: none is ever written over, nor shared by two saves.
import { mkdir } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { assertWritable } from '#main/agent/guard/assert-writable.ts';
import type { CheckedWrite } from '#main/agent/guard/checked-write.ts';
import { insideWorkspace } from '#main/agent/guard/project-paths.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { exists } from '#main/files/recent/same-file.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';

export const MCP_FILES_DIR = 'generated';

/** The project path. With `reuse`, a file of that name that holds the same is the answer. */
export async function writeNew(
  context: AgentToolContext,
  write: CheckedWrite,
  name: string,
  bytes: Uint8Array,
  reuse = false,
): Promise<string> {
  const message = `${MCP_FILES_DIR} leads outside the project folder.`;
  const folder = await insideWorkspace(context.root, MCP_FILES_DIR, message);
  await mkdir(folder, { recursive: true });
  const extension = extname(name);
  const stem = name.slice(0, name.length - extension.length);
  for (let count = 1; ; count++) {
    const candidate = `${stem}${count > 1 ? `-${count}` : ''}${extension}`;
    const path = join(folder, candidate);
    const projectPath = `${MCP_FILES_DIR}/${candidate}`;
    // Only a free name is taken: another turn may hold this one.
    if (await exists(path)) {
      if (reuse && Buffer.compare(await readBytes(path), bytes) === 0) return projectPath;
      continue;
    }
    try {
      await assertWritable(context, path, { display: projectPath });
      await write(path, bytes, { read: null, display: projectPath });
      return projectPath;
    } catch (error) {
      if (!(await exists(path))) throw error;
    }
  }
}
