// Pictures of edits as bytes: they arrive as base64, and only the bytes tell what they are.
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';

export interface Picture {
  readonly bytes: Uint8Array;
  /** Without a dot. */
  readonly extension: string;
  readonly contentType: string;
}

/** The kind of picture that bytes hold; nothing when they hold none that is known. */
export function detectImageMime(bytes: Uint8Array): string | undefined {
  const has = (at: number, ...values: readonly number[]) =>
    values.every((value, index) => bytes[at + index] === value);
  if (bytes.length >= 4) {
    if (has(0, 0x89, 0x50, 0x4e, 0x47)) return 'image/png';
    if (has(0, 0xff, 0xd8, 0xff)) return 'image/jpeg';
    if (has(0, 0x47, 0x49, 0x46)) return 'image/gif';
    if (has(0, 0x52, 0x49, 0x46, 0x46) && has(8, 0x57, 0x45, 0x42, 0x50)) return 'image/webp';
    if (has(0, 0x49, 0x49, 0x2a, 0) || has(0, 0x4d, 0x4d, 0, 0x2a)) return 'image/tiff';
    if (has(0, 0x49, 0x49, 0xbc, 1)) return 'image/vnd.ms-photo';
    if (has(0, 0x42, 0x4d) && has(6, 0, 0, 0, 0)) return 'image/bmp';
    if (has(0, 1, 0, 0, 0) && has(40, 0x20, 0x45, 0x4d, 0x46)) return 'image/x-emf';
    const isPlainMetafile = (has(0, 1, 0, 9, 0, 0) || has(0, 2, 0, 9, 0, 0)) && [1, 3].includes(bytes[5]!);
    if (has(0, 0xd7, 0xcd, 0xc6, 0x9a) || isPlainMetafile) return 'image/x-wmf';
  }
  const text = decodeXmlPart(bytes.subarray(0, 100)).trimStart();
  return text.startsWith('<?xml') || text.startsWith('<svg') ? 'image/svg+xml' : undefined;
}

const extensions: readonly (readonly [part: string, extension: string])[] = [
  ['png', 'png'],
  ['jpeg', 'jpeg'],
  ['jpg', 'jpeg'],
  ['gif', 'gif'],
  ['webp', 'webp'],
  ['svg', 'svg'],
  ['emf', 'emf'],
  ['wmf', 'wmf'],
  ['tif', 'tiff'],
  ['bmp', 'bmp'],
  ['ms-photo', 'wdp'],
];

/** The extension of a picture's part; `bin` for what is no picture. */
export function imageMimeToExtension(mime: string): string {
  const type = mime.toLowerCase();
  return extensions.find(([part]) => type.includes(part))?.[1] ?? 'bin';
}

/** The bytes of base64 text or of a data address; nothing when it is neither, or empty. */
export function decodeImageBase64(
  text: string,
): { readonly bytes: Uint8Array; readonly mime?: string } | undefined {
  const [, mime, data = text] = /^data:([^;,]*)[^,]*;base64,(.*)$/s.exec(text) ?? [];
  const plain = data.replace(/\s+/g, '');
  if (plain === '' || /[^A-Za-z0-9+/=]/.test(plain)) return undefined;
  try {
    const binary = atob(plain);
    const bytes = Uint8Array.from(binary, character => character.charCodeAt(0));
    return { bytes, ...(mime && { mime }) };
  } catch {
    return undefined;
  }
}

/** Others than these begin as all of their kind do. */
const isUntold = (mime: string) => ['svg', 'emf', 'wmf', 'bmp'].includes(imageMimeToExtension(mime));

/** Comments, and what is said of the document, may stand before its element. */
const beginsDrawing =
  /^\uFEFF?(?:\s|<\?[\s\S]*?\?>|<!--[\s\S]*?-->|<!DOCTYPE\s+svg[^[>]*(?:\[[^\]]*\]\s*)?>)*<(?:[\w.-]+:)?svg[\s/>]/i;

const isDrawing = (bytes: Uint8Array) => beginsDrawing.test(decodeXmlPart(bytes.subarray(0, 20_000)));

/** The picture of a fill or a shape. The bytes count; a declared type only where they tell nothing. */
export function pictureFillImage(data: string, declared?: string | null): Picture {
  const decoded = decodeImageBase64(data);
  if (decoded === undefined) throw new Error('Picture fill imageData is not valid base64');
  const requested = (declared ?? decoded.mime ?? '').trim().toLowerCase();
  const contentType = detectImageMime(decoded.bytes) ?? (isUntold(requested) ? requested : undefined);
  const isOther = contentType?.includes('svg') && !isDrawing(decoded.bytes);
  if (contentType === undefined || isOther)
    throw new Error('Picture fill imageData is not a supported image type');
  return { bytes: decoded.bytes, contentType, extension: imageMimeToExtension(contentType) };
}

/** The picture that stands for a drawing (SVG) in programs that can't show it. */
export function pictureFillFallbackImage(data: string): Picture {
  const decoded = decodeImageBase64(data);
  if (decoded === undefined) throw new Error('Picture fill imageFallbackData is not valid base64');
  const contentType = detectImageMime(decoded.bytes) ?? '';
  if (!['image/png', 'image/jpeg', 'image/gif'].includes(contentType)) {
    throw new Error('Picture fill imageFallbackData must be a PNG, JPEG or GIF picture');
  }
  return { bytes: decoded.bytes, contentType, extension: imageMimeToExtension(contentType) };
}
