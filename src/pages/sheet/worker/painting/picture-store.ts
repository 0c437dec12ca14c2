// Pictures that scenes show again and again, decoded once and beside the painting.
import {
  loadOwnImages,
  type Picture,
  type SceneImages,
  sceneImageKey,
} from '#painting/painter/image-sources.ts';
import type { ImagePrimitive, Primitive } from '#types/scene.ts';

/** Makes a picture of what a scene names, small enough for `among` of them to show together. */
export type DecodePicture = (name: string, among?: number) => Promise<ImageBitmap>;

/** A scroll shows a strip with one picture, and soon others beside it. */
const leastTogether = 4;

export class PictureStore {
  readonly #decode: DecodePicture;
  readonly #ready: () => void;
  readonly #share: () => number;
  /** Nothing for one that is on its way or can't be shown. The one asked for last is last. */
  readonly #asked = new Map<string, Picture | undefined>();
  readonly #pictures = new Map<string, Picture>();

  /**
   * `ready` is called when pictures can be shown that couldn't before; `share` gives the bytes that all of them may
   * take.
   */
  constructor(decode: DecodePicture, ready: () => void, share = () => Number.POSITIVE_INFINITY) {
    this.#decode = decode;
    this.#ready = ready;
    this.#share = share;
  }

  /** Those that are decoded; the missing ones are on their way. */
  of(primitives: readonly Primitive[]): SceneImages {
    const shown = new Map<string, ImagePrimitive>();
    for (const each of primitives) if (each.kind === 'image') shown.set(sceneImageKey(each), each);
    const missing = [...shown].filter(([key]) => !this.#asked.has(key));
    for (const key of shown.keys()) {
      const picture = this.#asked.get(key);
      this.#asked.delete(key);
      this.#asked.set(key, picture);
    }
    for (const [key, primitive] of missing) void this.#load(key, primitive, shown.size);
    return this.#pictures;
  }

  async #load(key: string, primitive: ImagePrimitive, together: number): Promise<void> {
    const decode = (name: string) => this.#decode(name, Math.max(together, leastTogether));
    const loaded = await loadOwnImages({ primitives: [primitive] }, { decode, createCanvas });
    const picture = loaded.get(key);
    if (!picture || !this.#asked.has(key)) return;
    this.#asked.set(key, picture);
    this.#pictures.set(key, picture);
    this.#giveBack(together);
    this.#ready();
  }

  /** Those that nobody has looked at for longest go first; what shows now was asked for last. */
  #giveBack(shown: number): void {
    let bytes = this.#pictures.values().reduce((sum, picture) => sum + bytesOf(picture), 0);
    for (const [key, picture] of this.#asked) {
      if (bytes <= this.#share() || this.#asked.size <= shown) break;
      if (!picture) continue;
      this.#asked.delete(key);
      this.#pictures.delete(key);
      bytes -= bytesOf(picture);
    }
  }
}

const bytesOf = (picture: Picture): number => {
  const { width, height } = picture as { readonly width: number; readonly height: number };
  return width * height * 4;
};

const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);
