// Saves of documents with photos: the main process holds the file as it was, so only what is new in it is sent.
import { readZipDirectory } from '#core/zip/directory.ts';
import { IPC } from '#shared/channels.ts';
import type { HeldData, StoredPart } from '#shared/payload.ts';
import type { SaveRequest } from './kestro.ts';
import type { Ask } from './send-chunks.ts';

/** Smaller parts, and smaller packages, are sent sooner than asked about. */
const leastPart = 64 * 1024;
const leastPackage = 1024 * 1024;

/** The same save with its package cut down to what the main process doesn't hold. */
export async function withoutHeldData<Save extends SaveRequest>(
  ask: Ask,
  save: Save,
): Promise<Save & { readonly held?: HeldData }> {
  const { docId, bytes } = save;
  const parts = bytes && bytes.length >= leastPackage ? largeParts(bytes) : [];
  if (!bytes || parts.length === 0) return save;
  const { base, places } = await ask(IPC.heldParts, { docId, parts: parts.map(({ part }) => part) });
  const ranges = parts.flatMap(({ at, part: [, , length] }, index) => {
    const from = places[index]!;
    return from < 0 ? [] : [{ at, from, length }];
  });
  if (ranges.length === 0) return save;
  return { ...save, bytes: without(bytes, ranges), held: { base, total: bytes.length, ranges } };
}

/** In the order in which their data lies in the file; none in a file that is no package. */
function largeParts(bytes: Uint8Array): { readonly at: number; readonly part: StoredPart }[] {
  try {
    return readZipDirectory(bytes)
      .filter(({ data }) => data.length >= leastPart)
      .map(({ data, crc, size }) => ({
        at: data.byteOffset - bytes.byteOffset,
        part: [crc, size, data.length] as const,
      }))
      .sort((one, other) => one.at - other.at);
  } catch {
    return [];
  }
}

function without(bytes: Uint8Array, ranges: HeldData['ranges']): Uint8Array {
  const rest = new Uint8Array(ranges.reduce((length, range) => length - range.length, bytes.length));
  let [from, to] = [0, 0];
  for (const { at, length } of [...ranges, { at: bytes.length, length: 0 }]) {
    rest.set(bytes.subarray(from, at), to);
    to += at - from;
    from = at + length;
  }
  return rest;
}
