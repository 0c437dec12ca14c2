// The person's account with the service, as Settings shows it.

export interface AccountState {
  readonly isSignedIn: boolean;
  readonly email?: string;
  readonly organizations: readonly { readonly id: string; readonly name: string }[];
  readonly organizationId?: string;
  /** The services among which the person can choose, and the one that is used. */
  readonly servers: readonly string[];
  readonly server?: string;
  /** The service didn't say who signed in: it can't be reached. */
  readonly isOffline: boolean;
}

/** One source of tools of the account. */
export interface McpOverviewRow {
  readonly id: string;
  readonly name: string;
  readonly kind: 'kestro' | 'connector';
  readonly status: 'ok' | 'needs-auth' | 'error' | 'off' | 'checking' | 'unreachable';
  /** How many it has. */
  readonly tools?: number;
  readonly detail?: string;
}
