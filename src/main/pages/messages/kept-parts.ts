// Photos and other large parts stay in this process while a page shows their document. The page names them by address,
// in the file that it opens as in those that it sends to be saved.
import { randomUUID } from 'node:crypto';
import { promisify } from 'node:util';
import { inflateRaw } from 'node:zlib';
import { readZipDirectory, type ZipEntry } from '#core/zip/directory.ts';
import { filePieces, type Gap, type PartialFile, partialFile, putTogether } from '#core/zip/distant-data.ts';
import { MAX_UPLOAD_BYTES, type StoredPart } from '#shared/payload.ts';
import type { SchemeAnswer, SchemeRequest, Schemes } from '#shell/shell.ts';

const inflated = promisify<Uint8Array, { readonly maxOutputLength: number }, Uint8Array>(inflateRaw);

export const partScheme = 'kestro-part';

/** Pages read all else while they open a document. */
const photo = /\/media\/[^/]+\.(?:jpe?g|png|gif|bmp|webp)$/i;
const leastPhoto = 64 * 1024;
/** With less than this, a document travels whole. */
const leastPhotos = 4 * 1024 * 1024;

interface KeptPart {
  readonly key: string;
  readonly method: number;
  /** Inflated. */
  readonly size: number;
  /** A view into the document's content, or all that is left of an earlier one. */
  readonly data: Uint8Array;
}

/** What tells parts apart; equal ones are compared where they could differ all the same. */
const keyOf = ({ crc, size, data }: ZipEntry) => [crc, size, data.length].join();

export class KeptParts {
  readonly #schemes: Pick<Schemes, 'pageAddress'>;
  readonly #documents = new Map<string, Map<string, KeptPart>>();
  /** Where the parts lie in files that were put together here. */
  readonly #places = new WeakMap<Uint8Array, ReadonlyMap<string, Gap>>();

