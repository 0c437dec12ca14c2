// Copies against a crash are written while somebody types. Photos hardly ever change: they go into a file beside the copy,
// once, and the copy tells their places there. Without that file it is still the document, only without its photos.
import { open, rm } from 'node:fs/promises';
import { setImmediate as turn } from 'node:timers/promises';
import { crc32 } from 'node:zlib';
import { entryTime, zipEntries } from '#core/part/write-archive.ts';
import { readZipDirectory, type ZipEntry } from '#core/zip/directory.ts';
import type { StoredData } from '#core/zip/entries.ts';
import { type FileContent, PiecedFile } from '#core/zip/pieced-file.ts';
import { AtomicWriteError } from '#main/files/atomic/atomic-write-error.ts';
import { statOrNone } from '#main/files/atomic/file-identity.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';

export const photosPath = (copy: string) => `${copy}.photos`;
export const isPhotosFile = (name: string) => name.endsWith('.photos');

/**
 * What stands in a copy for the data of a photo: its place in the file beside it, its length and its checksum there, then
 * its entry.
 */
const place = /^kestro-photo (\d+) (\d+) (\d+) (\d) (\d+) (\d+)$/;
const longestPlace = 90;

/** Photos that changed, or came back after a crash, are written again. Once they fill so much, the file begins anew. */
const mostTimes = 3;

const lengthOf = (photos: readonly ZipEntry[]) => photos.reduce((sum, { data }) => sum + data.length, 0);

interface Written {
  readonly at: number;
  /** Of the data as it is stored. */
  readonly check: number;
}

export class PhotosBeside {
  readonly #path: string;
  /** The places of what was written, by where it lies in memory. */
  #places = new WeakMap<ArrayBufferLike, Map<number, Written>>();
  /** As far as those reach. */
  #end = 0;

  constructor(copy: string) {
    this.#path = photosPath(copy);
  }

  /**
   * What the copy itself has to hold, once all photos are on disk: the content as it was given where nothing is left out,
   * after which comes `forget`. Fails when they can't be written.
   */
  async leaveOut(content: FileContent): Promise<FileContent> {
    if (!(content instanceof PiecedFile)) return content;
    const entries = readZipDirectory(content);
    const photos = entries.filter(({ at }) => content.apart.has(at));
    // Somebody may have tidied up.
    const written = Number((await statOrNone(this.#path))?.size ?? 0);
    if (written < this.#end) this.#places = new WeakMap();
    const missing = photos.filter(({ data }) => this.#placeOf(data) === undefined);
    if (missing.length > 0 && written + lengthOf(missing) > mostTimes * lengthOf(photos)) return content;
    await this.#write(missing);
    const left = new Set(photos);
    const stored = entries.map(entry => [entry.name, left.has(entry) ? this.#named(entry) : entry] as const);
    return zipEntries(new Map(stored), entryTime);
  }

  /** The copy on disk is whole. The photos of a document that has a password now must not stay readable, either. */
  async forget(): Promise<void> {
    this.#places = new WeakMap();
    this.#end = 0;
    await rm(this.#path, { force: true });
  }

  #placeOf({ buffer, byteOffset }: Uint8Array): Written | undefined {
    return this.#places.get(buffer)?.get(byteOffset);
  }

  #named({ data, method, size, crc }: ZipEntry): StoredData {
    const { at, check } = this.#placeOf(data)!;
    const text = Buffer.from(`kestro-photo ${[at, data.length, check, method, size, crc].join(' ')}`);
    return { method: 0, data: text, size: text.length, crc: crc32(text) };
  }

  /** Behind what is there: the copy on disk goes on naming that. */
  async #write(photos: readonly ZipEntry[]): Promise<void> {
    if (photos.length === 0) return;
    const file = await open(this.#path, 'a', 0o600);
    const { size } = await file.stat();
    try {
      await file.writeFile(photos.map(({ data }) => data));
      await file.sync();
    } catch (error) {
      // A full disk would only get fuller with each try.
      await file.truncate(size).catch(() => {});
      throw new AtomicWriteError(this.#path, error, { committed: false });
    } finally {
      await file.close();
    }
    let at = size;
    for (const { data } of photos) {
      const places = this.#places.get(data.buffer) ?? new Map<number, Written>();
      this.#places.set(data.buffer, places.set(data.byteOffset, { at, check: crc32(data) }));
      at += data.length;
      await turn();
    }
    this.#end = at;
  }
}

export interface WholeCopy {
  readonly bytes: Uint8Array;
  /** So many photos are gone, or no longer what they were. */
  readonly lost: number;
}

/** The whole document of a copy; `file` is what the copy itself holds, `source` the saved file that it came from. */
export async function withPhotos(copy: string, file: Uint8Array, source?: string): Promise<WholeCopy> {
  const entries = entriesOf(file).map(entry => ({ entry, named: placeIn(entry) }));
  if (!entries.some(({ named }) => named)) return { bytes: file, lost: 0 };
  const photos = await readBytes(photosPath(copy)).catch(() => new Uint8Array());
  const found = entries.map(({ entry, named }) => ({ entry, named, photo: named && photoAt(photos, named) }));
  const isWhole = found.every(({ named, photo }) => !named || photo);
  const saved = isWhole || !source ? [] : entriesOf(await readBytes(source).catch(() => new Uint8Array()));
  let lost = 0;
  const stored = found.map(({ entry, named, photo }): readonly [string, StoredData] => {
    const there = photo ?? (named && saved.find(other => isNamed(other, named)));
    if (named && !there) lost++;
    return [entry.name, there ?? entry];
  });
  return { bytes: zipEntries(new Map(stored), entryTime), lost };
}

const isNamed = ({ data, method, size, crc }: ZipEntry, [, ...named]: readonly number[]) =>
  data.length === named[0] &&
  [data.length, crc32(data), method, size, crc].every((value, index) => value === named[index]);

/** None in a damaged copy, of which the editor reads what it can. */
function entriesOf(file: Uint8Array): readonly ZipEntry[] {
  try {
    return readZipDirectory(file);
  } catch {
    return [];
  }
}

const placeIn = ({ data }: ZipEntry): readonly number[] | undefined =>
  data.length > longestPlace
    ? undefined
    : place.exec(Buffer.from(data).toString('latin1'))?.slice(1).map(Number);

/** Nothing where the photo is gone, or something else stands in its place. */
function photoAt(photos: Uint8Array, named: readonly number[]): StoredData | undefined {
  const [at, length, check, method, size, crc] = named as [number, number, number, number, number, number];
  const data = photos.subarray(at, at + length);
  return data.length === length && crc32(data) === check ? { method, data, size, crc } : undefined;
}
