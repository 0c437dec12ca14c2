// Tells a picture's format and size from its first bytes.
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { readSvgDimensions } from './svg-size.ts';

export type PictureFormat = 'png' | 'jpeg' | 'gif' | 'webp' | 'svg';

/** The format that the first bytes show; nothing for any other. */
export function detectImageExtension(bytes: Uint8Array): PictureFormat | undefined {
  if (startsWith(bytes, '\x89PNG')) return 'png';
  if (bytes.length >= 4 && startsWith(bytes, '\xff\xd8\xff')) return 'jpeg';
  if (bytes.length >= 4 && startsWith(bytes, 'GIF')) return 'gif';
  if (startsWith(bytes, 'RIFF') && startsWith(bytes, 'WEBP', 8)) return 'webp';
  // Decoding doesn't fail on a character cut at byte 100. An XML declaration is enough here; the
  // root tag is looked for only when the size is read.
  const text = new TextDecoder().decode(bytes.subarray(0, 100)).trimStart();
  return text.startsWith('<?xml') || text.startsWith('<svg') ? 'svg' : undefined;
}

function startsWith(bytes: Uint8Array, text: string, at = 0): boolean {
  return (
    bytes.length >= at + text.length &&
    Array.from(text).every((char, i) => bytes[at + i] === char.charCodeAt(0))
  );
}

/**
 * Keys are lower-case extensions, hence `jpg` beside the detected name `jpeg`.
 */
const readers: Readonly<Record<string, (bytes: Uint8Array) => PictureSize | undefined>> = {
  png: readPngDimensions,
  jpeg: readJpegDimensions,
  jpg: readJpegDimensions,
  gif: readGifDimensions,
  webp: readWebpDimensions,
  svg: readSvgDimensions,
};

/** The size that a picture's header gives, by its extension; nothing when it can't be read. */
export function readRawImageDimensions(bytes: Uint8Array, extension: string): PictureSize | undefined {
  // A plain lookup would also find inherited names such as `constructor`.
  return Object.hasOwn(readers, extension) ? readers[extension]!(bytes) : undefined;
}

/** Whether a picture's header tells of more points. */
export function isLargerThan(points: number, bytes: Uint8Array): boolean {
  // An unknown format becomes an empty extension, which has no reader, so the answer is false.
  const size = readRawImageDimensions(bytes, detectImageExtension(bytes) ?? '');
  return size !== undefined && size.width * size.height > points;
}

function sized(width: number, height: number): PictureSize | undefined {
  return width > 0 && height > 0 ? { width, height } : undefined;
}

function viewOf(bytes: Uint8Array): DataView {
  // The offset matters: the bytes may be a window into a larger buffer.
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}

function readPngDimensions(bytes: Uint8Array): PictureSize | undefined {
  const view = viewOf(bytes);
  // Width and height follow the 8-byte signature and the 8-byte head of the first chunk. Read as
  // signed, values from 2^31 up turn negative and `sized` refuses them.
  return bytes.length < 24 ? undefined : sized(view.getInt32(16), view.getInt32(20));
}

function readGifDimensions(bytes: Uint8Array): PictureSize | undefined {
  const view = viewOf(bytes);
  const isGif = startsWith(bytes, 'GIF87a') || startsWith(bytes, 'GIF89a');
  return bytes.length < 10 || !isGif ? undefined : sized(view.getUint16(6, true), view.getUint16(8, true));
}

/** The size stands in the first frame header; the segments before it tell their lengths. */
function readJpegDimensions(bytes: Uint8Array): PictureSize | undefined {
  if (!startsWith(bytes, '\xff\xd8')) return undefined;
  const view = viewOf(bytes);
  // The bound keeps the furthest read, the second byte of the width at `at + 8`, inside the data.
  for (let at = 2; at + 8 < bytes.length; ) {
    if (bytes[at] !== 0xff) {
      at++;
      continue;
    }
    const marker = bytes[at + 1]!;
    // These markers stand alone without a length field; reading one would take the following bytes
    // for a length and lose the way.
    const isBare =
      marker === 0xd8 || marker === 0xd9 || marker === 0x01 || (marker >= 0xd0 && marker <= 0xd7);
    if (marker === 0xff || isBare) {
      // A repeated 0xff is fill, so only one byte is passed and the next may still start a marker.
      at += marker === 0xff ? 1 : 2;
      continue;
    }
    // The length counts its own two bytes but not the marker: a segment at 2 with length 4 leads
    // to 8.
    const length = view.getUint16(at + 2);
    if (length < 2) return undefined;
    // C4, C8 and CC lie in the range of frame headers but don't start a frame.
    if (marker >= 0xc0 && marker <= 0xcf && marker !== 0xc4 && marker !== 0xc8 && marker !== 0xcc) {
      if (length < 7 || at + 2 + length > bytes.length) return undefined;
      // Height comes before width, after the marker, the length and one byte of precision.
      return sized(view.getUint16(at + 7), view.getUint16(at + 5));
    }
    at += 2 + length;
  }
  return undefined;
}

/** The first chunk that tells a size decides. */
function readWebpDimensions(bytes: Uint8Array): PictureSize | undefined {
  if (bytes.length < 20 || !startsWith(bytes, 'RIFF') || !startsWith(bytes, 'WEBP', 8)) return undefined;
  const view = viewOf(bytes);
  for (let at = 12; at + 8 <= bytes.length; ) {
    const size = view.getUint32(at + 4, true);
    const data = at + 8;
    // A chunk must be there in full, even though its size fields stand at its start.
    if (data + size > bytes.length) return undefined;
    const uint24 = (from: number) => view.getUint16(from, true) | (bytes[from + 2]! << 16);
    // The canvas is stored less one, in three bytes each: 9 and 19 mean 10 by 20.
    if (startsWith(bytes, 'VP8X', at) && size >= 10) return sized(1 + uint24(data + 4), 1 + uint24(data + 7));
    if (startsWith(bytes, 'VP8 ', at) && size >= 10) {
      if (!startsWith(bytes, '\x9d\x01\x2a', data + 3)) return undefined;
      // The lower 14 bits are the size; the upper two hold a scaling hint and are masked off.
      return sized(view.getUint16(data + 6, true) & 0x3fff, view.getUint16(data + 8, true) & 0x3fff);
    }
    if (startsWith(bytes, 'VP8L', at) && size >= 5 && bytes[data] === 0x2f) {
      const bits = view.getUint32(data + 1, true);
      // Two 14-bit fields, each less one, lie packed from the lowest bit: 0x4000 gives 1 by 2.
      return sized(1 + (bits & 0x3fff), 1 + ((bits >>> 14) & 0x3fff));
    }
    // Chunks of odd size are followed by a padding byte that their size leaves out.
    at = data + size + (size % 2);
  }
  return undefined;
}
