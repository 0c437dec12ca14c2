// What the person chose for the agent: models, how many turns run at once, how each provider is signed in.
import type { SettingsFile } from '#main/app/settings.ts';
import {
  catalogueModel,
  DEFAULT_EFFORT,
  type Effort,
  FALLBACK_EFFORT,
  FALLBACK_MODEL,
  isEffort,
  type ProviderId,
} from '#shared/models.ts';

export type SignIn = 'api-key' | 'chatgpt' | 'local-login';

/** The sign-ins that work on this machine, the usual one first. */
export const authOptions: Readonly<Record<ProviderId, readonly SignIn[]>> = {
  claude: ['api-key'],
  openai: ['api-key'],
};

export interface LoadoutModel {
  readonly id: string;
  readonly effort: Effort;
}

/** The few models that new work offers. */
export interface Loadout {
  readonly models: readonly LoadoutModel[];
  readonly defaultModel: string;
  readonly updatedAt: number;
}

export interface AgentPreferences {
  readonly auth: Readonly<Partial<Record<ProviderId, SignIn>>>;
  readonly onboarded: boolean;
  readonly loadout: Loadout | undefined;
  readonly defaultModel: string;
  readonly defaultEffort: Effort;
  /** How many turns run at once. */
  readonly maxConcurrent: number;
}

const mostModels = 4;

const recordOf = (value: unknown): Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null ? (value as Readonly<Record<string, unknown>>) : {};

/** Of data that may come from anywhere; nothing when it names no model that is known. */
export function sanitizeLoadout(value: unknown): Loadout | undefined {
  const { models, defaultModel, updatedAt } = recordOf(value);
  if (!Array.isArray(models)) return undefined;
  const taken = new Map<string, LoadoutModel>();
  for (const entry of models) {
    const { id, effort } = recordOf(entry);
    const model = catalogueModel(id);
    if (!model || taken.has(model.id) || taken.size === mostModels) continue;
    taken.set(model.id, { id: model.id, effort: isEffort(effort) ? effort : DEFAULT_EFFORT });
  }
  const [first] = taken.keys();
  if (!first) return undefined;
  return {
    models: [...taken.values()],
    defaultModel: taken.has(String(defaultModel)) ? String(defaultModel) : first,
    updatedAt:
      typeof updatedAt === 'number' && updatedAt > 0 && Number.isFinite(updatedAt)
        ? Math.floor(updatedAt)
        : 0,
  };
}

/** Read anew at every call; what is missing or wrong has its usual value. */
export function prefs(settings: Pick<SettingsFile, 'current'>): AgentPreferences {
  const stored = recordOf(settings.current.agent);
  const auth = recordOf(stored.auth);
  const signIn = (provider: ProviderId) => authOptions[provider].find(option => option === auth[provider]);
  const [claude, openai] = [signIn('claude'), signIn('openai')];
  const { maxConcurrent } = stored;
  return {
    auth: { ...(claude && { claude }), ...(openai && { openai }) },
    onboarded: stored.onboarded === true,
    loadout: sanitizeLoadout(stored.loadout),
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
