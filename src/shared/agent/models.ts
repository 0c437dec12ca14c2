// The models that can be chosen, and the efforts that each of them takes.

export type ProviderId = 'kestro' | 'openai' | 'claude';
export type Effort = 'low' | 'medium' | 'high' | 'xhigh' | 'max';

export interface CatalogueModel {
  readonly id: string;
  readonly name: string;
  readonly provider: ProviderId;
}

export const MODEL_CATALOGUE: readonly CatalogueModel[] = [
  { id: 'kestro-smart', name: 'kestro Smart', provider: 'kestro' },
  { id: 'kestro-fast', name: 'kestro Fast', provider: 'kestro' },
  { id: 'claude-opus-5-5', name: 'Claude Opus 5.5', provider: 'claude' },
  { id: 'claude-sonnet-5-5', name: 'Claude Sonnet 5.5', provider: 'claude' },
  { id: 'claude-haiku-5-5', name: 'Claude Haiku 5.5', provider: 'claude' },
  { id: 'gpt-6.2-sol', name: 'GPT-6.2 Sol', provider: 'openai' },
  { id: 'gpt-6.1-terra', name: 'GPT-6.1 Terra', provider: 'openai' },
  { id: 'gpt-6-luna', name: 'GPT-6 Luna', provider: 'openai' },
];

export const MODEL_EFFORTS: readonly Effort[] = ['low', 'medium', 'high', 'xhigh', 'max'];
export const FALLBACK_MODEL = 'claude-sonnet-5-5';
export const FALLBACK_EFFORT: Effort = 'medium';
export const providerNames: Readonly<Record<ProviderId, string>> = {
  kestro: 'kestro',
  claude: 'Anthropic',
  openai: 'OpenAI',
};

/** Where people make keys, in their accounts with the makers. */
export const keyPages: Readonly<Partial<Record<ProviderId, string>>> = {
  claude: 'https://console.anthropic.com/settings/keys',
  openai: 'https://platform.openai.com/api-keys',
};

/** In which the ways to connect a model are offered. */
export const ACCOUNT_ORDER: readonly ProviderId[] = ['kestro', 'claude', 'openai'];
export const BEST_MODEL: Readonly<Record<ProviderId, string>> = {
  kestro: 'kestro-smart',
  claude: 'claude-sonnet-5-5',
  openai: 'gpt-6.2-sol',
};
/** For titles and other small questions. */
export const CHEAP_MODEL: Readonly<Record<ProviderId, string>> = {
  kestro: 'kestro-fast',
  claude: 'claude-haiku-5-5',
  openai: 'gpt-6-luna',
};

export type Tier = 'smart' | 'fast';
/** An account has two models, whatever its organization puts behind them. */
export const tierOf = (id: string): Tier => (id === 'kestro-fast' ? 'fast' : 'smart');

export const isEffort = (value: unknown): value is Effort => MODEL_EFFORTS.some(effort => effort === value);

export const catalogueModel = (id: unknown): CatalogueModel | undefined =>
  MODEL_CATALOGUE.find(model => model.id === id);

/** Of an id that the catalogue doesn't know, too: chats keep the models of earlier versions. */
export const modelAccount = (id: string): ProviderId =>
  catalogueModel(id)?.provider ?? (/^(?:gpt|o\d)/.test(id) ? 'openai' : 'claude');

/** The few models that new work offers. */
export interface Loadout {
  /** One to four, each once. */
  readonly models: readonly { readonly id: string; readonly effort: Effort }[];
  /** One of them. */
  readonly defaultModel: string;
  /** Of the last change; 0 when there was none. */
  readonly updatedAt: number;
}

export const MOST_OFFERED = 4;
