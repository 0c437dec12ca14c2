// Why a sign-in to a server failed, in a sentence that says what to do.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

interface Failure {
  readonly errorCode?: unknown;
  readonly status?: unknown;
  readonly code?: unknown;
  readonly cause?: unknown;
}

export interface Explained {
  readonly message: string;
  /** The technical text. */
  readonly detail: string;
}

/** The error's own text with that of what caused it. */
export function rawText(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { cause, message } = error;
  const code = typeof (cause as Failure | undefined)?.code === 'string' ? (cause as Failure).code : '';
  const below = cause instanceof Error ? [cause.message, code].filter(Boolean).join(' ') : '';
  return below && !message.includes(below) ? `${message} (${below})` : message;
}

/** The status with which a server refused, from whichever client says so. */
export function httpStatusOf(error: unknown): number | undefined {
  const { status, code, cause } = (error ?? {}) as Failure;
  const known = [status, code].find(value => typeof value === 'number' && value >= 100 && value < 600);
  if (known !== undefined) return known as number;
  const written = /\bHTTP (\d{3})\b/.exec(error instanceof Error ? error.message : '');
  if (written) return Number(written[1]);
  return cause === undefined ? undefined : httpStatusOf(cause);
}

export function explainSignInError(error: unknown): Explained {
  const detail = rawText(error);
  return { message: messageFor(error, detail), detail };
}

function messageFor(error: unknown, detail: string): string {
  const { errorCode } = (error ?? {}) as Failure;
  if (/dynamic client registration/i.test(detail))
    return tr(
      'This server doesn’t let apps register themselves. Ask its admin for a client ID and enter it under Sign-in options.',
    );
  if (errorCode === 'invalid_client' || errorCode === 'unauthorized_client')
    return tr('The server didn’t accept the client ID or secret. Check them in Edit.');
  if (errorCode === 'invalid_scope')
    return tr('The server didn’t accept the requested scopes. Check them in Edit, or leave them empty.');
  if (typeof errorCode === 'string' && isAnswer(error))
    return tr('The server refused the sign-in. Try again.');
  if (/net::ERR_|fetch failed|ECONNREFUSED|ENOTFOUND/i.test(detail))
    return tr('The server couldn’t be reached. Check the URL and your network.');
  if (/metadata|discover/i.test(detail) || httpStatusOf(error) === 404)
    return tr('This server doesn’t offer an OAuth sign-in. Use headers instead (for example an API key).');
  // Such as a sign-in that the person gave up.
  return error instanceof UserFacingError ? error.message : tr('The sign-in didn’t complete. Try again.');
}

/** What isn't an answer of the protocol gets the code of a failing server, with the text that came. */
const isAnswer = (error: unknown) =>
  !/^(?:HTTP \d+: )?Invalid OAuth error response/.test((error as Error).message);
