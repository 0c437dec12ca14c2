// Requests to the account service, which say in words when it can't be reached.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** The service with which the person has an account: a setting, since there is no common one. */
export interface ServerTarget {
  /** "custom", or its name among the services that the setting lists. */
  readonly kind: string;
  readonly apiUrl: string;
  readonly webUrl: string;
}

const isAddress = (value: unknown): value is string =>
  typeof value === 'string' && /^https:\/\/|^http:\/\/127\.0\.0\.1:/.test(value) && URL.canParse(value);

const recordOf = (value: unknown) => (value ?? {}) as Readonly<Record<string, unknown>>;

/**
 * The setting has the two addresses of one service, or several services by their names in `known`, and in `chosen` the
 * one that is used; without it that is the first.
 */
export function serverTargetIn(setting: unknown): ServerTarget | undefined {
  const known = knownServers(setting);
  const { chosen } = recordOf(setting);
  return targetOf(setting, 'custom') ?? known.find(({ kind }) => kind === chosen) ?? known[0];
}

export const knownServers = (setting: unknown): readonly ServerTarget[] =>
  Object.entries(recordOf(recordOf(setting).known)).flatMap(
    ([kind, addresses]) => targetOf(addresses, kind) ?? [],
  );

function targetOf(addresses: unknown, kind: string): ServerTarget | undefined {
  const { apiUrl, webUrl } = recordOf(addresses);
  return isAddress(apiUrl) && isAddress(webUrl) ? { kind, apiUrl, webUrl } : undefined;
}

export class KestroUnreachableError extends UserFacingError {
  override name = 'KestroUnreachableError';

  constructor(cause?: unknown) {
    super(tr('Can’t reach kestro right now. Check your internet connection and try again.'), { cause });
  }
}

export interface BackendAnswer {
  readonly status: number;
  readonly ok: boolean;
  /** Nothing for a body that isn't JSON. */
  readonly body: unknown;
}

export interface BackendRequest {
  readonly method?: string;
  readonly token?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: unknown;
  readonly timeoutMs: number;
}

const unreachable = new Map<string, number>();
const rememberedMs = 60_000;

/** Who didn't answer a moment ago is given less time, so that nobody waits again and again. */
function answerTime(url: string, ms: number): number {
  const since = Date.now() - (unreachable.get(new URL(url).origin) ?? 0);
  return since < rememberedMs ? Math.max(2000, ms / 4) : ms;
}

/** Fails with `KestroUnreachableError` when there is no answer in time. */
export async function askService(
  path: string,
  base: string,
  { method = 'GET', token, headers, body, timeoutMs }: BackendRequest,
): Promise<BackendAnswer> {
  const url = new URL(path, base).href;
  const { origin } = new URL(url);
  try {
    const answer = await fetch(url, {
      method,
      headers: {
        ...(token && { Authorization: `Bearer ${token}` }),
        ...(body !== undefined && { 'Content-Type': 'application/json' }),
        ...headers,
      },
      ...(body !== undefined && { body: JSON.stringify(body) }),
      signal: AbortSignal.timeout(answerTime(url, timeoutMs)),
    });
    const read: unknown = await answer.json().catch(() => undefined);
    unreachable.delete(origin);
    return { status: answer.status, ok: answer.ok, body: read };
  } catch (error) {
    unreachable.set(origin, Date.now());
    throw new KestroUnreachableError(error);
  }
}

/** What a refusal says of itself. */
export const refusalOf = (body: unknown): { readonly error?: string; readonly code?: string } => {
  const { error, code } = (body ?? {}) as Readonly<Record<string, unknown>>;
  return { ...(typeof error === 'string' && { error }), ...(typeof code === 'string' && { code }) };
};
