// A part that lies compressed in the package's file until somebody reads it.
import { inflateSync } from 'fflate';
import { crc32 } from '#core/bytes/crc32.ts';
import { utf8XmlPart } from '#core/bytes/utf8-part.ts';
import type { ZipEntry } from '#core/zip/directory.ts';

/** A part's bytes are not those that its entry in the file records. */
export class PartCrcError extends Error {
  override name = 'PartCrcError';
  readonly part: string;

  constructor(part: string) {
    super(`${part} is damaged: its contents are not those that were saved`);
    this.part = part;
  }
}

/** One entry of a zip file, inflated on its first read and kept from then on. */
export class LazyPart {
  readonly entry: ZipEntry;
  readonly #checkCrc: boolean;
  #bytes: Uint8Array | undefined;

  constructor(entry: ZipEntry, checkCrc = false) {
    this.entry = entry;
    this.#checkCrc = checkCrc;
  }

  /** The size that the entry declares. */
  get length(): number {
    return this.entry.size;
  }

  /** Whether the part has been read whole and is kept. */
  get isRead(): boolean {
    return this.#bytes !== undefined;
  }

  /** The part's bytes, always the same array; nobody may change it. */
  bytes(): Uint8Array {
    this.#bytes ??= this.#inflate();
    return this.#bytes;
  }

  /** The part's bytes for a reader who needs them once: they are not kept. */
  peek(): Uint8Array {
    return this.#bytes ?? this.#inflate();
  }

  /** The first `length` bytes, all when there are fewer. */
  head(length: number): Uint8Array {
    return this.peek().subarray(0, length);
  }

  #inflate(): Uint8Array {
    const { name, method, data, size, localCrc } = this.entry;
    if (method !== 0 && method !== 8) throw new Error(`${name} is compressed in a way that can't be read`);
    const bytes = method === 0 ? data.slice() : inflateSync(data, { out: new Uint8Array(size) });
    if (this.#checkCrc && localCrc !== undefined && crc32(bytes) !== localCrc) throw new PartCrcError(name);
    return utf8XmlPart(name, bytes);
  }
}
