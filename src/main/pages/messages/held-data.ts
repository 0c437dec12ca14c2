// What a save didn't send since this process holds it: taken from the document's content as it was when the page asked.
import { randomUUID } from 'node:crypto';
import { readZipDirectory } from '#core/zip/directory.ts';
import { type HeldData, MAX_UPLOAD_BYTES, type StoredPart } from '#shared/payload.ts';

interface Base {
  readonly docId: string;
  readonly bytes: Uint8Array;
}

/** A save and a copy against a crash may be under way at once; what was asked before them came to nothing. */
const mostBases = 4;

export class HeldContents {
  readonly #bytesOf: (docId: string) => Uint8Array | undefined;
  readonly #bases = new Map<string, Base>();

  /** `bytesOf` gives a document's content as it was last opened or saved. */
  constructor(bytesOf: (docId: string) => Uint8Array | undefined) {
    this.#bytesOf = bytesOf;
  }

  find(docId: string, parts: readonly StoredPart[]) {
    const bytes = this.#bytesOf(docId) ?? new Uint8Array();
    const held = placesIn(bytes);
    const places = parts.map(part => held.get(part.join()) ?? -1);
    const base = randomUUID();
    if (places.some(place => place >= 0)) this.#keep(base, { docId, bytes });
    return { base, places };
  }

  #keep(name: string, base: Base): void {
    const earlier = [...this.#bases].filter(([, { docId }]) => docId === base.docId);
    if (earlier.length >= mostBases) this.#bases.delete(earlier[0]![0]);
    this.#bases.set(name, base);
  }

  /** The whole package; `rest` is what was sent of it. */
  whole(docId: string, { base: name, total, ranges }: HeldData, rest: Uint8Array): Uint8Array {
    const base = this.#bases.get(name);
    this.#bases.delete(name);
    const held = ranges.reduce((sum, { length }) => sum + length, 0);
    if (base?.docId !== docId || held + rest.length !== total || total > MAX_UPLOAD_BYTES)
      throw new Error('The save came in parts that do not belong together. Try again.');
    const whole = new Uint8Array(total);
    let [at, sent] = [0, 0];
    for (const range of [...ranges, { at: total, from: 0, length: 0 }]) {
      whole.set(rest.subarray(sent, sent + range.at - at), at);
      sent += range.at - at;
      whole.set(base.bytes.subarray(range.from, range.from + range.length), range.at);
      at = range.at + range.length;
    }
    return whole;
  }

  drop(docId: string): void {
    for (const [name, base] of this.#bases) if (base.docId === docId) this.#bases.delete(name);
  }
}

function placesIn(bytes: Uint8Array): ReadonlyMap<string, number> {
  try {
    return new Map(
      readZipDirectory(bytes).map(({ crc, size, data }) => [
        [crc, size, data.length].join(),
        data.byteOffset - bytes.byteOffset,
      ]),
    );
  } catch {
    return new Map();
  }
}
