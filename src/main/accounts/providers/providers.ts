// Which models can run now, and with which one new work starts.

import type { Secrets, SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import type { SettingsFile } from '#main/app/settings.ts';
import type { ModelSettings, ProviderStatus } from '#shared/channels/models.ts';
import { ACCOUNT_ORDER, BEST_MODEL, modelAccount, type ProviderId } from '#shared/models.ts';
import { tr } from '#types/tr.ts';
import { changePreferences, prefs } from './preferences.ts';

const keyOf: Readonly<Record<ProviderId, 'openaiApiKey' | 'anthropicApiKey'>> = {
  openai: 'openaiApiKey',
  claude: 'anthropicApiKey',
};

export class Providers {
  readonly #settings: SettingsFile;
  readonly #secrets: SecretsStore;
  /** Every model runs, on the fake one. */
  readonly #isFake: boolean;
  readonly #changed: (settings: ModelSettings) => void;
  #known: Secrets = {};

  constructor(
    settings: SettingsFile,
    secrets: SecretsStore,
    isFake: boolean,
    changed: (settings: ModelSettings) => void,
  ) {
    this.#settings = settings;
    this.#secrets = secrets;
    this.#isFake = isFake;
    this.#changed = changed;
  }

  /** Before the first question about models. */
  async load(): Promise<void> {
    this.#known = await this.#secrets.peekSecrets();
  }

  isReady(provider: ProviderId): boolean {
    return this.#isFake || Boolean(this.#known[keyOf[provider]]);
  }

  defaultModel(): { readonly model: string; readonly effort: string } {
    const { defaultModel, defaultEffort } = prefs(this.#settings);
    return { model: this.usableModel(defaultModel), effort: defaultEffort };
  }

  /** The model itself while it can run or nothing can, else the best one that can. */
  usableModel(model: string): string {
    if (this.isReady(modelAccount(model))) return model;
    const ready = ACCOUNT_ORDER.find(provider => this.isReady(provider));
    return ready ? BEST_MODEL[ready] : model;
  }

  async settings(): Promise<ModelSettings> {
    await this.load();
    const isPlain = await this.#secrets.isPlain();
    const { defaultModel, defaultEffort, maxConcurrent } = prefs(this.#settings);
    const status = (provider: ProviderId): ProviderStatus => {
      const ready = this.isReady(provider);
      return { provider, ready, problem: ready ? null : tr('Add an API key.'), isPlain };
    };
    return { providers: ACCOUNT_ORDER.map(status), defaultModel, defaultEffort, maxConcurrent };
  }

  /** An empty key removes the kept one. */
  async setKey(provider: ProviderId, key: string): Promise<void> {
    await this.#secrets.updateSecrets({ [keyOf[provider]]: key.trim() || undefined });
    await this.#tell();
  }

  async change(change: Partial<Pick<ModelSettings, 'defaultModel' | 'defaultEffort' | 'maxConcurrent'>>) {
    await changePreferences(this.#settings, change);
    await this.#tell();
  }

  async #tell(): Promise<void> {
    if (ACCOUNT_ORDER.some(provider => this.isReady(provider)) && !prefs(this.#settings).onboarded)
      await changePreferences(this.#settings, { onboarded: true });
    this.#changed(await this.settings());
  }
}
