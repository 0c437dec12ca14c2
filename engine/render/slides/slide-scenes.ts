// Slides of a presentation as scenes, where there is no page: for thumbnails, exports and tools.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Scene } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { SlideStage, sceneOf } from '#viewer/stage/slide-stage.ts';
import { DeckPictures } from './deck-pictures.ts';

const mediaKey = /"(kestro-media:[^"]+)"/g;

/** Draws the slides of one deck, which was read with `mediaBytes`. Pictures are kept from slide to slide. */
export class DeckScenes {
  readonly #deck: DeckModel;
  readonly #pictures: DeckPictures;
  readonly #stage: SlideStage;

  constructor(deck: DeckModel, measure: TextMeasurer) {
    this.#deck = deck;
    this.#pictures = new DeckPictures(deck.media);
    this.#stage = new SlideStage({
      measure,
      pictureUri: this.#pictures.uri,
      drawingUri: this.#pictures.drawingUri,
    });
  }

  /** The slide at that position, from 0. */
  async slide(index: number): Promise<Scene> {
    const slide = this.#deck.slides[index];
    if (!slide) throw new RangeError(`The presentation has no slide ${index + 1}`);
    const { layout, theme } = surroundingsOf(this.#deck, slide);
    const text = JSON.stringify([slide, layout?.shapes]);
    await this.#pictures.ready(
      Array.from(text.matchAll(mediaKey), match => match[1]!),
      theme.colors,
    );
    return sceneOf(this.#stage.draw(this.#deck, slide));
  }
}
