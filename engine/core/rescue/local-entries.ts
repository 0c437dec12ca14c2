// Walks a zip from its start, entry by entry, without trusting the directory at its end.
import { meantName } from '#core/zip/directory.ts';

export interface LocalEntry {
  readonly name: string;
  /** 0 stored, 8 deflated. */
  readonly method: number;
  readonly flags: number;
  /** Negative when it isn't known. */
  readonly crc: number;
  /** What the data inflates to; 0 when it isn't known. */
  readonly size: number;
  readonly data: Uint8Array;
  /** The file ends before the data does: what is there is right. */
  readonly isCut?: boolean;
}

const localHeader = 0x04034b50;
const centralHeader = 0x02014b50;
const endRecord = 0x06054b50;
const descriptor = 0x08074b50;
const headerLength = 30;
/** The sizes and the checksum stand behind the data. */
const sizesFollow = 8;

/** Where the data ends that a descriptor follows, or -1. */
export function dataEnd(bytes: Uint8Array, from: number): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = bytes.indexOf(80, from); at >= 0 && at + 4 <= bytes.length; at = bytes.indexOf(80, at + 1)) {
    const signature = view.getUint32(at, true);
    if (signature === descriptor) return at;
    if (signature === localHeader || signature === centralHeader || signature === endRecord) {
      // A descriptor without its own signature: a checksum and two sizes.
      return at - 12 < from ? at : at - 12;
    }
  }
  return -1;
}

/**
 * Every entry that begins in the file, in stored order; one that was cut off keeps what is left of it. `take` tells
 * whether the entry is sound. Behind one that isn't, the next may begin sooner than its length says: a piece is missing.
 */
export function walkLocalEntries(bytes: Uint8Array, take: (entry: LocalEntry) => boolean): void {
  for (let at = nextHeader(bytes, 0); at >= 0; ) {
    const { entry, start, end } = readEntry(bytes, at);
    // What is stored as it is may be a package itself, whose entries aren't this file's.
    const isPackage = bytes[start] === 80 && bytes[start + 1] === 75;
    at = nextHeader(bytes, entry && (take(entry) || isPackage) ? end : start);
  }
}

/** Whether one of the file's entries lies in this folder. */
export function holdsEntryIn(bytes: Uint8Array, folder: string): boolean {
  for (let at = nextHeader(bytes, 0); at >= 0; at = nextHeader(bytes, at + 4)) {
    if (readEntry(bytes, at).entry?.name.startsWith(folder)) return true;
  }
  return false;
}

function nextHeader(bytes: Uint8Array, from: number): number {
  for (let at = bytes.indexOf(80, from); at >= 0; at = bytes.indexOf(80, at + 1)) {
    if (bytes[at + 1] === 75 && bytes[at + 2] === 3 && bytes[at + 3] === 4) return at;
  }
  return -1;
}

interface Place {
  /** Missing where the file ends in the header. */
  readonly entry?: LocalEntry;
  readonly start: number;
  readonly end: number;
}

function readEntry(bytes: Uint8Array, at: number): Place {
  const nothing = { start: at + 4, end: at + 4 };
  if (at + headerLength > bytes.length) return nothing;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const flags = view.getUint16(at + 6, true);
  const nameEnd = at + headerLength + view.getUint16(at + 26, true);
  const start = nameEnd + view.getUint16(at + 28, true);
  if (start > bytes.length) return nothing;
  const length = view.getUint32(at + 18, true);
  const follows = (flags & sizesFollow) !== 0 && length === 0;
  const found = follows ? dataEnd(bytes, start) : start + length;
  const end = found < 0 ? bytes.length : Math.min(found, bytes.length);
  const entry: LocalEntry = {
    name: meantName(new TextDecoder().decode(bytes.subarray(at + headerLength, nameEnd))),
    method: view.getUint16(at + 8, true),
    flags,
    ...(follows
      ? checkedByDescriptor(view, end)
      : { crc: view.getUint32(at + 14, true), size: view.getUint32(at + 22, true) }),
    data: bytes.subarray(start, end),
    isCut: found < 0 || found > bytes.length,
  };
  return { entry, start, end };
}

function checkedByDescriptor(view: DataView, end: number): Pick<LocalEntry, 'crc' | 'size'> {
  const signed = end + 16 <= view.byteLength && view.getUint32(end, true) === descriptor;
  return signed
    ? { crc: view.getUint32(end + 4, true), size: view.getUint32(end + 12, true) }
    : { crc: -1, size: 0 };
}
