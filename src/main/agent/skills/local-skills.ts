// Skills that lie in folders of this computer: each a folder with a SKILL.md, and any files beside it.
import { readdir, readFile, realpath } from 'node:fs/promises';
import { basename, join, normalize, sep } from 'node:path';
import { type SkillInfo, type SkillScope, skillNameFrom } from '#shared/agent/skills.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { bodyOf, frontMatterKeys } from './front-matter.ts';

export const MANIFEST = 'SKILL.md';
export const MAX_FILES_PER_SKILL = 200;
export const MAX_FILE_BYTES = 20 * 1024 ** 2;

export interface LocalSkill {
  readonly name: string;
  readonly description: string;
  readonly dir: string;
  readonly files: readonly string[];
  readonly problem?: string;
}

export const infoOf = ({ name, description, files, problem }: LocalSkill, scope: SkillScope): SkillInfo => ({
  scope,
  name,
  description,
  files,
  ...(problem && { problem }),
});

/** By their names. Of two with the same name, the first folder's stands. */
export async function localSkillsIn(folder: string): Promise<readonly LocalSkill[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const folders = entries.filter(entry => entry.isDirectory() && !entry.name.startsWith('.'));
  const skills = await Promise.all(folders.map(({ name }) => readLocalSkill(join(folder, name))));
  const byName = new Map<string, LocalSkill>();
  for (const skill of skills) if (skill && !byName.has(skill.name)) byName.set(skill.name, skill);
  return [...byName.values()].sort((one, other) => one.name.localeCompare(other.name));
}

/** Nothing for a folder without a SKILL.md that can be read. */
export async function readLocalSkill(dir: string): Promise<LocalSkill | undefined> {
  const source = await readFile(join(dir, MANIFEST), 'utf8').catch(() => undefined);
  if (source === undefined) return undefined;
  const { name: given, description = '' } = frontMatterKeys(source);
  const name = skillNameFrom(given ?? basename(dir)) || basename(dir);
  const problem = description
    ? bodyOf(source).trim()
      ? undefined
      : tr('No instructions yet.')
    : tr('No description: kestro can only use it when you call it with /{name}.', { name });
  return { name, description, dir, files: await skillFiles(dir), ...(problem && { problem }) };
}

/** Without the SKILL.md and hidden ones, with slashes between the parts of their paths. */
export async function skillFiles(dir: string): Promise<readonly string[]> {
  const files: string[] = [];
  const look = async (within: string) => {
    const entries = await readdir(join(dir, within), { withFileTypes: true }).catch(() => []);
    for (const entry of entries.sort((one, other) => one.name.localeCompare(other.name))) {
      if (files.length >= MAX_FILES_PER_SKILL) return;
      const path = within ? `${within}/${entry.name}` : entry.name;
      if (entry.name.startsWith('.') || path === MANIFEST) continue;
      if (entry.isDirectory()) await look(path);
      else files.push(path);
    }
  };
  await look('');
  return files;
}

/** Where the file lies; fails for one that leads out of the skill's folder, by its name or by a link. */
export async function realFileInSkill(
  dir: string,
  file: string,
  message = tr('Files must be inside the skill.'),
): Promise<string> {
  const path = normalize(join(dir, file));
  if (!path.startsWith(`${normalize(dir)}${sep}`)) throw new UserFacingError(message);
  const [folder, real] = await Promise.all([realpath(dir), realpath(path)]);
  if (!real.startsWith(`${folder}${sep}`)) throw new UserFacingError(message);
  return path;
}
