// Reads the directory of a zip file without inflating anything.
import { dataBytes, type EntryData, type FileWithGaps } from './distant-data.ts';
import { inflatedTooLarge, packageLimits, ratioTooLarge, tooManyParts } from './limits.ts';
import { type FileContent, PiecedFile } from './pieced-file.ts';

/** An entry of a zip file as its directory records it. */
export interface ZipEntry<Data extends EntryData = Uint8Array> {
  /** The name as written; a name that ends in "/" is a folder. */
  readonly name: string;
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

/** The entries in the order of the directory. Fails on bytes that are no zip file, and on one over the limits. */
export function readZipDirectory(file: FileContent): ZipEntry[] {
  if (file instanceof PiecedFile)
    return readGappedDirectory(file.withGaps()).map(entry => ({ ...entry, data: dataBytes(entry.data) }));
  return readEntries(file, ({ data }) => data);
}

/** As `readZipDirectory`, of a file whose photos may lie elsewhere. */
export function readGappedDirectory({ bytes, gaps }: FileWithGaps): ZipEntry<EntryData>[] {
  return readEntries<EntryData>(bytes, ({ data, at }) => {
    const distant = gaps.get(at);
    if (distant && distant.length !== data.length) throw damaged();
    return distant ?? data;
  });
}

/** `dataOf` gives what stands for the data that lies there. */
function readEntries<Data extends EntryData>(
  bytes: Uint8Array,
  dataOf: (entry: ZipEntry) => Data,
): ZipEntry<Data>[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const { count, offset } = directoryPlace(view);
  const limits = packageLimits();
  if (count > limits.maxParts) throw tooManyParts(count);
  const entries: ZipEntry<Data>[] = [];
  let inflated = 0;
  let compressed = 0;
  let at = offset;
  for (let index = 0; index < count; index++) {
    if (at + 46 > bytes.length || view.getUint32(at, true) !== centralSignature) throw damaged();
    const { entry, next } = readEntry(bytes, view, at);
    entries.push({ ...entry, data: dataOf(entry) });
    inflated += entry.size;
    compressed += entry.data.length;
    at = next;
  }
  if (inflated > limits.maxInflatedBytes) throw inflatedTooLarge(inflated);
  if (inflated > limits.ratioGraceBytes && inflated > compressed * limits.maxCompressionRatio) {
    throw ratioTooLarge(inflated, compressed);
  }
  return entries;
}

function damaged(): Error {
  return new Error('Invalid ZIP file: its directory is damaged');
}

function directoryPlace(view: DataView): { count: number; offset: number } {
  const lowest = Math.max(view.byteLength - endLength - 0xffff, 0);
  for (let at = view.byteLength - endLength; at >= lowest; at--) {
    if (view.getUint32(at, true) !== endSignature) continue;
    const count = view.getUint16(at + 10, true);
    const offset = view.getUint32(at + 16, true);
    const needs64 = count === 0xffff || offset === 0xffffffff;
    return (needs64 ? directoryPlace64(view, at) : undefined) ?? { count, offset };
  }
  throw new Error('Invalid ZIP file: it has no directory');
}

function directoryPlace64(view: DataView, end: number): { count: number; offset: number } | undefined {
  const locator = end - 20;
  if (locator < 0 || view.getUint32(locator, true) !== end64LocatorSignature) return undefined;
  const record = Number(view.getBigUint64(locator + 8, true));
  if (record + 56 > view.byteLength || view.getUint32(record, true) !== end64Signature) throw damaged();
  return {
    count: Number(view.getBigUint64(record + 32, true)),
    offset: Number(view.getBigUint64(record + 48, true)),
  };
}

const decoder = new TextDecoder();

function readEntry(bytes: Uint8Array, view: DataView, at: number) {
  const flags = view.getUint16(at + 8, true);
  const nameLength = view.getUint16(at + 28, true);
  const extraLength = view.getUint16(at + 30, true);
  const extraStart = at + 46 + nameLength;
  const next = extraStart + extraLength + view.getUint16(at + 32, true);
  if (next > bytes.length) throw damaged();
  const name = decoder.decode(bytes.subarray(at + 46, extraStart));
  const sizes = sizesOf(view, at, extraStart, extraLength);
  const { offset, compressed } = sizes;
  if (offset + 30 > bytes.length || view.getUint32(offset, true) !== localSignature) throw damaged();
  const start = offset + 30 + view.getUint16(offset + 26, true) + view.getUint16(offset + 28, true);
  if (start + compressed > bytes.length)
    throw new Error(`Invalid ZIP file: the data of ${name} is cut short`);
  const described = (flags & 8) !== 0;
  const localCrc = view.getUint32(offset + 14, true);
  const entry: ZipEntry = {
    name,
    method: view.getUint16(at + 10, true),
    data: bytes.subarray(start, start + compressed),
    size: sizes.size,
    crc: view.getUint32(at + 16, true),
    localCrc: described ? undefined : localCrc,
    at: start,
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
