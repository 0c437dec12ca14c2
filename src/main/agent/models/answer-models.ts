// Answers Settings ▸ Models.
import type { Accounts } from '#main/accounts/open-accounts.ts';
import type { Harnesses } from '#main/agent/harnesses/harnesses.ts';
import { modelAccount } from '#shared/agent/models.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { Engines } from './engines.ts';
import type { ModelAccess } from './resolve-model.ts';

export interface ModelRooms {
  readonly accounts: Accounts;
  readonly harnesses: Harnesses;
  readonly access: ModelAccess;
  /**
   * Only `ask` is taken, since translating is the one task here that puts a question to a model.
   */
  readonly engines: Pick<Engines, 'ask'>;
}

/**
 * Registers the handlers at once but calls `rooms` only inside them, so registering waits for
 * nothing. When `rooms` rejects, just the request that needed it fails.
 */
export function answerModels(messages: Pick<Messages, 'answer'>, rooms: () => Promise<ModelRooms>): void {
  const providers = async () => (await rooms()).accounts.providers;
  messages.answer(IPC.modelSettings, async () => (await providers()).settings());
  messages.answer(IPC.changeModelSettings, async change => (await providers()).change(change));
  messages.answer(IPC.signInWithBrowser, async () => (await providers()).signIn());
  messages.answer(IPC.cancelSignIn, async () => (await providers()).cancelSignIn());
  messages.answer(IPC.signOut, async () => (await providers()).signOut());
  messages.answer(IPC.chooseSignIn, async ({ provider, auth }) =>
    (await providers()).chooseSignIn(provider, auth),
  );
  messages.answer(IPC.setApiKey, async ({ provider, key }) => {
    const { access } = await rooms();
    const { checkKey } = await import('./check-key.ts');
    // A blank key skips the check and goes straight to `setKey`. A refused key makes `checkKey`
    // throw, so the line that stores it isn't reached and what was stored before stays. A key that
    // merely lacks credit is stored, and the sentence about it becomes the answer.
    const lack = key.trim() ? await checkKey(access, provider, key.trim()) : null;
    await (await providers()).setKey(provider, key);
    return lack;
  });
  messages.answer(IPC.translateTexts, async ({ texts, language }) => {
    const { accounts, engines } = await rooms();
    // The default model only decides which provider is asked. `engines.ask` then picks that
    // provider's cheap model, so translations don't run on the default model itself.
    const provider = modelAccount((await accounts.providers.settings()).defaultModel);
    const { translateTexts } = await import('./translate.ts');
    return translateTexts(prompt => engines.ask(provider, prompt, 'translation'), texts, language);
  });
  messages.answer(IPC.findLogins, async () => (await rooms()).accounts.logins.refreshLogins());
  messages.answer(IPC.chooseLogin, async ({ provider, login }) =>
    (await providers()).chooseLogin(provider, login),
  );
  messages.answer(IPC.installHarness, async ({ id }) => (await rooms()).harnesses.install(id));
  messages.answer(IPC.cancelHarness, async ({ id }) => (await rooms()).harnesses.cancelInstall(id));
  messages.answer(IPC.removeHarness, async ({ id }) => (await rooms()).harnesses.remove(id));
}
