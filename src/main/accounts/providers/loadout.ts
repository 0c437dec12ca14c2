// The models that new work offers: cleaned when they come from elsewhere, and made for who never chose any.
import {
  BEST_MODEL,
  catalogueModel,
  type Effort,
  FALLBACK_EFFORT,
  isEffort,
  type Loadout,
  MOST_OFFERED,
  type ProviderId,
} from '#shared/agent/models.ts';

/** Nothing when nothing of it can be used. */
export function sanitizeLoadout(value: unknown): Loadout | undefined {
  const { models, defaultModel, updatedAt } = (value ?? {}) as Readonly<Record<string, unknown>>;
  if (!Array.isArray(models)) return undefined;
  const taken = new Map<string, Effort>();
  for (const entry of models) {
    const id = catalogueModel(entry?.id)?.id;
    if (id && !taken.has(id) && taken.size < MOST_OFFERED)
      taken.set(id, isEffort(entry.effort) ? entry.effort : FALLBACK_EFFORT);
  }
  const [first] = taken.keys();
  if (first === undefined) return undefined;
  return {
    models: [...taken].map(([id, effort]) => ({ id, effort })),
    defaultModel: typeof defaultModel === 'string' && taken.has(defaultModel) ? defaultModel : first,
    updatedAt: Number.isFinite(updatedAt) && Number(updatedAt) > 0 ? Math.floor(Number(updatedAt)) : 0,
  };
}

/** The given model, then the best one of each provider that can be used. */
export function seedLoadout(
  defaultModel: string,
  defaultEffort: Effort,
  readyAccounts: readonly ProviderId[],
): Loadout {
  const models = [{ id: defaultModel, effort: defaultEffort }];
  for (const provider of readyAccounts) {
    const id = BEST_MODEL[provider];
    if (models.length < MOST_OFFERED && !models.some(model => model.id === id))
      models.push({ id, effort: FALLBACK_EFFORT });
  }
  return { models, defaultModel, updatedAt: 0 };
}

export const sameLoadout = (one: Loadout | undefined, other: Loadout | undefined): boolean =>
  JSON.stringify([one?.models, one?.defaultModel]) === JSON.stringify([other?.models, other?.defaultModel]);
