// Answers Settings ▸ Account.
import type { AccountSession } from '#main/accounts/service/account-session.ts';
import type { Support } from '#main/accounts/service/support.ts';
import type { AccountState } from '#shared/agent/account.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { AccountConnectors } from './account-connectors.ts';

/**
 * Reached through a promise, so a request waits until they are there.
 */
export interface AccountRooms {
  readonly session: AccountSession;
  readonly connectors: AccountConnectors;
  readonly support: Support;
}

/**
 * Before a bootstrap there is no user or organization: the list is then empty, and server, email
 * and organizationId are left out instead of being set to undefined. An empty email is left out,
 * too.
 */
export function accountStateOf(session: AccountSession): AccountState {
  const { authState, bootstrapFailed, servers, target } = session;
  const { status, bootstrap } = authState;
  const { user, organizations = [], organizationId } = bootstrap ?? {};
  return {
    isSignedIn: status === 'signed-in',
    organizations,
    isOffline: bootstrapFailed,
    servers,
    ...(target && { server: target.kind }),
    ...(user?.email && { email: user.email }),
    ...(organizationId && { organizationId }),
  };
}

/**
 * Registering calls nothing in the rooms. Each request asks for them anew, so a failure to get
 * them rejects that request and leaves the other handlers in place.
 */
export function answerAccount(messages: Pick<Messages, 'answer'>, rooms: () => Promise<AccountRooms>): void {
  const session = async () => (await rooms()).session;
  messages.answer(IPC.accountState, async () => accountStateOf(await session()));
  messages.answer(IPC.signInToAccount, async () => (await session()).signIn());
  messages.answer(IPC.cancelAccountSignIn, async () => (await session()).cancelSignIn());
  messages.answer(IPC.signOutOfAccount, async () => (await session()).signOut());
  // The braces keep the result of the switch from the page: it learns only that the switch is
  // done, or that it failed.
  messages.answer(IPC.switchServer, async ({ server }) => {
    await (await session()).switchServer(server);
  });
  messages.answer(IPC.switchOrganization, async ({ organizationId }) => {
    await (await session()).switchOrganization(organizationId);
  });
  messages.answer(IPC.accountTools, async () => {
    const { connectors } = await rooms();
    // Not awaited, so the page gets the rows at once instead of waiting for remote servers. What
    // the check finds after that is not part of this answer.
    void connectors.checkRemoteRows();
    return connectors.rows();
  });
  messages.answer(IPC.writeToSupport, async message => (await rooms()).support.send(message));
  messages.answer(IPC.moveServerToAccount, async ({ id }) =>
    (await rooms()).connectors.moveLocalServerToAccount(id),
  );
}
