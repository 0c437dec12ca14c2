// The decoded pictures of pages in view. A page is painted without them until they are there.
import { decodePicture, pictureKey } from '#pages/shared/pictures/decode-picture.ts';
import { loadSceneImages, type SceneImages } from '#painting/painter/image-sources.ts';
import type { Scene } from '#types/scene.ts';

const none: SceneImages = new Map();

/** Decoded pictures are large: only those of pages looked at lately are kept. */
const keptPages = 12;

export class PagePictures {
  readonly #ready: () => void;
  readonly #loaded = new Map<string, SceneImages>();
  readonly #keys = new WeakMap<Scene, string>();

  /** `ready` is called when pictures can be shown that couldn't before. */
  constructor(ready: () => void) {
    this.#ready = ready;
  }

  of(scene: Scene): SceneImages {
    const key = this.#keyOf(scene);
    if (key === '') return none;
    const known = this.#loaded.get(key);
    // The one asked for last is forgotten last.
    if (known) this.#loaded.delete(key);
    this.#loaded.set(key, known ?? none);
    if (!known) void this.#load(scene, key);
    return known ?? none;
  }

  clear(): void {
    this.#loaded.clear();
  }

  /** A page that is laid out anew mostly shows the pictures that it showed before. */
  #keyOf(scene: Scene): string {
    let key = this.#keys.get(scene);
    if (key === undefined) {
      const sources = scene.primitives.flatMap(each =>
        each.kind === 'image' ? [`${pictureKey(each.dataUri)}${JSON.stringify(each.filters)}`] : [],
      );
      this.#keys.set(scene, (key = [...new Set(sources)].join('\n')));
    }
    return key;
  }

  async #load(scene: Scene, key: string): Promise<void> {
    const images = await loadSceneImages(scene, { decode: decodePicture, createCanvas });
    if (!this.#loaded.has(key)) return;
    this.#loaded.set(key, images);
    for (const oldest of this.#loaded.keys()) {
      if (this.#loaded.size <= keptPages) break;
      this.#loaded.delete(oldest);
    }
    this.#ready();
  }
}

const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);
