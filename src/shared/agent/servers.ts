// Servers with tools of other programs (MCP), as the person adds them, and what is known of each.

interface Named {
  readonly id: string;
  /** Stands in the names of its tools, and belongs to one server only. */
  readonly name: string;
  /** Only enabled servers are reached. */
  readonly enabled: boolean;
}

/** A program of this computer. */
export interface LocalServer extends Named {
  readonly type: 'stdio';
  readonly command: string;
  readonly args: readonly string[];
  readonly env: Readonly<Record<string, string>>;
  /** In the folder of the project that uses it, whose files many programs take for their own code. */
  readonly startsInProject?: boolean;
}

export interface ServerSignIn {
  /** Of a client that the server's admin registered. */
  readonly clientId?: string;
  readonly clientSecret?: string;
  /** Separated by blanks; without any, what the server names. */
  readonly scopes?: string;
}

export interface RemoteServer extends Named {
  readonly type: 'sse' | 'http';
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  /** There when it signs in with OAuth. */
  readonly oauth?: ServerSignIn;
}

export type McpServerEntry = LocalServer | RemoteServer;

type WithoutId<Entry> = Omit<Entry, 'id'> & { readonly id?: string };
/** An entry as a form gives it; a new one has no id. */
export type ServerInput = WithoutId<LocalServer> | WithoutId<RemoteServer>;

/** Stands in pages for each secret value, and comes back for one that the person left as it was. */
export const SECRET_MASK = '••••••••';

export interface McpToolInfo {
  readonly name: string;
  readonly description: string;
  /** What the server says of it: nobody vouches for that. */
  readonly readOnly: boolean;
}

export type McpServerStatus =
  | { readonly state: 'unknown' }
  | { readonly state: 'checking'; readonly tools: readonly McpToolInfo[] }
  | { readonly state: 'ok'; readonly tools: readonly McpToolInfo[]; readonly checkedAt: number }
  | { readonly state: 'needs-auth'; readonly message: string; readonly checkedAt: number }
  | {
      readonly state: 'error';
      readonly message: string;
      /** The technical text. */
      readonly detail: string;
      readonly checkedAt: number;
    };

export interface ListedServer {
  /** With masks in the place of secrets. */
  readonly server: McpServerEntry;
  readonly status: McpServerStatus;
  readonly isSignedIn: boolean;
  /** It could be a connector of the person's account instead. */
  readonly canMove: boolean;
}
