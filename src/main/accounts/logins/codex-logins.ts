// Logins of Codex, which it keeps in a file of its home folder.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { LoginRecord } from '#shared/channels/agent/models.ts';
import { tr } from '#types/tr.ts';
import { defaultProfile, loginOf, planLabel, profileFolders } from './profiles.ts';

const base = '.codex';
const claims = 'https://api.openai.com/auth';

/** The folder that Codex itself uses from a terminal. */
export const userCodexHome = (): string => process.env.CODEX_HOME || defaultProfile(base);

export async function findCodexLogins(): Promise<readonly LoginRecord[]> {
  const isOne = async (folder: string) =>
    folder === defaultProfile(base) || (await readCodexLogin(folder)).signedIn;
  const folders = await profileFolders(base, process.env.CODEX_HOME, isOne);
  return Promise.all(folders.map(readCodexLogin));
}

async function readCodexLogin(dir: string): Promise<LoginRecord> {
  const login = { ...loginOf(dir, base), problem: tr('Not signed in to Codex.') };
  try {
    const { tokens, OPENAI_API_KEY: key } = JSON.parse(await readFile(join(dir, 'auth.json'), 'utf8')) ?? {};
    if (tokens?.id_token)
      return {
        ...login,
        ...chatgptIdentity(tokens.id_token),
        signedIn: true,
        problem: null,
        billing: 'subscription',
      };
    return key ? { ...login, signedIn: true, problem: null, billing: 'api' } : login;
  } catch {
    return login;
  }
}

/** Only to be shown: nothing is decided by it, and it goes nowhere. */
export function chatgptIdentity(idToken: unknown): Pick<LoginRecord, 'email' | 'plan'> {
  try {
    const { email, [claims]: own } = JSON.parse(
      Buffer.from(String(idToken).split('.')[1] ?? '', 'base64url').toString(),
    );
    return { email: typeof email === 'string' ? email : null, plan: planLabel(own?.chatgpt_plan_type) };
  } catch {
    return { email: null, plan: null };
  }
}
