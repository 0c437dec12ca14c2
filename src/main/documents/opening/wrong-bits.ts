// A document or workbook in which a single bit is wrong is read as it was saved; presentations see to it themselves.
import { crc32, inflate } from '#core/bytes/codecs.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { readZipDirectory, type ZipEntry } from '#core/zip/directory.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import type { DocumentRepair } from './repair-document.ts';

/** So much is looked at in some milliseconds, which nobody notices before a document opens. */
const mostChecked = 1024 * 1024;

/** The same bytes where nothing is wrong, and where more than that is. */
export async function withoutWrongBits(
  kind: OfficeKind,
  bytes: Uint8Array,
  repair: DocumentRepair,
): Promise<Uint8Array> {
  const wrong = kind === 'pptx' ? [] : wrongTexts(bytes);
  if (wrong.length === 0) return bytes;
  const repaired = await repair(kind, bytes);
  const found = new Map(readEntries(repaired?.bytes).map(entry => [entry.name, entry]));
  const given = new OfficePackage(bytes, undefined, { keepBytes: true });
  let isMended = false;
  for (const { name, crc, size } of wrong) {
    const entry = found.get(name);
    if (entry?.crc !== crc || entry.size !== size) continue;
    given.replacePart(name, entry.method === 0 ? entry.data : inflate(entry.data, size));
    isMended = true;
  }
  return isMended ? given.toBytesView() : bytes;
}

/** The texts that don't have their own checksum, among those that are looked at. */
function wrongTexts(bytes: Uint8Array): readonly ZipEntry[] {
  let left = mostChecked;
  return readEntries(bytes).filter(entry => {
    if (!/\.(?:xml|rels)$/i.test(entry.name) || entry.size > left) return false;
    left -= entry.size;
    return !isSound(entry);
  });
}

function readEntries(bytes: Uint8Array | undefined): readonly ZipEntry[] {
  try {
    return bytes ? readZipDirectory(bytes) : [];
  } catch {
    // A file that is cut short is no package yet.
    return [];
  }
}

function isSound({ method, data, size, crc }: ZipEntry): boolean {
  try {
    return crc32(method === 0 ? data : inflate(data, size)) === crc;
  } catch {
    return false;
  }
}
