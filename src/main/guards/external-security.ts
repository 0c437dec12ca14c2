// Asks before an address leaves the application for the person's browser or mail program.
import type { Dialogs, SystemCalls } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

const maxUrlLength = 8192;
const schemes: ReadonlySet<string> = new Set(['https:', 'http:', 'mailto:']);

/** The address in its full form, or `null` for one that may never leave. */
export function externalUrl(value: unknown): string | null {
  if (typeof value !== 'string' || value.length > maxUrlLength) return null;
  if (/[\x00-\x1f\x7f]/.test(value) || !URL.canParse(value)) return null;
  const url = new URL(value);
  if (!schemes.has(url.protocol) || url.username || url.password) return null;
  if (url.protocol === 'mailto:') url.search = writtenFields(url.search);
  return url.href;
}

/** Some mail programs attach a file that a link names: only what the person sees in the letter goes along. */
const mailFields: ReadonlySet<string> = new Set(['to', 'cc', 'bcc', 'subject', 'body']);

function writtenFields(search: string): string {
  const fields = search.slice(1).split('&');
  const isWritten = (field: string) => mailFields.has(/^[^=]*/.exec(field)![0].toLowerCase());
  return fields.filter(isWritten).join('&');
}

/** One question at a time: what comes while one is shown is dropped. Answers whether the address was opened. */
export function externalLinks(dialogs: Pick<Dialogs, 'message'>, system: Pick<SystemCalls, 'open'>) {
  let asking = false;
  return async function confirmExternal(value: unknown): Promise<boolean> {
    const url = externalUrl(value);
    if (!url || asking) return false;
    asking = true;
    try {
      const pressed = await dialogs.message(undefined, {
        kind: 'question',
        message: tr('Open this link outside kestro?'),
        detail: url,
        buttons: [tr('Cancel'), tr('Open link')],
        default: 0,
        cancel: 0,
      });
      if (pressed === 1) await system.open(url);
      return pressed === 1;
    } catch (error) {
      console.error('[kestro] could not open a link', error);
      return false;
    } finally {
      asking = false;
    }
  };
}
