// A part that lies compressed in the package's file until somebody reads it.
import { crc32, inflate } from '#core/bytes/codecs.ts';
import { eventLoopTurn, inSlices, type SliceOptions } from '#core/bytes/slices.ts';
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import { decodeXmlPart, encodingHead, otherEncoding, utf8XmlPart } from '#core/bytes/utf8-part.ts';
import { hasStreamWorkers, runStreamJob } from '#core/stream-workers/pool.ts';
import { withOwnShapeIds } from '#core/xml/own-ids.ts';
import { readableXml } from '#core/xml/readable.ts';
import type { ZipEntry } from '#core/zip/directory.ts';
import { DistantData, dataBytes, type EntryData } from '#core/zip/distant-data.ts';
import { entryFor, rememberEntry, type StoredData } from '#core/zip/entries.ts';
import { PartCrcError } from './errors.ts';
import { inflatedHead, PartStream, readableData } from './part-stream.ts';
import { PendingPart } from './pending-part.ts';

/** When a part's bytes are checked against the checksum in its entry's header. */
export type CrcCheck = 'never' | 'on read' | 'later';

export interface LazyPartOptions {
  readonly check?: CrcCheck;
  /** The file was written by this system: its checksums are taken as right. */
  readonly trusted?: boolean;
}

/** A document opens without its pictures, fonts and embedded files when their data is damaged. */
const dispensable = /(?:^|\/)(?:media|fonts|embeddings|thumbnail[^/]*)(?:\/|$)/i;

const drawing = /(?:^|\/)drawings\/drawing[^/]*\.xml$/i;

/** The objects of a worksheet have ids of their own, whatever its writer gave them. */
function withOwnIds(name: string, bytes: Uint8Array): Uint8Array {
  if (!drawing.test(name)) return bytes;
  const text = decodeXmlPart(bytes);
  const mended = withOwnShapeIds(text);
  return mended === text ? bytes : new TextEncoder().encode(mended);
}

/** Compressed data from this size on is worth the way to a worker: for a checksum, and to be read sooner. */
const workerBytes = 256 * 1024;
const aheadBytes = 64 * 1024;
/** Parts up to this size are inflated at once, sooner than a stream for them is set up. */
const smallBytes = 128 * 1024;

/** One entry of a package's file. It is inflated at most once, and its bytes never change. */
export class LazyPart {
  readonly entry: ZipEntry<EntryData>;
  readonly #trusted: boolean;
  #check: CrcCheck;
  #bytes: Uint8Array | undefined;
  #peeked: WeakRef<Uint8Array> | undefined;
  /** The same bytes, held for a read that was announced. */
  #awaited: Uint8Array | undefined;
  /** The part inflated ahead on a worker, for the first read. */
  #pending: PendingPart | undefined;
  /** The CRC-32 computed from the bytes, as distinct from those that the file records. */
  #crc: number | undefined;
  #crcRunning: Promise<void> | undefined;
  #unreadable = false;

  constructor(entry: ZipEntry<EntryData>, { check = 'never', trusted = false }: LazyPartOptions = {}) {
    this.entry = entry;
    this.#check = check;
    // Whoever holds the data copies it as it lies in the file.
    this.#trusted = trusted || entry.data instanceof DistantData;
  }

