// Reads the directory of a zip file without inflating anything.
import type { EntryData, FileWithGaps } from './distant-data.ts';
import { inflatedTooLarge, packageLimits, ratioTooLarge, tooManyParts } from './limits.ts';
import { type FileContent, PiecedFile } from './pieced-file.ts';

/** An entry of a zip file as its directory records it. */
export interface ZipEntry<Data extends EntryData = Uint8Array> {
  /** The part's name; a name that ends in "/" is a folder. */
  readonly name: string;
  /** The file writes the name in a way that some programs don't understand. */
  readonly isMisnamed?: boolean;
  /** The directory and the entry itself name it differently: one of the names is damaged, and a part may be missed. */
  readonly isNamedTwice?: boolean;
  /** 0 (stored) or 8 (deflated). */
  readonly method: number;
  /** The compressed bytes, a view into the file's. */
  readonly data: Data;
  /** The uncompressed size that the entry declares. */
  readonly size: number;
  /** The CRC-32 that the directory records. */
  readonly crc: number;
  /** The CRC-32 that the entry's own header records; missing when it leaves it for after the data. */
  readonly localCrc: number | undefined;
  /** Where the data begins in the file. */
  readonly at: number;
}

const endSignature = 0x06054b50;
const end64LocatorSignature = 0x07064b50;
const end64Signature = 0x06064b50;
const centralSignature = 0x02014b50;
const localSignature = 0x04034b50;
const endLength = 22;
const picture = /\.(?:bmp|dib|emf|wmf|tiff?|png|jpe?g|gif)$/i;

/** The entries in the order of the directory. Fails on bytes that are no zip file, and on one over the limits. */
export function readZipDirectory(file: FileContent): ZipEntry[] {
  if (!(file instanceof PiecedFile)) return readEntries(file, new Map<number, Uint8Array>());
  return readEntries(file.rest, file.apart, at => file.placeInRest(at));
}

/** As `readZipDirectory`, of a file whose photos may lie elsewhere. */
export function readGappedDirectory({ bytes, gaps }: FileWithGaps): ZipEntry<EntryData>[] {
  return readEntries<EntryData>(bytes, gaps);
}

/** Where in the bytes a place of the file lies. */
type PlaceOf = (at: number) => number;

/** `apart` holds the data of entries that lies elsewhere, by its place in the file. */
function readEntries<Data extends EntryData>(
  bytes: Uint8Array,
  apart: ReadonlyMap<number, Data>,
  placeOf: PlaceOf = at => at,
): ZipEntry<Data | Uint8Array>[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const { count, offset } = directoryPlace(view, placeOf);
  const limits = packageLimits();
  if (placeOf(offset) + count * 46 > bytes.length) throw damaged();
  if (count > limits.maxParts) throw tooManyParts(count);
  const entries: ZipEntry<Data | Uint8Array>[] = [];
  let inflated = 0;
  /** Without pictures: a white page scanned as a bitmap packs to next to nothing, and is unpacked only to be shown. */
  const read = { inflated: 0, compressed: 0 };
  let at = placeOf(offset);
  const hasNext = () => at + 46 <= bytes.length && view.getUint32(at, true) === centralSignature;
  // Where the count is damaged, there are more.
  while (entries.length < count || hasNext()) {
    if (!hasNext()) throw damaged();
    const { entry, next } = readEntry(bytes, view, at, apart, placeOf);
    entries.push(entry);
    inflated += entry.size;
    if (!picture.test(entry.name)) {
      read.inflated += entry.size;
      read.compressed += entry.data.length;
    }
    at = next;
  }
  if (inflated > limits.maxInflatedBytes) throw inflatedTooLarge(inflated);
  if (
    read.inflated > limits.ratioGraceBytes &&
    read.inflated > read.compressed * limits.maxCompressionRatio
  ) {
    throw ratioTooLarge(read.inflated, read.compressed);
  }
  return entries;
}

function damaged(): Error {
  return new Error('Invalid ZIP file: its directory is damaged');
}

