// The pictures of drawings, as files that programs of today read.
import { constants, inflateSync } from 'node:zlib';
import { i32, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { MAX_INFLATED } from '#legacy/shared/limits.ts';
import { macPicture } from './mac-pictures/read-picture.ts';
import { ART, type ArtRecord, artRecords } from './records.ts';

export interface ArtPicture {
  readonly bytes: Uint8Array;
  readonly ext: 'png' | 'jpeg' | 'bmp' | 'tiff' | 'emf' | 'wmf';
}

const kinds: Readonly<Record<number, ArtPicture['ext']>> = {
  61466: 'emf',
  61467: 'wmf',
  61469: 'jpeg',
  61470: 'png',
  61471: 'bmp',
  61481: 'tiff',
  61482: 'jpeg',
};
const MAC_PICTURE = 61468;
const idBytes = 16;
const metafileHeadBytes = 34;

/** Decodes the pictures of one file: what they inflate to comes out of one budget. */
export class ArtPictures {
  #left: number;
  readonly #known = new WeakMap<Uint8Array, Map<number, ArtPicture | undefined>>();

  constructor(budget = MAX_INFLATED) {
    this.#left = budget;
  }

  /**
   * The picture of the record at a byte, or of the one that an entry of a store holds there. The same place gives the
   * same bytes; nothing for a kind that no program of today reads, a damaged one, or when the budget is spent.
   */
  pictureAt(data: Uint8Array, at: number): ArtPicture | undefined {
    let known = this.#known.get(data);
    if (!known) this.#known.set(data, (known = new Map()));
    if (!known.has(at))
      known.set(
        at,
        tried(() => this.#read(data, at)),
      );
    return known.get(at);
  }

  #read(data: Uint8Array, at: number): ArtPicture | undefined {
    const [record] = artRecords(data, at, at + 8 + u32(data, at + 4));
    if (!record) return undefined;
    if (record.type !== ART.storedPicture) return this.#decode(record);
    const [held] = artRecords(record.body, 36 + u8(record.body, 33));
    return held && this.#decode(held);
  }

  #decode({ type, instance, body }: ArtRecord): ArtPicture | undefined {
    const from = (instance & 1) !== 0 ? idBytes * 2 : idBytes;
    if (type === MAC_PICTURE) return macPicture(this.#unpacked(body.subarray(from)));
    const ext = kinds[type];
    if (!ext) return undefined;
    if (ext === 'emf' || ext === 'wmf') return this.#metafile(ext, body.subarray(from));
    const bytes = body.subarray(from + 1);
    if (bytes.length === 0) return undefined;
    return { ext, bytes: ext === 'bmp' ? bmpFromDib(bytes) : bytes };
  }

  #metafile(ext: 'emf' | 'wmf', data: Uint8Array): ArtPicture {
    const bytes = this.#unpacked(data);
    return { ext, bytes: ext === 'wmf' ? placeableWmf(bytes, data.subarray(0, metafileHeadBytes)) : bytes };
  }

  /** What lies behind the head of a picture that was drawn in steps. */
  #unpacked(data: Uint8Array): Uint8Array {
    const stored = data.subarray(metafileHeadBytes);
    return u8(data, 32) === 0 ? this.inflated(stored) : stored;
  }

  /** Fails on damaged data, and when they come to more than what is left of the budget. Some programs leave the end out. */
  inflated(data: Uint8Array): Uint8Array {
    const most = { maxOutputLength: Math.max(1, this.#left) };
    const bytes = inflateSync(data, { ...most, finishFlush: constants.Z_SYNC_FLUSH });
    this.#left -= bytes.length;
    return bytes;
  }
}

/**
 * The pictures that drawings refer to by their numbers, from 1 on. `store` is what the store's record holds; `delayed` is
 * the stream in which a format keeps those that don't lie in the store itself.
 */
export function pictureStore(
  store: Uint8Array,
  delayed: Uint8Array | undefined,
  pictures: ArtPictures,
): (number: number) => ArtPicture | undefined {
  const entries = artRecords(store);
  return number => {
    const entry = entries[number - 1];
    if (!entry) return undefined;
    const own = pictures.pictureAt(store, entry.at);
    if (own || !delayed || entry.type !== ART.storedPicture || entry.body.length < 36) return own;
    const [size, place] = [u32(entry.body, 20), u32(entry.body, 28)];
    return size > 0 ? pictures.pictureAt(delayed, place) : undefined;
  };
}

/** A picture that lies as Windows keeps it in memory, as a file. */
export function bmpFromDib(dib: Uint8Array): Uint8Array {
  const head = u32(dib, 0);
  const [bits, isMasked] = [u16(dib, 14), head === 40 && u32(dib, 16) === 3];
  const colors = u32(dib, 32) || (bits <= 8 ? 2 ** bits : 0);
  const file = new Uint8Array(14 + dib.length);
  const view = new DataView(file.buffer);
  file.set([0x42, 0x4d]);
  view.setUint32(2, file.length, true);
  view.setUint32(10, 14 + head + (isMasked ? 12 : 0) + colors * 4, true);
  file.set(dib, 14);
  return file;
}

const placeableKey = 0x9ac6cdd7;
const emuPerInch = 914400;
const usualUnits = 1440;

/** Puts before a Windows metafile what tells its size; without it nobody knows how large it is. */
export function placeableWmf(data: Uint8Array, head: Uint8Array): Uint8Array {
  if (data.length >= 4 && u32(data, 0) === placeableKey) return data;
  const clamped = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));
  const stored = [4, 8, 12, 16].map(at => i32(head, at));
  const fitting = stored.map(each => clamped(each, -32768, 32767));
  // Some programs lose the sign of 16-bit numbers: 65535 to 67139 is -1 to 1603.
  const isLost = fitting[0] === fitting[2] || fitting[1] === fitting[3];
  const bounds = isLost ? stored.map(each => (each << 16) >> 16) : fitting;
  const inches = i32(head, 20) / emuPerInch;
  const units = inches === 0 ? usualUnits : Math.round((bounds[2]! - bounds[0]!) / inches);
  const file = new Uint8Array(22 + data.length);
  const view = new DataView(file.buffer);
  view.setUint32(0, placeableKey, true);
  for (const [index, value] of bounds.entries()) view.setInt16(6 + index * 2, value, true);
  view.setUint16(14, clamped(units, 1, 65535), true);
  let sum = 0;
  for (let at = 0; at < 20; at += 2) sum ^= view.getUint16(at, true);
  view.setUint16(20, sum, true);
  file.set(data, 22);
  return file;
}
