// What runs the turns of a model: the own loop, or the agent of its maker.
import type { Accounts } from '#main/accounts/open-accounts.ts';
import { claudeBinary, codexBinary } from '#main/agent/harnesses/binaries.ts';
import { type ClaudeSignIn, claudeEnv } from '#main/agent/harnesses/claude/claude-env.ts';
import { ClaudeHarness } from '#main/agent/harnesses/claude/claude-harness.ts';
import type { ClaudeSdk } from '#main/agent/harnesses/claude/claude-sdk.ts';
import { CodexHarness, type CodexSignIn } from '#main/agent/harnesses/codex/codex-harness.ts';
import { codexHome } from '#main/agent/harnesses/codex/codex-home.ts';
import type { CodexSdk } from '#main/agent/harnesses/codex/codex-sdk.ts';
import type { Harnesses } from '#main/agent/harnesses/harnesses.ts';
import { OwnLoop } from '#main/agent/own-loop/own-loop.ts';
import type { TurnEngine } from '#main/agent/turns/engine.ts';
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import { CHEAP_MODEL, modelAccount, type ProviderId, tierOf } from '#shared/agent/models.ts';
import { ActionableError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { askProvider } from './chat-title.ts';
import { type ModelAccess, resolveModel } from './resolve-model.ts';

export interface EnginesHost {
  readonly accounts: Accounts;
  readonly access: ModelAccess;
  readonly harnesses: Harnesses;
  readonly files: ChatFiles;
  readonly dataFolder: string;
}

export class Engines {
  readonly #host: EnginesHost;
  readonly #loop: OwnLoop;
  readonly #claude: ClaudeHarness;
  readonly #codex: CodexHarness;

  /**
   * Builds all three engines once, but loads no SDK and reads no sign-in yet: the harnesses get
   * functions for that, to call when they need them.
   */
  constructor(host: EnginesHost) {
    this.#host = host;
    const { harnesses, files, access } = host;
    this.#loop = new OwnLoop({
      files,
      // `access` is bound here, so the loop itself handles only model, effort and chat.
      resolveModel: (model, effort, chatId) => resolveModel(access, model, effort, chatId),
    });
    this.#claude = new ClaudeHarness({
      files,
      load: () => harnesses.load('claude') as Promise<ClaudeSdk>,
      binary: () => claudeBinary(harnesses),
      signIn: model => this.#claudeSignIn(model),
    });
    this.#codex = new CodexHarness({
      files,
      load: () => harnesses.load('codex') as Promise<CodexSdk>,
      binary: () => codexBinary(harnesses),
      signIn: model => this.#codexSignIn(model),
    });
  }

  async engineFor(model: string): Promise<TurnEngine> {
    const { accounts } = this.#host;
    // The organization's models are refreshed before an engine is picked. `#orgClaudeModels` and
    // `#codexSignIn` later read `kestroModels()` without refreshing it, so they build on this
    // step.
    if (modelAccount(model) === 'kestro') await accounts.accountModels.refreshKestroModels();
    const engines = { native: this.#loop, 'claude-code': this.#claude, codex: this.#codex };
    return engines[accounts.providers.engineFor(model)];
  }

  /** One question beside the chats, of the cheapest model, with the sign-in that the person chose. */
  ask(provider: ProviderId, prompt: string, purpose: string): Promise<string> {
    // An API key or another sign-in that isn't a local login goes through the AI SDK. A local
    // login is used by the maker's own agent, so the question has to go through its harness;
    // `purpose` plays no part there.
    if (this.#host.accounts.providers.providerAuth(provider) !== 'local-login')
      return askProvider(this.#host.access, provider, prompt, purpose);
    return provider === 'claude'
      ? this.#claude.askClaude(prompt)
      : this.#codex.askCodex(CHEAP_MODEL.openai, prompt);
  }

  async #claudeSignIn(model: string) {
    const { access, dataFolder } = this.#host;
    // The AI SDK's client expects the address with `/v1` at its end, while Claude Code appends
    // that part itself. Without the cut it would stand there twice. Only the person's own sign-in
    // uses this address; the account brings its own.
    const address = access.addresses.anthropic?.replace(/\/v1$/, '');
    if (modelAccount(model) === 'kestro') {
      const { account, model: named } = await this.#orgClaudeModels(model);
      return { model: named, env: claudeEnv({ kind: 'account', account }, { dataFolder }) };
    }
    return { model, env: claudeEnv(await this.#ownClaude(), { dataFolder, address }) };
  }

  async #ownClaude(): Promise<ClaudeSignIn> {
    const { providers } = this.#host.accounts;
    // Decided anew on each call, so a changed choice in the settings counts from the next sign-in
    // on.
    if (providers.providerAuth('claude') === 'local-login')
      return { kind: 'local-login', profile: providers.chosenLogin('claude') ?? '' };
    return { kind: 'api-key', key: (await this.#host.access.secrets()).anthropicApiKey };
  }

  /** The organization may have a model of another maker in one of its places. */
  async #orgClaudeModels(model: string) {
    const { accounts } = this.#host;
    const models = accounts.accountModels.kestroModels();
    // `tierOf` turns the model's id into one of the organization's places. If no models are known
    // yet, `chosen` is undefined and fails the check below just as another maker's model does.
    const chosen = models?.[tierOf(model)];
    if (chosen?.family !== 'anthropic')
      throw new ActionableError(
        tr("Your organization's model can't run on Claude. Try again in a moment."),
        openModels(),
      );
    // Claude gets a fast and a smart model, and both have to be Anthropic's. Say smart holds
    // Claude model A and fast holds an OpenAI model: for a smart request, `modelOf('fast')` falls
    // back to A, so both names are A. `models!` holds because `chosen` was found in it.
    const modelOf = (tier: 'smart' | 'fast') =>
      models![tier].family === 'anthropic' ? models![tier].model : chosen.model;
    const { apiUrl: baseUrl, token: secret } = await this.#account();
    const account = { baseUrl, secret, fastModel: modelOf('fast'), smartModel: modelOf('smart') };
    return { account, model: chosen.model };
  }

  /**
   * Rejects instead of throwing, so callers that await it meet both cases in the same way.
   */
  #account() {
    const { account } = this.#host.access;
    return account ? account() : Promise.reject(new Error('There is no account.'));
  }

  async #codexSignIn(model: string): Promise<CodexSignIn> {
    const { accounts, access, dataFolder } = this.#host;
    if (modelAccount(model) === 'kestro') {
      const { apiUrl, token } = await this.#account();
      // While the organization's models are unknown, the id that was asked for is passed on as it
      // is.
      const named = accounts.accountModels.kestroModels()?.[tierOf(model)].model ?? model;
      const home = await codexHome(dataFolder, { account: true });
      // The leading slash resolves from the root of the host: any path in `apiUrl` is replaced by
      // `/openai/v1`, not extended.
      return { home, model: named, apiKey: token, baseUrl: new URL('/openai/v1', apiUrl).href };
    }
    const { openai } = access.addresses;
    // Spread into the results below, so that without an address of its own the property is absent
    // rather than undefined.
    const baseUrl = openai ? { baseUrl: openai } : {};
    // The order sets which sign-in wins: a local login first, then ChatGPT, then the API key. The
    // last two match `resolveModel`, so the own loop and Codex prefer the same one.
    if (accounts.providers.providerAuth('openai') === 'local-login') {
      const login = accounts.providers.chosenLogin('openai') ?? '';
      return { model, home: await codexHome(dataFolder, { login }), ...baseUrl };
    }
    const home = await codexHome(dataFolder, {});
    // The ChatGPT token goes in the place of an API key and belongs to its own `resource`, so the
    // configured address is left out here.
    const chatgpt = await access.chatgpt?.();
    if (chatgpt) return { model, home, apiKey: chatgpt.token, baseUrl: chatgpt.resource };
    const { openaiApiKey: apiKey } = await access.secrets();
    // Reached only when there is neither a local login nor a ChatGPT sign-in.
    if (!apiKey) throw new ActionableError(tr('Add your OpenAI API key in Settings ▸ Models.'), openModels());
    return { model, home, apiKey, ...baseUrl };
  }
}

const openModels = () => ({ label: tr('Open Models'), command: 'settings.models' });
