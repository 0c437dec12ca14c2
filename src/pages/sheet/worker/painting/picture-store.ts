// Pictures that scenes show again and again, decoded once and beside the painting.
import { loadSceneImages, type Picture, type SceneImages } from '#painting/painter/image-sources.ts';
import type { Primitive } from '#types/scene.ts';

/** Makes a picture of a data URI that may be shown, small enough for `among` of them to show together. */
export type DecodePicture = (uri: string, among?: number) => Promise<ImageBitmap>;

export class PictureStore {
  readonly #decode: DecodePicture;
  readonly #ready: () => void;
  readonly #asked = new Set<string>();
  readonly #pictures = new Map<string, Picture>();

  /** `ready` is called when pictures can be shown that couldn't before. */
  constructor(decode: DecodePicture, ready: () => void) {
    this.#decode = decode;
    this.#ready = ready;
  }

  /** Those that are decoded; the missing ones are on their way. */
  of(primitives: readonly Primitive[]): SceneImages {
    const missing = primitives.filter(each => each.kind === 'image' && !this.#asked.has(each.dataUri));
    if (missing.length > 0) void this.#load(missing);
    return this.#pictures;
  }

  async #load(primitives: readonly Primitive[]): Promise<void> {
    for (const each of primitives) if (each.kind === 'image') this.#asked.add(each.dataUri);
    const decode = this.#decode;
    const loaded = await loadSceneImages({ primitives }, { decode, createCanvas: newCanvas });
    for (const [key, picture] of loaded) this.#pictures.set(key, picture);
    this.#ready();
  }
}

const newCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);
