// The servers whose tools an agent may use: their list, whether they can be reached, and the sign-ins to them.
import { join } from 'node:path';
import type { FetchLike } from '@modelcontextprotocol/sdk/shared/transport.js';
import { openCallback } from '#main/accounts/providers/callback.ts';
import { SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import type { ListedServer, McpServerEntry, McpServerStatus } from '#shared/agent/servers.ts';
import type { Dialogs, KeyStore, WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { mcpServerScope } from './account/connector-draft.ts';
import { confirmMcpCommand, serverInput } from './confirm-command.ts';
import { boundedFetch } from './connections/bounded-fetch.ts';
import { connectionKey, isRemote, masked, signInKey } from './entries.ts';
import { explainSignInError } from './oauth/explain-sign-in-error.ts';
import { oauthFetch, storedTokens } from './oauth/oauth-fetch.ts';
import { OAuthStore, oauthServerOf } from './oauth/oauth-store.ts';
import { type AuthorizationHost, openAuthorization } from './oauth/open-authorization.ts';
import { forgetSignIn } from './oauth/revoke-tokens.ts';
import { ServerChecks } from './server-checks.ts';
import { ServerList } from './server-list.ts';

export interface ServersHost extends AuthorizationHost {
  readonly secrets: SecretsStore;
  readonly keyStore: KeyStore;
  readonly dialogs: Pick<Dialogs, 'message'>;
  /** Whether the person is signed in to an account. */
  readonly hasAccount: () => boolean;
  /** Nobody needs a connection to this server any more, which was reached so. */
  readonly dropped: (connectionKey: string) => void;
  /** The list, a status or a sign-in is another one. */
  readonly changed: (servers: readonly ListedServer[]) => void;
}

/**
 * Ties the saved list, the stored sign-ins and the checks together, so that a change to an entry
 * also clears what was derived from it: its status, its open connection and its tokens. Changes
 * made here end in `#emit`, directly or through the checks, which hands the host a fresh masked
 * list.
 */
export class McpServers {
  readonly #host: ServersHost;
  readonly #list: ServerList;
  readonly #signIns: OAuthStore;
  readonly checks: ServerChecks;
  readonly #send = boundedFetch();
  /**
   * The one sign-in that can be cancelled. The object itself serves as identity, since two
   * attempts for the same server share an `id`.
   */
  #signingIn: { readonly id: string; readonly stop: AbortController } | undefined;

  constructor(host: ServersHost) {
    this.#host = host;
    this.#list = new ServerList(join(host.dataFolder, 'mcp-servers.json'), host.secrets);
    this.#signIns = new OAuthStore(
      new SecretsStore(join(host.dataFolder, 'server-sign-ins.bin'), host.keyStore),
    );
    this.checks = new ServerChecks({
      // The transport module loads with the first check. No `root` is passed, so a program that
      // starts in the project gets no project folder here.
      listTools: async server => {
        const { listTransportTools, transportFor } = await import('./connections/transports.ts');
        return listTransportTools(transportFor(server, this.fetchFor(server)));
      },
      isSignedIn: id => this.#isSignedIn(id),
      send: this.#send,
      changed: () => this.#emit(),
    });
  }

  /** With their secrets: for the main process alone. */
  listMcpServers(): Promise<readonly McpServerEntry[]> {
    return this.#list.listMcpServers();
  }

  /** As pages get them. */
  async listed(): Promise<readonly ListedServer[]> {
    // A sign-in store that fails for one server shows it as signed out, instead of failing the
    // whole list.
    const servers = await this.listMcpServers();
    return Promise.all(
      servers.map(async server => ({
        server: masked(server),
        status: this.checks.mcpServerStatus(server.id),
        canMove: this.#host.hasAccount() && mcpServerScope(server).scope === 'account',
        isSignedIn: await this.#isSignedIn(server.id).catch(() => false),
      })),
    );
  }

  #emit(): void {
    // Not awaited: callers go on before the host has the new list, and a failure to build it is
    // only logged.
    void this.listed().then(this.#host.changed, console.error);
  }

  async #isSignedIn(id: string): Promise<boolean> {
    // A record without tokens does not count as a sign-in.
    return (await this.#signIns.get(id))?.tokens !== undefined;
  }

  /** Requests to the server, with the person's sign-in where it has one. */
  fetchFor(server: McpServerEntry): FetchLike {
    const signIn = oauthServerOf(server);
    // The tokens are read from the store at each request, so a function handed out earlier picks
    // up a later sign-in or sign-out.
    return signIn ? oauthFetch(storedTokens(signIn, this.#signIns, this.#send), this.#send) : this.#send;
  }

  async saveMcpServer(value: unknown, window?: WindowId): Promise<McpServerEntry> {
    const { saved, earlier } = await this.#list.save(serverInput(value), (next, before) =>
      confirmMcpCommand(next, before, this.#host.dialogs, window),
    );
    // Compares what decides the connection. A new name alone keeps status and connection; a new
    // URL or header value drops both.
    const isReachedAnew = !earlier || connectionKey(earlier) !== connectionKey(saved);
    if (isReachedAnew) this.checks.forgetStatus(saved.id);
    // The host is given the earlier key, because the open connection was made under it. Switching
    // a server off drops it even when the key is unchanged.
    if (earlier && (isReachedAnew || !saved.enabled)) this.#host.dropped(connectionKey(earlier));
    // The sign-in depends only on URL, client ID and client secret, so a changed header reconnects
    // but keeps the tokens.
    if (earlier && signInKey(earlier) !== signInKey(saved)) await this.#forgetSignIn(earlier, false);
    this.#emit();
    // The check runs on after the save has returned.
    void Promise.all(this.checks.checkMcpServers([saved]));
    return saved;
  }

  async deleteMcpServer(id: string): Promise<void> {
    // Stopped before the entry goes, or the sign-in would carry on for a server that is no longer
    // listed.
    if (this.#signingIn?.id === id) this.cancelMcpSignIn();
    const removed = await this.#list.delete(id);
    this.checks.forgetStatus(id);
    // The removed entry is needed here, as the connection key and the sign-in are found through
    // it. An unknown `id` skips this part.
    if (removed) {
      this.#host.dropped(connectionKey(removed));
      await this.#forgetSignIn(removed, false);
    }
    this.#emit();
  }

  /**
   * `keepClient` is true for a sign-out, and false when the entry is deleted or its sign-in key
   * changes.
   */
  #forgetSignIn(entry: McpServerEntry, keepClient: boolean): Promise<void> {
    return forgetSignIn(entry, keepClient, this.#signIns, this.#send);
  }

  async #entry(id: string): Promise<McpServerEntry> {
    const found = (await this.listMcpServers()).find(entry => entry.id === id);
    if (!found) throw new UserFacingError(tr('This server no longer exists.'));
    return found;
  }

  async testMcpServer(id: string): Promise<McpServerStatus> {
    return this.checks.startCheck(await this.#entry(id));
  }

  /** A second sign-in takes the place of the first. Settles when the person has signed in. */
  async signIn(id: string): Promise<void> {
    const entry = await this.#entry(id);
    if (!isRemote(entry)) return;
    this.cancelMcpSignIn();
    // Set only after the earlier attempt was aborted, so the field always points at the newest
    // one.
    const own = { id, stop: new AbortController() };
    this.#signingIn = own;
    try {
      await this.#signInTo(entry.oauth ? entry : await this.#withOAuth(entry), own.stop.signal);
    } catch (error) {
      const { message, detail } = explainSignInError(error);
      console.warn('[servers] a sign-in failed:', detail);
      throw new UserFacingError(message, { cause: error });
    } finally {
      // An aborted attempt may get here after a newer one has started. Without the comparison it
      // would clear the newer one, which could then no longer be cancelled.
      if (this.#signingIn === own) this.#signingIn = undefined;
    }
    // The status from before the sign-in no longer holds. The new check is awaited, so the
    // caller's promise settles after it.
    this.checks.forgetStatus(id);
    await this.testMcpServer(id);
  }

  /** Servers that asked for a sign-in by themselves have one from now on. */
  async #withOAuth(entry: McpServerEntry): Promise<McpServerEntry> {
    // An empty `oauth` object is truthy, so the next sign-in skips this step. Saving through the
    // list directly starts no check and asks for no confirmation.
    return (await this.#list.save({ ...entry, oauth: {} } as McpServerEntry)).saved;
  }

  async #signInTo(entry: McpServerEntry, signal: AbortSignal): Promise<void> {
    const server = oauthServerOf(entry);
    if (!server || !isRemote(entry)) return;
    const { signInToServer } = await import('./oauth/sign-in.ts');
    // Opened before the sign-in starts, because its `redirectUri` is part of what the sign-in is
    // given.
    const callback = await this.#callback(entry);
    try {
      const signedIn = signInToServer(server, {
        store: this.#signIns,
        transport: entry.type,
        // Cancelling also stops requests under way, while a signal the caller set itself still
        // works.
        send: (url, init) => this.#send(url, { ...init, signal: anyOf(signal, init?.signal) }),
        redirectUri: callback.redirectUri,
        openAuthorization: url => openAuthorization(url, this.#host),
        waitForCode: state => callback.waitForCode(state, signal),
      });
      // Awaited inside the `try`: returning the promise instead would run `finally` at once and
      // close the callback before the code arrives.
      await signedIn;
    } finally {
      callback.close();
    }
  }

  /** At the port that the server knows from the last time, while it is free. */
  async #callback({ id, name }: McpServerEntry) {
    // A stored redirect ending in port 5123 gives 5123; with none stored, the fallback address has
    // an empty port, which becomes 0. If opening with that port fails, a second attempt names no
    // port.
    const known = Number(new URL((await this.#signIns.get(id))?.redirectUri ?? 'http://127.0.0.1').port);
    return openCallback(name, known).catch(() => openCallback(name));
  }

  cancelMcpSignIn(): void {
    // Only signals the abort; `signIn` clears the field when it unwinds. Does nothing when no
    // sign-in is running.
    this.#signingIn?.stop.abort();
  }

  async signOutMcpServer(id: string): Promise<McpServerStatus> {
    const entry = await this.#entry(id);
    await this.#forgetSignIn(entry, true);
    this.checks.forgetStatus(id);
    const message = tr('Signed out. Sign in to use its tools.');
    // Recorded directly, without asking the server, so the returned status is known at once.
    this.checks.record(id, { state: 'needs-auth', message, checkedAt: Date.now() });
    return this.checks.mcpServerStatus(id);
  }
}

/**
 * `AbortSignal.any` accepts only signals, so a missing one must not reach it.
 */
const anyOf = (one: AbortSignal, other: AbortSignal | null | undefined): AbortSignal =>
  other ? AbortSignal.any([one, other]) : one;
