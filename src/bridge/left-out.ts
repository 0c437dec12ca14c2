// Saves of documents with photos: what the main process holds already isn't sent.
import { readZipDirectory } from '#core/zip/directory.ts';
import { type Gap, type PartialFile, partialFile, putTogether } from '#core/zip/distant-data.ts';
import { IPC } from '#shared/channels.ts';
import type { LeftOut, StoredPart } from '#shared/payload.ts';
import type { SaveRequest } from './kestro.ts';
import type { Ask } from './send-chunks.ts';

/** Smaller parts, and smaller packages, are sent sooner than asked about. */
const leastPart = 64 * 1024;
const leastPackage = 1024 * 1024;

/** The same work with `bytes` for what has to be sent of its file. */
export async function withoutHeldParts<Work extends SaveRequest>(
  ask: Ask,
  { file, ...work }: Work,
): Promise<Omit<Work, 'file'> & { readonly leftOut?: LeftOut }> {
  const given = file ?? (work.bytes && { rest: work.bytes, length: work.bytes.length, gaps: [] });
  if (!given) return work;
  const { rest, ...leftOut } =
    given.rest.length < leastPackage ? given : await cutDown(ask, work.docId, given);
  return { ...work, bytes: rest, ...(leftOut.gaps.length > 0 && { leftOut }) };
}

async function cutDown(ask: Ask, docId: string, file: PartialFile): Promise<PartialFile> {
  const bytes = file.gaps.length > 0 ? putTogether(file, () => undefined) : file.rest;
  const known = new Set(file.gaps.map(({ at }) => at));
  const parts = largeParts(bytes).filter(({ at }) => !known.has(at));
  if (parts.length === 0) return file;
  const addresses = await ask(IPC.heldParts, { docId, parts: parts.map(({ part }) => part) });
  const found = parts.flatMap(({ at, part: [, , length] }, index): Gap[] => {
    const address = addresses[index];
    return address ? [{ at, length, address }] : [];
  });
  if (found.length === 0) return file;
  const gaps = [...file.gaps, ...found].sort((one, other) => one.at - other.at);
  return partialFile({ bytes, gaps: new Map(gaps.map(gap => [gap.at, gap])) });
}

/** None in a file that is no package. */
function largeParts(bytes: Uint8Array): readonly { readonly at: number; readonly part: StoredPart }[] {
  try {
    return readZipDirectory(bytes)
      .filter(({ data }) => data.length >= leastPart)
      .map(({ at, data, crc, size }) => ({ at, part: [crc, size, data.length] }));
  } catch {
    return [];
  }
}
