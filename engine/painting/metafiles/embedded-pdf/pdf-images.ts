// The pictures of a PDF page as addresses that a drawing can hold.
import { toBase64 } from '#core/bytes/base64.ts';
import { pngDataUri } from '#painting/metafiles/png.ts';
import { channelCounts, colorFamily, type Rgb, rgbOf } from './pdf-fonts.ts';
import { type PdfDict, type PdfObjects, type PdfStream, Unsupported } from './pdf-objects.ts';

export interface PageImage {
  readonly width: number;
  readonly height: number;
  readonly uri: string;
}

const mostPixels = 40_000_000;

function sizeOf(objects: PdfObjects, dict: PdfDict) {
  const [width, height] = ['Width', 'Height'].map(side => objects.number(dict.get(side))) as [number, number];
  // Checked before any pixels are allocated, as each takes four bytes. Written as a negation, it
  // refuses sizes that aren't numbers, too.
  if (!(width > 0 && height > 0 && width * height <= mostPixels)) throw new Unsupported('size of a picture');
  return { width, height };
}

/** `ink` fills a picture that is only a form. */
export function pageImage(
  objects: PdfObjects,
  resources: PdfDict | undefined,
  image: PdfStream,
  ink: Rgb,
): PageImage {
  const { dict } = image;
  const size = sizeOf(objects, dict);
  const mask = objects.stream(dict.get('SMask'));
  if (dict.has('Mask')) throw new Unsupported('mask');
  // A photo is passed on as JPEG without its pixels being read, which is why a soft mask can't be
  // worked into it.
  if (objects.filters(dict).at(-1) === 'DCTDecode') {
    if (mask) throw new Unsupported('photo with a soft mask');
    return { ...size, uri: `data:image/jpeg;base64,${toBase64(objects.decode(image))}` };
  }
  const data = objects.decode(image);
  const { width, height } = size;
  const rgba = new Uint8Array(4 * width * height);
  if (objects.get(dict.get('ImageMask')) === true) {
    // Usually a 0 bit is painted and a 1 bit left clear; a Decode that starts with 1 swaps them.
    const isInverted = objects.numbers(dict.get('Decode'))[0] === 1;
    // Rows begin at full bytes: a width of 10 takes 2 bytes, and x = 10 in a wider row is the
    // third bit from the left in the second byte.
    const row = Math.ceil(width / 8);
    const color = ink.map(each => Math.round(255 * each));
    for (let at = 0; at < width * height; at++) {
      const x = at % width;
      const bit = (data[Math.floor(at / width) * row + (x >> 3)]! >> (7 - (x & 7))) & 1;
      rgba.set([...color, (bit === 1) === isInverted ? 255 : 0], 4 * at);
    }
    return { ...size, uri: pngDataUri({ ...size, rgba }) };
  }
  if (objects.number(dict.get('BitsPerComponent'), 8) !== 8) throw new Unsupported('depth of a picture');
  const family = colorFamily(objects, resources, dict.get('ColorSpace'));
  const count = channelCounts[family];
  // Keeps the loop below from reading past the data; bytes beyond the last pixel are ignored.
  if (data.length < width * height * count) throw new Unsupported('short picture');
  const alpha = mask && softMask(objects, mask, size);
  for (let at = 0; at < width * height; at++) {
    const components = Array.from(data.subarray(at * count, (at + 1) * count), each => each / 255);
    // Without a soft mask each pixel is opaque.
    rgba.set([...rgbOf(family, components).map(each => Math.round(255 * each)), alpha?.[at] ?? 255], 4 * at);
  }
  return { ...size, uri: pngDataUri({ ...size, rgba }) };
}

/** How much of each pixel is seen; a mask of another size gives its nearest one. */
function softMask(
  objects: PdfObjects,
  mask: PdfStream,
  { width, height }: { readonly width: number; readonly height: number },
): Uint8Array {
  const { dict } = mask;
  const own = sizeOf(objects, dict);
  const [from = 0, to = 1] = objects.numbers(dict.get('Decode'));
  // Only gray bytes that mean opacity as they stand are taken, because they are copied without any
  // conversion.
  const isPlain =
    objects.number(dict.get('BitsPerComponent'), 8) === 8 &&
    colorFamily(objects, undefined, dict.get('ColorSpace')) === 'gray' &&
    from === 0 &&
    to === 1 &&
    !objects.filters(dict).includes('DCTDecode');
  if (!isPlain) throw new Unsupported('soft mask format');
  const data = objects.decode(mask);
  if (data.length < own.width * own.height) throw new Unsupported('short soft mask');
  return Uint8Array.from({ length: width * height }, (_, at) => {
    // Measured from the middle of the pixel: with a mask 2 wide for a picture 4 wide, columns 0
    // and 1 read 0, and 2 and 3 read 1. The result stays below the mask's width.
    const x = Math.floor((((at % width) + 0.5) * own.width) / width);
    const y = Math.floor(((Math.floor(at / width) + 0.5) * own.height) / height);
    return data[y * own.width + x]!;
  });
}
