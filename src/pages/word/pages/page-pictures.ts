// The decoded pictures of pages in view. A page is painted without them until they are there.

import { decodeNamed, pictureKey } from '#pages/shared/pictures/decode-picture.ts';
import { decodedBytes, pictureShare } from '#pages/shared/pictures/picture-share.ts';
import { isPaperInverse, onPaperInverse, turnedOverAll } from '#pages/shared/surface/inverse-paper.ts';
import { loadOwnImages, type SceneImages } from '#painting/painter/image-sources.ts';
import { isDrawingNamed } from '#painting/pictures/named-pictures.ts';
import type { Scene } from '#types/scene.ts';

const none: SceneImages = new Map();

/** Pages that show side by side keep their pictures, however little memory there is. */
const leastKept = 2;

export class PagePictures {
  readonly #ready: () => void;
  readonly #loaded = new Map<string, SceneImages>();
  readonly #keys = new WeakMap<Scene, string>();
  readonly #unfollow: () => void;

  /** `ready` is called when pictures can be shown that couldn't before. */
  constructor(ready: () => void) {
    this.#ready = ready;
    const events = [
      pictureShare.subscribe(() => this.#giveBack()),
      onPaperInverse(() => {
        this.clear();
        ready();
      }),
    ];
    this.#unfollow = () => {
      for (const end of events) end();
    };
  }

  close(): void {
    this.#unfollow();
    this.clear();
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
    const images = await loadOwnImages(scene, {
      decode: decodeNamed,
      createCanvas,
      isDrawing: isDrawingNamed,
    });
    if (!this.#loaded.has(key)) return;
    this.#loaded.set(key, isPaperInverse() ? turnedOverAll(images) : images);
    this.#giveBack();
    this.#ready();
  }

  /** Decoded pictures are large: those of pages looked at longest ago go first. */
  #giveBack(): void {
    const bytesOf = (images: SceneImages) =>
      [...images.values()].reduce((sum, picture) => sum + decodedBytes(picture), 0);
    let bytes = [...this.#loaded.values()].reduce((sum, images) => sum + bytesOf(images), 0);
    for (const [oldest, images] of this.#loaded) {
      if (bytes <= pictureShare.state() || this.#loaded.size <= leastKept) break;
      this.#loaded.delete(oldest);
      bytes -= bytesOf(images);
    }
  }
}

const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);
