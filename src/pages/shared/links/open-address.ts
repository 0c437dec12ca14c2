// Addresses of links that lead out of a document.
import { tr } from '#types/tr.ts';

const schemes: readonly string[] = ['https:', 'http:', 'mailto:'];

/** Hands an address to the person's browser or mail program; the main process asks before it does. */
export function openAddress(address: string, host: { notify(message: string): void }): void {
  const url = URL.parse(address.trim());
  if (url && schemes.includes(url.protocol)) window.open(url.href, '_blank', 'noopener');
  else host.notify(tr('Only web and mail addresses can be opened from here: {address}', { address }));
}
