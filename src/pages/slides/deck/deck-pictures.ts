// The pictures of a deck in this page: loaded when a slide that shows them is drawn, and kept as long as there is room.

import { shownSvg } from '#drawing/svg/themed-svg.ts';
import { shownPoints } from '#pages/shared/pictures/decode-picture.ts';
import { decodedBytes, pictureShare } from '#pages/shared/pictures/picture-share.ts';
import { drawnUri } from '#pages/shared/pictures/stand-in.ts';
import {
  loadOwnImages,
  type Picture,
  type SceneImages,
  sceneImageKey,
} from '#painting/painter/image-sources.ts';
import { drawingUri } from '#painting/pictures/drawing-uri.ts';
import { mediaKeyOf, mediaPartOf } from '#pptx/reading/pictures/picture-store.ts';
import type { Scene } from '#types/scene.ts';
import { type KeyedDrawing, keyedDrawing } from './drawing-keys.ts';

/** So many slides stand side by side, as in the presenter's view: their pictures stay, however little memory there is. */
const leastKept = 4;

export class DeckPictures {
  readonly #address: string;
  readonly #loading = new Map<string, Promise<HTMLImageElement>>();
  readonly #uris = new Map<string, Promise<string | undefined>>();
  /** Those shown last come last. */
  readonly #decoded = new Map<string, Picture>();
  /** What the slides that were drawn last show. */
  #recent: readonly (readonly string[])[] = [];
  readonly #unfollow: () => void;
  /** Also those that can't be shown: nobody tries them again with each repaint. */
  readonly #tried = new Set<string>();
  /** How often the part under a key got another picture. */
  readonly #versions = new Map<string, number>();

  /** `address` is where the deck's parts lie. */
  constructor(address: string) {
    this.#address = address;
    this.#unfollow = pictureShare.subscribe(() => this.#giveBack());
  }

  close(): void {
    this.#unfollow();
  }

  /** The decoded pictures that a scene shows. One that can't be loaded is missing. */
  async imagesOf(scene: Pick<Scene, 'primitives'>): Promise<SceneImages> {
    const images = await loadOwnImages(scene, {
      decode: key => this.#load(key),
      isDrawing: key => keyedDrawing(key) !== undefined,
      createCanvas: (width, height) => new OffscreenCanvas(width, height),
    });
    for (const [key, image] of images) this.#decoded.set(key, image);
    const keys = imageKeys(scene);
    for (const key of keys) this.#tried.add(key);
    this.#shown(keys);
    this.#giveBack();
    return images;
  }

  /** The same without a wait, when all of them were loaded before. */
  decodedImagesOf(scene: Pick<Scene, 'primitives'>): SceneImages | undefined {
    const keys = imageKeys(scene);
    return keys.every(key => this.#tried.has(key)) ? this.#shown(keys) : undefined;
  }

  /** Notes that these are shown now, and answers them. */
  #shown(keys: readonly string[]): SceneImages {
    const images = new Map<string, Picture>();
    if (keys.length === 0) return images;
    for (const key of keys) {
      const picture = this.#decoded.get(key);
      if (!picture) continue;
      this.#decoded.delete(key);
      this.#decoded.set(key, picture);
      images.set(key, picture);
    }
    const others = this.#recent.filter(each => each.join() !== keys.join());
    this.#recent = [...others, keys].slice(-leastKept);
    return images;
  }

