// A part of the new document while it is written: what it shows and links to goes into the package from here.
import type { StagedParts } from '#core/package/staged-parts.ts';

export interface Picture {
  readonly bytes: Uint8Array;
  readonly ext: 'png' | 'jpeg' | 'bmp' | 'tiff' | 'emf' | 'wmf';
}

const types: Readonly<Record<Picture['ext'], string>> = {
  png: 'image/png',
  jpeg: 'image/jpeg',
  bmp: 'image/bmp',
  tiff: 'image/tiff',
  emf: 'image/x-emf',
  wmf: 'image/x-wmf',
};

/** The pictures of a package, by their bytes: each is stored once. */
export class Media {
  readonly #parts: StagedParts;
  readonly #names = new Map<Uint8Array, string>();

  constructor(parts: StagedParts) {
    this.#parts = parts;
  }

  nameOf({ bytes, ext }: Picture): string {
    let name = this.#names.get(bytes);
    if (name === undefined) {
      const wanted = `word/media/image${this.#names.size + 1}.${ext}`;
      this.#names.set(bytes, (name = this.#parts.add(wanted, bytes, types[ext])));
    }
    return name;
  }
}

export class Part {
  readonly name: string;
  readonly #parts: StagedParts;
  readonly #media: Media;

  constructor(name: string, parts: StagedParts, media: Media) {
    this.name = name;
    this.#parts = parts;
    this.#media = media;
  }

  /** The id of the relationship by which this part shows a picture. */
  image(picture: Picture): string {
    return this.#parts.relate(this.name, 'image', this.#media.nameOf(picture));
  }
}
