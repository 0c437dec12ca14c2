// The sign-ins to servers: tokens, the client that a server registered, and where it lets people sign in.
import type { OAuthClientProvider, OAuthDiscoveryState } from '@modelcontextprotocol/sdk/client/auth.js';
import type { SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import { isRemote } from '#main/servers/entries.ts';
import type { McpServerEntry } from '#shared/agent/servers.ts';

type Tokens = Parameters<OAuthClientProvider['saveTokens']>[0];
export type OAuthClient = Parameters<NonNullable<OAuthClientProvider['saveClientInformation']>>[0];

export interface McpOAuthRecord {
  readonly tokens?: Tokens;
  /** When the access token expires; nothing when the server didn't say. */
  readonly expiresAt?: number;
  readonly client?: OAuthClient;
  /** Where the browser came back to when the client was registered. */
  readonly redirectUri?: string;
  readonly discovery?: OAuthDiscoveryState;
}

/** By server id. The records hold live tokens, and rest encrypted. */
export type OAuthSecrets = SecretsStore<Readonly<Record<string, McpOAuthRecord>>>;

export class OAuthStore {
  readonly #secrets: OAuthSecrets;

  constructor(secrets: OAuthSecrets) {
    this.#secrets = secrets;
  }

  async get(id: string): Promise<McpOAuthRecord | undefined> {
    return (await this.#secrets.readSecrets())[id];
  }

  /** Without a record, what was kept goes. */
  async set(id: string, record: McpOAuthRecord | undefined): Promise<void> {
    if (record === undefined && !(await this.get(id))) return;
    await this.#secrets.updateSecrets({ [id]: record });
  }

  async change(id: string, change: Partial<McpOAuthRecord>): Promise<void> {
    await this.set(id, { ...(await this.get(id)), ...change });
  }
}

/** What a sign-in needs of an entry. */
export interface McpOAuthServer {
  readonly id: string;
  readonly url: string;
  readonly clientId?: string;
  readonly clientSecret?: string;
  readonly scopes?: string;
}

export const oauthServerOf = (server: McpServerEntry): McpOAuthServer | undefined =>
  isRemote(server) && server.oauth ? { id: server.id, url: server.url, ...server.oauth } : undefined;

/** The client as whom the application shows itself to the server that gives tokens. */
export const clientOf = (
  { clientId, clientSecret }: McpOAuthServer,
  record: McpOAuthRecord | undefined,
): OAuthClient | undefined =>
  clientId ? { client_id: clientId, ...(clientSecret && { client_secret: clientSecret }) } : record?.client;
