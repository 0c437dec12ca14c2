// Logins of Claude Code, as its own program tells them.
import { access } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { LoginRecord } from '#shared/channels/agent/models.ts';
import { tr } from '#types/tr.ts';
import { execFileOffMain } from './exec-off-main.ts';
import { defaultProfile, loginOf, planLabel, profileFolders } from './profiles.ts';

const base = '.claude';
const markers = ['.credentials.json', '.claude.json', 'settings.json', 'projects'];
const checkMs = 15_000;

const clouds: Readonly<Record<string, string>> = {
  bedrock: 'Amazon Bedrock',
  vertex: 'Google Vertex AI',
  foundry: 'Microsoft Foundry',
};

const isThere = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

/** An empty folder tells of no login. The usual profile has one of its files beside it. */
const hasBeenUsed = async (folder: string): Promise<boolean> => {
  // One trace is enough, whichever it is. The checks run together, and a path that can't be
  // reached counts as absent.
  const traces = markers.map(marker => join(folder, marker));
  const beside = folder === defaultProfile(base) ? [`${folder}.json`] : [];
  return (await Promise.all([...traces, ...beside].map(isThere))).some(Boolean);
};

/**
 * The usual folder passes even if it was never used, so it can be listed as not signed in. Without
 * the program, findClaudeLogins filters it by its traces again.
 */
const looksLikeProfile = async (folder: string): Promise<boolean> =>
  folder === defaultProfile(base) || hasBeenUsed(folder);

type Environment = Readonly<Record<string, string>>;

/** No key and no switch of the person's terminal reaches the profile. */
export function claudeProfileEnv(profile: string, from: NodeJS.ProcessEnv = process.env): Environment {
  const isKept = (name: string) =>
    !/^(?:ANTHROPIC_|CLAUDE_CODE_USE_)/.test(name) &&
    !['CLAUDE_CODE_OAUTH_TOKEN', 'AWS_BEARER_TOKEN_BEDROCK', 'CLAUDE_CONFIG_DIR'].includes(name);
  const kept = Object.entries(from).filter(([name, value]) => value !== undefined && isKept(name));
  // Resolved first, so that a relative path is still recognised as the usual profile. That one
  // runs without CLAUDE_CONFIG_DIR, and any other folder gets it set anew, because the inherited
  // value was dropped above.
  const folder = resolve(profile);
  return {
    ...(Object.fromEntries(kept) as Environment),
    ...(folder !== defaultProfile(base) && { CLAUDE_CONFIG_DIR: folder }),
  };
}

/** Without the program, a profile's folder is all that tells of a login. */
export async function findClaudeLogins(program: string | undefined): Promise<readonly LoginRecord[]> {
  const folders = await profileFolders(base, process.env.CLAUDE_CONFIG_DIR, looksLikeProfile);
  // With the program there, all profiles are asked at the same time, each with its own limit of 15
  // seconds. Otherwise the logins are marked as unchecked.
  if (program && (await isThere(program)))
    return Promise.all(folders.map(folder => probeClaude(program, folder)));
  const speakOfLogins = await Promise.all(folders.map(hasBeenUsed));
  return folders
    .filter((_, at) => speakOfLogins[at])
    .map(folder => ({ ...loginOf(folder, base), isUnchecked: true }));
}

async function probeClaude(program: string, folder: string): Promise<LoginRecord> {
  const login = loginOf(folder, base);
  // This doesn't reject. If the program can't start, the output is empty, parsing it throws, and
  // the catch below turns that into a problem of this one profile.
  const { stdout, error } = await execFileOffMain(program, ['auth', 'status', '--json'], {
    env: claudeProfileEnv(folder),
    timeout: checkMs,
  });
  let status: Readonly<Record<string, unknown>>;
  try {
    // Signed out, it ends with a code and says so all the same.
    status = JSON.parse(stdout);
  } catch {
    console.warn(`[cli-logins] claude auth status failed for ${folder}:`, error);
    return { ...login, problem: tr('Claude Code couldn’t be started to check this profile.') };
  }
  if (status.loggedIn !== true) return { ...login, problem: tr('Not signed in to Claude Code.') };
  const { authMethod, apiProvider = 'firstParty', email, orgName, subscriptionType } = status;
  // A missing provider counts as firstParty. A claude.ai login with bedrock is therefore billed as
  // api, has no plan and goes via Amazon Bedrock, while firstParty isn't among the clouds and
  // gives null.
  const isSubscription = authMethod === 'claude.ai' && apiProvider === 'firstParty';
  const text = (value: unknown) => (typeof value === 'string' ? value : null);
  return {
    ...login,
    signedIn: true,
    email: text(email),
    organization: text(orgName),
    plan: isSubscription ? planLabel(subscriptionType) : null,
    billing: isSubscription ? 'subscription' : 'api',
    via: clouds[String(apiProvider)] ?? null,
  };
}
