// What the person chose for the agent: models, how many turns run at once, how each provider is signed in.
import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import {
  catalogueModel,
  type Effort,
  FALLBACK_EFFORT,
  FALLBACK_MODEL,
  isEffort,
  type Loadout,
  type ProviderId,
} from '#shared/agent/models.ts';
import type { SignIn } from '#shared/channels/agent/models.ts';
import { sanitizeLoadout } from './loadout.ts';

export const authOptions: Readonly<Record<ProviderId, readonly SignIn[]>> = {
  kestro: ['account'],
  claude: ['local-login', 'api-key'],
  openai: ['chatgpt', 'local-login', 'api-key'],
};

export interface AgentPreferences {
  readonly auth: Readonly<Partial<Record<ProviderId, SignIn>>>;
  /** Of each program, the profile that was chosen. */
  readonly logins: Readonly<Partial<Record<ProviderId, string>>>;
  readonly loadout: Loadout | undefined;
  /** It was changed here since the account last knew it. */
  readonly loadoutDirty: boolean;
  readonly loadoutAccount: string | null;
  readonly agentHarness: 'kestro' | 'vendor';
  readonly onboarded: boolean;
  readonly defaultModel: string;
  readonly defaultEffort: Effort;
  /** How many turns run at once. */
  readonly maxConcurrent: number;
  /** Where a ChatGPT sign-in is made; `chatgptServiceIn` reads it. */
  readonly chatgptService: unknown;
  /** Where the person has an account; `serverTargetIn` reads it. */
  readonly accountService: unknown;
}

const recordOf = (value: unknown): Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null ? (value as Readonly<Record<string, unknown>>) : {};

/** Read anew at every call; what is missing or wrong has its usual value. */
export function prefs(settings: Pick<SettingsFile, 'current'>): AgentPreferences {
  const stored = recordOf(settings.current.agent);
  const auth = recordOf(stored.auth);
  const signIn = (provider: ProviderId) => authOptions[provider].find(option => option === auth[provider]);
  const [claude, openai] = [signIn('claude'), signIn('openai')];
  const { maxConcurrent } = stored;
  const logins = recordOf(stored.logins);
  const login = (provider: ProviderId) =>
    typeof logins[provider] === 'string' ? { [provider]: logins[provider] as string } : {};
  return {
    auth: { ...(claude && { claude }), ...(openai && { openai }) },
    logins: { ...login('claude'), ...login('openai') },
    loadout: sanitizeLoadout(stored.loadout),
    loadoutDirty: stored.loadoutDirty === true,
    loadoutAccount: typeof stored.loadoutAccount === 'string' ? stored.loadoutAccount : null,
    agentHarness: stored.agentHarness === 'kestro' ? 'kestro' : 'vendor',
    onboarded: stored.onboarded === true,
    chatgptService: stored.chatgptService,
    accountService: stored.accountService,
    defaultModel: catalogueModel(stored.defaultModel)?.id ?? FALLBACK_MODEL,
    defaultEffort: isEffort(stored.defaultEffort) ? stored.defaultEffort : FALLBACK_EFFORT,
    maxConcurrent:
      typeof maxConcurrent === 'number' && !Number.isNaN(maxConcurrent)
        ? Math.min(8, Math.max(1, Math.round(maxConcurrent)))
        : 3,
  };
}

export async function changePreferences(
  settings: SettingsFile,
  change: Partial<AgentPreferences>,
): Promise<void> {
  await settings.change({ agent: { ...recordOf(settings.current.agent), ...change } });
}
