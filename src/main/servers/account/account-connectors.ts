// The tools that the person's account has: those of the service itself, and its connectors.
import type { AccountSession } from '#main/accounts/service/account-session.ts';
import { askService, KestroUnreachableError, refusalOf } from '#main/accounts/service/backend.ts';
import type { AccountEndpoint } from '#main/servers/connections/turn-servers.ts';
import type { McpServers } from '#main/servers/mcp-servers.ts';
import { httpStatusOf } from '#main/servers/oauth/explain-sign-in-error.ts';
import type { McpOverviewRow } from '#shared/agent/account.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { draftFromLocalServer, mcpServerScope } from './connector-draft.ts';

/**
 * Finds out which tools the person's account offers, for turns to use and for an overview to show.
 * A check gets a token, lists the tools of two endpoints side by side and turns the results into
 * rows, which are kept and reported to the host. When the account changes, the kept rows are
 * dropped and a counter moves on, so a late answer for the earlier account isn't stored. Requests
 * about connectors use the same session and turn refusals into errors with a code.
 */
const QUICK_TIMEOUT_MS = 15_000;
const CONNECTOR_STATUS_META = 'kestro/connectors';

/**
 * `code` is for telling cases apart in code, the message is for the person. `status` stays null
 * where no HTTP status is involved, as for `not_found`.
 */
class AccountConnectorError extends UserFacingError {
  override name = 'AccountConnectorError';
  readonly code: string;
  readonly status: number | null;

  constructor(message: string, code: string, status: number | null = null) {
    super(message);
    this.code = code;
    this.status = status;
  }
}

export interface ConnectorsHost {
  readonly session: AccountSession;
  readonly servers: McpServers;
  readonly changed: (rows: readonly McpOverviewRow[]) => void;
}

/**
 * What a check finds out; who the row belongs to is added by `ownRow` or by the code that builds
 * connector rows.
 */
type Row = Omit<McpOverviewRow, 'id' | 'name' | 'kind'>;

const ownRow = (row: Row): McpOverviewRow => ({ id: 'kestro', name: 'kestro', kind: 'kestro', ...row });
const signInText = () => tr('Sign in to use the tools of your account.');

export class AccountConnectors {
  readonly #host: ConnectorsHost;
  #rows: readonly McpOverviewRow[] | undefined;
  #running: Promise<void> | undefined;
  /** Moves on with the account: what was found out for another one doesn't count. */
  #generation = 0;

  constructor(host: ConnectorsHost) {
    this.#host = host;
    let owner = host.session.owner;
    host.session.onAuthChange(() => {
      // The session can report a change while the owner is the same; the rows then remain valid.
      if (host.session.owner === owner) return;
      owner = host.session.owner;
      this.#generation++;
      this.#rows = undefined;
      // Let go before the new check, which would otherwise just be handed the old one still
      // running.
      this.#running = undefined;
      if (owner) void this.checkRemoteRows();
    });
  }

  /** Those that turns use. */
  async endpoints(): Promise<readonly AccountEndpoint[]> {
    const { session } = this.#host;
    const { target } = session;
    // Without a usable token turns get no endpoints, rather than an error.
    const token = target && (await session.backendAccessToken().catch(() => undefined));
    if (!target || !token) return [];
    // A path that begins with `/` replaces any path in `apiUrl`; only its origin is kept.
    const at = (path: string) => new URL(path, target.apiUrl).href;
    return [
      { name: 'kestro', url: at('/mcp'), token, isOwn: true },
      { name: 'connectors', url: at('/mcp/connectors'), token },
    ];
  }

