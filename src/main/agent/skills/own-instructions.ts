// What lies in a project's folder and tells the agent how to work: its skills and its brief. Such a folder may be somebody
// else's, or change on a shared drive, so each counts once the person agreed to it as it stands.
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type LocalSkill, MANIFEST } from './local-skills.ts';

export interface OwnInstruction {
  /** As the question names it. */
  readonly name: string;
  readonly text: string;
  readonly digest: string;
}

export function briefInstruction(text: string): OwnInstruction {
  return { name: 'project.md', text, digest: digestOf(['project.md', text]) };
}

/** With all files beside it: they instruct, too. */
export async function skillInstruction({ name, dir, files }: LocalSkill): Promise<OwnInstruction> {
  const contents = await Promise.all(
    [MANIFEST, ...files].map(file => readFile(join(dir, file)).catch(() => '')),
  );
  const digest = digestOf([name, ...files, ...contents]);
  return { name, text: contents[0]!.toString(), digest };
}

function digestOf(pieces: readonly (string | Uint8Array)[]): string {
  const hash = createHash('sha256');
  for (const piece of pieces) hash.update(`${Buffer.byteLength(piece)}:`).update(piece);
  return hash.digest('hex');
}
