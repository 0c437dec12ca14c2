// Which models can run now, and with which one new work starts.

import type { Secrets, SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import type { SettingsFile } from '#main/app/settings.ts';
import type { ModelSettings, ProviderStatus, SignIn } from '#shared/channels/models.ts';
import { ACCOUNT_ORDER, BEST_MODEL, modelAccount, type ProviderId } from '#shared/models.ts';
import { tr } from '#types/tr.ts';
import type { Chatgpt } from './chatgpt.ts';
import { changePreferences, prefs } from './preferences.ts';

const keyOf: Readonly<Record<ProviderId, 'openaiApiKey' | 'anthropicApiKey'>> = {
  openai: 'openaiApiKey',
  claude: 'anthropicApiKey',
};

export interface ProvidersHost {
  readonly settings: SettingsFile;
  readonly secrets: SecretsStore;
  readonly chatgpt: Chatgpt;
  /** Every model runs, on the fake one. */
  readonly isFake: boolean;
  readonly changed: (settings: ModelSettings) => void;
}

export class Providers {
  readonly #host: ProvidersHost;
  #known: Secrets = {};

  constructor(host: ProvidersHost) {
    this.#host = host;
  }

  /** Before the first question about models. */
  async load(): Promise<void> {
    this.#known = await this.#host.secrets.peekSecrets();
  }

  /** What the person chose, else what is there. */
  providerAuth(provider: ProviderId): SignIn {
    const chosen = prefs(this.#host.settings).auth[provider];
    const usual = provider === 'openai' && this.#known.chatgpt ? 'chatgpt' : 'api-key';
    return chosen && this.#setupProblem(provider, chosen) === null ? chosen : usual;
  }

  #setupProblem(provider: ProviderId, auth: SignIn): string | null {
    if (auth === 'chatgpt') return this.#known.chatgpt ? null : tr('Sign in with ChatGPT.');
    return this.#known[keyOf[provider]] ? null : tr('Add an API key.');
  }

  isReady(provider: ProviderId): boolean {
    return this.#host.isFake || this.#setupProblem(provider, this.providerAuth(provider)) === null;
  }

  defaultModel(): { readonly model: string; readonly effort: string } {
    const { defaultModel, defaultEffort } = prefs(this.#host.settings);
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
    const isPlain = await this.#host.secrets.isPlain();
    const { defaultModel, defaultEffort, maxConcurrent } = prefs(this.#host.settings);
    const providers = ACCOUNT_ORDER.map(provider => this.#status(provider, isPlain));
    const runsUnseen = this.#host.settings.current.keepRunningInBackground;
    return { providers, defaultModel, defaultEffort, maxConcurrent, runsUnseen };
  }

  #status(provider: ProviderId, isPlain: boolean): ProviderStatus {
    const { chatgpt } = this.#known;
    const auth = this.providerAuth(provider);
    const hasBrowser = provider === 'openai' && (this.#host.chatgpt.isOffered || chatgpt !== undefined);
    return {
      provider,
      auth,
      hasKey: Boolean(this.#known[keyOf[provider]]),
      ...(hasBrowser && {
        browser: { isSignedIn: chatgpt !== undefined, account: chatgpt?.email ?? null },
      }),
      ready: this.isReady(provider),
      problem: this.#setupProblem(provider, auth),
      isPlain,
    };
  }

  /** An empty key removes the kept one. */
  async setKey(provider: ProviderId, key: string): Promise<void> {
    await this.#host.secrets.updateSecrets({ [keyOf[provider]]: key.trim() || undefined });
    await this.#tell();
  }

  async signIn(): Promise<void> {
    await this.#host.chatgpt.signIn();
    await this.chooseSignIn('openai', 'chatgpt');
  }

  cancelSignIn(): void {
    this.#host.chatgpt.cancelSignIn();
  }

  async signOut(): Promise<void> {
    await this.#host.chatgpt.signOut();
    await this.#tell();
  }

  async chooseSignIn(provider: ProviderId, auth: SignIn): Promise<void> {
    const { settings } = this.#host;
    await changePreferences(settings, { auth: { ...prefs(settings).auth, [provider]: auth } });
    await this.#tell();
  }

  async change({ runsUnseen, ...change }: Partial<Omit<ModelSettings, 'providers'>>): Promise<void> {
    const { settings } = this.#host;
    if (runsUnseen !== undefined) await settings.change({ keepRunningInBackground: runsUnseen });
    await changePreferences(settings, change);
    await this.#tell();
  }

  async #tell(): Promise<void> {
    const { settings, changed } = this.#host;
    const now = await this.settings();
    if (now.providers.some(({ ready }) => ready) && !prefs(settings).onboarded)
      await changePreferences(settings, { onboarded: true });
    changed(now);
  }
}
