// A presentation as this page holds it: its deck, what was drawn of it, and the pictures that go with it.

import { kestro } from '#bridge/kestro.ts';
import type { SaveFacts } from '#core/save-stamp/document-stamps.ts';
import { onFontsChanged, pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { region, settings } from '#pages/shared/settings/settings.ts';
import { Store } from '#pages/shared/store.ts';
import type { ShownDeck } from '#pages/slides/show/presenter/audience-messages.ts';
import type { SceneImages } from '#painting/painter/image-sources.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide, SlideLayout } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { DeckChange, RefusedStep } from '#pptx/editor/deck-change.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import type { Box, Scene } from '#types/scene.ts';
import type { NotesStage } from '#viewer/handouts/master-notes.ts';
import { isEmptyPlaceholder, isPicturePlace } from '#viewer/placeholders/visible-shape.ts';
import { type SlideColors, withColors } from '#viewer/stage/slide-colors.ts';
import { type DrawnSlide, type SlideLook, SlideStage, sceneOf } from '#viewer/stage/slide-stage.ts';
import type { PlacedCell } from '#viewer/tables/placed-cells.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { DeckPictures } from './deck-pictures.ts';
import { drawingKey } from './drawing-keys.ts';
import { type OpenDeck, openDeck } from './open-deck.ts';

/** A slide that can be painted at once, as often as needed. */
export interface ReadySlide {
  readonly slide: Slide;
  readonly drawn: DrawnSlide;
  readonly scene: Scene;
  readonly images: SceneImages;
  /** `pixels` for each point, from the context's current origin; `visible` is the slide's own area where it isn't given. */
  paint(
    context: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D,
    pixels: number,
    visible?: Box,
  ): void;
}

/** By the slide's look and colors. */
type Drawings = Map<string, WeakMap<Slide, ReadySlide | Promise<ReadySlide>>>;

export class DeckSession {
  /** The deck as it is shown; a change replaces the records of what changed and keeps all others. */
  readonly deck: Store<DeckModel>;
  /** Gets the whole deck when its other slides were read. */
  completed: (deck: DeckModel) => void = deck => this.deck.set(deck);
  readonly #stage: SlideStage;
  #document: OpenedDocument;
  #open: OpenDeck;
  #pictures: DeckPictures;
  readonly #drawings: Drawings = new Map();
  /** How slides look while they are edited; shows and pictures keep their colors. */
  #colors: SlideColors = 'color';
  readonly #layouts = new Map<string, Promise<readonly SlideLayout[]>>();
  /** End the subscriptions to what all slides depend on. */
  readonly #stops: readonly (() => void)[];

  static async open(document: OpenedDocument): Promise<DeckSession> {
    let session: DeckSession | undefined;
    const open = await openDeck(document, deck => session?.completed(deck));
    session = new DeckSession(document, open);
    return session;
  }

  /** For a page that only shows the slides: nothing is asked of the main process. */
  static ofShow({ document, deck, media }: ShownDeck): DeckSession {
    return new DeckSession(document, { deck, media, stop() {} });
  }

  /** What such a page needs. */
  shown(): ShownDeck {
    const { bytes: _, ...document } = this.#document;
    return { document, deck: this.deck.state(), media: this.#open.media };
  }

  private constructor(document: OpenedDocument, open: OpenDeck) {
    this.deck = new Store(open.deck);
    this.#document = document;
    this.#open = open;
    this.#pictures = new DeckPictures(open.media);
    this.#stage = new SlideStage({
      measure: pageMeasurer(),
      pictureUri: key => key,
      drawingUri: drawingKey,
      locale: () => region(),
    });
    const drawAnew = () => {
      this.#stage.forget();
      this.#drawings.clear();
      this.deck.set({ ...this.deck.state() });
    };
    this.#stops = [onFontsChanged(drawAnew), settings.subscribe(drawAnew)];
  }

  /**
   * Somebody else changed the file: reads its new deck, and answers what goes over to it. Waits for all slides when the
   * first ones aren't `enough`.
   */
  async reloading(
    document: OpenedDocument,
    enough: (deck: DeckModel) => boolean = () => true,
  ): Promise<() => DeckModel> {
    const whole = Promise.withResolvers<DeckModel>();
    let complete: DeckModel | undefined;
    const open = await openDeck(document, deck => {
      complete = deck;
      whole.resolve(deck);
      if (this.#open === open) this.completed(deck);
    });
    if (!enough(open.deck)) await whole.promise;
    return () => {
      this.#open.stop();
      this.#document = document;
      this.#open = open;
      this.#pictures.close();
      this.#pictures = new DeckPictures(open.media);
      this.#layouts.clear();
      return complete ?? open.deck;
    };
  }

  close(): void {
    this.#open.stop();
    this.#pictures.close();
    for (const stop of this.#stops) stop();
  }

  /** Has the deck's thread apply steps of edits; nothing when it doesn't know those before. */
  async apply(
    kept: number,
    steps: readonly (readonly DeckOperation[])[],
  ): Promise<DeckChange | RefusedStep | undefined> {
    const { docId, revision } = this.#document;
    const sent = new TextEncoder().encode(JSON.stringify(steps));
    const json = await kestro().request(IPC.editDeck, { docId, revision, kept, steps: sent });
    if (!json) return undefined;
    const answer: DeckChange | RefusedStep = JSON.parse(new TextDecoder().decode(json));
    if ('pictures' in answer) this.#pictures.renew(answer.pictures);
    return answer;
  }

  /** How many words, notes, films … there are after the first `kept` steps, by the names that files have for these counts. */
  async counts(kept: number): Promise<Readonly<Partial<Record<string, number>>>> {
    const { docId, revision } = this.#document;
    const json = await kestro().request(IPC.countDeck, { docId, revision, kept });
    return json ? JSON.parse(new TextDecoder().decode(json)) : {};
  }

  async lastSave(): Promise<SaveFacts> {
    const { docId, revision } = this.#document;
    const { modified, ...facts } = await kestro().request(IPC.lastSave, { docId, revision });
    return { ...facts, ...(modified !== undefined && { modified: new Date(modified) }) };
  }

  /** The file of a presentation with nothing but these slides, after the first `kept` steps of edits. */
  copySlides(kept: number, slides: readonly number[]): Promise<Uint8Array | undefined> {
    const { docId, revision } = this.#document;
    return kestro().request(IPC.copySlides, { docId, revision, kept, slides });
  }

  /** How slides are printed and exported. */
  printColors: SlideColors = 'color';
  /** Whoever hid a slide doesn't expect it there. */
  printsHidden = false;

  get colors(): SlideColors {
    return this.#colors;
  }

  set colors(colors: SlideColors) {
    this.#colors = colors;
    this.deck.set({ ...this.deck.state() });
  }

  /** Draws the slide with its pictures, or answers what was drawn before; a promise while pictures load. */
  ready(slide: Slide, colors: SlideColors = 'color'): ReadySlide | Promise<ReadySlide> {
    return this.#drawOnce(slide, 'show', colors);
  }

  /** As `ready`, with the prompts of empty placeholders and diagrams. */
  readyToEdit(slide: Slide): ReadySlide | Promise<ReadySlide> {
    return slide.shapes.some(
      shape => isEmptyPlaceholder(shape) || isPicturePlace(shape) || shape.smartArtPrompt !== undefined,
    )
      ? this.#drawOnce(slide, 'edit', this.#colors)
      : this.ready(slide, this.#colors);
  }

  /** A new slide on this layout, as a gallery shows it. */
  async layoutPreview(layout: SlideLayout): Promise<ReadySlide> {
    const full = layout.lazy ? await this.#layout(layout) : layout;
    const deck = this.deck.state();
    const shapes = full.ownShapes.filter(({ isPlaceholder }) => isPlaceholder);
    const slide: Slide = {
      index: 0,
      partPath: full.partPath,
      layoutId: full.id,
      hidden: false,
      shapes: shapes.map(({ sourceLayer: _, ...shape }) => ({ ...shape, textContent: '', textLines: [] })),
      ...(full.backgroundFill && { backgroundFill: full.backgroundFill }),
    };
    const layouts = deck.layouts.map(each => (each === layout ? full : each));
    return this.#draw(slide, 'edit', { ...deck, layouts });
  }

  /** Where the text of a slide's shape stands. */
  text(slide: Slide, shape: SlideShape): PlacedText {
    return this.#stage.text(this.deck.state(), slide, shape);
  }

  /** The cells of a slide's table; none for another shape. */
  cells(slide: Slide, shape: SlideShape): readonly PlacedCell[] {
    return shape.tableData ? this.#stage.cells(this.deck.state(), slide, shape) : [];
  }

  /** Draws slides of other decks, such as notes, with the pictures of this one. */
  stageFor(colors: SlideColors): NotesStage {
    return {
      draw: (deck, slide) => withColors(this.#stage.draw(deck, slide), colors),
      text: (deck, slide, shape) => this.#stage.text(deck, slide, shape),
    };
  }

  /** The slide as a page that other processes can paint. */
  async page(index: number, colors?: SlideColors): Promise<Scene> {
    const slide = this.deck.state().slides[index];
    if (!slide) throw new RangeError(`The presentation has no slide ${index + 1}`);
    return this.withPictures((await this.ready(slide, colors)).scene);
  }

  /** A scene of this deck with its pictures inside it. */
  withPictures(scene: Scene): Promise<Scene> {
    return this.#pictures.selfContained(scene);
  }

  /** Where players find a film or sound of the deck. */
  clipAddress(part: string): string {
    return `${this.#open.media}${encodeURI(part)}?part`;
  }

  /** A picture as the deck holds it, also a drawing. */
  storedPicture(key: string): Promise<Blob | undefined> {
    return this.#pictures.stored(key);
  }

  /** The markup of a drawing (SVG). */
  drawing(key: string): Promise<string | undefined> {
    return this.#pictures.drawing(key);
  }

  /** A picture of the deck as a text that holds it. */
  pictureData(key: string): Promise<string | undefined> {
    return this.#pictures.dataUri(key);
  }

  #drawOnce(slide: Slide, look: SlideLook, colors: SlideColors): ReadySlide | Promise<ReadySlide> {
    const key = `${look} ${colors}`;
    const drawings = this.#drawings.get(key) ?? new WeakMap<Slide, ReadySlide | Promise<ReadySlide>>();
    this.#drawings.set(key, drawings);
    const known = drawings.get(slide);
    if (known !== undefined) return known;
    const ready = this.#draw(slide, look, this.deck.state(), colors);
    drawings.set(slide, ready);
    if (ready instanceof Promise) {
      ready.then(
        done => drawings.set(slide, done),
        () => drawings.delete(slide),
      );
    }
    return ready;
  }

  /** All layouts of a deck, with their shapes. */
  wholeLayouts({ layouts }: DeckModel): Promise<readonly SlideLayout[]> {
    return Promise.all(layouts.map(layout => (layout.lazy ? this.#layout(layout) : layout)));
  }

  /** Layouts that no slide stood on when the deck was opened are read when somebody looks for them. */
  async #layout(layout: SlideLayout): Promise<SlideLayout> {
    const { masterId, partPath } = layout;
    let reading = this.#layouts.get(masterId);
    if (!reading) {
      const { docId, revision } = this.#document;
      reading = kestro()
        .request(IPC.masterLayouts, { docId, revision, masterId })
        .then((json): readonly SlideLayout[] => JSON.parse(new TextDecoder().decode(json)));
      this.#layouts.set(masterId, reading);
      // Whoever looks for them again may have more luck.
      reading.catch(() => this.#layouts.delete(masterId));
    }
    return (await reading).find(each => each.partPath === partPath) ?? layout;
  }

  #draw(
    slide: Slide,
    look: SlideLook,
    deck: DeckModel,
    colors: SlideColors = 'color',
  ): ReadySlide | Promise<ReadySlide> {
    const drawn = withColors(this.#stage.draw(deck, slide, look), colors);
    const scene = sceneOf(drawn);
    const readyWith = (images: SceneImages): ReadySlide => ({
      slide,
      drawn,
      scene,
      images,
      paint: (context, pixels, visible = { x: 0, y: 0, width: drawn.width, height: drawn.height }) =>
        paintScene(context as PaintContext, scene, pixels, images, visible),
    });
    const images = this.#pictures.decodedImagesOf(scene);
    return images ? readyWith(images) : this.#pictures.imagesOf(scene).then(readyWith);
  }
}
