// Pictures in the newer records that some programs put into an EMF's comments. All else that such records draw,
// the file draws again in plain ones.
import type { GdiDrawing } from './gdi-drawing.ts';
import type { Raster } from './png.ts';

const objectRecord = 0x4008;
const drawImage = 0x401a;
const setPageTransform = 0x4030;
const endOfFile = 0x4002;
const imageObject = 5;
const bitmap = 1;
const argb = 0x26200a;
const premultiplied = 0xe200b;
const rgb32 = 0x22009;
const rgb24 = 0x21808;

/**
 * One record defines an image under a number and a later one draws it, often from another comment.
 * So one instance must read all comments of a file, in their order.
 */
export class EmfPlusPictures {
  readonly #drawing: GdiDrawing;
  readonly #images = new Map<number, Raster>();
  /**
   * The factor from the last page transform. It stays in force across comments until another one
   * replaces it.
   */
  #scale = 1;

  constructor(drawing: GdiDrawing) {
    this.#drawing = drawing;
  }

  /** Reads the records between two places of a comment. */
  read(view: DataView, from: number, to: number): void {
    for (let at = from; at + 12 <= to; ) {
      const [type, flags] = [view.getUint16(at, true), view.getUint16(at + 2, true)];
      const size = view.getUint32(at + 4, true);
      // The size includes the header of 12 bytes. A smaller one is refused, since a size of 0
      // would keep the loop at the same place forever.
      if (size < 12 || at + size > to || type === endOfFile) return;
      const data = at + 12;
      if (type === setPageTransform && size >= 16) this.#scale = view.getFloat32(data, true);
      // The flags hold the kind of object in bits 8 to 14 and its number in the low eight: 0x0503
      // is an image with the number 3.
      if (type === objectRecord && ((flags >> 8) & 127) === imageObject && size >= 40) {
        const image = readBitmap(view, data, at + size);
        if (image) this.#images.set(flags & 255, image);
      }
      if (type === drawImage && size >= 52) this.#draw(view, data, flags & 255);
      at += size;
    }
  }

  #draw(view: DataView, data: number, id: number): void {
    const image = this.#images.get(id);
    const length = (at: number) => view.getFloat32(data + at, true) * this.#scale;
    const [x, y, width, height] = [length(24), length(28), length(32), length(36)] as const;
    if (image && width > 0 && height > 0) this.#drawing.image(image, [x, y], [x + width, y + height]);
  }
}

/** An uncompressed bitmap; nothing for other kinds of image. */
function readBitmap(view: DataView, data: number, end: number): Raster | undefined {
  if (view.getUint32(data + 4, true) !== bitmap) return undefined;
  const field = (at: number) => view.getInt32(data + at, true);
  const [width, height, stride, format] = [field(8), field(12), field(16), field(20)] as const;
  const size = format === rgb24 ? 3 : 4;
  const isKnown = [argb, premultiplied, rgb32, rgb24].includes(format);
  if (!isKnown || !(width > 0 && height > 0) || Math.abs(stride) < width * size) return undefined;
  const start = data + 28;
  // Checked before the memory is taken: a huge width or height can't get past it without as many
  // bytes in the record.
  if (start + Math.abs(stride) * height > end) return undefined;
  const rgba = new Uint8Array(4 * width * height);
  for (let y = 0; y < height; y++) {
    // With a negative stride the rows stand from the bottom up. Of three rows, the top one is then
    // read from the third place.
    const row = start + (stride < 0 ? height - 1 - y : y) * Math.abs(stride);
    for (let x = 0; x < width; x++) {
      const from = row + x * size;
      const alpha = format === rgb24 || format === rgb32 ? 255 : view.getUint8(from + 3);
      // Premultiplied colors are divided by their alpha again: 64 at alpha 128 becomes 128. Alpha
      // 0 keeps the factor 1, as there is nothing to divide by.
      const full = format === premultiplied && alpha ? 255 / alpha : 1;
      const at = 4 * (y * width + x);
      for (let channel = 0; channel < 3; channel++) {
        // Pixels are stored as blue, green, red, so the index is turned around. The limit catches
        // a color that is larger than its alpha.
        rgba[at + channel] = Math.min(255, Math.round(view.getUint8(from + 2 - channel) * full));
      }
      rgba[at + 3] = alpha;
    }
  }
  return { width, height, rgba };
}
