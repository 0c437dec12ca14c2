// Pictures that come with an edit of a model or a script. They name a file; whoever can read it puts its bytes in.
import { toBase64 } from '#core/bytes/base64.ts';
import { type Check, optional, optionalString, requirePositive } from '#core/checks/value-checks.ts';
import { readImageDpi, readImagePixelSize } from '#painting/pictures/picture-headers.ts';
import { decodeImageBase64, detectImageMime } from '#shapes/pictures/picture-data.ts';
import { pointsByUnit } from '#types/units.ts';

export interface PictureRecord {
  /** Of a picture file. */
  readonly path?: string;
  /** Its content in Base64. */
  readonly data?: string;
  /** Points; one of them is enough, and without any it has its own size. */
  readonly width?: number;
  readonly height?: number;
  readonly altText?: string;
}

export const pictureChecks: Readonly<Record<keyof PictureRecord, Check>> = {
  path: optionalString,
  data: optionalString,
  width: optional(requirePositive),
  height: optional(requirePositive),
  altText: optionalString,
};

const kinds = ['image/png', 'image/jpeg', 'image/gif', 'image/bmp'];
const screenDpi = 96;
const pointsPerInch = pointsByUnit.in!;

/** The picture with its size in points. Fails for what isn't a picture that all programs show. */
export function pictureOfRecord({ path, data, width, height, altText }: PictureRecord) {
  if (data === undefined) throw new Error('Name the picture file with “path”.');
  const { bytes } = decodeImageBase64(data) ?? {};
  const type = bytes && detectImageMime(bytes);
  const pixels = bytes && readImagePixelSize(bytes);
  if (!bytes || !type || !pixels || !kinds.includes(type))
    throw new Error(`${path ?? 'This'} is no PNG, JPEG, GIF or BMP picture.`);
  const dpi = readImageDpi(bytes) ?? { x: screenDpi, y: screenDpi };
  const own = {
    width: (pixels.width / dpi.x) * pointsPerInch,
    height: (pixels.height / dpi.y) * pointsPerInch,
  };
  const ratio = own.width / own.height;
  return {
    bytes,
    type,
    width: width ?? (height === undefined ? own.width : height * ratio),
    height: height ?? (width === undefined ? own.height : width / ratio),
    ...(altText !== undefined && { altText }),
  };
}

const isNamed = (edit: unknown): edit is { readonly path: string } => {
  const { op, type, path } = (edit ?? {}) as Partial<Record<string, unknown>>;
  return (op === 'insert_picture' || type === 'picture.insert') && typeof path === 'string';
};

/** The edits with the pictures that they name. */
export async function withPictures<Edit>(
  edits: readonly Edit[],
  read: (path: string) => Promise<Uint8Array>,
): Promise<readonly Edit[]> {
  return Promise.all(
    edits.map(async edit => (isNamed(edit) ? { ...edit, data: toBase64(await read(edit.path)) } : edit)),
  );
}