  /** The entry with its data at hand. */
  #near(): ZipEntry {
    return { ...this.entry, data: dataBytes(this.entry.data) };
  }

  /** The part's length: the declared one until it is read. */
  get length(): number {
    return this.#bytes?.length ?? this.entry.size;
  }

  /** Whether the part has been read whole and is kept. */
  get isRead(): boolean {
    return this.#bytes !== undefined;
  }

  /** The part while a worker inflates it, and until somebody reads it whole. */
  get pending(): PendingPart | undefined {
    return this.#pending;
  }

  /** The part's bytes, always the same array; nobody may change it. Fails on damaged data. */
  bytes(): Uint8Array {
    if (this.#bytes !== undefined) return this.#bytes;
    const bytes = this.#peeked?.deref() ?? this.#read();
    this.#peeked = this.#awaited = undefined;
    this.#bytes = bytes;
    return bytes;
  }

  /**
   * From now on a damaged XML part reads as far as it can be read. What is stored stays: a save copies the data as it
   * lies in the file.
   */
  readDamaged(): void {
    this.#unreadable = true;
    this.#crc = this.entry.crc;
    this.#bytes = new TextEncoder().encode(readableXml(decodeXmlPart(readableData(this.#near()))));
  }

  /** As `bytes`, inflated in slices that leave the event loop its turns. */
  async bytesAsync(options: SliceOptions = {}): Promise<Uint8Array> {
    await this.#pending?.whole;
    options.signal?.throwIfAborted();
    const isSmall = this.entry.size <= smallBytes;
    const stream = isSmall || this.#peeked?.deref() ? undefined : this.stream();
    if (stream === undefined) return this.bytes();
    const inflated = new Uint8Array(this.entry.size);
    await inSlices(() => {
      const at = stream.position;
      const slice = this.#sound(() => stream.next());
      if (slice !== undefined) inflated.set(slice, at);
      return slice !== undefined;
    }, options);
    this.#bytes ??= this.#accepted(inflated.subarray(0, stream.position));
    return this.#bytes;
  }

  /** The part's bytes for a reader who needs them once: they are not kept, unless somebody else holds them. */
  peek(): Uint8Array {
    const held = this.#bytes ?? this.#peeked?.deref();
    this.#awaited = undefined;
    if (held !== undefined) return held;
    const bytes = this.#read();
    this.#peeked = new WeakRef(bytes);
    return bytes;
  }

  /** The first `length` bytes, all when there are fewer, inflating no more than needed. */
  head(length: number): Uint8Array {
    const held = this.#bytes ?? this.#peeked?.deref();
    if (held !== undefined) return held.subarray(0, length);
    const head = this.#sound(() => inflatedHead(this.#near(), length));
    if (otherEncoding(head) === undefined) return head;
    return utf8XmlPart(this.entry.name, inflatedHead(this.#near(), 2 * length + 2)).subarray(0, length);
  }

  /** The part's bytes in slices; nothing when they are at hand already, or only a whole read gives them right. */
  stream(): PartStream | undefined {
    if (this.#bytes !== undefined || this.#pending !== undefined) return undefined;
    if (otherEncoding(this.#sound(() => inflatedHead(this.#near(), encodingHead)))) return undefined;
    return new PartStream(this.#near(), (crc, length) => {
      if (this.#check !== 'never') this.#compareCrc(crc);
      if (length === this.entry.size) this.#crc ??= crc;
    });
  }

  /** Whether the part's bytes are not what the file records for them. */
  damaged(): boolean {
    if (this.#trusted) return false;
    const bytes = this.bytes();
    return this.#unreadable || this.#sourceCrc(bytes) !== this.entry.crc;
  }

  /**
   * Inflates the part on a worker, so that the next read finds the bytes ready; `pending` has them as they come. The
   * read does the work itself when it comes before the end, or when this failed. Never rejects.
   */
  inflateAhead(): Promise<void> {
    this.#awaited = this.#peeked?.deref();
    const { method, data } = this.entry;
    const isNear = data instanceof Uint8Array;
    const isWorth = isNear && method === 8 && data.length >= aheadBytes && this.#bytes === undefined;
    if (this.#pending === undefined && isWorth && hasStreamWorkers() && !this.#awaited) {
      try {
        const pending = new PendingPart(this.#near());
        if (otherEncoding(pending.head) === undefined) this.#pending = pending;
      } catch {
        // Damaged data is for the read to tell.
      }
    }
    return this.#pending?.whole ?? Promise.resolve();
  }

  /** Does a check that the read left for later. Fails with `PartCrcError`. */
  checkDeferredCrc(): void {
    if (this.#check !== 'later') return;
    this.#compareCrc(this.#sourceCrc(this.peek()));
    this.#check = 'on read';
  }

  /**
   * What a save stores for the part: the data as it lies in the file, with a CRC-32 computed from the bytes, so that
   * a wrong one in the file is not copied. Data that can't be read is copied as it is.
   */
  zipEntry(): StoredData {
    const { method, data, size } = this.entry;
    if (this.#bytes === undefined || this.#unreadable) {
      this.#crc ??= this.#trusted || this.#unreadable ? this.entry.crc : this.#unreadCrc();
      if (this.#crc !== undefined) return { method, data, size, crc: this.#crc };
    }
    return entryFor(this.bytes());
  }

  /** Computes on a worker, or in slices between pauses, what `zipEntry` will need. Never rejects. */
  async prepareZipEntry(pause: () => Promise<void> = eventLoopTurn): Promise<void> {
    await this.crcOnWorker();
    if (this.#crc !== undefined || this.#bytes !== undefined || this.#trusted) return;
    try {
      const stream = new PartStream(this.#near());
      let crc = 0;
      let began = performance.now();
      for (let slice = stream.next(); slice !== undefined; slice = stream.next()) {
        crc = crc32(slice, crc);
        if (performance.now() - began < 8) continue;
        await pause();
        began = performance.now();
      }
      if (stream.position === this.entry.size) this.#crc ??= crc;
    } catch {
      // The save meets the damage itself, and knows what to do with it.
    }
  }

  /** Starts computing the CRC-32 of a large unread part on a worker; nothing when there is nothing to start. */
  crcOnWorker(): Promise<void> | undefined {
    const { method, data, size } = this.entry;
    const known = this.#crc !== undefined || this.#bytes !== undefined || this.#trusted;
    if (known || method !== 8 || data.length < workerBytes || !hasStreamWorkers()) return undefined;
    this.#crcRunning ??= runStreamJob({ kind: 'crc', data: dataBytes(data).slice(), size })
      .then(result => {
        this.#crc ??= result?.crc;
      })
      .catch(() => {})
      .finally(() => {
        this.#crcRunning = undefined;
      });
    return this.#crcRunning;
  }

  #read(): Uint8Array {
    const ahead = this.#takeInflated();
    if (ahead !== undefined) return this.#accepted(ahead);
    let source: Uint8Array;
    try {
      source = this.#inflated();
    } catch (error) {
      if (!dispensable.test(this.entry.name)) throw error;
      this.#unreadable = true;
      return new Uint8Array();
    }
    return this.#accepted(source);
  }

  /** The part's bytes from those that its data holds, once they are checked. */
  #accepted(source: Uint8Array): Uint8Array {
    const { name, method, data, size } = this.entry;
    if (this.#check === 'on read') this.#compareCrc(this.#sourceCrc(source));
    const bytes = withOwnIds(name, utf8XmlPart(name, source));
    // What the file records describes the bytes as they were before being encoded anew.
    if (bytes !== source) this.#sourceCrc(source);
    if (source.length === size) rememberEntry(bytes, { method, data, size }, this.#crc);
    return bytes;
  }

  /** What a worker has inflated; what it is still at comes too late. */
  #takeInflated(): Uint8Array | undefined {
    const result = this.#pending?.result;
    this.#pending = undefined;
    this.#crc ??= result?.crc;
    return result?.bytes;
  }

  #inflated(): Uint8Array {
    const { name, method, data, size } = this.#near();
    if (method === 0) return data;
    if (method !== 8) throw new Error(`${name} is compressed in a way that can't be read`);
    return this.#sound(() => inflate(data, size));
  }

  /** What inflating gives. Data that can't be inflated fails with the part's name. */
  #sound<T>(inflating: () => T): T {
    try {
      return inflating();
    } catch (error) {
      if (error instanceof RangeError || error instanceof PartCrcError) throw error;
      throw new PartCrcError(this.entry.name, { cause: error });
    }
  }

  #sourceCrc(source: Uint8Array): number {
    this.#crc ??= crc32(source);
    return this.#crc;
  }

  /** The CRC-32 of a part that nobody has read; nothing when it isn't as long as the file says. */
  #unreadCrc(): number | undefined {
    const ahead = this.#pending?.result;
    if (ahead !== undefined) return ahead.crc;
    try {
      const bytes = this.#inflated();
      return bytes.length === this.entry.size ? crc32(bytes) : undefined;
    } catch {
      return this.entry.crc;
    }
  }

  #compareCrc(crc: number): void {
    const { name, localCrc } = this.entry;
    if (localCrc !== undefined && localCrc !== crc) throw new PartCrcError(name);
  }
}

/** The bytes of a part's version, whatever it is. */
export function versionBytes(version: LazyPart | PartBytes): PartBytes {
  return version instanceof LazyPart ? version.bytes() : version;
}