  constructor(schemes: Pick<Schemes, 'handle' | 'pageAddress'>) {
    this.#schemes = schemes;
    schemes.handle(partScheme, request => this.#answer(request));
  }

  /** The document's content for a page; nothing where it travels whole. */
  withoutPhotos(docId: string, bytes: Uint8Array): PartialFile | undefined {
    const photos = entriesOf(bytes).filter(entry => photo.test(entry.name) && isSound(entry));
    if (photos.reduce((sum, { data }) => sum + data.length, 0) < leastPhotos) return undefined;
    this.follow(docId, bytes);
    const addresses = this.#addresses(docId, photos);
    const gaps = photos.map(({ data }, index) => {
      const gap = { address: addresses[index]!, length: data.length };
      return [data.byteOffset - bytes.byteOffset, gap] as const;
    });
    return partialFile({ bytes, gaps: new Map(gaps.sort(([one], [other]) => one - other)) });
  }

  /** The addresses of parts that a page has and `bytes` holds too; an empty text for any other. */
  find(docId: string, bytes: Uint8Array, parts: readonly StoredPart[]): readonly string[] {
    const entries = new Map(entriesOf(bytes).map(entry => [keyOf(entry), entry]));
    const found = parts.flatMap(part => entries.get(part.join()) ?? []);
    const addresses = this.#addresses(docId, found);
    const byKey = new Map(found.map((entry, index) => [keyOf(entry), addresses[index]!]));
    return parts.map(part => byKey.get(part.join()) ?? '');
  }

  /** The whole file that a page sent without these parts. */
  whole(docId: string, file: PartialFile): Uint8Array {
    const whole = putTogether(file, this.#dataOf(docId, file));
    this.#places.set(whole, new Map(file.gaps.map(gap => [gap.address, gap])));
    return whole;
  }

  /** The same in pieces, for who only writes them down. */
  pieces(docId: string, file: PartialFile): readonly Uint8Array[] {
    return filePieces(file, this.#dataOf(docId, file));
  }

  #dataOf(docId: string, file: PartialFile) {
    if (file.length > MAX_UPLOAD_BYTES) throw new Error('The document is too large to be saved.');
    const parts = this.#documents.get(docId);
    return ({ address, length }: Gap): Uint8Array => {
      const data = parts?.get(address)?.data;
      if (data?.length !== length) throw new Error('A part of the document is no longer there. Try again.');
      return data;
    };
  }

  /**
   * The document's content is `bytes` now. What it no longer holds stays, since the page may bring it back by Undo; the
   * content before it isn't held for that.
   */
  follow(docId: string, bytes: Uint8Array): void {
    const parts = this.#documents.get(docId);
    if (!parts) return;
    const isElsewhere = ({ data }: KeptPart) =>
      data.buffer !== bytes.buffer && data.length < data.buffer.byteLength;
    const places = this.#places.get(bytes);
    const moved = Array.from(parts).filter(([, part]) => isElsewhere(part));
    const unplaced = moved.some(([address]) => !places?.has(address)) ? entriesOf(bytes) : [];
    const entries = new Map(unplaced.map(entry => [keyOf(entry), entry.data]));
    for (const [address, part] of moved) {
      const gap = places?.get(address);
      const same = gap ? bytes.subarray(gap.at, gap.at + gap.length) : entries.get(part.key);
      const isSame = same && (gap || Buffer.compare(same, part.data) === 0);
      parts.set(address, { ...part, data: isSame ? same : part.data.slice() });
    }
  }

  drop(docId: string): void {
    this.#documents.delete(docId);
  }

  /** What has an address keeps it. */
  #addresses(docId: string, entries: readonly ZipEntry[]): readonly string[] {
    const parts = this.#documents.get(docId) ?? new Map<string, KeptPart>();
    if (entries.length > 0) this.#documents.set(docId, parts);
    const buffer = entries[0]?.data.buffer;
    const known = new Map(
      Array.from(parts).flatMap(([address, { data }]) =>
        data.buffer === buffer ? [[data.byteOffset, address] as const] : [],
      ),
    );
    return entries.map(entry => {
      const before = known.get(entry.data.byteOffset);
      if (before) return before;
      const address = this.#schemes.pageAddress(`${partScheme}://parts/${randomUUID()}`);
      const { method, size, data } = entry;
      parts.set(address, { key: keyOf(entry), method, size, data });
      return address;
    });
  }

  /** What the part holds; nothing where it is damaged or gone. */
  async content(address: string): Promise<Uint8Array | undefined> {
    const part = this.#part(address);
    if (part?.method !== 8) return part?.data;
    return inflated(part.data, { maxOutputLength: part.size }).catch(() => undefined);
  }

  #part(address: string): KeptPart | undefined {
    for (const parts of this.#documents.values()) {
      const part = parts.get(address);
      if (part) return part;
    }
    return undefined;
  }

  #answer({ url, headers }: SchemeRequest): SchemeAnswer {
    const address = this.#schemes.pageAddress(url);
    const data = this.#part(address)?.data;
    const readable = {
      'Cache-Control': 'no-store',
      'Access-Control-Allow-Origin': headers.origin ?? '*',
      'Access-Control-Allow-Credentials': 'true',
    };
    if (!data) return { status: 404, headers: readable, body: 'Part unavailable' };
    return { status: 200, headers: { ...readable, 'Content-Type': 'application/octet-stream' }, body: data };
  }
}

/** A photo whose checksum isn't what the file says twice is for the page to look at. */
const isSound = ({ method, crc, localCrc }: ZipEntry) =>
  (method === 0 || method === 8) && crc !== 0 && (localCrc === undefined || localCrc === crc);

function entriesOf(bytes: Uint8Array): readonly ZipEntry[] {
  try {
    return readZipDirectory(bytes).filter(({ data }) => data.length >= leastPhoto);
  } catch {
    return [];
  }
}
