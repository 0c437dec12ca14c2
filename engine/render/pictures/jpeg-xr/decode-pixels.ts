// Decodes JPEG XR pictures of all kinds into the points of a screen.
import type { Codec, DecodedPicture } from 'jpegxr';
import { alphaPicture } from './alpha-plane.ts';
import { samplesOf, shownByte } from './samples.ts';

export interface Pixels {
  readonly width: number;
  readonly height: number;
  /** Red, green, blue and opacity of each point. */
  readonly data: Uint8ClampedArray<ArrayBuffer>;
}

/** Throws for a damaged picture, and for a kind that nobody uses in documents. */
export function decodePixels(codec: Codec, picture: Uint8Array): Pixels {
  const decoded = codec.decode(picture);
  const { width, height, pixelInfo } = decoded;
  const data = colorsOf(decoded);
  const samples = samplesOf(pixelInfo.bitDepth);
  const plane = pixelInfo.hasAlpha ? alphaPicture(picture, samples.grayFormat) : undefined;
  if (plane) {
    const view = viewOf(codec.decode(plane).bytes);
    for (let point = 0; point < width * height; point++)
      data[point * 4 + 3] = samples.read(view, point * samples.bytes) * 255;
    if (pixelInfo.premultipledAlpha) undoMultiplied(data);
  }
  return { width, height, data };
}

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** Opaque. */
function colorsOf({ width, height, pixelInfo, bytes }: DecodedPicture): Pixels['data'] {
  const { colorFormat, bitDepth, bitsPerPixel, bgr } = pixelInfo;
  const samples = samplesOf(bitDepth);
  const order = colorFormat === 'YOnly' ? [0, 0, 0] : bgr ? [2, 1, 0] : [0, 1, 2];
  if (!['YOnly', 'RGB', 'CMYK'].includes(colorFormat))
    throw new Error(`JPEG XR pictures in ${colorFormat} aren't read`);
  const view = viewOf(bytes);
  const data = new Uint8ClampedArray(width * height * 4);
  for (let at = 0, from = 0; at < data.length; at += 4, from += bitsPerPixel / 8) {
    for (let color = 0; color < 3; color++)
      data[at + color] = shownByte(samples, view, from + order[color]! * samples.bytes);
    data[at + 3] = 255;
    if (colorFormat === 'CMYK') takeInk(data, at, samples.read(view, from + 3 * samples.bytes));
  }
  return data;
}

/** Cyan, magenta and yellow take red, green and blue away, and black all three. */
function takeInk(data: Uint8ClampedArray, at: number, black: number): void {
  for (let color = at; color < at + 3; color++) data[color] = (255 - data[color]!) * (1 - black);
}

function undoMultiplied(data: Uint8ClampedArray): void {
  for (let at = 0; at < data.length; at += 4) {
    const opacity = data[at + 3]! / 255;
    if (opacity > 0) for (let color = at; color < at + 3; color++) data[color] = data[color]! / opacity;
  }
}
