// The window's tabs as they are kept for the next launch.
import type { DocumentKind } from '#shared/documents/documents.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';

export interface SessionTab {
  readonly path: string;
  readonly name: string;
  readonly kind: DocumentKind;
}

export interface WindowSession {
  readonly tabs: readonly SessionTab[];
  /** The path of the tab in front, or `null` for the Start screen. */
  readonly front: string | null;
}

const empty: WindowSession = { tabs: [], front: null };

/** The text that the main process stores; it carries a stamp so that the newest one can be told. */
export function writtenSession(session: WindowSession, now = Date.now()): string {
  return JSON.stringify({ version: 1, scopes: { documents: session }, persistedAt: now });
}

/** An empty session from anything that isn't one; a tab that can't be read is left out. */
export function readSession(text: string | null): WindowSession {
  if (text === null) return empty;
  try {
    const { tabs, front } = JSON.parse(text).scopes.documents;
    const paths: unknown[] = (tabs as { path?: unknown }[]).map(tab => tab?.path);
    const found = [...new Set(paths.filter(path => typeof path === 'string' && path !== ''))] as string[];
    return {
      tabs: found.map(path => ({ path, name: fileName(path), kind: fileKindOf(path, { original: true }) })),
      front: found.includes(front) ? front : null,
    };
  } catch {
    return empty;
  }
}

export const fileName = (path: string): string =>
  path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
