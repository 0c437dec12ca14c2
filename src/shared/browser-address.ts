// What a person types into the address bar of a browser tab, as an address.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Nothing means a web search. Throws for schemes that a browser tab doesn't open. */
export function browserAddressFor(input: string): string | undefined {
  const text = input.trim();
  const scheme = /^([a-z][a-z0-9+.-]*):(?!\d+(?:[/?#]|$))/i.exec(text)?.[1].toLowerCase();
  if (scheme && ['http', 'https', 'about'].includes(scheme)) return text;
  if (scheme)
    throw new UserFacingError(
      tr('Browser tabs open http(s) pages only, not {name}: URLs.', { name: scheme }),
    );
  if (/^(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?(?:[/?#]|$)/i.test(text)) return `http://${text}`;
  if (/^[^\s/]*[^\s/.]\.[^\s/.][^\s/]*(?:\/\S*)?$/.test(text)) return `https://${text}`;
  return undefined;
}
