// Remembers packages while one piece of work reads the same file again and again.
import type { PartMap } from './part-map.ts';

/** Packages by the exact bytes that they were read from, or written as. */
export class PackageReadCache {
  readonly #packages = new WeakMap<ArrayBufferLike, Map<string, PartMap>>();
  hits = 0;
  misses = 0;
  written = 0;

  /** The map remembered for these bytes; it is shared, so take a copy. */
  get(bytes: Uint8Array): PartMap | undefined {
    return this.#packages.get(bytes.buffer)?.get(viewKey(bytes));
  }

  set(bytes: Uint8Array, parts: PartMap): void {
    const views = this.#packages.get(bytes.buffer);
    if (views === undefined) this.#packages.set(bytes.buffer, new Map([[viewKey(bytes), parts]]));
    else views.set(viewKey(bytes), parts);
  }
}

function viewKey(bytes: Uint8Array): string {
  return `${bytes.byteOffset}:${bytes.length}`;
}

let active: PackageReadCache | undefined;

/** The cache of the work that is running. */
export function activePackageReadCache(): PackageReadCache | undefined {
  return active;
}

/** Runs synchronous work with a cache for the packages that it reads. */
export function withPackageReadCache<T>(work: (cache: PackageReadCache) => T): T {
  const outer = active;
  const cache = outer ?? new PackageReadCache();
  active = cache;
  try {
    return work(cache);
  } finally {
    active = outer;
  }
}
