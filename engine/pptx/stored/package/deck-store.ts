// A deck's parts as the one writer of stored parts takes them: its map has names with a leading slash.

import { joinedBytes, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import type { PartStore } from '#core/package/part-store.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { keepTree, versionTree } from '#core/package/stored-trees.ts';
import { versionBytes } from '#core/part/lazy-part.ts';
import type { PartMap } from './part-map.ts';

export function deckStore(parts: PartMap): PartStore {
  let folded: Map<string, string> | undefined;
  const spelling = (name: string): string => {
    if (parts.has(`/${name}`)) return name;
    folded ??= new Map(Array.from(parts.keys(), each => [each.slice(1).toLowerCase(), each.slice(1)]));
    return folded.get(name.toLowerCase()) ?? name;
  };
  return {
    partNames: () => Array.from(parts.keys(), name => name.slice(1)),
    partName: spelling,
    has: name => parts.has(`/${spelling(name)}`),
    partVersion: name => parts.get(`/${spelling(name)}`),
  };
}

/** Changes stored parts of a deck. Names go without a leading slash there. */
export function changeDeckParts<T>(parts: PartMap, change: (staged: StagedParts) => T): T {
  const store = deckStore(parts);
  const staged = new StagedParts(store);
  const result = change(staged);
  for (const [name, version] of staged.changes()) {
    if (version === undefined) {
      parts.delete(`/${name}`);
      continue;
    }
    parts.set(`/${name}`, joinedBytes(versionBytes(version)));
    // What was written from a tree needn't be read again.
    if (version instanceof SplicedBytes) keepTree(store, name, versionTree(version));
  }
  return result;
}
