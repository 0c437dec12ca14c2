// Decodes the pictures of a workbook. What only a page can do, the page is asked for: it draws drawings, and has large
// photos made smaller.

import { turnedOver } from '#pages/shared/surface/inverse-paper.ts';
import type { FromWorker } from '#pages/sheet/link/messages.ts';
import { checkedImageSource } from '#painting/painter/image-sources.ts';
import { needsConversion } from '#painting/pictures/converted-pictures.ts';
import { pictureUri, type StoredPicture, storedPicture } from '#painting/pictures/named-pictures.ts';
import { isLargerThan } from '#pptx/stored/media/picture-size.ts';
import { Turns } from '#shared/turns.ts';
import { BitmapSizes } from './bitmap-size.ts';

/** Of a photo that is decoded here. */
const mostPoints = 16_000_000;

export class WorkerPictures {
  readonly sizes = new BitmapSizes();
  /** The window shows the canvas in inverse: pictures are turned over beforehand. */
  isInverse = false;
  readonly #post: (message: FromWorker) => void;
  readonly #turns = new Turns();
  readonly #asked = new Map<number, (picture: ImageBitmap | undefined) => void>();
  #last = 0;

  constructor(post: (message: FromWorker) => void) {
    this.#post = post;
  }

  /** One after the other: each is whole for a moment. */
  decode(name: string, among = 1): Promise<ImageBitmap> {
    return this.#turns.run('pictures', async () => {
      const picture = await this.#decodeFitting(name, among);
      return (this.isInverse && turnedOver(picture)?.transferToImageBitmap()) || picture;
    });
  }

  /** The page's answer; nothing for a picture that can't be shown. */
  decoded(id: number, picture: ImageBitmap | undefined): void {
    this.#asked.get(id)?.(picture);
    this.#asked.delete(id);
  }

  async #decodeFitting(name: string, among: number): Promise<ImageBitmap> {
    const whole = await this.#decodeWhole(name);
    const { width, height } = this.sizes.fitting(whole, among);
    if (width === whole.width) return whole;
    const options = { resizeWidth: width, resizeHeight: height, resizeQuality: 'high' } as const;
    return createImageBitmap(whole, options).finally(() => whole.close());
  }

  async #decodeWhole(name: string): Promise<ImageBitmap> {
    const photo = storedPicture(name);
    if (photo && !needsConversion(`data:${photo.mime};base64,`)) return this.#decodePhoto(photo);
    const { uri } = checkedImageSource(pictureUri(name));
    if (uri.startsWith('data:image/svg') || needsConversion(uri)) return this.#askPage(uri);
    return createImageBitmap(await (await fetch(uri)).blob());
  }

  async #decodePhoto(photo: StoredPicture): Promise<ImageBitmap> {
    if ('address' in photo) return this.#askPage(photo);
    const bytes = photo.bytes as Uint8Array<ArrayBuffer>;
    if (isLargerThan(mostPoints, bytes)) return this.#askPage(photo);
    return createImageBitmap(new Blob([bytes], { type: photo.mime }));
  }

  async #askPage(picture: string | StoredPicture): Promise<ImageBitmap> {
    const id = ++this.#last;
    const answer = new Promise<ImageBitmap | undefined>(decoded => this.#asked.set(id, decoded));
    this.#post({ decode: id, picture });
    const decoded = await answer;
    if (!decoded) throw new Error('The picture can’t be shown');
    return decoded;
  }
}
