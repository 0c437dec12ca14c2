// The headers of JPEG pictures.
import type { PictureResolution, PictureSize } from './picture-size.ts';

interface Segment {
  readonly marker: number;
  /** Where its data starts. */
  readonly at: number;
  readonly length: number;
}

const u16 = (bytes: Uint8Array, at: number) => bytes[at]! * 256 + bytes[at + 1]!;

/** The segments in front of the picture's data. */
function* segments(bytes: Uint8Array): Generator<Segment> {
  let at = 2;
  while (at + 10 <= bytes.length) {
    const marker = bytes[at + 1]!;
    if (bytes[at] !== 0xff || marker === 0xff || marker === 0x01 || (marker >= 0xd0 && marker <= 0xd7)) {
      at++;
      continue;
    }
    if (marker === 0xda || marker === 0xd9) return;
    const length = u16(bytes, at + 2);
    yield { marker, at: at + 4, length: length - 2 };
    at += 2 + Math.max(2, length);
  }
}

const isFrame = (marker: number) =>
  marker >= 0xc0 && marker <= 0xcf && marker !== 0xc4 && marker !== 0xc8 && marker !== 0xcc;

/** Width and height as the photo is shown: cameras store upright photos lying on their side. */
export function jpegPixelSize(bytes: Uint8Array): PictureSize | undefined {
  let size: PictureSize | undefined;
  for (const { marker, at } of segments(bytes))
    if (isFrame(marker)) size ??= { height: u16(bytes, at + 1), width: u16(bytes, at + 3) };
  return size && jpegOrientation(bytes) >= 5 ? { width: size.height, height: size.width } : size;
}

/** How a camera asks to turn and mirror the photo, from 1 to 8 as cameras count; 1 is as it is stored. */
export function jpegOrientation(bytes: Uint8Array): number {
  const at = orientationAt(bytes);
  return at === undefined ? 1 : bytes[at]!;
}

/** The same photo without that. */
export function withoutOrientation(bytes: Uint8Array): Uint8Array {
  const at = orientationAt(bytes);
  return at === undefined ? bytes : bytes.with(at, 1);
}

/** The byte that tells it. */
function orientationAt(bytes: Uint8Array): number | undefined {
  if (bytes[0] !== 0xff || bytes[1] !== 0xd8) return undefined;
  for (const { marker, at, length } of segments(bytes)) {
    const found = marker === 0xe1 ? orientationIn(bytes, at, length) : undefined;
    if (found !== undefined && bytes[found]! >= 1 && bytes[found]! <= 8) return found;
  }
  return undefined;
}

/** The same within a camera's data. */
function orientationIn(bytes: Uint8Array, start: number, length: number): number | undefined {
  const end = Math.min(start + length, bytes.length);
  if (end - start < 14 || bytes[start] !== 0x45 || bytes[start + 1] !== 0x78) return undefined;
  const tiff = start + 6;
  const little = bytes[tiff] === 0x49;
  const read = (at: number, size: number) => {
    if (at + size > end) return 0;
    const part = Array.from(bytes.subarray(at, at + size));
    return (little ? part.reverse() : part).reduce((value, byte) => value * 256 + byte, 0);
  };
  const directory = tiff + read(tiff + 4, 4);
  const count = read(directory, 2);
  for (let index = 0; index < count; index++) {
    const entry = directory + 2 + 12 * index;
    if (entry + 12 > end) return undefined;
    if (read(entry, 2) === 274) return little ? entry + 8 : entry + 9;
  }
  return undefined;
}

export function jpegResolution(bytes: Uint8Array): PictureResolution | undefined {
  for (const { marker, at, length } of segments(bytes)) {
    const unit = bytes[at + 7];
    if (marker !== 0xe0 || length < 12 || bytes[at] !== 0x4a || !(unit === 1 || unit === 2)) continue;
    const scale = unit === 2 ? 2.54 : 1;
    return { x: u16(bytes, at + 8) * scale, y: u16(bytes, at + 10) * scale };
  }
  return undefined;
}
