// In which order a folder's entries stand, as its column heads choose it.
import type { FolderEntry } from '#shared/dialogs.ts';

export interface EntryOrder {
  readonly by: 'name' | 'size' | 'changed';
  readonly isDown: boolean;
}

/** Folders come first; entries that are alike stand by their names. */
export function ordered(entries: readonly FolderEntry[], { by, isDown }: EntryOrder): readonly FolderEntry[] {
  const byName = (one: FolderEntry, other: FolderEntry) =>
    one.name.localeCompare(other.name, undefined, { numeric: true });
  const compare = (one: FolderEntry, other: FolderEntry) =>
    (by === 'name' ? byName(one, other) : one[by] - other[by]) * (isDown ? -1 : 1) || byName(one, other);
  return entries.toSorted(
    (one, other) => Number(other.isFolder) - Number(one.isFolder) || compare(one, other),
  );
}

/** The files from one entry to another, both included, as they stand. */
export function filesBetween(entries: readonly FolderEntry[], one: string, other: string): readonly string[] {
  const ends = [one, other].map(path => entries.findIndex(entry => entry.path === path));
  return entries
    .slice(Math.min(...ends), Math.max(...ends) + 1)
    .filter(({ isFolder }) => !isFolder)
    .map(({ path }) => path);
}

/** A head that is chosen again turns the order around. Names begin with A, all else with the largest or newest. */
export const reordered = (order: EntryOrder, by: EntryOrder['by']): EntryOrder => ({
  by,
  isDown: order.by === by ? !order.isDown : by !== 'name',
});

/** Of the files among them, as the field for the name shows them: several stand in quotation marks. */
export function namesOf(entries: readonly FolderEntry[], paths: readonly string[]): string {
  const names = entries
    .filter(({ path, isFolder }) => !isFolder && paths.includes(path))
    .map(({ name }) => name);
  return names.length > 1 ? names.map(name => `"${name}"`).join(' ') : (names[0] ?? '');
}
