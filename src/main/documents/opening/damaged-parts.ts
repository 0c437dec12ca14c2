// Finds out after a document has opened whether its file was damaged on the way.
import { Readable } from 'node:stream';
import { crc32, createInflateRaw } from 'node:zlib';
import { readZipDirectory, type ZipEntry } from '#core/zip/directory.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';

/**
 * The parts whose contents aren't those that were saved, by the checksums in the file. The work is done on other
 * threads, a piece at a time, and nothing is kept.
 */
export async function damagedParts(file: FileContent): Promise<readonly string[]> {
  const damaged: string[] = [];
  for (const entry of readZipDirectory(file)) {
    if (!(await isSound(entry))) damaged.push(entry.name);
  }
  return damaged;
}

/** Those of them that stay so: presentations restore a part in which a single bit is wrong. */
export async function lastingDamage(kind: DocumentKind, file: FileContent): Promise<readonly string[]> {
  const damaged = await damagedParts(file);
  if (kind !== 'pptx' || damaged.length === 0) return damaged;
  const { isRestored } = await import('#pptx/stored/package/restored-parts.ts');
  return damaged.filter(part => !isRestored(file, part));
}

async function isSound({ method, data, size, crc, isNamedTwice }: ZipEntry): Promise<boolean> {
  if (isNamedTwice) return false;
  if (method === 0) return data.length === size && crc32(data) === crc;
  let length = 0;
  let found = 0;
  try {
    const inflated = Readable.from([data]).pipe(createInflateRaw({ chunkSize: 256 * 1024 }));
    for await (const piece of inflated as AsyncIterable<Buffer>) {
      length += piece.length;
      // What inflates to more than it says is no longer read.
      if (length > size) return false;
      found = crc32(piece, found);
    }
  } catch {
    return false;
  }
  return length === size && found === crc;
}
