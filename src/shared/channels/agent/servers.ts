// Channels of the servers whose tools an agent may use. Secret values go in, and come back as masks.
import type { ListedServer, ServerInput } from '#shared/agent/servers.ts';
import { event, request } from '#shared/channels/channel.ts';

interface ById {
  readonly id: string;
}

export const serverChannels = {
  /** Looks at those again that weren't reached for a while. */
  listServers: request<void, readonly ListedServer[]>('servers:list'),
  serversChanged: event<readonly ListedServer[]>('servers:changed'),
  /** Asks the person first when a program of this computer is new or changes. */
  saveServer: request<ServerInput, void>('servers:save'),
  deleteServer: request<ById, void>('servers:delete'),
  checkServer: request<ById, void>('servers:check'),
  /** Settles when the person has signed in, in their browser. */
  signInToServer: request<ById, void>('servers:sign-in'),
  cancelServerSignIn: request<void, void>('servers:cancel-sign-in'),
  signOutOfServer: request<ById, void>('servers:sign-out'),
};
