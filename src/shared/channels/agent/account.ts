// Channels of Settings ▸ Account.
import type { AccountState, McpOverviewRow } from '#shared/agent/account.ts';
import { event, request } from '#shared/channels/channel.ts';

export interface SupportMessage {
  readonly subject: string;
  readonly message: string;
  readonly files: readonly { readonly name: string; readonly bytes: Uint8Array }[];
}

export const accountChannels = {
  /** Without a service, nothing of accounts is shown. */
  hasAccountService: request<void, boolean>('account:is-offered'),
  accountState: request<void, AccountState>('account:state'),
  accountChanged: event<AccountState>('account:changed'),
  /** Settles when the person has signed in, in their browser. */
  signInToAccount: request<void, void>('account:sign-in'),
  cancelAccountSignIn: request<void, void>('account:cancel-sign-in'),
  signOutOfAccount: request<void, void>('account:sign-out'),
  switchServer: request<{ readonly server: string }, void>('account:switch-server'),
  switchOrganization: request<{ readonly organizationId: string }, void>('account:switch-organization'),
  /** Looks at them anew behind the answer. */
  accountTools: request<void, readonly McpOverviewRow[]>('account:tools'),
  accountToolsChanged: event<readonly McpOverviewRow[]>('account:tools-changed'),
  /** Settles when the message and its files are there. */
  writeToSupport: request<SupportMessage, void>('account:support'),
  /** A server of this computer becomes a connector of the account, which has it everywhere. */
  moveServerToAccount: request<{ readonly id: string }, void>('account:move-server'),
};
