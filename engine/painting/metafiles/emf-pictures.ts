// The pictures in an Enhanced Metafile: copied as they are, stretched, through masks, or shining through.
import { decodeDib, withStoredAlpha } from './bitmap.ts';
import { copy, cropped, MaskedBlits, patternCopy, throughMasks } from './blits.ts';
import { longAt, pointAt, record } from './emf-records.ts';
import { type GdiDrawing, mostPixels, type Point } from './gdi-drawing.ts';
import type { Raster } from './png.ts';

/**
 * Reads the pictures of one file, record by record and in order: EmfReader calls draw for each
 * record that nothing else took, and finish after the last. The masked blits and the count of
 * pixels carry over from one record to the next.
 */
export class EmfPictures {
  readonly #view: DataView;
  readonly #drawing: GdiDrawing;
  readonly #blits: MaskedBlits;
  /** How many may still be decoded. */
  #pixels = mostPixels;

  constructor(view: DataView, drawing: GdiDrawing) {
    this.#view = view;
    this.#drawing = drawing;
    this.#blits = new MaskedBlits(drawing);
  }

  #long = (at: number): number => longAt(this.#view, at);
  #point = (at: number): Point => pointAt(this.#view, at);

  /** Records of other types draw nothing. */
  draw(type: number, at: number, end: number): void {
    if (type === record.copyBitmap || type === record.stretchBitmap) this.#blit(type, at, end);
    else if (type === record.stretchPicture) {
      // An operation that isn't among those for masks is drawn as a plain copy. The records in
      // #blit pass theirs on unchanged.
      const operation = this.#long(at + 68);
      this.#stretch(at, end, {
        info: 48,
        bits: 56,
        place: this.#point(at + 24),
        size: this.#point(at + 72),
        source: at + 32,
        sourceSize: at + 40,
        operation: throughMasks.has(operation) ? operation : copy,
      });
    } else if (type === record.blendBitmap) this.#blend(at, end);
  }

  /** A mask may still wait for its picture. */
  finish(): void {
    this.#blits.flush();
  }

  /** A picture that shines through as a whole, pixel by pixel, or both. */
  #blend(at: number, end: number): void {
    const view = this.#view;
    const raster = this.read(at, end, 84, 92);
    const [x, y] = this.#point(at + 24);
    const [width, height] = this.#point(at + 32);
    if (!raster || !width || !height) return;
    // Stored alpha counts only when the record says so and has at least four bytes for a pixel: a
    // picture of 10 by 10 needs 400. Otherwise the picture is shown with what decodeDib made of
    // it.
    const hasAlpha = view.getUint8(at + 43) === 1 && this.#long(at + 96) >= 4 * raster.width * raster.height;
    const shown = hasAlpha ? withStoredAlpha(raster, view, at + this.#long(at + 92)) : raster;
    // The byte is the opacity of the whole picture, from 0 to 255: 51 becomes 0.2. It applies
    // together with the alpha of the pixels.
    this.#drawing.image(shown, [x, y], [x + width, y + height], view.getUint8(at + 42) / 255);
  }

  /** Header and pixels stand apart, each at a place within the record. */
  read(at: number, end: number, info: number, bits: number): Raster | undefined {
    // Not points here: #point serves to read two numbers in a row, a place and a size.
    const [header, headerSize] = this.#point(at + info);
    const [pixels, size] = this.#point(at + bits);
    if (!headerSize || !size || header < 0 || pixels < 0) return undefined;
    const raster = decodeDib(this.#view, at + header, end, this.#pixels, at + pixels);
    // Brushes that EmfReader reads through here use up the same allowance, so it holds for all
    // pictures of a file together.
    if (raster) this.#pixels -= raster.width * raster.height;
    return raster;
  }

  /**
   * Its parameter named record hides the imported table of types within this method.
   */
  #stretch(
    at: number,
    end: number,
    record: {
      info: number;
      bits: number;
      place: Point;
      size: Point;
      source: number;
      sourceSize: number;
      operation: number;
    },
  ): void {
    const raster = this.read(at, end, record.info, record.bits);
    const [[x, y], [width, height]] = [record.place, record.size];
    if (!raster || !width || !height) return;
    const [sx, sy] = this.#point(record.source);
    const [columns, rows] = this.#point(record.sourceSize);
    // The source is cut out first, and that part is then stretched over the whole target box.
    this.#blits.blit(
      record.operation,
      cropped(raster, sx, sy, columns, rows),
      [x, y],
      [x + width, y + height],
    );
  }

  #blit(type: number, at: number, end: number): void {
    const [x, y] = this.#point(at + 24);
    const size = this.#point(at + 32);
    const operation = this.#long(at + 40);
    // This operation needs no source, so the box is filled and no bitmap is looked for in the
    // record.
    if (operation === patternCopy) {
      this.#drawing.draw(
        this.#drawing.rectangle([
          [x, y],
          [x + size[0], y + size[1]],
        ]),
        'fill',
      );
      return;
    }
    // Plain copies take as much of the source as they cover.
    const sourceSize = type === record.stretchBitmap ? at + 100 : at + 32;
    this.#stretch(at, end, {
      info: 84,
      bits: 92,
      place: [x, y],
      size,
      source: at + 44,
      sourceSize,
      operation,
    });
  }
}
