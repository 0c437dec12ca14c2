// The editor of presentations: the slide in front with its notes, and all slides beside it.
import type { ComponentType } from 'react';
import { DocumentOutput } from '#pages/output/document-output.ts';
import { pageMeasurer, readyFonts } from '#pages/shared/fonts/page-fonts.ts';
import { Store } from '#pages/shared/store.ts';
import { Caret } from '#pages/shared/surface/caret.ts';
import { TextInput } from '#pages/shared/surface/text-input.ts';
import type {
  DocumentView,
  DocumentViewFactory,
  DocumentViewState,
  ViewHost,
} from '#pages/workbench/document-view.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import type { OpenedDocument, SavePayload } from '#shared/documents.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { caretAt as caretOfText } from '#viewer/text/places/text-places.ts';
import { DeckEditor, type EditOptions } from './deck/deck-editor.ts';
import { DeckSession, type ReadySlide } from './deck/deck-session.ts';
import { NotesPane } from './notes.ts';
import { ShapeDrawing } from './shapes/drawing.ts';
import { SlidePointer } from './shapes/pointer.ts';
import { nothing, type SlideSelection, selectedShapes, withMembers } from './shapes/selection.ts';
import { pressShapeKey } from './shapes/shape-keys.ts';
import { ShapeMoves } from './shapes/shape-moves.ts';
import { slideCommands, slideRibbon } from './slide-commands.ts';
import { paintMarks } from './stage/slide-marks.ts';
import { SlideSurface } from './stage/slide-surface.ts';
import { Thumbnails } from './thumbnails.ts';
import { TextKeys } from './typing/text-keys.ts';
import { isCaret, wholeText } from './typing/text-range.ts';
import { linesOf, TextTyping } from './typing/text-typing.ts';

export const openPresentation: DocumentViewFactory = async (document, host) => {
  const [session] = await Promise.all([DeckSession.open(document), readyFonts()]);
  return new SlidesView(session, document, host);
};

/** Where a person is in the deck. */
interface Place {
  readonly slide: number;
  readonly selection: SlideSelection;
}

export interface ViewEdit extends EditOptions {
  /** What is selected afterwards. */
  readonly select?: SlideSelection;
}

const unitsPerPoint = 96 / 72;

export class SlidesView implements DocumentView {
  readonly session: DeckSession;
  readonly host: ViewHost;
  readonly surface: SlideSurface;
  readonly output: DocumentOutput;
  readonly typing = new TextTyping(this);
  readonly drawing = new ShapeDrawing(this);
  readonly input: TextInput;
  readonly moves: ShapeMoves;
  /** The member of a group that a click selects, unless the pointer moves on. */
  memberAfterClick: number | undefined;
  readonly #keys = new TextKeys(this);
  readonly #caret: Caret;
  readonly #thumbnails: Thumbnails;
  readonly #notes = new NotesPane();
  readonly #element = document.createElement('div');
  readonly #store = new Store<DocumentViewState>(emptyState);
  readonly #stopDeck: () => void;
  #editor: DeckEditor<Place>;
  #document: OpenedDocument;
  #current = 0;
  #selection: SlideSelection = nothing;
  #preview: { readonly slide: Slide; readonly live: ReadonlySet<number> } | undefined;
  #box: Box | undefined;
  #dialog: ComponentType | undefined;
  #telling: ReturnType<typeof setTimeout> | undefined;
  readonly #handedOver = new Map<number, object>();

