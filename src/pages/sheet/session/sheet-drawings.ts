// Pictures and shapes of the sheet in front, laid out again when its lines or its drawing change. Pictures are decoded
// beside the painting, and shown when they are ready.
import { loadSceneImages, type SceneImages } from '#painting/painter/image-sources.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { SheetObjects } from './cells-layer.ts';

const pixelsPerPoint = 96 / 72;
const noImages: SceneImages = new Map();

export class SheetDrawings {
  readonly #measure: TextMeasurer;
  readonly #ready: () => void;
  #last: { readonly look: GridLook; readonly objects: SheetObjects | undefined } | undefined;

  /** `ready` is called when pictures can be shown that couldn't before. */
  constructor(measure: TextMeasurer, ready: () => void) {
    this.#measure = measure;
    this.#ready = ready;
  }

  /** The same record until something changes; nothing for a sheet without objects. */
  of(look: GridLook): SheetObjects | undefined {
    const { book, sheet, geometry } = look;
    const last = this.#last;
    const isSame =
      last?.look.geometry === geometry &&
      last.look.sheet.id === sheet.id &&
      last.look.book.package === book.package;
    if (isSame) return last.objects;
    const scale = look.scale * pixelsPerPoint;
    const options = { geometry, pointsPerUnit: 1 / scale, measure: this.#measure };
    const primitives = sheetObjects(book, sheet, options).flatMap(object => object.primitives);
    const objects = primitives.length > 0 ? { primitives, images: noImages, scale } : undefined;
    this.#last = { look, objects };
    if (objects) void this.#load(objects);
    return objects;
  }

  async #load(objects: SheetObjects): Promise<void> {
    if (!objects.primitives.some(each => each.kind === 'image')) return;
    const images = await loadSceneImages(objects, { decode: decodeInWorker, createCanvas });
    if (this.#last?.objects !== objects) return;
    this.#last = { ...this.#last, objects: { ...objects, images } };
    this.#ready();
  }
}

const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);

async function decodeInWorker(uri: string): Promise<ImageBitmap> {
  const answer = await fetch(uri);
  return createImageBitmap(await answer.blob());
}
