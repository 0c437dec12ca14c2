// The pictures of a deck as scenes carry them where there is no page.
import sharp from 'sharp';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { shownSvg } from '#drawing/svg/themed-svg.ts';
import type { MediaEntry } from '#pptx/deck-model/deck.ts';
import { drawablePicture } from '#render/pictures/drawable-picture.ts';

/** Drawings come out with as many points across as a large slide has. */
const drawingWidth = 1600;

export type PictureUri = (imageData: string) => string | undefined;

/**
 * Data URIs for the pictures of a media table, each made once when it is first asked for. Ask `ready` for the keys
 * that will be needed, then draw.
 */
export class DeckPictures {
  readonly #media: Readonly<Record<string, MediaEntry>>;
  readonly #uris = new Map<string, string | undefined>();

  constructor(media: Readonly<Record<string, MediaEntry>> | undefined) {
    this.#media = media ?? {};
  }

  /** For the stage: nothing for a picture that isn't ready or that nobody can draw. */
  readonly uri: PictureUri = key => this.#uris.get(key);

  /** The same for a drawing in the colors of a theme. */
  readonly drawingUri = (key: string, colors: ColorsBySlot): string | undefined =>
    this.#uris.get(themedKey(key, colors));

  /** `colors` are those of the theme in which drawings will be shown. */
  async ready(keys: Iterable<string>, colors: ColorsBySlot): Promise<void> {
    await Promise.all(
      Array.from(new Set(keys), async key => {
        const isDrawing = this.#media[key]?.mime === 'image/svg+xml';
        const kept = isDrawing ? themedKey(key, colors) : key;
        if (!this.#uris.has(kept)) this.#uris.set(kept, await this.#convert(key, colors));
        if (isDrawing) this.#uris.set(key, this.#uris.get(kept));
      }),
    );
  }

  async #convert(key: string, colors: ColorsBySlot): Promise<string | undefined> {
    const stored = this.#media[key];
    try {
      const picture = stored && (await drawablePicture(stored));
      return picture && (await dataUri(picture, stored, colors));
    } catch (error) {
      console.warn(`${key} can't be drawn: ${(error as Error).message}`);
      return undefined;
    }
  }
}

const themedKey = (key: string, colors: ColorsBySlot) => `${key} ${JSON.stringify(colors)}`;

/** Painters take drawings only from our own hand: converted metafiles. Others become pictures. */
async function dataUri(
  { bytes, mime }: MediaEntry,
  stored: MediaEntry,
  colors: ColorsBySlot,
): Promise<string | undefined> {
  const base64 = (data: Uint8Array) =>
    Buffer.from(data.buffer, data.byteOffset, data.length).toString('base64');
  if (mime !== 'image/svg+xml') return `data:${mime};base64,${base64(bytes)}`;
  if (stored.mime !== mime) return `data:application/x-kestro-emf+svg;base64,${base64(bytes)}`;
  const svg = shownSvg(new TextDecoder().decode(bytes), colors);
  if (svg === undefined) return undefined;
  const png = await sharp(Buffer.from(svg), { density: 150 })
    .resize({ width: drawingWidth })
    .png()
    .toBuffer();
  return `data:image/png;base64,${base64(png)}`;
}
