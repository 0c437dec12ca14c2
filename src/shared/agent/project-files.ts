// What a project's files are to it, told by their paths. A project path is relative to the project's folder and has
// forward slashes.
import { FILE_ROLES, isFileRole } from './file-roles.ts';

/** The form in which project paths are compared. */
const keyOf = (path: string): string => path.replace(/^\/+|\/+$/g, '').normalize('NFC');

/**
 * The id of the file's or folder's role. Roles that somebody chose go by project path; one on a folder holds for all
 * below it that has none of its own.
 */
export function roleOf(path: string, overrides: Readonly<Record<string, string>> = {}): string {
  const chosen = new Map(Object.entries(overrides).map(([key, role]) => [keyOf(key), role]));
  for (let key = keyOf(path); key !== ''; key = key.slice(0, Math.max(0, key.lastIndexOf('/')))) {
    const role = chosen.get(key);
    if (isFileRole(role)) return role;
  }
  const top = keyOf(path).split('/')[0]!.toLowerCase();
  return FILE_ROLES.find(({ folder }) => folder?.toLowerCase() === top)?.id ?? 'working';
}

/** The record after the application moved `from`: what is kept for it and for all below it goes along. */
export function movedKeys<Value>(
  map: Readonly<Record<string, Value>>,
  from: string,
  to: string,
): Record<string, Value> {
  const source = keyOf(from);
  const depth = source.split('/').length;
  const entries = Object.entries(map).map(([path, value]) => {
    const key = keyOf(path);
    if (key === source) return [to, value] as const;
    if (!key.startsWith(`${source}/`)) return [path, value] as const;
    return [`${to}/${key.split('/').slice(depth).join('/')}`, value] as const;
  });
  return Object.fromEntries(entries);
}

/** Names that a project never shows or tracks, with all below them: hidden ones, and files by which programs hold others. */
export const isIgnoredName = (name: string): boolean =>
  name.startsWith('.') || name.startsWith('~$') || name === 'node_modules';