  /**
   * Before the first result there is one row, either checking or asking to sign in. Later the last
   * rows are shown, and during a new check they keep their names and tool counts but lose the
   * detail, which may be out of date.
   */
  rows(): readonly McpOverviewRow[] {
    const isSignedIn = this.#host.session.sessionToken() !== undefined;
    if (!this.#rows)
      return [ownRow(isSignedIn ? { status: 'checking' } : { status: 'needs-auth', detail: signInText() })];
    if (!this.#running) return this.#rows;
    return this.#rows.map(({ detail: _, ...row }) => ({ ...row, status: 'checking' }));
  }

  /** One check at a time, which all who ask share. */
  checkRemoteRows(): Promise<void> {
    if (this.#running) return this.#running;
    const generation = this.#generation;
    const running = this.checkRemote()
      .catch((error: Error) => [ownRow({ status: 'error', detail: error.message })])
      .then(rows => {
        if (this.#generation === generation) this.#rows = rows;
        // After a change of account this may already be a newer check, which must not be cleared
        // by the older one.
        if (this.#running === running) this.#running = undefined;
        this.#host.changed(this.rows());
      });
    // Set before the host is told, so that the rows it gets already say `checking`.
    this.#running = running;
    this.#host.changed(this.rows());
    return running;
  }

  /**
   * Answers the row of the service first, then those of the connectors. Problems with signing in
   * or reaching the service give a single row instead.
   */
  async checkRemote(): Promise<readonly McpOverviewRow[]> {
    const { session } = this.#host;
    if (!session.sessionToken()) return [ownRow({ status: 'needs-auth', detail: signInText() })];
    let token: string | undefined;
    try {
      token = await session.backendAccessToken();
    } catch (error) {
      // Only this error has a row of its own here; others go on to `checkRemoteRows`, which shows
      // them as an error.
      if (!(error instanceof KestroUnreachableError)) throw error;
      return [ownRow({ status: 'unreachable', detail: error.message })];
    }
    if (!token) return [ownRow({ status: 'needs-auth', detail: tr('Sign in to kestro again.') })];
    // Settled separately, so that one endpoint that fails doesn't hide the tools of the other.
    const [own, connectors] = await Promise.allSettled([
      this.listRemote('/mcp', token),
      this.listRemote('/mcp/connectors', token),
    ]);
    const first = ownRow(
      own.status === 'fulfilled' ? { status: 'ok', tools: own.value.tools.length } : failedRow(own.reason),
    );
    if (connectors.status === 'rejected') {
      const failed = failedRow(connectors.reason);
      return [first, { id: 'connectors', name: tr('Connectors'), kind: 'kestro', ...failed }];
    }
    // The state of each connector comes in the metadata of the tool list, not from the tools
    // themselves.
    return [first, ...connectorRows(connectors.value._meta?.[CONNECTOR_STATUS_META])];
  }

  async listRemote(path: string, token: string) {
    // Loaded only when a check needs it.
    const { endpointTransport, inTime, newClient } = await import('#main/servers/connections/transports.ts');
    const url = new URL(path, this.#host.session.target!.apiUrl).href;
    const client = newClient();
    try {
      // Connecting and listing are one promise, so they share a single time limit.
      const listed = client.connect(endpointTransport(url, token, fetch)).then(() => client.listTools());
      return await inTime(listed, undefined, tr('kestro did not answer in time.'));
    } finally {
      // Also runs after a timeout or an error. A failure to close is ignored, as it would replace
      // the result or the real error.
      await client.close().catch(() => {});
    }
  }

  /** One request about connectors; nothing for an answer without content. */
  async request(method: string, path: string, body?: unknown): Promise<unknown> {
    const { session } = this.#host;
    const token = await session.backendAccessToken();
    if (!token)
      throw new AccountConnectorError(tr('Sign in to kestro to manage connectors.'), 'signed_out', 401);
    const answer = await askService(path, session.target!.apiUrl, {
      method,
      token,
      body,
      timeoutMs: QUICK_TIMEOUT_MS,
    });
    const { status, ok } = answer;
    if (status === 204) return undefined;
    // A success without a body, other than 204, doesn't end here but is reported below with its
    // status.
    if (ok && answer.body !== undefined) return answer.body;
    const { error, code } = refusalOf(answer.body);
    // Comes before the general case, so a token refused by the service gives the same `signed_out`
    // code as having none.
    if (status === 401) throw new AccountConnectorError(tr('Sign in to kestro again.'), 'signed_out', 401);
    // A server error without a code of its own counts as the service being unreachable; with a
    // code, its own refusal is passed on.
    if (status >= 500 && !code) throw new KestroUnreachableError();
    const message = error ?? tr('kestro could not do that ({status}).', { status });
    // Without a code from the service one is made from the status: 409 gives `http_409`.
    throw new AccountConnectorError(message, code ?? `http_${status}`, status);
  }

  /** The server stays here until the account has it. */
  async moveLocalServerToAccount(localId: string, scope = 'personal'): Promise<void> {
    const { servers } = this.#host;
    const server = (await servers.listMcpServers()).find(({ id }) => id === localId);
    if (!server) throw new AccountConnectorError(tr('This server no longer exists.'), 'not_found');
    if (mcpServerScope(server).scope !== 'account')
      throw new AccountConnectorError(tr('This server can only be used on this computer.'), 'not_syncable');
    // The order matters: if the account refuses the server, this throws and the local one isn't
    // deleted.
    await this.request('POST', '/desktop/connectors', draftFromLocalServer(server, scope));
    await servers.deleteMcpServer(localId);
    // Not waited for: the move is done, and the host hears of the new rows by itself.
    void this.checkRemoteRows();
  }
}

/**
 * 401 and 403 mean signing in may help; an error without a status becomes 0 and so a plain error.
 * Only texts written for people are shown, others give way to a general one.
 */
function failedRow(error: unknown): Row {
  const status = [401, 403].includes(httpStatusOf(error) ?? 0) ? 'needs-auth' : 'error';
  return { status, detail: error instanceof UserFacingError ? error.message : tr('Not working right now') };
}

interface ConnectorStatus {
  readonly id?: string;
  readonly name: string;
  readonly status: string;
  readonly toolCount?: number;
}

/**
 * The input comes from the service unchecked: anything but a list gives no rows.
 */
function connectorRows(statuses: unknown): readonly McpOverviewRow[] {
  const states: Readonly<Record<string, Row>> = {
    available: { status: 'ok' },
    needs_auth: { status: 'needs-auth', detail: tr('Sign in to it in your account on the web.') },
    skipped: { status: 'off', detail: tr('Too many connectors — not loaded') },
    unreachable: { status: 'error', detail: tr('Not working right now') },
  };
  return (Array.isArray(statuses) ? (statuses as readonly ConnectorStatus[]) : []).map(
    ({ id, name, status, toolCount }, at) => ({
      id: `connector:${id ?? `${at}:${name}`}`,
      name,
      kind: 'connector',
      ...(states[status] ?? { status: 'error' as const }),
      ...(toolCount !== undefined && { tools: toolCount }),
    }),
  );
}
