// A part that a worker inflates while its first bytes are read already.
import { runStreamJob } from '#core/stream-workers/pool.ts';
import type { ZipEntry } from '#core/zip/directory.ts';
import { PartStream } from './part-stream.ts';

/**
 * The bytes of a part as far as they have come. They grow in place: a reader goes on where it stopped, and finds the
 * same offsets in the whole part.
 */
export class PendingPart {
  readonly size: number;
  /** Settles once nothing more comes: the part is whole, or a read will have to inflate it. Never rejects. */
  readonly whole: Promise<void>;
  readonly #bytes: Uint8Array;
  #filled = 0;
  #ready = false;
  #crc: number | undefined;
  #grown = Promise.withResolvers<void>();

  /** Fails on damaged data when its very beginning can't be inflated. */
  constructor(entry: ZipEntry) {
    this.size = entry.size;
    this.#bytes = new Uint8Array(entry.size);
    const first = new PartStream(entry).next();
    if (first !== undefined) this.#take(0, first);
    this.whole = this.#inflate(entry);
  }

  /** The bytes that are there, from the first on; never none, unless the part is empty. */
  get head(): Uint8Array {
    return this.#bytes.subarray(0, this.#filled);
  }

  /** Whether `whole` has settled. */
  get ready(): boolean {
    return this.#ready;
  }

  /** The whole part with its CRC-32, once it is there. */
  get result(): { readonly bytes: Uint8Array; readonly crc: number } | undefined {
    return this.#crc === undefined ? undefined : { bytes: this.#bytes, crc: this.#crc };
  }

  /** Settles as soon as `head` is longer or nothing more comes. */
  async grown(): Promise<void> {
    if (!this.#ready) await this.#grown.promise;
  }

  async #inflate({ data, size }: ZipEntry): Promise<void> {
    let at = 0;
    try {
      const job = { kind: 'inflate', data: data.slice(), size } as const;
      const result = await runStreamJob(job, piece => {
        this.#take(at, piece);
        at += piece.length;
      });
      this.#crc = result?.crc;
    } catch {
      // The read inflates the part itself, and tells what is wrong with it.
    }
    this.#ready = true;
    this.#grown.resolve();
  }

  #take(at: number, piece: Uint8Array): void {
    this.#bytes.set(piece, at);
    if (at + piece.length <= this.#filled) return;
    this.#filled = at + piece.length;
    this.#grown.resolve();
    this.#grown = Promise.withResolvers();
  }
}
