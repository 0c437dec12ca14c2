// Whether the person's servers can be reached, and which tools they have. It is known until the application ends.
import type { FetchLike } from '@modelcontextprotocol/sdk/shared/transport.js';
import type { McpServerEntry, McpServerStatus, McpToolInfo } from '#shared/agent/servers.ts';
import { tr } from '#types/tr.ts';
import { isRemote } from './entries.ts';
import { explainMcpError } from './explain-mcp-error.ts';
import { httpStatusOf } from './oauth/explain-sign-in-error.ts';
import { isNeedsSignIn } from './oauth/oauth-fetch.ts';

const STALE_MS = 60_000;

export interface ChecksHost {
  /** Over a connection of its own. */
  readonly listTools: (server: McpServerEntry) => Promise<readonly McpToolInfo[]>;
  readonly isSignedIn: (id: string) => Promise<boolean>;
  /** Without any sign-in. */
  readonly send: FetchLike;
  readonly changed: () => void;
}

export class ServerChecks {
  readonly #host: ChecksHost;
  readonly #statuses = new Map<string, McpServerStatus>();
  readonly #running = new Map<string, Promise<McpServerStatus>>();

  constructor(host: ChecksHost) {
    this.#host = host;
  }

  mcpServerStatus(id: string): McpServerStatus {
    return this.#statuses.get(id) ?? { state: 'unknown' };
  }

  record(id: string, status: McpServerStatus): void {
    this.#statuses.set(id, status);
    this.#host.changed();
  }

  /** What a check that still runs finds out doesn't count. */
  forgetStatus(id: string): void {
    this.#statuses.delete(id);
    this.#running.delete(id);
  }

  /** Those that nobody looked at within the last minute, or all with `force`. */
  checkMcpServers(servers: readonly McpServerEntry[], force = false): readonly Promise<McpServerStatus>[] {
    const isDue = ({ id, enabled }: McpServerEntry) => {
      const status = this.mcpServerStatus(id);
      if (!enabled) return false;
      if (force || status.state === 'unknown') return true;
      return status.state !== 'checking' && Date.now() - status.checkedAt >= STALE_MS;
    };
    return servers.filter(isDue).map(server => this.startCheck(server));
  }

  /** Joins the check that runs already. The status says at once that the server is checked. */
  startCheck(server: McpServerEntry): Promise<McpServerStatus> {
    const { id } = server;
    const running = this.#running.get(id);
    if (running) return running;
    const before = this.mcpServerStatus(id);
    const check = this.checkServer(server).then(status => {
      if (this.#running.get(id) !== check) return this.mcpServerStatus(id);
      this.#running.delete(id);
      this.record(id, status);
      return status;
    });
    this.#running.set(id, check);
    this.record(id, { state: 'checking', tools: 'tools' in before ? before.tools : [] });
    return check;
  }

  /** Never fails: what went wrong is the status. */
  async checkServer(server: McpServerEntry): Promise<McpServerStatus> {
    const wasSignedIn = await this.#host.isSignedIn(server.id).catch(() => false);
    try {
      return { state: 'ok', tools: await this.#host.listTools(server), checkedAt: Date.now() };
    } catch (error) {
      const needed = (message: string) => ({ state: 'needs-auth', message, checkedAt: Date.now() }) as const;
      if (isNeedsSignIn(error))
        return needed(
          wasSignedIn
            ? tr('Your sign-in expired. Sign in again to use its tools.')
            : tr('Sign in to use its tools.'),
        );
      if (await this.#asksToSignIn(server, error))
        return needed(tr('This server asks you to sign in. Sign in to use its tools.'));
      return { state: 'error', ...explainMcpError(error), checkedAt: Date.now() };
    }
  }

  async #asksToSignIn(server: McpServerEntry, error: unknown): Promise<boolean> {
    if (!isRemote(server) || server.oauth || httpStatusOf(error) !== 401) return false;
    if (Object.keys(server.headers).some(name => name.toLowerCase() === 'authorization')) return false;
    const { offersOAuth } = await import('./oauth/challenge.ts');
    return offersOAuth(server.url, server.type, this.#host.send).catch(() => false);
  }
}
