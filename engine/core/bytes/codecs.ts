// Deflate and checksums: from a library everywhere, and natively where the host has them.
import { Deflate, deflateSync, inflateSync } from 'fflate';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { crc32 as tableCrc32 } from './crc32.ts';

/** What a host does faster than the library. Data is raw deflate data, without any header. */
export interface Codecs {
  /** At most `size` bytes; fewer when the data holds no more. `before` is what the data refers back to. */
  inflate(data: Uint8Array, size: number, before?: Uint8Array): Uint8Array;
  deflate(bytes: Uint8Array): Uint8Array;
  /** Data that ends on a whole byte without ending the stream, so that more can follow; with `chunkLevel`. */
  deflateChunk(bytes: Uint8Array, before: Uint8Array): Uint8Array;
  /** The CRC-32 of the bytes after others whose CRC-32 is `previous`. */
  crc32(bytes: Uint8Array, previous: number): number;
  /** Whether two arrays of one length hold the same bytes. */
  equal?(a: Uint8Array, b: Uint8Array): boolean;
}

/** Somebody waits for large parts: this takes half the time of the usual level, and two hundredths more room. */
export const chunkLevel = 4;

const library: Codecs = {
  inflate: (data, size, before) => inflateSync(data, { out: new Uint8Array(size), dictionary: before }),
  deflate: bytes => deflateSync(bytes),
  deflateChunk(bytes, before) {
    const pieces: Uint8Array[] = [];
    const dictionary = before.length > 0 ? before : undefined;
    const deflater = new Deflate({ level: chunkLevel, dictionary }, piece => pieces.push(piece));
    deflater.push(bytes, false);
    deflater.flush(true);
    return joinArrays(pieces);
  },
  crc32: tableCrc32,
};

let inUse = library;

/** Has this thread use the host's codecs from now on. Their results must equal the library's. */
export function setCodecs(codecs: Codecs): void {
  inUse = codecs;
}

/** The codecs that this thread uses. */
export function codecs(): Codecs {
  return inUse;
}

/** The CRC-32 of the bytes; `previous` is that of the bytes before them, so a stream can be taken in pieces. */
export function crc32(bytes: Uint8Array, previous = 0): number {
  return inUse.crc32(bytes, previous);
}

/** Inflates raw deflate data to at most `size` bytes. Fails on damaged data. */
export function inflate(data: Uint8Array, size: number): Uint8Array {
  return inUse.inflate(data, size);
}

/** Deflates bytes to raw deflate data. */
export function deflate(bytes: Uint8Array): Uint8Array {
  return inUse.deflate(bytes);
}