  constructor(session: DeckSession, opened: OpenedDocument, host: ViewHost) {
    this.session = session;
    this.#document = opened;
    this.host = host;
    this.#editor = this.#newEditor(session.deck.state());
    session.completed = deck => this.#editor.complete(deck);
    this.surface = new SlideSurface({
      placed: () => this.#placed(),
      marks: (context, unit) => this.#paintMarks(context, unit),
    });
    this.input = new TextInput(tr('Slide'), {
      insert: text => this.#insert(text),
      compose: text => this.typing.compose(text),
      key: event => this.#key(event),
      clipboard: event => event.preventDefault(),
      focused: () => this.#showCaret(),
    });
    this.#caret = new Caret(this.surface.canvas, this.input.element);
    this.moves = new ShapeMoves(this);
    new SlidePointer(this);
    this.#thumbnails = new Thumbnails(session, index => {
      this.showSlide(index);
      this.#thumbnails.element.focus();
    });
    this.output = new DocumentOutput({
      document: () => this.#document,
      pages: async () => ({ count: this.count, page: index => session.page(index) }),
      host,
      changed: () => this.changed(),
    });
    this.#build();
    this.#stopDeck = session.deck.subscribe(() => this.#deckChanged());
    this.showSlide(0);
    this.tell();
  }

  readonly state = () => this.#store.state();
  readonly subscribe = (changed: () => void) => this.#store.subscribe(changed);

  get deck(): DeckModel {
    return this.session.deck.state();
  }

  get editor(): DeckEditor<Place> {
    return this.#editor;
  }

  /** The slide in front, from 0. */
  get current(): number {
    return this.#current;
  }

  get slide(): Slide | undefined {
    return this.deck.slides[this.#current];
  }

  get count(): number {
    return this.deck.slides.length;
  }

  get selection(): SlideSelection {
    return this.#selection;
  }

  get selected(): readonly SlideShape[] {
    return selectedShapes(this.slide, this.#selection);
  }

  get readOnly(): boolean {
    return this.#document.readOnly === true;
  }

  get showsNotes(): boolean {
    return !this.#notes.element.hidden;
  }

  mount(host: HTMLElement): void {
    host.append(this.#element);
  }

  focus(): void {
    this.input.focus();
  }

  shown(): void {}

  setZoom(zoom: number): void {
    this.surface.setZoom(zoom);
    this.changed();
  }

  fit(): void {
    this.surface.fit();
    this.changed();
  }

  toggleNotes(): void {
    this.#notes.element.hidden = this.showsNotes;
    this.changed();
  }

  /** The nearest slide that there is. */
  showSlide(index: number, selection: SlideSelection = nothing): void {
    const next = Math.max(0, Math.min(index, this.count - 1));
    if (next !== this.#current) this.#editor.endStep();
    this.#current = next;
    this.#selection = selection;
    this.#deckChanged();
  }

  select(selection: SlideSelection): void {
    this.#selection = selection;
    this.typing.forgetLook();
    this.#repaint();
    this.#showCaret(true);
    this.moves.show();
    this.changed();
  }

  /** Opens the text of a shape with all of it selected. */
  openText(shape: SlideShape): void {
    this.select({ shapes: [shape.id], text: wholeText(linesOf(shape)) });
  }

  /** Edits the deck as an undo step with this name; settles when the deck's thread has done it. */
  async edit(name: string, operations: readonly DeckOperation[], options: ViewEdit = {}): Promise<void> {
    if (this.readOnly) {
      this.host.notify(tr('This file can’t be changed. Save a copy to edit it.'));
      return;
    }
    if (operations.length === 0) return;
    const { select, ...rest } = options;
    if (select) this.#selection = select;
    await this.#editor.edit(name, operations, rest);
  }

  undo(): void {
    this.input.finish();
    this.#goTo(this.#editor.undo());
  }

  redo(): void {
    this.#goTo(this.#editor.redo());
  }

  /** The deck with this slide in the place of the one that it comes from. */
  withSlide(slide: Slide): DeckModel {
    return { ...this.deck, slides: this.deck.slides.with(slide.index, slide) };
  }

  /** Inserts a shape on the slide in front and selects it. */
  async insertShape(name: string, shape: ShapeInsert, opensText = false): Promise<void> {
    const { slide } = this;
    if (!slide) return;
    const { index: slideIndex, partPath, shapes: before } = slide;
    await this.edit(name, [{ type: 'shape.insert', slideIndex, shape }]);
    const shapes = this.slide?.partPath === partPath ? this.slide.shapes : [];
    const made = shapes.find(
      each => each.parentGroupId === undefined && !before.some(({ id }) => id === each.id),
    );
    if (made && opensText) this.openText(made);
    else if (made) this.select({ shapes: [made.id] });
  }

  /** Shows the slide in front as it would be; nothing shows it as it is. */
  preview(slide: Slide | undefined, live: ReadonlySet<number> = new Set()): void {
    this.#preview = slide && { slide, live };
    this.#repaint();
  }

  /** Draws a box over the slide while the pointer pulls it up. */
  showBox(box: Box | undefined): void {
    this.#box = box;
    this.surface.canvas.repaint();
  }

  /** The pointer was let go after a press on a shape. */
  pointerReleased(): void {
    const member = this.memberAfterClick;
    this.memberAfterClick = undefined;
    if (member !== undefined) this.select({ shapes: [member] });
  }

  run(command: string): void {
    const found = this.state().commands.get(command);
    if (found?.enabled) void found.run();
  }

  openDialog(dialog: ComponentType | undefined): void {
    this.#dialog = dialog;
    this.tell();
    if (!dialog) this.focus();
  }

  async save(): Promise<SavePayload> {
    this.input.finish();
    this.#editor.endStep();
    const editGeneration = this.#editor.generation;
    this.#handedOver.set(editGeneration, this.#editor.state);
    return { editGeneration, operations: this.#editor.operations() };
  }

  saved(editGeneration: number, document: OpenedDocument): void {
    this.#document = document;
    const state = this.#handedOver.get(editGeneration);
    if (state) this.#editor.saved(state);
    this.#handedOver.clear();
    this.changed();
  }

  async reloaded(document: OpenedDocument): Promise<void> {
    this.#document = document;
    const deck = await this.session.reload(document);
    this.#editor = this.#newEditor(deck);
    this.#selection = nothing;
    this.session.deck.set(deck);
  }

  close(): void {
    clearTimeout(this.#telling);
    this.#stopDeck();
    this.session.close();
    this.#thumbnails.remove();
    this.surface.remove();
    this.#element.remove();
  }

  /** The frame is told after the slide is painted: typing never waits for the ribbon. */
  readonly changed = (): void => {
    this.#telling ??= setTimeout(() => this.tell(), 30);
  };

  tell(): void {
    clearTimeout(this.#telling);
    this.#telling = undefined;
    const dialog = this.output.dialog ?? this.#dialog;
    const place = { number: this.#current + 1, count: this.count };
    this.#store.set({
      commands: slideCommands(this),
      ribbon: slideRibbon,
      status: [
        { id: 'slide', text: this.count ? tr('Slide {number} of {count}', place) : tr('No slides') },
        { id: 'notes', text: tr('Notes'), command: 'view.notes' },
      ],
      zoom: this.surface.zoom,
      editGeneration: this.#editor.generation,
      unsaved: this.#editor.isUnsaved,
      panes: [],
      ...(dialog && { dialog }),
    });
  }

  #newEditor(deck: DeckModel): DeckEditor<Place> {
    return new DeckEditor<Place>(deck, {
      show: next => this.session.deck.set(next),
      apply: (kept, steps) => this.session.apply(kept, steps),
      failed: error => void this.host.showError(error),
      place: () => ({ slide: this.#current, selection: this.#selection }),
    });
  }

  #build(): void {
    this.#element.className = 'slides-view';
    const middle = document.createElement('div');
    middle.className = 'slide-area';
    const stage = document.createElement('div');
    stage.className = 'slide-stage';
    stage.append(this.surface.element);
    middle.append(stage, this.#notes.element);
    this.#element.append(this.#thumbnails.element, middle);
  }

  #goTo(place: Place | undefined): void {
    if (place) this.showSlide(place.slide, place.selection);
  }

  #deckChanged(): void {
    this.#current = Math.max(0, Math.min(this.#current, this.count - 1));
    this.#thumbnails.show(this.#current);
    this.#notes.show(this.slide?.notes);
    this.#repaint();
    this.#showCaret(true);
    this.moves.show();
    this.changed();
  }

  /** Shows the slide at once where it can; pictures that still load are waited for. */
  #repaint(): void {
    const { slide } = this;
    if (!slide || slide.stub) return;
    const shown = this.#preview?.slide ?? slide;
    const live =
      this.#preview?.live ?? withMembers(slide, this.#selection.text ? this.#selection.shapes : []);
    const ready = this.session.readyToEdit(shown);
    if (!(ready instanceof Promise)) {
      this.surface.show(ready, live);
      return;
    }
    const showLater = (done: ReadySlide) => {
      // The person may have gone on meanwhile.
      if ((this.#preview?.slide ?? this.slide) === shown) this.surface.show(done, live);
    };
    ready.then(showLater, error => this.host.showError(error));
  }

  #paintMarks(context: CanvasRenderingContext2D, unit: number): void {
    const text = this.typing.open;
    const selected = selectedShapes(this.#preview?.slide ?? this.slide, this.#selection);
    paintMarks(context, { selected, text, guides: this.moves.guides, box: this.#box }, unit);
  }

  #placed(): void {
    // The surface tells its first place while this view is still being made.
    if (!this.moves) return;
    this.moves.show();
    this.#showCaret();
    this.changed();
  }

  #showCaret(reveals = false): void {
    const open = this.typing.open;
    const caret = open && caretOfText(open.placed.layout, open.range.focus, pageMeasurer());
    if (!open || !caret) {
      this.#caret.hide();
      return;
    }
    const onSlide = ([x, y]: readonly [number, number]) => {
      const [across, down] = mapPoint(open.placed.place, x, y);
      return this.surface.fromSlide({ x: across * unitsPerPoint, y: down * unitsPerPoint });
    };
    const [top, foot] = [onSlide(caret.top), onSlide(caret.foot)];
    const height = Math.hypot(foot.x - top.x, foot.y - top.y);
    const box = { ...top, width: 0, height };
    if (reveals) this.surface.canvas.reveal(box);
    const turn = (Math.atan2(top.x - foot.x, foot.y - top.y) * 180) / Math.PI;
    this.#caret.show(box, { turn: Math.abs(turn) < 0.1 ? 0 : turn });
    if (!isCaret(open.range) || document.activeElement !== this.input.element) this.#caret.hide();
  }

  /** Typing with a selected shape writes its text anew. */
  #insert(text: string): void {
    const [shape] = this.selected;
    if (!this.#selection.text) {
      if (!shape?.textEditable || this.selected.length > 1) return;
      this.openText(shape);
    }
    this.typing.insert(text);
  }

  #key(event: KeyboardEvent): boolean {
    const open = this.typing.open;
    return open ? this.#keys.press(event, open) : pressShapeKey(this, event);
  }
}

const emptyState: DocumentViewState = {
  commands: new Map(),
  ribbon: [],
  status: [],
  editGeneration: 0,
  unsaved: false,
  panes: [],
};
