// Looks at a package's size before anybody reads it.
import { Unzip, UnzipInflate } from 'fflate';
import { readZipDirectory } from '#core/zip/directory.ts';

/** A package inflates to more than its reader allows. */
class PackageSizeLimitError extends Error {
  override name = 'PackageSizeLimitError';
  /** The limit that was passed, in bytes. */
  readonly limit: number;

  constructor(limit: number) {
    super(`The package holds more than ${limit} bytes`);
    this.limit = limit;
  }
}

/** A package's directory doesn't tell what the package holds. */
class PackageEntryMismatchError extends Error {
  override name = 'PackageEntryMismatchError';
}

export interface PackageEntryStats {
  readonly partCount: number;
  readonly uncompressedBytes: number;
  readonly largestPartBytes: number;
  /** Entry name (no leading slash) to the size that it declares. */
  readonly partBytes: ReadonlyMap<string, number>;
}

/**
 * The sizes that a package declares; nothing is inflated. With `maxUncompressedBytes` the declared sizes are held
 * against what the entries really inflate to, which is counted but not kept.
 */
export function inspectPackageEntries(
  bytes: Uint8Array,
  options: { readonly maxUncompressedBytes?: number } = {},
): PackageEntryStats {
  const entries = readZipDirectory(bytes);
  const sum = (sizes: readonly number[]) => sizes.reduce((total, size) => total + size, 0);
  if (sum(entries.map(entry => entry.data.length)) > bytes.length) {
    throw new PackageEntryMismatchError('Zip entries overlap');
  }
  const sizes = entries.map(entry => entry.size);
  const uncompressedBytes = sum(sizes);
  const limit = options.maxUncompressedBytes;
  if (limit !== undefined) {
    if (uncompressedBytes > limit) throw new PackageSizeLimitError(limit);
    if (assertDecodedSizeWithin(bytes, limit) !== entries.length) {
      throw new PackageEntryMismatchError('Zip central directory does not match its local entries');
    }
  }
  return {
    partCount: entries.length,
    uncompressedBytes,
    largestPartBytes: Math.max(0, ...sizes),
    partBytes: new Map(entries.map(entry => [entry.name, entry.size])),
  };
}

const chunkBytes = 64 * 1024;

/** Inflates everything, keeping nothing, and gives the number of entries met. Fails once there is more than `limit`. */
function assertDecodedSizeWithin(bytes: Uint8Array, limit: number): number {
  let count = 0;
  let total = 0;
  let failure: Error | undefined;
  const unzip = new Unzip(file => {
    count++;
    file.ondata = (error, chunk) => {
      failure ??= error ?? undefined;
      total += chunk?.length ?? 0;
      if (total <= limit || failure !== undefined) return;
      failure = new PackageSizeLimitError(limit);
      file.terminate();
    };
    file.start();
  });
  unzip.register(UnzipInflate);
  for (let at = 0; at < bytes.length && failure === undefined; at += chunkBytes) {
    unzip.push(bytes.subarray(at, at + chunkBytes), at + chunkBytes >= bytes.length);
  }
  if (failure !== undefined) throw failure;
  return count;
}
