// Pictures that a script gives, and how they come to fill a frame or to lie within it.
import { fromBase64 } from '#core/bytes/base64.ts';
import { type Coordinate, coordToEmu, type TransformSpec } from '#pptx/generate/markup/lengths.ts';
import type { CropSpec } from '#pptx/generate/markup/shapes.ts';
import { readRawImageDimensions } from '#pptx/stored/media/picture-size.ts';
import { detectImageMime, imageMimeToExtension, type Picture } from '#shapes/pictures/picture-data.ts';

/** The first that is given counts. */
export interface ImageSource {
  /** A data address. */
  readonly data?: string;
  readonly base64?: string;
  readonly bytes?: Uint8Array;
  /** A file of the project. */
  readonly path?: string;
  /** Of `base64` and `bytes`, where they don't tell what they are. */
  readonly ext?: string;
}

export type ReadFile = (path: string) => Uint8Array;

const mimeByExt: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: 'image/svg+xml',
  tif: 'image/tiff',
  tiff: 'image/tiff',
  emf: 'image/x-emf',
  wmf: 'image/x-wmf',
};

export const isImageSource = (value: object): value is ImageSource =>
  ['data', 'base64', 'bytes', 'path'].some(key => key in value);

/** The bytes tell the kind, where they can: a wrong one would keep other programs from showing the picture. */
export function resolveImage(source: ImageSource, readFile: ReadFile): Picture {
  const { data, base64, bytes, path, ext } = source;
  if (data) {
    const [, mime, payload] =
      /^(?:data:)?([\w.+-]+\/[\w.+-]+)?;?base64,([A-Za-z0-9+/=\s]+)$/.exec(data) ?? [];
    if (payload === undefined) throw new Error('Invalid image data URI');
    return picture(fromBase64(payload), mime);
  }
  const declared = mimeByExt[(ext ?? '').toLowerCase().replace(/^\./, '')];
  if (base64) return picture(fromBase64(base64), declared);
  if (bytes) return picture(bytes, declared);
  if (path) return picture(readFile(path), mimeByExt[/\.([^./\\]+)$/.exec(path)?.[1]?.toLowerCase() ?? '']);
  throw new Error('addImage needs one of: data, base64, bytes, path');
}

function picture(bytes: Uint8Array, declared = 'image/png'): Picture {
  const contentType = detectImageMime(bytes) ?? declared;
  const extension = imageMimeToExtension(contentType);
  return { bytes, contentType, extension: extension === 'bin' ? 'png' : extension };
}

const sizeOf = ({ bytes, extension }: Picture) => readRawImageDimensions(bytes, extension);

/** What has to be cut for a picture to fill a frame; nothing when its proportions are the frame's, or unknown. */
export function coverCrop(image: Picture, { wEmu, hEmu }: TransformSpec): CropSpec | undefined {
  const size = sizeOf(image);
  if (!size || wEmu <= 0 || hEmu <= 0) return undefined;
  const [own, frame] = [size.width / size.height, wEmu / hEmu];
  if (Math.abs(own - frame) < 0.000_001) return undefined;
  const cut = (Math.abs(own - frame) / Math.max(own, frame) / 2) * 100;
  return own > frame ? { left: cut, right: cut } : { top: cut, bottom: cut };
}

/** The frame in which a whole picture shows, in the middle of the one given. */
export function containBox(
  image: Picture,
  frame: TransformSpec,
  box: { readonly w?: Coordinate; readonly h?: Coordinate } = {},
  slide: { readonly widthEmu: number; readonly heightEmu: number },
): TransformSpec {
  const size = sizeOf(image);
  if (!size) return frame;
  const width = box.w === undefined ? frame.wEmu : coordToEmu(box.w, slide.widthEmu);
  const height = box.h === undefined ? frame.hEmu : coordToEmu(box.h, slide.heightEmu);
  const scale = Math.min(width / size.width, height / size.height);
  const [wEmu, hEmu] = [Math.round(size.width * scale), Math.round(size.height * scale)];
  return {
    ...frame,
    xEmu: frame.xEmu + Math.round((frame.wEmu - wEmu) / 2),
    yEmu: frame.yEmu + Math.round((frame.hEmu - hEmu) / 2),
    wEmu,
    hEmu,
  };
}
