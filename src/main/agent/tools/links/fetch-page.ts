// A page of the web as rough text.
import { followLink, internet, type LinkHost } from './follow-link.ts';

const longestText = 20_000;
const mostBytes = 8 * 2 ** 20;
const timeoutMs = 20_000;

/** Never fails: a page that can't be read answers why. Only public addresses are asked. */
export async function fetchPage(
  url: string,
  signal: AbortSignal,
  host: LinkHost = internet(mostBytes),
): Promise<string> {
  if (!/^https?:\/\//i.test(url)) return `${url}: only http(s) URLs.`;
  try {
    const both = AbortSignal.any([signal, AbortSignal.timeout(timeoutMs)]);
    const { bytes, mimeType } = await followLink(url.replace(/^http:/i, 'https:'), both, host);
    const charset = /charset=["']?([\w-]+)/i.exec(mimeType ?? '')?.[1];
    return `# ${url}\n\n${pageText(decoded(bytes, charset))}`;
  } catch (error) {
    return `${url}: ${error instanceof Error ? error.message : String(error)}`;
  }
}

function decoded(bytes: Uint8Array, charset = 'utf-8'): string {
  try {
    return new TextDecoder(charset).decode(bytes);
  } catch {
    return new TextDecoder().decode(bytes);
  }
}

const references: Readonly<Record<string, string>> = { nbsp: ' ', amp: '&', lt: '<', gt: '>' };

export function pageText(html: string): string {
  return html
    .replace(/<(script|style|noscript)\b[^>]*>.*?<\/\1\s*>/gis, ' ')
    .replace(/<br\s*\/?>|<\/(?:p|div|li|h[1-6]|tr)\s*>/gi, '\n')
    .replace(/<[^>]*>/g, ' ')
    .replace(/&(nbsp|amp|lt|gt);/g, (_, name: string) => references[name]!)
    .replace(/[ \t]+/g, ' ')
    .replace(/\n(?:\s*\n)+/g, '\n\n')
    .trim()
    .slice(0, longestText);
}
