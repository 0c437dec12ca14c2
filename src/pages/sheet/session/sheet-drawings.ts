// Pictures and shapes of the sheet in front, laid out again when its lines or its drawing change. Pictures are decoded
// beside the painting, and shown when they are ready.
import { loadSceneImages, type SceneImages } from '#painting/painter/image-sources.ts';
import type { Primitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { SheetObjects } from './grid-window.ts';

const pixelsPerPoint = 96 / 72;
const noImages: SceneImages = new Map();

export class SheetDrawings {
  readonly #measure: TextMeasurer;
  readonly #ready: () => void;
  #last: { readonly look: GridLook; readonly primitives: readonly Primitive[] } | undefined;
  #images: SceneImages = noImages;

  /** `ready` is called when pictures can be shown that couldn't before. */
  constructor(measure: TextMeasurer, ready: () => void) {
    this.#measure = measure;
    this.#ready = ready;
  }

  /** Nothing for a sheet without objects. */
  of(look: GridLook): SheetObjects | undefined {
    const scale = look.scale * pixelsPerPoint;
    const primitives = this.#primitives(look, 1 / scale);
    return primitives.length > 0 ? { primitives, images: this.#images, scale } : undefined;
  }

  #primitives(look: GridLook, pointsPerUnit: number): readonly Primitive[] {
    const { book, sheet, geometry } = look;
    const last = this.#last;
    const same =
      last?.look.geometry === geometry &&
      last.look.sheet.id === sheet.id &&
      last.look.book.package === book.package;
    if (same) return last.primitives;
    const objects = sheetObjects(book, sheet, { geometry, pointsPerUnit, measure: this.#measure });
    const primitives = objects.flatMap(object => object.primitives);
    this.#last = { look, primitives };
    void this.#load(primitives);
    return primitives;
  }

  async #load(primitives: readonly Primitive[]): Promise<void> {
    if (!primitives.some(each => each.kind === 'image')) return;
    const images = await loadSceneImages({ primitives }, { decode: decodeInWorker, createCanvas });
    if (this.#last?.primitives !== primitives) return;
    this.#images = images;
    this.#ready();
  }
}

const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);

async function decodeInWorker(uri: string): Promise<ImageBitmap> {
  const answer = await fetch(uri);
  return createImageBitmap(await answer.blob());
}
