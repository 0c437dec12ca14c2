// Copies against a crash are written while somebody types. Photos hardly ever change: they go into a file beside the copy,
// once, and the copy tells their places there. Without that file it is still the document, only without its photos.
import { open } from 'node:fs/promises';
import { crc32 } from 'node:zlib';
import { readZipDirectory, type ZipEntry } from '#core/zip/directory.ts';
import type { StoredData } from '#core/zip/entries.ts';
import { type FileContent, PiecedFile } from '#core/zip/pieced-file.ts';
import { entryTime, zipEntries } from '#core/zip/write-archive.ts';
import { AtomicWriteError } from '#main/files/atomic/atomic-write-error.ts';
import { statOrNone } from '#main/files/atomic/file-identity.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';

export const photosPath = (copy: string) => `${copy}.photos`;
export const isPhotosFile = (name: string) => name.endsWith('.photos');

/** What stands in a copy for the data of a photo: its place and its length in the file beside it, then its entry. */
const place = /^kestro-photo (\d+) (\d+) (\d) (\d+) (\d+)$/;
const longestPlace = 80;

export class PhotosBeside {
  readonly #path: string;
  /** The places of what was written, by where it lies in memory. */
  #places = new WeakMap<ArrayBufferLike, Map<number, number>>();
  /** As far as those reach. */
  #end = 0;

  constructor(copy: string) {
    this.#path = photosPath(copy);
  }

  /** What the copy itself has to hold, once all photos are on disk. Fails when they can't be written. */
  async leaveOut(content: FileContent): Promise<FileContent> {
    if (!(content instanceof PiecedFile)) return content;
    const entries = readZipDirectory(content);
    const photos = entries.filter(({ at }) => content.apart.has(at));
    // Somebody may have tidied up.
    const file = await statOrNone(this.#path);
    if (Number(file?.size ?? 0) < this.#end) this.#places = new WeakMap();
    await this.#write(photos.filter(({ data }) => this.#placeOf(data) === undefined));
    const left = new Set(photos);
    const stored = entries.map(entry => [entry.name, left.has(entry) ? this.#named(entry) : entry] as const);
    return zipEntries(new Map(stored), entryTime);
  }

  #placeOf({ buffer, byteOffset }: Uint8Array): number | undefined {
    return this.#places.get(buffer)?.get(byteOffset);
  }

  #named({ data, method, size, crc }: ZipEntry): StoredData {
    const text = Buffer.from(
      `kestro-photo ${[this.#placeOf(data), data.length, method, size, crc].join(' ')}`,
    );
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
      const places = this.#places.get(data.buffer) ?? new Map<number, number>();
      this.#places.set(data.buffer, places.set(data.byteOffset, at));
      at += data.length;
    }
    this.#end = at;
  }
}

/** The whole document of a copy; `file` is what the copy itself holds. */
export async function withPhotos(copy: string, file: Uint8Array): Promise<Uint8Array> {
  const entries = entriesOf(file).map(entry => ({ entry, named: placeIn(entry) }));
  if (!entries.some(({ named }) => named)) return file;
  const photos = await readBytes(photosPath(copy)).catch(() => new Uint8Array());
  const stored = entries.map(
    ({ entry, named }) => [entry.name, (named && photoAt(photos, named)) ?? entry] as const,
  );
  return zipEntries(new Map(stored), entryTime);
}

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

/** Nothing where the photo is gone. */
function photoAt(photos: Uint8Array, named: readonly number[]): StoredData | undefined {
  const [at, length, method, size, crc] = named as [number, number, number, number, number];
  const data = photos.subarray(at, at + length);
  return data.length === length ? { method, data, size, crc } : undefined;
}
