// The folders in which the command-line agents of others keep their logins.
import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join, resolve } from 'node:path';
import type { LoginRecord } from '#shared/channels/agent/models.ts';

/**
 * A path that can't be examined counts as no folder. Links are followed, so a linked profile
 * folder counts as one.
 */
const isFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    found => found.isDirectory(),
    () => false,
  );

/** `fromEnv` is the one that a terminal's setting names; it counts wherever it lies. */
export async function profileFolders(
  base: string,
  fromEnv: string | undefined,
  looksLikeProfile: (folder: string) => Promise<boolean>,
): Promise<readonly string[]> {
  const home = homedir();
  // Holds full paths, so a folder that is both named by the setting and found in the home folder
  // is listed once.
  const found = new Set<string>();
  if (fromEnv && (await isFolder(fromEnv))) found.add(resolve(fromEnv));
  const names = await readdir(home).catch(() => []);
  for (const name of names) {
    const folder = join(home, name);
    // With the base `.claude`, both `.claude` and `.claude-work` match, but `.claudes` doesn't.
    const isNamed = name === base || name.startsWith(`${base}-`);
    if (isNamed && (await isFolder(folder)) && (await looksLikeProfile(folder))) found.add(folder);
  }
  // A shorter path sorts before longer ones that begin with it, which puts `.codex` ahead of
  // `.codex-key`.
  return [...found].sort();
}

export const defaultProfile = (base: string): string => join(homedir(), base);

/** Not signed in, until something tells otherwise. */
export function loginOf(folder: string, base: string): LoginRecord {
  const home = homedir();
  // `.claude-work` loses `.claude-` and becomes `work`. `elsewhere` would lose everything, so the
  // folder's whole name is used below.
  const name = folder === defaultProfile(base) ? 'default' : basename(folder).replace(/^\.?[a-z]+-?/, '');
  return {
    id: folder,
    name: name || basename(folder),
    folder: folder.startsWith(home) ? `~${folder.slice(home.length)}` : folder,
    signedIn: false,
    email: null,
    plan: null,
    organization: null,
    problem: null,
  };
}

const plans: Readonly<Record<string, string>> = {
  pro: 'Pro',
  max: 'Max',
  plus: 'Plus',
  team: 'Team',
  business: 'Business',
  enterprise: 'Enterprise',
  edu: 'Edu',
};

/**
 * `max` gives `Max`, and a plan that isn't in the table is shown as it came. `free`, like anything
 * that isn't text, gives null.
 */
export const planLabel = (plan: unknown): string | null =>
  typeof plan === 'string' && plan && plan !== 'free' ? (plans[plan.toLowerCase()] ?? plan) : null;
