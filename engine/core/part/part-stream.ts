// Reads a compressed part a slice at a time, for readers who never need it whole.
import { Inflate } from 'fflate';
import { crc32 } from '#core/bytes/codecs.ts';
import { joinedBytes, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import type { ZipEntry } from '#core/zip/directory.ts';

const sliceBytes = 64 * 1024;
/** Compressed data taken at a time, first and at most: the first inflating of a program is slow. */
const leastFed = 512;
const mostFed = 8 * 1024;

/** The inflated bytes of an entry in slices of bounded size; no more is inflated than the reader asks for. */
export class PartStream {
  readonly entry: ZipEntry;
  readonly #onEnd: (crc: number, length: number) => void;
  readonly #inflated: Uint8Array[] = [];
  readonly #inflater = new Inflate(piece => this.#inflated.push(piece));
  #fed = 0;
  #feed = leastFed;
  #position = 0;
  #crc = 0;
  #ended = false;

  /** `onEnd` hears the CRC-32 and the length of everything handed out, once the last slice was. */
  constructor(entry: ZipEntry, onEnd: (crc: number, length: number) => void = () => {}) {
    this.entry = entry;
    this.#onEnd = onEnd;
  }

  /** How many bytes have been handed out. */
  get position(): number {
    return this.#position;
  }

  /** The next slice, or nothing at the end. Fails on damaged data. */
  next(): Uint8Array | undefined {
    const slice = this.entry.method === 0 ? this.#storedSlice() : this.#inflatedSlice();
    if (slice !== undefined) {
      this.#position += slice.length;
      this.#crc = crc32(slice, this.#crc);
      return slice;
    }
    if (!this.#ended) {
      this.#ended = true;
      this.#onEnd(this.#crc, this.#position);
    }
    return undefined;
  }

  #storedSlice(): Uint8Array | undefined {
    const { data } = this.entry;
    return this.#position < data.length
      ? data.subarray(this.#position, this.#position + sliceBytes)
      : undefined;
  }

  #inflatedSlice(): Uint8Array | undefined {
    const { data, size } = this.entry;
    while (this.#position < size) {
      const slice = this.#inflated.shift();
      if (slice === undefined) {
        if (this.#fed >= data.length) return undefined;
        const end = Math.min(this.#fed + this.#feed, data.length);
        this.#feed = Math.min(this.#feed * 2, mostFed);
        this.#inflater.push(data.subarray(this.#fed, end), end === data.length);
        this.#fed = end;
      } else if (slice.length > 0) return slice.subarray(0, size - this.#position);
    }
    return undefined;
  }
}

/** The first `length` bytes of an entry, all when there are fewer, inflating no more than needed. */
export function inflatedHead(entry: ZipEntry, length: number): Uint8Array {
  const head = new Uint8Array(Math.min(length, entry.size));
  const stream = new PartStream(entry);
  let at = 0;
  while (at < head.length) {
    const slice = stream.next();
    if (slice === undefined) break;
    head.set(slice.subarray(0, head.length - at), at);
    at += slice.length;
  }
  return head.subarray(0, at);
}

/** Everything of a piece is lost in which the damage lies. */
const salvaged = 128;

/** What can be inflated of a damaged entry's data. */
export function readableData({ method, data, size }: ZipEntry): Uint8Array {
  if (method === 0) return data;
  const pieces: Uint8Array[] = [];
  const inflater = new Inflate(piece => pieces.push(piece));
  try {
    for (let at = 0, length = 0; at < data.length && length < size; at += salvaged) {
      inflater.push(data.subarray(at, at + salvaged));
      length += pieces.at(-1)?.length ?? 0;
    }
  } catch {
    // The damage begins here.
  }
  return joinedBytes(new SplicedBytes(pieces.map(source => ({ source, start: 0, end: source.length }))));
}
