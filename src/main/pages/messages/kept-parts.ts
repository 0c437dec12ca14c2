// Photos and other large parts stay in this process while a page shows their document. The page names them by address,
// in the file that it opens as in those that it sends to be saved.
import { randomUUID } from 'node:crypto';
import { promisify } from 'node:util';
import { inflateRaw } from 'node:zlib';
import { readZipDirectory, type ZipEntry } from '#core/zip/directory.ts';
import { type Gap, type PartialFile, partialFile } from '#core/zip/distant-data.ts';
import { type FileContent, fileContent, gappedFile, piecesOf } from '#core/zip/pieced-file.ts';
import { MAX_UPLOAD_BYTES, type StoredPart } from '#shared/payload.ts';
import type { SchemeAnswer, SchemeRequest, Schemes } from '#shell/shell.ts';

const inflated = promisify<Uint8Array, { readonly maxOutputLength: number }, Uint8Array>(inflateRaw);

const partScheme = 'kestro-part';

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

  constructor(schemes: Pick<Schemes, 'handle' | 'pageAddress'>) {
    this.#schemes = schemes;
    schemes.handle(partScheme, request => this.#answer(request));
  }

  /** The document's content for a page; nothing where it travels whole. */
  withoutPhotos(docId: string, content: FileContent): PartialFile | undefined {
    const photos = largeEntries(content).filter(entry => photo.test(entry.name) && isSound(entry));
    if (photos.reduce((sum, { data }) => sum + data.length, 0) < leastPhotos) return undefined;
    this.follow(docId, content);
    const addresses = this.#addresses(docId, photos);
    const gaps = photos.map(({ at, data }, index) => ({
      at,
      length: data.length,
      address: addresses[index]!,
    }));
    gaps.sort((one, other) => one.at - other.at);
    return partOf(content, gaps);
  }

  /** The addresses of parts that a page has and `content` holds too; an empty text for any other. */
  find(docId: string, content: FileContent, parts: readonly StoredPart[]): readonly string[] {
    const entries = new Map(largeEntries(content).map(entry => [keyOf(entry), entry]));
    const found = parts.flatMap(part => entries.get(part.join()) ?? []);
    const addresses = this.#addresses(docId, found);
    const byKey = new Map(found.map((entry, index) => [keyOf(entry), addresses[index]!]));
    return parts.map(part => byKey.get(part.join()) ?? '');
  }

  /** The file that a page sent without these parts, which aren't copied. */
  complete(docId: string, file: PartialFile): FileContent {
    if (file.length > MAX_UPLOAD_BYTES) throw new Error('The document is too large to be saved.');
    const parts = this.#documents.get(docId);
    if (parts) leaveSparseMemory(parts);
    return fileContent(file, ({ address, length }) => {
      const data = parts?.get(address)?.data;
      if (data?.length !== length) throw new Error('A part of the document is no longer there. Try again.');
      return data;
    });
  }

  /**
   * The document has this content now. What it no longer holds stays, since the page may bring it back by Undo; the
   * content before it isn't held for that.
   */
  follow(docId: string, content: FileContent): void {
    const parts = this.#documents.get(docId);
    if (!parts) return;
    const memory = new Set(piecesOf(content).map(({ buffer }) => buffer));
    const moved = Array.from(parts).filter(([, { data }]) => !memory.has(data.buffer) && !isAlone(data));
    const entries = new Map(
      moved.length > 0 ? largeEntries(content).map(entry => [keyOf(entry), entry.data]) : [],
    );
    for (const [address, part] of moved) {
      const same = entries.get(part.key);
      const isSame = same && Buffer.compare(same, part.data) === 0;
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
    const known = Map.groupBy(parts, ([, { key }]) => key);
    return entries.map(entry => {
      const key = keyOf(entry);
      const before = known.get(key)?.find(([, part]) => isSamePlace(part.data, entry.data));
      if (before) return before[0];
      const address = this.#schemes.pageAddress(`${partScheme}://parts/${randomUUID()}`);
      const { method, size, data } = entry;
      parts.set(address, { key, method, size, data });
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

const isSamePlace = (one: Uint8Array, other: Uint8Array) =>
  one.buffer === other.buffer && one.byteOffset === other.byteOffset;

const isAlone = ({ length, buffer }: Uint8Array) => length === buffer.byteLength;

/** Parts that fill less than half of the memory they lie in don't hold on to it. */
function leaveSparseMemory(parts: Map<string, KeptPart>): void {
  for (const [{ byteLength }, within] of Map.groupBy(parts, ([, { data }]) => data.buffer)) {
    const used = within.reduce((sum, [, { data }]) => sum + data.length, 0);
    if (used * 2 >= byteLength) continue;
    for (const [address, part] of within) parts.set(address, { ...part, data: part.data.slice() });
  }
}

/** The content without what lies in these gaps. */
function partOf(content: FileContent, gaps: readonly Gap[]): PartialFile {
  const { bytes, gaps: apart } = gappedFile(content);
  const leftOut = new Map(gaps.map(gap => [gap.at, gap]));
  for (const [at, data] of apart) if (!leftOut.has(at)) bytes.set(data.bytes(), at);
  return partialFile({ bytes, gaps: leftOut });
}

function largeEntries(content: FileContent): readonly ZipEntry[] {
  try {
    return readZipDirectory(content).filter(({ data }) => data.length >= leastPhoto);
  } catch {
    return [];
  }
}
