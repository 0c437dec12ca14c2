// Serves the application's pages to its windows from the built files.
import { readFile, stat } from 'node:fs/promises';
import { extname, isAbsolute, relative, resolve, sep } from 'node:path';
import { pagePolicy } from '#main/guards/page-policy.ts';
import type { SchemeAnswer, SchemeRequest, Schemes } from '#shell/shell.ts';

/**
 * `pageAnswer` compares the whole address with this one, so the same page with a query is served
 * as it was built.
 */
export const entryUrl = 'kestro-app://app/workbench.html';
export const dialogUrl = 'kestro-app://app/dialog.html';
export const blankUrl = 'kestro-app://app/blank.html';

/** What the build makes; every other file has its type told by the platform. */
const codeTypes: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.wasm': 'application/wasm',
};

/**
 * Refused addresses and files that can't be read get the same answer.
 */
const notFound: SchemeAnswer = { status: 404, headers: { 'Content-Type': 'text/plain' }, body: 'Not found' };

/** `drawn` may put more into the workbench's page, or answer nothing to leave it as it was built. */
export function installAppProtocol(
  schemes: Pick<Schemes, 'handle' | 'file'>,
  root: string,
  drawn: (page: string) => Promise<string | undefined> = async () => undefined,
): void {
  schemes.handle('kestro-app', async request => {
    // Answered before any file is looked for, so the build needs no blank page.
    if (request.url === blankUrl)
      return {
        status: 200,
        headers: { 'Content-Type': 'text/html' },
        body: '<!doctype html><title></title>',
      };
    const file = appFileFor(root, request.url);
    if (!file) return notFound;
    try {
      // The ending is compared in lower case; without an entry the platform answers, and only the
      // caching is set here.
      const type = codeTypes[extname(file).toLowerCase()];
      // The `await` in these returns matters: without it a failed read would get past the `catch`
      // and not become a 404.
      if (type === codeTypes['.html']) return await pageAnswer(file, request, drawn);
      if (type) return await codeAnswer(file, type, request);
      const answer = await schemes.file(file, request);
      return { ...answer, headers: { ...answer.headers, 'Cache-Control': keptFor(request.url) } };
    } catch {
      return notFound;
    }
  });
}

/** The file below `root` that the address names, or `null` for anything else. */
export function appFileFor(root: string, requestUrl: string): string | null {
  // After `app` the address has to end or go on with a slash, `?` or `#`, so a longer host name
  // doesn't match.
  const address = /^kestro-app:\/\/app(\/[^?#]*)?(?:[?#]|$)/i.exec(requestUrl);
  if (!address) return null;
  // Decoded before it is resolved, so that `%2e%2e` counts as the two dots it stands for.
  const path = decoded(address[1] ?? '/');
  if (path === null || path.includes('\0')) return null;
  // The dot makes the path relative: `/a.js` becomes `./a.js`. An absolute path would make
  // `resolve` ignore `root`.
  const file = resolve(root, `.${path}`);
  const below = relative(root, file);
  // Empty means `root` itself, and two dots lead out of it. On Windows the way to another drive is
  // an absolute path.
  const inside = below !== '' && !below.startsWith('..') && !below.startsWith(sep) && !isAbsolute(below);
  return inside && resolve(root, below) === file ? file : null;
}

function decoded(path: string): string | null {
  try {
    // Throws on a malformed escape such as `%zz`.
    return decodeURIComponent(path);
  } catch {
    return null;
  }
}

/** Files whose address holds a digest of their content never change; the browser then keeps their compiled code. */
const lasting = /-[A-Z0-9]{8}\.\w+$|\?[\w-]{8}$/;

/**
 * `main-AB12CD34.js` is kept for a year without asking; `workbench.html` is checked again by its
 * tag before each use.
 */
const keptFor = (address: string): string =>
  lasting.test(address) ? 'max-age=31536000, immutable' : 'no-cache';

async function pageAnswer(
  file: string,
  request: SchemeRequest,
  drawn: (page: string) => Promise<string | undefined>,
): Promise<SchemeAnswer> {
  const built = await readFile(file, 'utf8');
  // Made from the page as built, before `drawn` puts anything into it.
  const policy = { 'Content-Security-Policy': pagePolicy(built) };
  const body = request.url === entryUrl ? await drawn(built) : undefined;
  // The drawn page can differ from one start to the next while the file stays the same, so it gets
  // no tag and isn't stored.
  if (body) {
    const headers = { 'Content-Type': codeTypes['.html']!, 'Cache-Control': 'no-store', ...policy };
    return { status: 200, headers, body };
  }
  const answer = await codeAnswer(file, codeTypes['.html']!, request);
  return { ...answer, headers: { ...answer.headers, ...policy } };
}

async function codeAnswer(file: string, type: string, request: SchemeRequest): Promise<SchemeAnswer> {
  const { mtimeMs, size } = await stat(file);
  // Changes with the file's time or size, both in base 36: a size of 4096 becomes `35s`.
  const tag = `"${mtimeMs.toString(36)}-${size.toString(36)}"`;
  const headers = {
    'Content-Type': type,
    ETag: tag,
    'Cache-Control': keptFor(request.url),
  };
  if (request.headers['if-none-match'] === tag) return { status: 304, headers };
  // HEAD gets the same headers, but the file isn't read.
  return { status: 200, headers, body: request.method === 'HEAD' ? undefined : await readFile(file) };
}
