// Serves pages that agents made, locked into themselves: their scripts run, and reach nothing.
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';
import { parseArtifactUrl } from './artifact-address.ts';
import { readArtifactVersion } from './artifact-store.ts';

/** Of the page as it is served, and of its copy in a file. */
const ARTIFACT_CSP = [
  "default-src 'none'",
  "script-src 'unsafe-inline'",
  "style-src 'unsafe-inline'",
  'img-src data: blob:',
  'font-src data:',
  'media-src data: blob:',
  "connect-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');

const permissions =
  'camera=(), microphone=(), geolocation=(), usb=(), serial=(), hid=(), bluetooth=(), payment=(), display-capture=()';

const artifactHeaders = (immutable: boolean): Readonly<Record<string, string>> => ({
  'Content-Type': 'text/html; charset=utf-8',
  // Without an origin of its own the page is a stranger to all others, also when it isn't in a frame.
  'Content-Security-Policy': `${ARTIFACT_CSP}; sandbox allow-scripts allow-popups`,
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'no-referrer',
  'Permissions-Policy': permissions,
  'Cross-Origin-Resource-Policy': 'same-origin',
  'Cache-Control': immutable ? 'private, max-age=31536000, immutable' : 'no-store',
});

/** A link that is clicked leaves the page as it is: the window asks the person, and opens it in their browser. */
const linkScript =
  '<script>addEventListener("click",e=>{const a=e.target.closest?.("a[href]");if(a&&!a.getAttribute("href").startsWith("#"))a.target="_blank"},true)</script>';

const plain = (status: number, body: string): SchemeAnswer => ({
  status,
  headers: { 'Content-Type': 'text/plain; charset=utf-8' },
  body,
});

/** `rootOf` gives the folder of a project; nothing when there is none of that id. */
export async function serveArtifact(
  { url, method }: Pick<SchemeRequest, 'url' | 'method'>,
  rootOf: (workspaceId: string) => string | undefined,
): Promise<SchemeAnswer> {
  if (method !== 'GET' && method !== 'HEAD') return plain(405, 'Method not allowed');
  const address = parseArtifactUrl(url);
  const root = address && rootOf(address.workspaceId);
  if (!root) return plain(404, 'Not found');
  const found = await readArtifactVersion(root, address.artifactId, address.version).catch(() => undefined);
  if (!found) return plain(404, 'This artifact or version does not exist.');
  const body =
    method === 'HEAD' ? undefined : behindDoctype(new TextDecoder().decode(found.bytes), linkScript);
  return { status: 200, headers: artifactHeaders(address.version !== 'latest'), body };
}

/** Anywhere else a page could have something before it that makes it mean nothing. */
function behindDoctype(html: string, markup: string): string {
  const [doctype = ''] = /^\s*<!doctype[^>]*>/i.exec(html) ?? [];
  return (doctype || '<!doctype html>') + markup + html.slice(doctype.length);
}

/** The page as a file of its own, which is locked in the same way. */
export function withCspMeta(html: string): string {
  const policy = ARTIFACT_CSP.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
  return behindDoctype(
    html,
    `<meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}">`,
  );
}
