// Skills as people pass them on: a zip file, a ".skill" file, or a folder.
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Unzip, UnzipInflate } from 'fflate';
import {
  MANIFEST,
  MAX_FILES_PER_SKILL,
  realFileInSkill,
  skillFiles,
} from '#main/agent/skills/local-skills.ts';
import { exists } from '#main/files/recent/same-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * Counts what comes out of an archive, not its packed size, and for a folder the sum of its files.
 */
const IMPORT_MAX_BYTES = 100 * 1000 ** 2;

export interface SkillPackage {
  /** By their path within the skill; the SKILL.md is among them. */
  readonly files: ReadonlyMap<string, Uint8Array>;
  /** Of the folder in which they lay. */
  readonly folder?: string;
}

const tooLarge = () => new UserFacingError(tr('The skill is larger than 100 MB.'));

/** What systems add to archives by themselves. */
const junk = /(?:^|\/)(?:__MACOSX|\.DS_Store|Thumbs\.db|desktop\.ini)(?:\/|$)/i;
/** Leads out of the skill on some system, or names a drive. */
const isUnsafe = (path: string): boolean =>
  path === '' ||
  /[\\:\0]/.test(path) ||
  path.split('/').some(part => part === '' || part === '.' || part === '..');

export function packageFromZip(bytes: Uint8Array, most = IMPORT_MAX_BYTES): SkillPackage {
  const entries = unzipped(bytes, most);
  // The manifest may lie at the top or one folder down. The shortest path wins: "SKILL.md" before
  // "a/SKILL.md", and that before "report/SKILL.md".
  const manifest = [...entries.keys()]
    .filter(name => name === MANIFEST || /^[^/]+\/SKILL\.md$/.test(name))
    .sort((one, other) => one.length - other.length)[0];
  if (manifest === undefined) throw new UserFacingError(tr('There is no SKILL.md in this file.'));
  // "report/SKILL.md" leaves "report/", and a manifest at the top leaves nothing, so that all
  // entries belong to the skill.
  const prefix = manifest.slice(0, -MANIFEST.length);
  const files = new Map<string, Uint8Array>();
  // The manifest goes in first, so the limit on the number of files can't shut it out. When it
  // comes round again it only lands on its own key.
  for (const [name, content] of [[manifest, entries.get(manifest)!] as const, ...entries]) {
    // Entries outside the folder of the manifest get an empty path, which isUnsafe refuses. They
    // are left out silently, as are those beyond the limit.
    const path = name.startsWith(prefix) ? name.slice(prefix.length) : '';
    if (!isUnsafe(path) && files.size < MAX_FILES_PER_SKILL) files.set(path, content);
  }
  return { files, ...(prefix && { folder: prefix.slice(0, -1) }) };
}

/** What an archive says of its sizes may be wrong: the bytes themselves are counted, and it ends with the first too many. */
function unzipped(bytes: Uint8Array, most: number): ReadonlyMap<string, Uint8Array> {
  const entries = new Map<string, Uint8Array>();
  let total = 0;
  // Kept out here because the error is thrown from within a callback of the library; the catch
  // below looks at this variable to know the reason.
  let failure: Error | undefined;
  const archive = new Unzip(file => {
    const pieces: Uint8Array[] = [];
    // Folders and junk are not kept, but their bytes still count towards the limit.
    const isTaken = !file.name.endsWith('/') && !junk.test(file.name);
    file.ondata = (error, piece, isLast) => {
      failure ??= error ?? undefined;
      total += piece?.length ?? 0;
      if (total > most) failure = tooLarge();
      if (failure) throw failure;
      if (isTaken) pieces.push(piece);
      if (isTaken && isLast) entries.set(file.name, new Uint8Array(Buffer.concat(pieces)));
    };
    file.start();
  });
  // Has to come before the first push: without it, entries packed with deflate could not be read.
  archive.register(UnzipInflate);
  try {
    // Pushing in steps lets the unpacking stop soon after the limit is passed. A file of 150,000
    // bytes takes three, at 0, 65,536 and 131,072, the third marked as the last; an empty file is
    // pushed once.
    const step = 64 * 1024;
    for (let at = 0; at < bytes.length || at === 0; at += step)
      archive.push(bytes.subarray(at, at + step), at + step >= bytes.length);
  } catch (error) {
    if (failure instanceof UserFacingError) throw failure;
    throw new UserFacingError(tr('This file is damaged, or no zip file.'), { cause: error });
  }
  return entries;
}

export async function packageFromFolder(dir: string): Promise<SkillPackage> {
  // The folder itself may be the skill, or hold it one level down.
  const skill = (await exists(join(dir, MANIFEST))) ? dir : await onlySkillIn(dir);
  const files = new Map<string, Uint8Array>();
  let total = 0;
  for (const file of [MANIFEST, ...(await skillFiles(skill))]) {
    const bytes = await readFile(await realFileInSkill(skill, file));
    total += bytes.length;
    if (total > IMPORT_MAX_BYTES) throw tooLarge();
    files.set(file, bytes);
  }
  return { files };
}

async function onlySkillIn(dir: string): Promise<string> {
  // A folder that can't be listed counts as empty and ends in the error below. Hidden folders are
  // passed over.
  const folders = (await readdir(dir, { withFileTypes: true }).catch(() => []))
    .filter(entry => entry.isDirectory() && !entry.name.startsWith('.'))
    .map(({ name }) => join(dir, name));
  const found: string[] = [];
  for (const folder of folders) if (await exists(join(folder, MANIFEST))) found.push(folder);
  // It must be exactly one: among several there is no telling which was meant.
  if (found.length === 1) return found[0]!;
  throw new UserFacingError(tr('There is no SKILL.md in this folder.'));
}
