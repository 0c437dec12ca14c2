// The pictures of a new package, by their bytes: each is stored once.
import type { StagedParts } from '#core/package/staged-parts.ts';
import type { ArtPicture } from './pictures.ts';

const types: Readonly<Record<ArtPicture['ext'], string>> = {
  png: 'image/png',
  jpeg: 'image/jpeg',
  bmp: 'image/bmp',
  tiff: 'image/tiff',
  emf: 'image/x-emf',
  wmf: 'image/x-wmf',
};

export class Media {
  readonly #parts: StagedParts;
  readonly #folder: string;
  readonly #names = new Map<Uint8Array, string>();

  /** `folder` is the one in which the package keeps its parts, such as `word`. */
  constructor(parts: StagedParts, folder: string) {
    this.#parts = parts;
    this.#folder = folder;
  }

  /** The name of the part that holds the picture. */
  nameOf({ bytes, ext }: ArtPicture): string {
    let name = this.#names.get(bytes);
    if (name === undefined) {
      const wanted = `${this.#folder}/media/image${this.#names.size + 1}.${ext}`;
      this.#names.set(bytes, (name = this.#parts.add(wanted, bytes, types[ext])));
    }
    return name;
  }
}
