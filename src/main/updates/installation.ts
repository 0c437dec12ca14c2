// An installed application as it lies on the disk: a starter, a folder for each version, and a file `current` that names
// the one to start. Replacing that file is the whole exchange, so a copy killed in its midst starts all the same.
import { existsSync, readFileSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';

const currentName = 'current';
const versionName = /^\d+(?:\.\d+)+$/;

export interface Installation {
  readonly folder: string;
  /** The running version. */
  readonly version: string;
}

/** `built` is the folder of the running code; nothing when it isn't that of an installed application. */
export function installationOf(built: string): Installation | undefined {
  const version = basename(dirname(built));
  const folder = dirname(dirname(built));
  const isInstalled = versionName.test(version) && existsSync(join(folder, currentName));
  return isInstalled ? { folder, version } : undefined;
}

/** The next start is that of this version, whose folder is complete. */
export const startNext = ({ folder }: Installation, version: string): Promise<void> =>
  writeAtomically(join(folder, currentName), new TextEncoder().encode(`${version}\n`));

/** The running version has shown that it starts: earlier ones, and what an interrupted update left, can go. */
export async function dropOthers({ folder, version }: Installation): Promise<void> {
  const next = readFileSync(join(folder, currentName), 'utf8').trim();
  const isOld = (name: string) =>
    (versionName.test(name) || name.startsWith('.update-')) && name !== version && name !== next;
  for (const name of await readdir(folder))
    if (isOld(name)) await rm(join(folder, name), { recursive: true, force: true });
}

/** Above zero when `a` is newer than `b`. */
export function compareVersions(a: string, b: string): number {
  const [left, right] = [a, b].map(version => version.split('.').map(Number));
  const at = [...left!.keys(), ...right!.keys()].find(index => (left![index] ?? 0) !== (right![index] ?? 0));
  return at === undefined ? 0 : (left![at] ?? 0) - (right![at] ?? 0);
}
