// What the file chooser shows of the disk, and what a typed name means in it.
import type { Stats } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { dirname, extname, isAbsolute, join, parse, resolve, sep } from 'node:path';
import type { FileFilter, FolderEntry } from '#shared/dialogs.ts';
import { extensionOf, fileTypeOf } from '#shared/documents/file-kind.ts';
import { folderOf } from '#shell/desktop/folders.ts';
import { inTime } from '#shell/desktop/in-time.ts';

/** Folders first, each in the order of its name; hidden files and what the filter leaves out don't show. */
export async function listFolder(
  folder: string,
  filter: FileFilter | undefined,
  foldersOnly: boolean,
): Promise<readonly FolderEntry[]> {
  const listed = await inTime(within(folder), () => readdir(folder), undefined);
  if (!listed) throw noAnswer(folder);
  const names = listed.filter(name => !name.startsWith('.'));
  const entries = await Promise.all(names.map(name => entryOf(folder, name)));
  return entries
    .filter(entry => entry !== undefined)
    .filter(({ isFolder, name }) => isFolder || (!foldersOnly && passes(name, filter)))
    .toSorted(
      (a, b) =>
        Number(b.isFolder) - Number(a.isFolder) || a.name.localeCompare(b.name, undefined, { numeric: true }),
    );
}

const noAnswer = (path: string) => Object.assign(new Error(`${path} doesn’t answer.`), { code: 'ETIMEDOUT' });

/** What is at the path, if anything; fails where its drive doesn't answer. */
export async function lookAt(path: string): Promise<Stats | undefined> {
  const found = await inTime(path, () => stat(path).catch(() => null), undefined);
  if (found === undefined) throw noAnswer(path);
  return found ?? undefined;
}

/** Each entry may be a drive of its own, which answers or not for itself. */
export const within = (path: string): string => `${path}${sep}.`;

/** Nothing for what went away meanwhile, for links that lead nowhere, and for drives that don't answer. */
async function entryOf(folder: string, name: string): Promise<FolderEntry | undefined> {
  const path = join(folder, name);
  const found = await inTime(within(path), () => stat(path).catch(() => undefined), undefined);
  return found && { name, path, isFolder: found.isDirectory(), changed: found.mtimeMs, size: found.size };
}

function passes(name: string, filter: FileFilter | undefined): boolean {
  if (!filter || filter.extensions.includes('*')) return true;
  return filter.extensions.some(extension => name.toLowerCase().endsWith(`.${extension.toLowerCase()}`));
}

/** From the disk's root down to the folder itself. */
export function foldersAbove(folder: string): readonly { readonly name: string; readonly path: string }[] {
  const { root, base } = parse(folder);
  const own = { name: base || root, path: folder };
  return folder === root ? [own] : [...foldersAbove(dirname(folder)), own];
}

/** The file that is there under a typed name, which may lack its extension. */
export async function existingFile(
  folder: string,
  typed: string,
  filter: FileFilter | undefined,
): Promise<string> {
  const file = namedFile(folder, typed, undefined);
  const named = [file, ...(filter?.extensions ?? []).map(extension => `${file}.${extension}`)];
  const found = await Promise.all(named.map(lookAt));
  return named[found.findIndex(each => each !== undefined)] ?? file;
}

/** The name with the ending of another kind of file, where it had one that the choice offers. */
export function endedLike(
  name: string,
  filters: readonly FileFilter[],
  wanted: FileFilter | undefined,
): string {
  const [extension] = wanted?.extensions ?? [];
  if (!extension || extension === '*' || passes(name, wanted)) return name;
  const own = filters
    .flatMap(filter => filter.extensions)
    .find(each => passes(name, { name, extensions: [each] }));
  return own && own !== '*' ? `${name.slice(0, -own.length)}${extension}` : name;
}

/**
 * The file that a typed name means; a name without one of the filter's extensions gets its first. `endings` are all that
 * the file may have.
 */
export function namedFile(
  folder: string,
  typed: string,
  filter: FileFilter | undefined,
  endings?: readonly string[],
): string {
  // Whoever types "Letter.docx" over the stem of "Report.docx" has the extension twice.
  const name = typed.trim().replace(/(\.[a-z]\w{1,4})\1$/i, '$1');
  const path = /^~[/\\]/.test(name) ? join(folderOf('home'), name.slice(2)) : name;
  const file = isAbsolute(path) ? path : resolve(folder, path);
  const [extension] = filter?.extensions ?? [];
  if (!extension || extension === '*' || passes(file, filter)) return file;
  if (endings) {
    const own = extensionOf(file);
    if (endings.includes(own)) return file;
    // "Letter.doc" is no other letter than "Letter.docx", but "Plain.txt" may be one.
    const given = fileTypeOf(file)?.kind;
    return given && given === fileTypeOf(`any.${extension}`)?.kind
      ? `${file.slice(0, -own.length)}${extension}`
      : `${file}.${extension}`;
  }
  // "Report.2024" has no extension that anybody knows, but "notes.txt" was meant as a text.
  return /^\.[a-z]\w{1,4}$/i.test(extname(file)) ? file : `${file}.${extension}`;
}
