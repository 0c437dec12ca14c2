// A part of the new document while it is written: what it shows and links to goes into the package from here.
import type { StagedParts } from '#core/package/staged-parts.ts';
import type { Media } from '#legacy/art/media.ts';
import type { ArtPicture } from '#legacy/art/pictures.ts';
import type { EmbeddedFile } from '#legacy/shared/embedded-files.ts';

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
  image(picture: ArtPicture): string {
    return this.#parts.relate(this.name, 'image', this.#media.nameOf(picture));
  }

  /** The same for the file of an object that another program made. */
  embedded({ kind, part }: EmbeddedFile): string {
    return this.#parts.relate(this.name, kind, part);
  }

  /** The same for an address that a drawn object leads to, or a place in the document behind "#". */
  link(address: string): string {
    return this.#parts.relateOutside(this.name, 'hyperlink', address);
  }
}