function directoryPlace(view: DataView, placeOf: PlaceOf): { count: number; offset: number } {
  const lowest = Math.max(view.byteLength - endLength - 0xffff, 0);
  for (let at = view.byteLength - endLength; at >= lowest; at--) {
    if (view.getUint32(at, true) !== endSignature) continue;
    const count = view.getUint16(at + 10, true);
    const offset = view.getUint32(at + 16, true);
    const needs64 = count === 0xffff || offset === 0xffffffff;
    return (needs64 ? directoryPlace64(view, at, placeOf) : undefined) ?? { count, offset };
  }
  throw new Error('Invalid ZIP file: it has no directory');
}

function directoryPlace64(
  view: DataView,
  end: number,
  placeOf: PlaceOf,
): { count: number; offset: number } | undefined {
  const locator = end - 20;
  if (locator < 0 || view.getUint32(locator, true) !== end64LocatorSignature) return undefined;
  const record = placeOf(Number(view.getBigUint64(locator + 8, true)));
  if (record + 56 > view.byteLength || view.getUint32(record, true) !== end64Signature) throw damaged();
  return {
    count: Number(view.getBigUint64(record + 32, true)),
    offset: Number(view.getBigUint64(record + 48, true)),
  };
}

const decoder = new TextDecoder();

/** The part that an entry's name means: careless writers part folders by backslashes, begin with one, or
 * mind no capitals. */
export function meantName(written: string): string {
  const name = written.replaceAll('\\', '/').replace(/^\.?\/+(?=.)/, '');
  return /^\[content_types\]\.xml$/i.test(name) ? '[Content_Types].xml' : name;
}

function readEntry<Data extends EntryData>(
  bytes: Uint8Array,
  view: DataView,
  at: number,
  apart: ReadonlyMap<number, Data>,
  placeOf: PlaceOf,
) {
  const flags = view.getUint16(at + 8, true);
  const nameLength = view.getUint16(at + 28, true);
  const extraLength = view.getUint16(at + 30, true);
  const extraStart = at + 46 + nameLength;
  const next = extraStart + extraLength + view.getUint16(at + 32, true);
  if (next > bytes.length) throw damaged();
  const written = decoder.decode(bytes.subarray(at + 46, extraStart));
  const name = meantName(written);
  const sizes = sizesOf(view, at, extraStart, extraLength);
  const { offset, compressed } = sizes;
  const local = placeOf(offset);
  if (local + 30 > bytes.length || view.getUint32(local, true) !== localSignature) throw damaged();
  const header = 30 + view.getUint16(local + 26, true) + view.getUint16(local + 28, true);
  const start = local + header;
  const distant = apart.get(offset + header);
  if (distant && distant.length !== compressed) throw damaged();
  if (!distant && start + compressed > bytes.length)
    throw new Error(`Invalid ZIP file: the data of ${name} is cut short`);
  const own = decoder.decode(bytes.subarray(local + 30, local + 30 + view.getUint16(local + 26, true)));
  const described = (flags & 8) !== 0;
  const localCrc = view.getUint32(local + 14, true);
  const entry: ZipEntry<Data | Uint8Array> = {
    name,
    ...(name !== written && { isMisnamed: true }),
    ...(own !== written &&
      own.length === written.length &&
      meantName(own) !== name && { isNamedTwice: true }),
    method: view.getUint16(at + 10, true),
    data: distant ?? bytes.subarray(start, start + compressed),
    size: sizes.size,
    crc: view.getUint32(at + 16, true),
    localCrc: described ? undefined : localCrc,
    at: offset + header,
  };
  return { entry, next };
}

/** The sizes and the place of an entry; values that don't fit 32 bits stand in its Zip64 field, in this order. */
function sizesOf(view: DataView, at: number, extraStart: number, extraLength: number) {
  let size = view.getUint32(at + 24, true);
  let compressed = view.getUint32(at + 20, true);
  let offset = view.getUint32(at + 42, true);
  for (let field = extraStart; field + 4 <= extraStart + extraLength; ) {
    const length = view.getUint16(field + 2, true);
    if (view.getUint16(field, true) === 1) {
      let value = field + 4;
      const next = (narrow: number) => {
        if (narrow !== 0xffffffff || value + 8 > field + 4 + length) return narrow;
        value += 8;
        return Number(view.getBigUint64(value - 8, true));
      };
      size = next(size);
      compressed = next(compressed);
      offset = next(offset);
    }
    field += 4 + length;
  }
  return { size, compressed, offset };
}
