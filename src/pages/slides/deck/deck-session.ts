// A presentation as this page holds it: its deck, what was drawn of it, and the pictures that go with it.

import { onFontsChanged, pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { Store } from '#pages/shared/store.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { OpenedDocument } from '#shared/documents.ts';
import type { Scene } from '#types/scene.ts';
import { type DrawnSlide, SlideStage, sceneOf } from '#viewer/stage/slide-stage.ts';
import { DeckPictures } from './deck-pictures.ts';
import { type OpenDeck, openDeck } from './open-deck.ts';

/** A slide that can be painted at once, as often as needed. */
export interface ReadySlide {
  readonly slide: Slide;
  readonly drawn: DrawnSlide;
  readonly scene: Scene;
  /** `pixels` for each point, from the context's current origin. */
  paint(context: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D, pixels: number): void;
}

export class DeckSession {
  /** The deck as it is now; a change replaces the records of what changed and keeps all others. */
  readonly deck: Store<DeckModel>;
  readonly #stage: SlideStage;
  #open: OpenDeck;
  #pictures: DeckPictures;
  #ready = new WeakMap<Slide, Promise<ReadySlide>>();
  readonly #stopFonts: () => void;

  static async open(document: OpenedDocument): Promise<DeckSession> {
    let session: DeckSession | undefined;
    const open = await openDeck(document, deck => session?.complete(deck));
    session = new DeckSession(open);
    return session;
  }

  private constructor(open: OpenDeck) {
    this.deck = new Store(open.deck);
    this.#open = open;
    this.#pictures = new DeckPictures(open.media);
    this.#stage = new SlideStage({ measure: pageMeasurer(), pictureUri: key => key });
    this.#stopFonts = onFontsChanged(() => {
      this.#stage.forget();
      this.#ready = new WeakMap();
      this.deck.set({ ...this.deck.state() });
    });
  }

  /** Another program changed the file. */
  async reload(document: OpenedDocument): Promise<void> {
    const open = await openDeck(document, deck => this.complete(deck));
    this.#open.stop();
    this.#open = open;
    this.#pictures = new DeckPictures(open.media);
    this.deck.set(open.deck);
  }

  /** All slides were read. Those that the page has already stay the same records, with what was drawn of them. */
  complete(deck: DeckModel): void {
    const known = this.deck.state().slides;
    const slides = deck.slides.map((slide, index) => {
      const old = known[index];
      return old && !old.stub ? old : slide;
    });
    this.deck.set({ ...deck, slides });
  }

  close(): void {
    this.#open.stop();
    this.#stopFonts();
  }

  /** Draws the slide with its pictures, or answers what was drawn before. */
  ready(slide: Slide): Promise<ReadySlide> {
    let ready = this.#ready.get(slide);
    if (ready === undefined) this.#ready.set(slide, (ready = this.#draw(slide)));
    return ready;
  }

  /** The slide as a page that other processes can paint. */
  async page(index: number): Promise<Scene> {
    const slide = this.deck.state().slides[index];
    if (!slide) throw new RangeError(`The presentation has no slide ${index + 1}`);
    return this.#pictures.selfContained((await this.ready(slide)).scene);
  }

  async #draw(slide: Slide): Promise<ReadySlide> {
    const drawn = this.#stage.draw(this.deck.state(), slide);
    const scene = sceneOf(drawn);
    const images = await this.#pictures.imagesOf(scene);
    const paint: ReadySlide['paint'] = (context, pixels) => {
      paintScene(context as PaintContext, scene, pixels, images);
    };
    return { slide, drawn, scene, paint };
  }
}
