// What shapes each request of accounts: a deadline, an end with Stop, and a second attempt for what never got out.
import { setTimeout as sleep } from 'node:timers/promises';

export interface Deadline {
  readonly signal: AbortSignal;
  readonly timedOut: () => boolean;
  /** The answer is there: the clock stops, but a stop of the caller still ends the reading of it. */
  readonly settled: () => void;
  /** The request is over. */
  readonly release: () => void;
}

export function withDeadline(signal: AbortSignal | undefined, ms: number): Deadline {
  const control = new AbortController();
  let late = false;
  const timer = setTimeout(() => {
    late = true;
    control.abort(new Error(`No answer within ${ms} ms.`));
  }, ms);
  const follow = () => control.abort(signal!.reason);
  if (signal?.aborted) follow();
  else signal?.addEventListener('abort', follow, { once: true });
  const settled = () => clearTimeout(timer);
  return {
    signal: control.signal,
    timedOut: () => late,
    settled,
    release() {
      settled();
      signal?.removeEventListener('abort', follow);
    },
  };
}

/** Fails as soon as the signal aborts; the work itself goes on, and what becomes of it then is nobody's concern. */
export function untilAborted<Result>(work: Promise<Result>, signal?: AbortSignal): Promise<Result> {
  if (!signal) return work;
  return new Promise((resolve, reject) => {
    const stop = () => reject(asError(signal.reason));
    if (signal.aborted) stop();
    else signal.addEventListener('abort', stop, { once: true });
    work
      .finally(() => signal.removeEventListener('abort', stop))
      .then(resolve, error => reject(asError(error)));
  });
}

const asError = (reason: unknown) => (reason instanceof Error ? reason : new Error(String(reason)));

const unsent = /^(?:ECONNREFUSED|ENOTFOUND|EAI_AGAIN|ENETUNREACH|EHOSTUNREACH|UND_ERR_CONNECT_TIMEOUT)$/;
const broken = /socket hang up|other side closed|ECONNRESET|EPIPE|terminated|network/i;

const codeOf = (error: unknown): string => {
  const { code, cause } = (error ?? {}) as { readonly code?: unknown; readonly cause?: unknown };
  return typeof code === 'string' ? code : cause === undefined ? '' : codeOf(cause);
};

/** Tries once more what never reached the server, or what changes nothing there. */
export async function sendTwiceIfNotSent<Result>(
  send: () => Promise<Result>,
  signal?: AbortSignal,
  { idempotent = false, delayMs = 750 } = {},
): Promise<Result> {
  try {
    return await send();
  } catch (error) {
    const text = `${(error as Error).message} ${codeOf(error)}`;
    const mayRepeat = unsent.test(codeOf(error)) || (idempotent && broken.test(text));
    if (!mayRepeat || signal?.aborted) throw error;
    await sleep(delayMs, undefined, { ...(signal && { signal }) }).catch(() => {});
    if (signal?.aborted) throw error;
    return send();
  }
}
