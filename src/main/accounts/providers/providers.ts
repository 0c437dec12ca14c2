// Which models can run now and how, and with which one new work starts.
import type { CliLogins, LoginProvider } from '#main/accounts/logins/cli-logins.ts';
import type { Secrets, SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import type { AccountModels } from '#main/accounts/service/account-models.ts';
import type { AccountSession } from '#main/accounts/service/account-session.ts';
import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import {
  ACCOUNT_ORDER,
  BEST_MODEL,
  FALLBACK_EFFORT,
  type Loadout,
  modelAccount,
  type ProviderId,
  tierOf,
} from '#shared/agent/models.ts';
import type {
  HarnessId,
  HarnessStatus,
  ModelSettings,
  ProviderStatus,
  SignIn,
} from '#shared/channels/agent/models.ts';
import type { LoginItem } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import type { Chatgpt } from './chatgpt.ts';
import { seedLoadout } from './loadout.ts';
import { loginProblem } from './login-problem.ts';
import { authOptions, changePreferences, prefs } from './preferences.ts';

/**
 * Names the field of the secrets that holds each provider's key. There is none for `kestro`, so
 * that provider has to be ruled out before looking here.
 */
const keyOf = { openai: 'openaiApiKey', claude: 'anthropicApiKey' } as const;
const harnessOf = { openai: 'codex', claude: 'claude' } as const;

/** What runs a model's turns: the own loop, or the agent of its maker. */
export type EngineId = 'native' | 'claude-code' | 'codex';

export interface ProvidersHost {
  readonly settings: SettingsFile;
  readonly secrets: SecretsStore;
  readonly chatgpt: Chatgpt;
  readonly session: Pick<AccountSession, 'sessionToken' | 'target'>;
  readonly accountModels: Pick<AccountModels, 'kestroModels'>;
  readonly logins: Pick<CliLogins, 'loginsOf' | 'chosenLogin'>;
  readonly harnessStatus: (id: HarnessId) => HarnessStatus;
  readonly loginItem: LoginItem;
  /** Every model runs, on the fake one. */
  readonly isFake: boolean;
  readonly changed: (settings: ModelSettings) => void;
}

/**
 * Answers come from the settings, the session, the found logins and a copy of the secrets, and are
 * worked out anew at each question. Methods that change something end in `tell`, directly or
 * through `chooseSignIn`, which reloads the secrets and sends the full settings to the host.
 */
export class Providers {
  readonly #host: ProvidersHost;
  readonly #edited = new Set<() => void>();
  /**
   * A copy, because readiness is asked without waiting. A change in the store counts here only
   * after the next `load`, which `settings` and therefore `tell` also do.
   */
  #known: Secrets = {};
  #atLogin: Promise<boolean> | undefined;

  constructor(host: ProvidersHost) {
    this.#host = host;
  }

  /** Before the first question about models. */
  async load(): Promise<void> {
    this.#known = await this.#host.secrets.peekSecrets();
  }

  /** What the person chose while it can be used, else the first way that can. */
  providerAuth(provider: ProviderId): SignIn {
    const options = authOptions[provider];
    const chosen = prefs(this.#host.settings).auth[provider];
    const isUsable = (auth: SignIn) => this.#setupProblem(provider, auth) === null;
    if (chosen && isUsable(chosen)) return chosen;
    // When no way works, the last option is named so that there is a problem to show: `api-key`
    // for Claude and OpenAI, `account` for kestro.
    return options.find(isUsable) ?? options.at(-1)!;
  }

  /**
   * Null means ready. For a key or a ChatGPT sign-in only its presence is checked, so one that the
   * service would refuse still counts as ready here.
   */
  #setupProblem(provider: ProviderId, auth: SignIn): string | null {
    if (provider === 'kestro') return this.#host.session.sessionToken() ? null : tr('Sign in to kestro.');
    if (auth === 'chatgpt') return this.#known.chatgpt ? null : tr('Sign in with ChatGPT.');
    if (auth === 'api-key') return this.#known[keyOf[provider]] ? null : tr('Add an API key.');
    const problem = loginProblem(provider, this.chosenLogin(provider), this.#host.logins.loginsOf(provider));
    const isThere = this.#host.harnessStatus(harnessOf[provider]).state === 'installed';
    // A missing agent comes before any problem of the login, since signing in needs that program
    // first.
    return isThere ? problem : tr('Install the agent that this login needs.');
  }

  chosenLogin(provider: LoginProvider): string | undefined {
    return this.#host.logins.chosenLogin(provider, prefs(this.#host.settings).logins[provider]);
  }

  isReady(provider: ProviderId): boolean {
    return this.#host.isFake || this.#setupProblem(provider, this.providerAuth(provider)) === null;
  }

  /**
   * Decided in this order: a login binds a model to its maker's agent, then the person's choice of
   * the own loop counts, then the maker's agent runs it if installed. An OpenAI model on an API
   * key thus runs in Codex when that is installed, else in the own loop.
   */
  engineFor(model: string): EngineId {
    if (this.#host.isFake) return 'native';
    const provider = modelAccount(model);
    const vendor = (id: HarnessId): EngineId =>
      this.#host.harnessStatus(id).state !== 'installed'
        ? 'native'
        : id === 'claude'
          ? 'claude-code'
          : 'codex';
    // A login works only in its own agent.
    if (provider !== 'kestro' && this.providerAuth(provider) === 'local-login')
      return provider === 'claude' ? 'claude-code' : 'codex';
    if (prefs(this.#host.settings).agentHarness === 'kestro') return 'native';
    if (provider !== 'kestro') return vendor(harnessOf[provider]);
    // Kestro's models have no agent of their own, so the family behind the model's tier decides.
    // While the list of models isn't known, the own loop is used.
    const family = this.#host.accountModels.kestroModels()?.[tierOf(model)].family;
    if (family === 'openai') return vendor('codex');
    return family === 'anthropic' ? vendor('claude') : 'native';
  }

  /** What the person chose, else what can be used. */
  get loadout(): Loadout {
    // A stored choice is returned unchanged, even if some of its models can't run now;
    // `defaultModel` deals with that. Only a missing one is made up from the providers that are
    // ready.
    const { loadout, defaultModel, defaultEffort } = prefs(this.#host.settings);
    const ready = ACCOUNT_ORDER.filter(provider => this.isReady(provider));
    return loadout ?? seedLoadout(this.usableModel(defaultModel), defaultEffort, ready);
  }

  defaultModel(): { readonly model: string; readonly effort: string } {
    const { models, defaultModel } = this.loadout;
    const works = ({ id }: { readonly id: string }) => this.isReady(modelAccount(id));
    // This is there in both cases: `sanitizeLoadout` accepts a default only from its own models,
    // and `seedLoadout` puts the default first.
    const first = models.find(({ id }) => id === defaultModel)!;
    // If the default can't run, the first model in the person's order that can takes its place
    // with its own effort. If none of them can, `usableModel` looks beyond the list.
    const found = works(first) ? first : models.find(works);
    if (found) return { model: found.id, effort: found.effort };
    return { model: this.usableModel(defaultModel), effort: FALLBACK_EFFORT };
  }

  /** The model itself while it can run or nothing can, else the best one that can. */
  usableModel(model: string): string {
    if (this.isReady(modelAccount(model))) return model;
    const ready = ACCOUNT_ORDER.find(provider => this.isReady(provider));
    return ready ? BEST_MODEL[ready] : model;
  }

  async settings(): Promise<ModelSettings> {
    // Fetches the secrets anew, so a key or sign-in stored a moment ago is part of the answer.
    await this.load();
    const { settings, secrets, session, isFake } = this.#host;
    const isPlain = await secrets.isPlain();
    const { defaultEffort, maxConcurrent, agentHarness } = prefs(settings);
    // Kestro's own account is offered only if there is a server to sign in to, and not in fake
    // mode.
    const offered = ACCOUNT_ORDER.filter(provider => provider !== 'kestro' || (session.target && !isFake));
    return {
      providers: offered.map(provider => this.#status(provider, isPlain)),
      loadout: this.loadout,
      defaultModel: this.loadout.defaultModel,
      defaultEffort,
      maxConcurrent,
      usesVendorAgents: agentHarness === 'vendor',
      runsUnseen: settings.current.keepRunningInBackground,
      opensAtLogin: await this.#opensAtLogin(),
    };
  }

  /** Asked once: somebody may have changed it elsewhere, but that is rare. */
  #opensAtLogin(): Promise<boolean> {
    this.#atLogin ??= this.#host.loginItem.isOn();
    return this.#atLogin;
  }

  /**
   * In fake mode `ready` is true for every provider while `problem` may still hold a text, because
   * only `isReady` looks at that mode.
   */
  #status(provider: ProviderId, isPlain: boolean): ProviderStatus {
    const { chatgpt } = this.#known;
    const auth = this.providerAuth(provider);
    // A stored sign-in keeps this part visible even if the service has gone from the settings.
    const hasBrowser = provider === 'openai' && (this.#host.chatgpt.isOffered || chatgpt !== undefined);
    const harness = provider === 'kestro' ? undefined : harnessOf[provider];
    return {
      provider,
      auth,
      options: authOptions[provider],
      hasKey: provider !== 'kestro' && Boolean(this.#known[keyOf[provider]]),
      logins: this.#host.logins.loginsOf(provider),
      login: provider === 'kestro' ? null : (this.chosenLogin(provider) ?? null),
      ...(harness && { harness: { id: harness, ...this.#host.harnessStatus(harness) } }),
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
    if (provider === 'kestro') return;
    // A key of nothing but spaces counts as empty too.
    await this.#host.secrets.updateSecrets({ [keyOf[provider]]: key.trim() || undefined });
    await this.tell();
  }

  async signIn(): Promise<void> {
    await this.#host.chatgpt.signIn();
    // Someone who just signed in with ChatGPT wants to use it, even if a key was chosen before.
    // This also sends out the new state, so no `tell` is needed here.
    await this.chooseSignIn('openai', 'chatgpt');
  }

  cancelSignIn(): void {
    this.#host.chatgpt.cancelSignIn();
  }

  async signOut(): Promise<void> {
    await this.#host.chatgpt.signOut();
    await this.tell();
  }

  async chooseSignIn(provider: ProviderId, auth: SignIn): Promise<void> {
    const { settings } = this.#host;
    // Preferences are replaced field by field at the top level, so the other provider's choice has
    // to be copied along.
    await changePreferences(settings, { auth: { ...prefs(settings).auth, [provider]: auth } });
    await this.tell();
  }

  async chooseLogin(provider: ProviderId, login: string): Promise<void> {
    const { settings } = this.#host;
    await changePreferences(settings, { logins: { ...prefs(settings).logins, [provider]: login } });
    // Picking a profile also switches the provider to logins; otherwise a chosen API key would
    // stay in use.
    await this.chooseSignIn(provider, 'local-login');
  }

  async change({
    runsUnseen,
    opensAtLogin,
    usesVendorAgents,
    loadout,
    maxConcurrent,
  }: Partial<Omit<ModelSettings, 'providers'>>): Promise<void> {
    const { settings } = this.#host;
    // This setting lies outside the `agent` part, so it doesn't go through `changePreferences`.
    if (runsUnseen !== undefined) await settings.change({ keepRunningInBackground: runsUnseen });
    if (opensAtLogin !== undefined) {
      await this.#host.loginItem.set(opensAtLogin);
      // Drops the remembered answer, so the next settings show what the system really has, which
      // may differ from what was asked for.
      this.#atLogin = undefined;
    }
    // Only fields that were given are written; the rest keep their stored values. A new loadout
    // gets the current time and is marked as changed here, so that it can be told apart from what
    // the account last knew.
    await changePreferences(settings, {
      ...(usesVendorAgents !== undefined && {
        agentHarness: usesVendorAgents ? ('vendor' as const) : ('kestro' as const),
      }),
      ...(maxConcurrent !== undefined && { maxConcurrent }),
      ...(loadout && { loadout: { ...loadout, updatedAt: Date.now() }, loadoutDirty: true }),
    });
    await this.tell();
    // Comes after the change is stored and sent out, so listeners that read the loadout find the
    // new one. Changes to other settings don't call them.
    if (loadout) for (const heard of this.#edited) heard();
  }

  /** The person changed the models that are offered. */
  onLoadoutEdited(heard: () => void): () => void {
    this.#edited.add(heard);
    // The caller gets back the way to stop listening.
    return () => this.#edited.delete(heard);
  }

  async tell(): Promise<void> {
    const { settings, changed } = this.#host;
    const now = await this.settings();
    // The first time that any provider is ready, this is stored, and nothing in this class takes
    // it back. Later signing out of everything therefore doesn't undo it.
    if (now.providers.some(({ ready }) => ready) && !prefs(settings).onboarded)
      await changePreferences(settings, { onboarded: true });
    changed(now);
  }
}
