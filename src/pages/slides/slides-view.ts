// The view of presentations: the slide in front with its notes, and all slides beside it.
import { DocumentOutput } from '#pages/output/document-output.ts';
import { readyFonts } from '#pages/shared/fonts/page-fonts.ts';
import { Store } from '#pages/shared/store.ts';
import type {
  DocumentView,
  DocumentViewFactory,
  DocumentViewState,
  ViewHost,
} from '#pages/workbench/document-view.ts';
import type { OpenedDocument, SavePayload } from '#shared/documents.ts';
import { tr } from '#types/tr.ts';
import { DeckSession } from './deck/deck-session.ts';
import { NotesPane } from './notes.ts';
import { slideCommands, slideRibbon } from './slide-commands.ts';
import { SlideSurface } from './stage/slide-surface.ts';
import { Thumbnails } from './thumbnails.ts';

export const openPresentation: DocumentViewFactory = async (document, host) => {
  const [session] = await Promise.all([DeckSession.open(document), readyFonts()]);
  return new SlidesView(session, document, host);
};

/** Keys that lead to another slide, by how far; the ends of the deck are beyond any number of slides. */
const steps: Readonly<Record<string, number>> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  PageUp: -1,
  ArrowDown: 1,
  ArrowRight: 1,
  PageDown: 1,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

export class SlidesView implements DocumentView {
  readonly surface: SlideSurface;
  readonly output: DocumentOutput;
  readonly #session: DeckSession;
  readonly #host: ViewHost;
  readonly #thumbnails: Thumbnails;
  readonly #notes = new NotesPane();
  readonly #element = document.createElement('div');
  readonly #store: Store<DocumentViewState>;
  readonly #stopDeck: () => void;
  #document: OpenedDocument;
  #current = 0;

  constructor(session: DeckSession, opened: OpenedDocument, host: ViewHost) {
    this.#session = session;
    this.#document = opened;
    this.#host = host;
    this.surface = new SlideSurface({ zoomed: () => this.#changed() });
    this.#thumbnails = new Thumbnails(session, index => {
      this.showSlide(index);
      this.#thumbnails.element.focus();
    });
    this.output = new DocumentOutput({
      document: () => this.#document,
      pages: async () => ({ count: this.count, page: index => session.page(index) }),
      host,
      changed: () => this.#changed(),
    });
    this.#element.className = 'slides-view';
    const middle = document.createElement('div');
    middle.className = 'slide-area';
    const stage = document.createElement('div');
    stage.className = 'slide-stage';
    stage.append(this.surface.element);
    middle.append(stage, this.#notes.element);
    this.#element.append(this.#thumbnails.element, middle);
    this.#element.addEventListener('keydown', event => this.#key(event));
    this.surface.element.tabIndex = 0;
    this.#store = new Store(this.#newState());
    this.#stopDeck = session.deck.subscribe(() => this.showSlide(this.#current));
    this.showSlide(0);
  }

  readonly state = () => this.#store.state();
  readonly subscribe = (changed: () => void) => this.#store.subscribe(changed);

  /** The slide in front, from 0. */
  get current(): number {
    return this.#current;
  }

  get count(): number {
    return this.#session.deck.state().slides.length;
  }

  get showsNotes(): boolean {
    return !this.#notes.element.hidden;
  }

  mount(host: HTMLElement): void {
    host.append(this.#element);
  }

  focus(): void {
    this.#thumbnails.element.focus();
  }

  shown(): void {}

  setZoom(zoom: number): void {
    this.surface.setZoom(zoom);
    this.#changed();
  }

  fit(): void {
    this.surface.fit();
    this.#changed();
  }

  toggleNotes(): void {
    this.#notes.element.hidden = this.showsNotes;
    this.#changed();
  }

  /** The nearest slide that there is. */
  showSlide(index: number): void {
    const { slides } = this.#session.deck.state();
    this.#current = Math.max(0, Math.min(index, slides.length - 1));
    const slide = slides[this.#current];
    this.#thumbnails.show(this.#current);
    this.#notes.show(slide?.notes);
    this.#changed();
    if (!slide || slide.stub) return;
    this.#session.ready(slide).then(
      ready => {
        // The person may have gone on meanwhile.
        if (this.#session.deck.state().slides[this.#current] === slide) this.surface.show(ready);
      },
      error => this.#host.showError(error),
    );
  }

  async save(): Promise<SavePayload> {
    return { editGeneration: 0 };
  }

  saved(_generation: number, document: OpenedDocument): void {
    this.#document = document;
  }

  async reloaded(document: OpenedDocument): Promise<void> {
    this.#document = document;
    await this.#session.reload(document);
  }

  close(): void {
    this.#stopDeck();
    this.#session.close();
    this.#thumbnails.remove();
    this.surface.remove();
    this.#element.remove();
  }

  #key(event: KeyboardEvent): void {
    const step = steps[event.key];
    if (step === undefined || event.ctrlKey || event.metaKey || event.altKey) return;
    if (this.#notes.element.contains(event.target as Node)) return;
    event.preventDefault();
    this.showSlide(this.#current + step);
  }

  #changed(): void {
    // The surface tells its first zoom while this view is still being made.
    this.#store?.set(this.#newState());
  }

  #newState(): DocumentViewState {
    const { dialog } = this.output;
    const place = { number: this.#current + 1, count: this.count };
    return {
      commands: slideCommands(this),
      ribbon: slideRibbon,
      status: [
        { id: 'slide', text: this.count ? tr('Slide {number} of {count}', place) : tr('No slides') },
        { id: 'notes', text: tr('Notes'), command: 'view.notes' },
      ],
      zoom: this.surface.zoom,
      editGeneration: 0,
      unsaved: false,
      panes: [],
      ...(dialog && { dialog }),
    };
  }
}
