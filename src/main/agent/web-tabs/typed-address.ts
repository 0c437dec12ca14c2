// What a person types for a web page: an address, with or without its beginning, or words to search for.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const searchPage = 'https://duckduckgo.com/?q=';

const scheme = /^([a-z][a-z0-9+.-]*):(?!\d+(?:[/?#]|$))/i;
const thisMachine = /^(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?(?:[/?#]|$)/i;
const hostWithDot = /^[^\s/]*[^\s/.]\.[^\s/.][^\s/]*(?:\/\S*)?$/;

/** Fails for what a web page can't have. */
export function typedAddress(text: string): string {
  const typed = text.trim();
  const [, name] = scheme.exec(typed) ?? [];
  if (name !== undefined) {
    if (/^(?:https?|about)$/i.test(name) && URL.canParse(typed)) return typed;
    throw new UserFacingError(
      tr('Browser tabs open http(s) pages only, not {name}: URLs.', { name: name.toLowerCase() }),
    );
  }
  // Servers on this machine are mostly somebody's work in progress, without a certificate.
  const address = thisMachine.test(typed) ? `http://${typed}` : `https://${typed}`;
  const isAddress = thisMachine.test(typed) || hostWithDot.test(typed);
  return isAddress && URL.canParse(address) ? address : searchPage + encodeURIComponent(typed);
}
