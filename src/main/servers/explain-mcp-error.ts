// Why a server can't be used, in a sentence that says what to do.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type Explained, httpStatusOf, rawText } from './oauth/explain-sign-in-error.ts';

/**
 * Returns the sentence for the person together with the raw text it was chosen from, which
 * includes the message of a direct cause.
 */
export function explainMcpError(error: unknown): Explained {
  const detail = rawText(error);
  return { message: messageFor(error, detail), detail };
}

/**
 * The first match wins, so the application's own errors keep their sentence whatever their text
 * contains. A detail of "spawn npx ENOENT" yields `npx` as the program.
 */
function messageFor(error: unknown, detail: string): string {
  if (error instanceof UserFacingError) return error.message;
  const program = /spawn (.+) (?:ENOENT|EACCES)/.exec(detail)?.[1];
  if (program)
    return tr('“{program}” can’t be started. Check the command, and that it is installed.', { program });
  // The status may come from a wrapped cause. It is tested before the text patterns, so a known
  // 401 or 503 decides even if the detail also mentions a failed fetch.
  const status = httpStatusOf(error);
  if (status === 401 || status === 403) return tr('The server refused access. Check its headers.');
  if (status === 404 || status === 405)
    return tr('No MCP server answers at this address. Check the address and the kind of connection.');
  if (status !== undefined && status >= 500) return tr('The server has a problem. Try again later.');
  if (/fetch failed|ECONNREFUSED|ENOTFOUND|EAI_AGAIN|ETIMEDOUT/.test(detail))
    return tr('The server couldn’t be reached. Check the address and your network.');
  if (/connection closed/i.test(detail))
    return tr('The program ended at once. Try its command in a terminal.');
  return tr('This doesn’t answer as an MCP server does.');
}
