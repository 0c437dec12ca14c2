// Size and resolution of pictures, read from their first bytes without decoding them.
import { jpegPixelSize, jpegResolution } from './jpeg-header.ts';
import { readMetafileSize } from './metafile-size.ts';
import type { PictureResolution, PictureSize } from './picture-size.ts';
import { jpegXrFields, tiffFields } from './tiff-header.ts';

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

const startsWith = (bytes: Uint8Array, text: string) =>
  bytes.length >= text.length && Array.from(text).every((unit, index) => bytes[index] === unit.charCodeAt(0));

const pngSignature = '\x89PNG\r\n\x1a\n';

/** Of a JPEG XR, TIFF, PNG, JPEG, GIF, BMP or WebP picture, as it is shown: a turned photo counts turned. */
export function readImagePixelSize(bytes: Uint8Array): PictureSize | undefined {
  const fields = jpegXrFields(bytes) ?? tiffFields(bytes);
  if (fields) return { width: fields.width, height: fields.height };
  const view = viewOf(bytes);
  if (bytes[0] === 0x89 && bytes[1] === 0x50 && bytes.length > 24) {
    return { width: view.getUint32(16), height: view.getUint32(20) };
  }
  if (bytes[0] === 0xff && bytes[1] === 0xd8) return jpegPixelSize(bytes);
  if (startsWith(bytes, 'GIF') && bytes.length >= 10) {
    return { width: view.getUint16(6, true), height: view.getUint16(8, true) };
  }
  if (startsWith(bytes, 'BM') && bytes.length >= 26) return bitmapSize(view);
  return startsWith(bytes, 'RIFF') && bytes.length >= 30 ? webpSize(bytes, view) : undefined;
}

function bitmapSize(view: DataView): PictureSize | undefined {
  const header = view.getUint32(14, true);
  if (header === 12) return { width: view.getUint16(18, true), height: view.getUint16(20, true) };
  if (header < 40) return undefined;
  // Negative heights mark pictures stored from the top down.
  return { width: Math.abs(view.getInt32(18, true)), height: Math.abs(view.getInt32(22, true)) };
}

function webpSize(bytes: Uint8Array, view: DataView): PictureSize | undefined {
  const kind = String.fromCharCode(...bytes.subarray(12, 16));
  const three = (at: number) => view.getUint16(at, true) + bytes[at + 2]! * 65536 + 1;
  if (kind === 'VP8X') return { width: three(24), height: three(27) };
  if (kind === 'VP8 ')
    return { width: view.getUint16(26, true) & 0x3fff, height: view.getUint16(28, true) & 0x3fff };
  if (kind !== 'VP8L') return undefined;
  const packed = view.getUint32(21, true);
  return { width: (packed & 0x3fff) + 1, height: ((packed >>> 14) & 0x3fff) + 1 };
}

const inchesPerMeter = 0.0254;

/** What the picture says of its resolution; nothing when it says nothing. */
export function readImageDpi(bytes: Uint8Array): PictureResolution | undefined {
  const tiff = jpegXrFields(bytes) ?? tiffFields(bytes);
  const view = viewOf(bytes);
  const found =
    tiff?.resolution ??
    (startsWith(bytes, pngSignature) ? pngResolution(view) : undefined) ??
    (bytes[0] === 0xff && bytes[1] === 0xd8 ? jpegResolution(bytes) : undefined) ??
    (startsWith(bytes, 'BM') && bytes.length >= 46
      ? { x: view.getInt32(38, true) * inchesPerMeter, y: view.getInt32(42, true) * inchesPerMeter }
      : undefined);
  return found && found.x > 0 && found.y > 0 ? found : undefined;
}

function pngResolution(view: DataView): PictureResolution | undefined {
  for (let at = 8; at + 21 <= view.byteLength; ) {
    const length = view.getUint32(at);
    const kind = view.getUint32(at + 4);
    if (kind === 0x49444154) return undefined;
    if (kind === 0x70485973 && view.getUint8(at + 16) === 1) {
      return { x: view.getUint32(at + 8) * inchesPerMeter, y: view.getUint32(at + 12) * inchesPerMeter };
    }
    at += 12 + length;
  }
  return undefined;
}

/** The size in pixels, or of a metafile at 96 dots per inch, and the resolution where there is one. */
export function readImageHeaderFields(bytes: Uint8Array): {
  readonly imagePixelSize?: PictureSize;
  readonly imageDpi?: PictureResolution;
} {
  const imagePixelSize = readImagePixelSize(bytes);
  if (!imagePixelSize) {
    const size = readMetafileSize(bytes);
    return size ? { imagePixelSize: size } : {};
  }
  const imageDpi = readImageDpi(bytes);
  return { imagePixelSize, ...(imageDpi && { imageDpi }) };
}

/** Enough for every header, also behind a camera's own data. */
const headerBytes = 128 * 1024;

/** The beginning of a picture that is given as base64 or as a data URI; nothing for any other text. */
export function base64ImageHeaderBytes(imageData: string, limit = headerBytes): Uint8Array | undefined {
  const comma = imageData.startsWith('data:') ? imageData.indexOf(',') : -1;
  if (imageData.startsWith('data:') && !imageData.slice(0, Math.max(0, comma)).endsWith(';base64'))
    return undefined;
  if (comma < 0 && /^[a-z][a-z\d+.-]*:/i.test(imageData)) return undefined;
  const text = imageData.slice(comma + 1, comma + 1 + Math.ceil(limit / 3) * 4);
  try {
    return Uint8Array.from(atob(text), unit => unit.charCodeAt(0));
  } catch {
    return undefined;
  }
}
