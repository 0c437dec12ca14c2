// The home folders in which Codex's program keeps its settings and its login. The person's own login is only linked to,
// and only where it is used: Codex writes renewed tokens through the link.
import { lstat, mkdir, readlink, rm, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { userCodexHome } from '#main/accounts/logins/codex-logins.ts';

/**
 * Turns on the login, on a key and on the account have a folder each: the link of a login must stay as long as one of
 * its turns runs, and no other turn may see it.
 */
export async function codexHome(
  dataFolder: string,
  { login, account = false }: { readonly login?: string | undefined; readonly account?: boolean },
): Promise<string> {
  const folder = join(dataFolder, account ? 'codex-kestro' : login === undefined ? 'codex-key' : 'codex');
  await mkdir(folder, { recursive: true });
  const link = join(folder, 'auth.json');
  if (login !== undefined) await linkTo(join(login || userCodexHome(), 'auth.json'), link);
  else if (await lstat(link).catch(() => undefined)) await rm(link, { force: true });
  return folder;
}

async function linkTo(target: string, link: string): Promise<void> {
  if ((await readlink(link).catch(() => undefined)) === target) return;
  await rm(link, { recursive: true, force: true }).catch(() => {});
  await symlink(target, link);
}