  /** Decoded pictures are large: those shown longest ago go first, and are loaded again when somebody looks at them. */
  #giveBack(): void {
    let bytes = this.#decoded.values().reduce((sum, picture) => sum + decodedBytes(picture), 0);
    const spared = new Set(this.#recent.flat());
    for (const [key, picture] of this.#decoded) {
      if (bytes <= pictureShare.state()) break;
      if (spared.has(key)) continue;
      this.#decoded.delete(key);
      this.#tried.delete(key);
      for (const loaded of this.#loading.keys()) if (key.endsWith(loaded)) this.#loading.delete(loaded);
      bytes -= decodedBytes(picture);
    }
  }

  /** These parts hold other pictures now. */
  renew(parts: readonly string[]): void {
    for (const key of parts.map(mediaKeyOf)) {
      this.#versions.set(key, (this.#versions.get(key) ?? 0) + 1);
      // Changed colors and drawings have keys that hold it.
      for (const keys of [this.#loading, this.#uris, this.#tried])
        for (const known of keys.keys()) if (known.includes(key)) keys.delete(known);
    }
  }

  /** The scene with its pictures inside it, as other processes need it. */
  async selfContained(scene: Scene): Promise<Scene> {
    const primitives = await Promise.all(
      scene.primitives.map(async item => {
        if (item.kind !== 'image') return item;
        const dataUri = await this.dataUri(item.dataUri);
        return dataUri === undefined ? [] : { ...item, dataUri };
      }),
    );
    return { ...scene, primitives: primitives.flat() };
  }

  /** A picture of the deck as a text that holds it. Drawings come as pictures. */
  dataUri(key: string): Promise<string | undefined> {
    let uri = this.#uris.get(key);
    if (uri === undefined) {
      this.#uris.set(key, (uri = this.#fetchUri(key)));
      uri.catch(() => this.#uris.delete(key));
    }
    return uri;
  }

  /** A picture as the deck holds it, also a drawing; metafiles come as drawings. */
  async stored(key: string): Promise<Blob | undefined> {
    const response = await fetch(this.#addressOf(key), { credentials: 'include' });
    return response.ok ? response.blob() : undefined;
  }

  /** The markup of a drawing (SVG). */
  async drawing(key: string): Promise<string | undefined> {
    return (await this.stored(key))?.text();
  }

  #addressOf(key: string): string {
    const part = mediaPartOf(key);
    if (part === undefined) throw new Error(`Not a picture of this presentation: ${key.slice(0, 80)}`);
    const version = this.#versions.get(key);
    return `${this.#address}${encodeURI(part)}?${version ?? 0}`;
  }

  #load(key: string): Promise<HTMLImageElement> {
    let loading = this.#loading.get(key);
    if (loading === undefined) {
      const drawing = keyedDrawing(key);
      loading = drawing
        ? this.#loadDrawing(drawing)
        : loadImage(`${this.#addressOf(key)}&points=${shownPoints()}`);
      this.#loading.set(key, loading);
    }
    return loading;
  }

  /** The picture that stands in for it, where it can't be drawn. */
  async #loadDrawing({ svg, colors, standIn }: KeyedDrawing): Promise<HTMLImageElement> {
    try {
      const shown = shownSvg((await this.drawing(svg)) ?? '', colors);
      if (shown === undefined) throw new Error('The part holds no drawing');
      const address = URL.createObjectURL(new Blob([shown], { type: 'image/svg+xml' }));
      return await loadImage(address).finally(() => URL.revokeObjectURL(address));
    } catch (error) {
      if (standIn === undefined || standIn === svg) throw error;
      return this.#load(standIn);
    }
  }

  /** Drawings of plain shapes stay sharp at any size; the other side doesn't know all that others are made of. */
  async #fetchUri(key: string): Promise<string | undefined> {
    const drawing = keyedDrawing(key);
    if (drawing) {
      const text = (await this.drawing(drawing.svg)) ?? '';
      const uri = isPlain(text) ? drawingUri(text, drawing.colors) : undefined;
      return uri ?? drawnUri(await this.#load(key));
    }
    const blob = await this.stored(key);
    if (!blob) return undefined;
    return blob.type === 'image/svg+xml' ? drawnUri(await this.#load(key)) : blobUri(blob);
  }
}

const isPlain = (svg: string): boolean =>
  [...svg.matchAll(/<([a-z]\w*)/gi)].every(([, name]) =>
    /^(?:svg|g|path|rect|circle|ellipse|line|polyline|polygon|defs|linearGradient|radialGradient|stop|clipPath|title|desc)$/.test(
      name!,
    ),
  );

const imageKeys = ({ primitives }: Pick<Scene, 'primitives'>): readonly string[] => [
  ...new Set(primitives.flatMap(item => (item.kind === 'image' ? [sceneImageKey(item)] : []))),
];

async function loadImage(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.crossOrigin = 'use-credentials';
  image.src = address;
  await image.decode();
  return image;
}

export function blobUri(blob: Blob): Promise<string> {
  return new Promise((done, failed) => {
    const reader = new FileReader();
    reader.onload = () => done(reader.result as string);
    reader.onerror = () => failed(reader.error);
    reader.readAsDataURL(blob);
  });
}
