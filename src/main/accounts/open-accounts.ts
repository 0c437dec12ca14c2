// All ways in which the person can reach models, put together.
import { join } from 'node:path';
import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import type { HarnessId, HarnessStatus, ModelSettings } from '#shared/channels/agent/models.ts';
import type { KeyStore, LoginItem, SystemCalls } from '#shell/shell.ts';
import { CliLogins } from './logins/cli-logins.ts';
import { Chatgpt, chatgptServiceIn } from './providers/chatgpt.ts';
import { changePreferences, prefs } from './providers/preferences.ts';
import { Providers } from './providers/providers.ts';
import { SecretsStore } from './secrets/secrets-store.ts';
import { AccountModels } from './service/account-models.ts';
import { AccountSession, takeTestToken } from './service/account-session.ts';
import { knownServers, serverTargetIn } from './service/backend.ts';
import { LoadoutSync } from './service/loadout-sync.ts';

export interface AccountsHost {
  readonly settings: SettingsFile;
  readonly dataFolder: string;
  readonly keyStore: KeyStore;
  readonly system: Pick<SystemCalls, 'open'>;
  readonly loginItem: LoginItem;
  readonly testing: boolean;
  readonly isFake: boolean;
  readonly harnessStatus: (id: HarnessId) => HarnessStatus;
  readonly claudeBinary: () => string | undefined;
  readonly changed: (settings: ModelSettings) => void;
}

export interface Accounts {
  readonly secrets: SecretsStore;
  readonly session: AccountSession;
  readonly accountModels: AccountModels;
  readonly logins: CliLogins;
  readonly providers: Providers;
  /** There when OpenAI's models run on a ChatGPT sign-in. */
  chatgpt(): Promise<{ readonly token: string; readonly resource: string } | undefined>;
}

/**
 * The order matters: the saved session and the secrets are loaded before the result is handed out,
 * because `Providers` answers most questions from memory without waiting.
 */
export async function openAccounts(host: AccountsHost): Promise<Accounts> {
  const { settings, dataFolder, keyStore, testing, harnessStatus, isFake, changed } = host;
  // An automated check has nobody who would sign in: its stand-in does by itself.
  const openPage = async (address: string) => {
    // The request isn't awaited and its failure is dropped, so opening a page returns at once, as
    // it should while the sign-in waits for its answer. Outside of tests, or for any other
    // address, the system opens the page.
    if (testing && address.startsWith('http://127.0.0.1:')) void fetch(address).catch(() => {});
    else await host.system.open(address);
  };
  const secrets = new SecretsStore(join(dataFolder, 'secrets.bin'), keyStore);
  // Read from the settings at each call, so a changed service counts without opening the accounts
  // again.
  const chatgptService = () => chatgptServiceIn(prefs(settings).chatgptService);
  const chatgpt = new Chatgpt(secrets, chatgptService, openPage);
  const testToken = takeTestToken(testing);
  const session = new AccountSession({
    file: new SecretsStore(join(dataFolder, 'account.bin'), keyStore),
    target: () => serverTargetIn(prefs(settings).accountService),
    servers: () => knownServers(prefs(settings).accountService).map(({ kind }) => kind),
    async chooseTarget(chosen) {
      const { accountService } = prefs(settings);
      // `accountService` is replaced as a whole when preferences change, so its other fields are
      // copied here and only `chosen` is new.
      await changePreferences(settings, { accountService: { ...(accountService as object), chosen } });
    },
    openPage,
    ...(testToken && { testToken }),
  });
  await session.loadSession();
  const accountModels = new AccountModels(session);
  // `providers` is declared in the next statement, so this callback must not run before that one
  // has finished. Reading the constant earlier would throw.
  const logins = new CliLogins(host.claudeBinary, () => void providers.tell().catch(console.error));
  const providers: Providers = new Providers({
    settings,
    secrets,
    chatgpt,
    session,
    accountModels,
    logins,
    harnessStatus,
    loginItem: host.loginItem,
    isFake,
    changed,
  });
  // Until this is done, `Providers` knows of no keys and no ChatGPT sign-in and would report them
  // as not set up. Keep it ahead of everything below that can call `tell`.
  await providers.load();
  // Whether kestro's own models are ready depends on the session, so a sign-in or sign-out has to
  // send the settings out anew.
  session.onAuthChange(() => void providers.tell().catch(console.error));
  const sync = new LoadoutSync({
    session,
    settings,
    providers,
    loginsLookedUp: () => logins.loginsLookedUp(),
  });
  sync.startLoadoutSync();
  // Behind what the person waits for.
  void session.refreshBootstrap().catch(console.error);
  // Not awaited, so looking through other programs' logins doesn't hold up the opening. A failure
  // is only logged, and the accounts stay usable without them.
  if (!isFake) void logins.refreshLogins().catch(error => console.warn('[cli-logins]', error));
  return {
    secrets,
    session,
    accountModels,
    logins,
    providers,
    async chatgpt() {
      // Both the service and the sign-in in use are looked up at each call. With an API key or a
      // Codex login in use the answer is undefined, even if a ChatGPT sign-in is stored.
      // `accessToken` may have to renew the token, so this can also fail.
      const service = chatgptService();
      if (!service || providers.providerAuth('openai') !== 'chatgpt') return undefined;
      return { token: await chatgpt.accessToken(), resource: service.resource };
    },
  };
}
