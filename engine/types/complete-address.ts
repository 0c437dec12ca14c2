// Addresses of links as people type them.

/** Endings of files that people link to; everything else of that form is a site. */
const files =
  /\.(?:doc|dot|xls|xlt|ppt|pot|pps)[xmbt]?$|\.(?:pdf|txt|csv|tsv|rtf|od[tsp]|zip|png|jpe?g|gif|svg|mp[34]|html?)$/i;
const site = /^(?:[\p{L}\p{N}](?:[\p{L}\p{N}-]*[\p{L}\p{N}])?\.)+\p{L}{2,}(?::\d+)?(?:[/?#]|$)/u;

/**
 * The address with its scheme: of a site, or of somebody's mail. A place within a document (`#name`), a file and what
 * has a scheme stay as they stand.
 */
export function completeAddress(typed: string): string {
  const text = typed.trim();
  if (/^(?:#|[a-z][a-z\d+.-]+:)/i.test(text)) return text;
  if (/^[^\s/\\@]+@[^\s/\\@]+$/.test(text)) return `mailto:${text}`;
  const isFile = !text.includes('/') && files.test(text);
  return site.test(text) && !isFile ? `https://${text}` : text;
}
