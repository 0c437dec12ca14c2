// What is drawn in the text, or floats beside it.
import { ArtPictures } from '#legacy/art/pictures.ts';
import { tried } from '#legacy/bytes.ts';
import type { LeftOut } from '#legacy/left-out.ts';
import { readInlinePicture } from '#legacy/word/read/inline-pictures.ts';
import type { Chp } from '#legacy/word/read/properties/character-properties.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import type { Part } from './part.ts';
import { inlineXml } from './picture-markup.ts';
import type { Objects } from './run-writer.ts';

export class Drawings implements Objects {
  readonly #doc: WordDocument;
  readonly #leftOut: LeftOut;
  readonly #pictures = new ArtPictures();
  #lastId = 0;

  constructor(doc: WordDocument, leftOut: LeftOut) {
    this.#doc = doc;
    this.#leftOut = leftOut;
  }

  inline({ picLocation }: Chp, part: Part): string {
    if (picLocation === undefined) return '';
    const picture = tried(() => readInlinePicture(this.#doc.data, picLocation, this.#pictures));
    if (!picture) {
      this.#leftOut.add('pictures');
      return '';
    }
    return inlineXml(picture, ++this.#lastId, part.image(picture));
  }

  floating(_cp: number, _part: Part): string {
    this.#leftOut.add('objects');
    return '';
  }
}
