// Some writers part folders by backslashes, and mind no capitals: their files open here, and a save names the parts so
// that every program finds them.
import { LazyPart } from '#core/part/lazy-part.ts';
import type { ZipEntry } from '#core/zip/directory.ts';
import type { EntryData } from '#core/zip/distant-data.ts';
import { contentTypesPart } from './content-types.ts';

/** The entries; those of a careless writer are spelled as its list of types names them. */
export function spelledAsListed(entries: readonly ZipEntry<EntryData>[]): readonly ZipEntry<EntryData>[] {
  const types = entries.find(({ name }) => name === contentTypesPart);
  if (types === undefined || !entries.some(({ isMisnamed }) => isMisnamed)) return entries;
  const text = new TextDecoder().decode(new LazyPart(types).peek());
  const listed = new Map(
    Array.from(text.matchAll(/\bPartName\s*=\s*["']\/([^"']+)/g), ([, name]) => [name.toLowerCase(), name]),
  );
  return entries.map(entry => ({ ...entry, name: listed.get(entry.name.toLowerCase()) ?? entry.name }));
}
