// The editor of presentations: the slide in front with its notes, and all slides beside it.

import { createElement } from 'react';
import { toBase64 } from '#core/bytes/base64.ts';
import { ChartEditor } from '#pages/charts/chart-editor.ts';
import { DocumentOutput } from '#pages/output/document-output.ts';
import type { PictureSource } from '#pages/output/pictures/pages-as-pictures.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import { DiagramDesk } from '#pages/shared/diagrams/diagram-desk.ts';
import type { DocumentView, DocumentViewFactory, ViewHost } from '#pages/shared/document-view.ts';
import { EditorFrame, type EditorState } from '#pages/shared/editor/editor-frame.ts';
import { paneHasKeyboard } from '#pages/shared/editor/pane-keyboard.ts';
import { opensReadOnly } from '#pages/shared/editor/read-only.ts';
import { SidePanes } from '#pages/shared/editor/side-panes.ts';
import { isTypedElsewhere } from '#pages/shared/editor/typed-elsewhere.ts';
import { readyFonts, readyLetters } from '#pages/shared/fonts/page-fonts.ts';
import { LinkDesk } from '#pages/shared/links/link-desk.ts';
import { openPopupGallery } from '#pages/shared/popups/popup-gallery.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { lengthUnit } from '#pages/shared/settings/lengths.ts';
import { readySettings } from '#pages/shared/settings/settings.ts';
import { holdLatePresses } from '#pages/shared/surface/late-presses.ts';
import { TextInput } from '#pages/shared/surface/text-input.ts';
import { readsOtherFiles, slideLinks } from '#pages/slides/shapes/slide-links.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { type DeckOperation, stepName } from '#pptx/edit/batch/operation-kinds.ts';
import type { TableCellBorder } from '#pptx/edit/tables/cell-style.ts';
import type { DeckPlace, DocumentPlace } from '#shared/documents/document-place.ts';
import type { OpenedDocument, SavePayload, SteppedDocument } from '#shared/documents/documents.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { takeDroppedFiles } from './clipboard/dropped-files.ts';
import { SlideClips } from './clipboard/slide-clips.ts';
import { SlideFind } from './commands/slide-find.ts';
import { openSlideMenu } from './commands/slide-menu.ts';
import { SlideComments } from './comments/slide-comments.ts';
import { stepsTakenOut, unreadableParts } from './deck/damage-notices.ts';
import { DeckEditor } from './deck/deck-editor.ts';
import { deckPlace } from './deck/deck-place.ts';
import { DeckSaves } from './deck/deck-saves.ts';
import { DeckSession } from './deck/deck-session.ts';
import { placeAgain, slideAgain } from './deck/kept-place.ts';
import { takeUpLastView } from './deck/last-view.ts';
import { PrintSettings } from './deck/print-settings.tsx';
import { repeatedEdit } from './deck/repeated-edit.ts';
import { printedSlides, slideLayouts, slidePictures } from './deck/slide-pages.ts';
import { SlideEquations } from './equations/slide-equations.ts';
import { gridSettings } from './grid/grid-settings.ts';
import { Cropping } from './handles/cropping.ts';
import { ShapeHandles } from './handles/shape-handles.ts';
import { Pens } from './ink/pens.ts';
import { MasterMode } from './masters/master-mode.ts';
import { LayoutPictures } from './panes/layout-pictures.ts';
import { NotesPane } from './panes/notes.ts';
import type { SectionHeaders } from './panes/section-headers.ts';
import { slidePanes } from './panes/slide-panes.tsx';
import { thumbnailHandlers } from './panes/thumbnail-handlers.ts';
import { Thumbnails } from './panes/thumbnails.ts';
import { writeNotes } from './panes/write-notes.ts';
import { ShapeDrawing } from './shapes/drawing.ts';
import { SlidePointer } from './shapes/pointer/pointer.ts';
import {
  innerShape,
  nothing,
  type SlideSelection,
  selectedShapes,
  settledSelection,
} from './shapes/selection.ts';
import { ShapeMoves } from './shapes/shape-moves.ts';
import { SlideCharts } from './shapes/slide-charts.ts';
import { SlideDiagrams } from './shapes/slide-diagrams.ts';
import { SlideObjects } from './shapes/slide-objects.ts';
import type { Place, ViewEdit } from './slide-editor.ts';
import type { SlideTools } from './slide-tools.ts';
import { SpellingLines } from './spelling/spelling-lines.ts';
import { FrontSlide } from './stage/front-slide.ts';
import { SlideCaret } from './stage/slide-caret.ts';
import { SlideOverlays } from './stage/slide-overlays.ts';
import { SlideSurface } from './stage/slide-surface.ts';
import { turnSlidesByWheel } from './stage/turn-slides.ts';
import { dropEmptyBox } from './typing/empty-text-box.ts';
import { FormatPainter } from './typing/format-painter.ts';
import { SlideKeys } from './typing/slide-keys.ts';
import { wholeText } from './typing/text-range.ts';
import { fitsTexts, linesOf, type TextTarget } from './typing/text-target.ts';
import { TextTyping } from './typing/text-typing.ts';
import { viewState } from './view-state.ts';
import { takeWorksheet, workbookNamed } from './worksheets/held-worksheets.ts';

export const openPresentation: DocumentViewFactory = async (document, host) => {
  // The session, the fonts and the settings don't need each other, so they are awaited together;
  // the view is made when all of them are there.
  const [session] = await Promise.all([DeckSession.open(document), readyFonts(), readySettings()]);
  // Of a long presentation, only the first slides were read so far.
  await readyLetters([JSON.stringify(session.deck.state().slides)]);
  // A document that is read-only anyway isn't asked about. Otherwise the person is asked where the
  // deck recommends it, and a "no" passes the document on unchanged.
  const asks = !document.readOnly && session.deck.state().readOnlyRecommended === true;
  const readOnly = asks && (await opensReadOnly(document.name, host));
  return new SlidesView(session, readOnly ? { ...document, readOnly } : document, host);
};

/** The frame is told after the slide is painted. */
const newsAfterMs = 30;

/** Each save applies edits anew to the opened file, and has to make the very same things. */
const seeded = (operations: readonly DeckOperation[]): readonly DeckOperation[] =>
  operations.map(operation => ({ ...operation, seed: crypto.randomUUID() }));

/**
 * Binds the rooms of the editor together and owns what they share: the deck editor, the slide in
 * front, the chosen slides and the selection. Changes go through edit() to the DeckEditor, which
 * hands each new deck to session.deck; the subscription there calls #deckChanged, which brings
 * indexes and selection in line and refreshes thumbnails, notes, stage and caret. The editor holds
 * the presentation itself, while session.deck holds what is shown, which may be the masters.
 * Moving between slides ends in #deckChanged as well.
 */
export class SlidesView extends EditorFrame implements DocumentView, SlideTools {
  readonly session: DeckSession;
  readonly surface: SlideSurface;
  readonly output: DocumentOutput;
  readonly pictures: PictureSource;
  /**
   * Fields like this one are set before the body of the constructor runs. Their rooms get a view
   * that has no session, surface, input or editor yet, so they must not read these while they are
   * being made.
   */
  readonly typing = new TextTyping(this);
  readonly equations = new SlideEquations(this);
  readonly painter = new FormatPainter(this);
  readonly drawing = new ShapeDrawing(this);
  readonly pens = new Pens(this);
  readonly clips = new SlideClips(this);
  readonly find = new SlideFind(this);
  readonly objects = new SlideObjects(this);
  /** The same, with the elements of a selected chart. */
  readonly charts = new ChartEditor(new SlideCharts(this));
  readonly diagrams = new DiagramDesk(new SlideDiagrams(this), () => this.tellFrameSoon());
  readonly commentEditor = new SlideComments(this);
  readonly links = new LinkDesk(slideLinks(this), this.host);
  /**
   * Has to stand below commentEditor, which it takes at once.
   */
  readonly comments = new CommentDesk(
    this.commentEditor,
    isNew => this.followComment(isNew),
    () => this.tellFrameSoon(),
  );
  readonly panes = new SidePanes(slidePanes(this), () => this.tellFrameSoon());
  readonly keys = new SlideKeys(this);
  readonly input: TextInput;
  readonly pointer: SlidePointer;
  readonly moves: ShapeMoves;
  readonly front = new FrontSlide(this);
  readonly spelling = new SpellingLines(this);
  readonly shapeHandles: ShapeHandles;
  readonly cropping: Cropping;
  /** What the next lines of cells are drawn with. */
  #pen: TableCellBorder = { color: 'theme:dk1', widthPt: 1 };
  /** The section whose menu was opened, until slides are chosen. */
  pointedSection: number | undefined;
  readonly #caret: SlideCaret;
  readonly overlays: SlideOverlays;
  readonly #thumbnails: Thumbnails;
  readonly #layouts: LayoutPictures;
  readonly notes = new NotesPane({
    write: (notes, isCorrected) => writeNotes(this, notes, isCorrected),
    // What was typed on the slide before is for the text that is still open there.
    entered: () => void this.keys.behindTyped(() => this.notes.hasFocus && this.#leaveSlide()),
    moved: () => this.tellFrameSoon(),
  });
  readonly #element = document.createElement('div');
  readonly #masters = new MasterMode();
  /** Ends what this view listens to. */
  readonly #stops: readonly (() => void)[];
  readonly #saves = new DeckSaves(this);
  /**
   * Not readonly, because reloading() closes it and puts a new one in its place. Rooms should ask
   * the view for it each time and not keep it.
   */
  #editor: DeckEditor<Place>;
  #current = 0;
  /** Stays as it is while a person is in the ribbon or a menu. */
  #isInThumbnails = false;
  /**
   * Indexes in the deck that is shown. #deckChanged keeps the slide in front among them; in an
   * empty deck this is still [0].
   */
  #slides: readonly number[] = [0];
  #selection: SlideSelection = nothing;

  constructor(session: DeckSession, opened: OpenedDocument, host: ViewHost) {
    super(opened, host, { pauseMs: newsAfterMs });
    this.session = session;
    this.#editor = this.#newEditor(session.deck.state());
    // Remembered, so that a deck that is read completely later brings a second notice only where
    // it says something else.
    const told = unreadableParts(session.deck.state());
    this.#notify(told);
    session.completed = deck => {
      this.#editor.complete(deck);
      const whole = unreadableParts(deck);
      if (whole !== told) this.#notify(whole);
    };
    this.surface = new SlideSurface({
      placed: () => this.#placed(),
      marks: (context, unit) => this.front.paintMarks(context, unit),
    });
    // What is typed goes through the keys, also text that is still being composed: it has to come
    // behind letters that wait for an insertion.
    this.input = new TextInput(tr('Slide'), {
      insert: text => this.keys.insert(text),
      compose: text => this.keys.inTurn(() => this.typing.compose(text)),
      key: event => this.#key(event),
      clipboard: event => this.clips.event(event),
      focused: has => {
        // Gaining the focus says that keys are for the slide; losing it says nothing about where
        // they go, so the flag stays. The caret is shown anew either way.
        if (has) this.isInThumbnails = false;
        this.#caret.show(this);
      },
    });
    // Takes the surface and the input directly, so both have to be there before.
    this.#caret = new SlideCaret(this.surface, this.input);
    this.overlays = new SlideOverlays(this);
    this.shapeHandles = new ShapeHandles(this);
    this.cropping = new Cropping(this);
    this.moves = new ShapeMoves(this);
    this.pointer = new SlidePointer(this);
    turnSlidesByWheel(this);
    takeDroppedFiles(this);
    this.#layouts = new LayoutPictures(session, () => this.tellFrameSoon());
    this.#thumbnails = new Thumbnails(session, thumbnailHandlers(this));
    // A function rather than the document itself, because saved() and reloading() put another one
    // in its place, and pictures and output have to see that one.
    const document = () => this.opened;
    this.pictures = slidePictures(session, { document, current: () => this.current, host });
    this.output = new DocumentOutput({
      document,
      pages: async layout => printedSlides(session, layout),
      layouts: slideLayouts,
      settings: ({ changed }) => createElement(PrintSettings, { session, changed }),
      host,
      changed: () => this.tellFrameSoon(),
    });
    this.#build();
    // A new grid or unit of length changes no slide, so the deck's subscription wouldn't notice;
    // the stage and the frame are refreshed from here.
    const remeasure = () => {
      this.front.repaint();
      this.tellFrameSoon();
    };
    this.#stops = [
      session.deck.subscribe(() => this.#deckChanged()),
      gridSettings.subscribe(remeasure),
      lengthUnit.subscribe(remeasure),
    ];
    // Comes after all else is made: it leads to #deckChanged, which works with the thumbnails, the
    // notes, the caret and the moves. The last view is taken up afterwards, or this first slide
    // would replace it.
    this.showSlide(0);
    takeUpLastView(this);
    this.tellFrame();
    // Opening doesn't wait for the links; where they fail, the error is shown and the presentation
    // stays open.
    this.links.updateOpened().catch(error => host.showError(error));
  }

  /**
   * The deck as it is shown. While masters are on, its slides are the masters and layouts, so use
   * #editor.deck where the presentation itself is meant.
   */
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

  /**
   * Undefined when the deck has no slides, as #current is 0 then too.
   */
  get slide(): Slide | undefined {
    return this.deck.slides[this.#current];
  }

  get count(): number {
    return this.deck.slides.length;
  }

  /** Where a slide show begins. */
  get firstShown(): number {
    // Where all slides are hidden, findIndex gives -1, and the show begins with the first slide
    // all the same.
    return Math.max(
      0,
      this.deck.slides.findIndex(slide => !slide.hidden),
    );
  }

  /** The slides that are chosen beside the one in front, in their order. */
  get slideSelection(): readonly number[] {
    return this.#slides;
  }

  /** Whether keys and the clipboard are about slides rather than what is on them. */
  get isInThumbnails(): boolean {
    return this.#isInThumbnails;
  }

  set isInThumbnails(on: boolean) {
    // The input sets this on each focus, so the frame is told just of real changes.
    if (on === this.#isInThumbnails) return;
    this.#isInThumbnails = on;
    this.tellFrameSoon();
  }

  get selection(): SlideSelection {
    return this.#selection;
  }

  get selected(): readonly SlideShape[] {
    return selectedShapes(this.slide, this.#selection);
  }

  get showsNotes(): boolean {
    return !this.notes.element.hidden;
  }

  get pen(): TableCellBorder {
    return this.#pen;
  }

  setPen(pen: TableCellBorder): void {
    this.#pen = pen;
    this.tellFrameSoon();
  }

  get sections(): SectionHeaders {
    return this.#thumbnails.sections;
  }

  /** Whether masters and layouts stand in the place of the slides. */
  get showsMasters(): boolean {
    return this.#masters.isOn;
  }

  get showsSorter(): boolean {
    return this.#thumbnails.isSorter;
  }

  get sorterZoom(): number {
    return this.#thumbnails.zoom;
  }

  mount(host: HTMLElement): void {
    host.append(this.#element);
  }

  focus(): void {
    // Thumbnails take the keys while they are what a person works with. Notes that have the
    // keyboard keep it; otherwise it goes to the slide.
    if (this.showsSorter || this.#isInThumbnails) this.#thumbnails.element.focus();
    else if (!this.notes.hasFocus) this.input.focus();
  }

  /** Who writes notes changes nothing on the slide by the ribbon. */
  #leaveSlide(): void {
    this.isInThumbnails = false;
    // select() repaints and tells the frame, which is needless when nothing is selected.
    if (this.selected.length > 0) this.select(nothing);
  }

  /** Keys go to the slide in front from now on. */
  focusSlide(): void {
    this.input.focus();
  }

  shown(): void {}

  setZoom(zoom: number): void {
    // In the sorter the pictures have a zoom of their own, and that of the slide is left as it
    // was.
    if (this.showsSorter) this.#thumbnails.zoom = zoom;
    else this.surface.setZoom(zoom);
    this.tellFrameSoon();
  }

  fit(): void {
    this.surface.fit();
    this.tellFrameSoon();
  }

  toggleNotes(): void {
    // showsNotes is the opposite of hidden, so setting one to the other turns the pane on or off.
    this.notes.element.hidden = this.showsNotes;
    this.tellFrameSoon();
  }

  showSorter(on: boolean): void {
    if (on === this.showsSorter) return;
    this.#element.toggleAttribute('data-sorter', on);
    this.#thumbnails.isSorter = on;
    // Has to follow the change of isSorter, because focus() decides by it whether the thumbnails
    // get the keyboard.
    this.focus();
    this.tellFrameSoon();
  }

  /** Shows masters and layouts, beginning with the one of the slide in front; or the slides again. */
  async showMasters(on: boolean): Promise<void> {
    if (on === this.#masters.isOn) return;
    this.input.finish();
    this.showSorter(false);
    // Read before the switch: afterwards this.slide comes from the other deck.
    const { layoutId } = this.slide ?? {};
    if (on) {
      // The editor's deck is read again after the wait, so what was edited in the meantime isn't
      // lost when the layouts are put in.
      const layouts = await this.session.wholeLayouts(this.#editor.deck);
      this.#editor.complete({ ...this.#editor.deck, layouts });
      // Indexes among the masters mean nothing among the slides, so the way back needs the index
      // from before.
      this.#masters.slideBefore = this.#current;
    }
    this.#switchTo(on);
    // Searched after the switch, when the slides are masters and layouts. If none has this
    // layoutId, -1 becomes 0 and the first is shown.
    const layout = this.deck.slides.findIndex(slide => slide.layoutId === layoutId);
    this.showSlide(on ? Math.max(0, layout) : this.#masters.slideBefore);
  }

  /**
   * Swaps the deck that is shown while #current still counts in the one before. #deckChanged
   * merely brings it into range, so callers have to follow with showSlide() to reach the right
   * place.
   */
  #switchTo(masters: boolean): void {
    this.#masters.isOn = masters;
    this.forgetRepeated();
    this.#element.toggleAttribute('data-masters', masters);
    this.session.deck.set(this.#masters.shown(this.#editor.deck));
  }

  /** The nearest slide that there is. */
  showSlide(index: number, selection: SlideSelection = nothing): void {
    // Of 5 slides, 9 leads to index 4 and -2 to 0. In an empty deck count - 1 is -1, and the outer
    // max still gives 0.
    const next = Math.max(0, Math.min(index, this.count - 1));
    this.selectSlides([next], next, selection);
  }

  selectSlides(slides: readonly number[], front: number, selection: SlideSelection = nothing): void {
    // Edits on another slide shouldn't join the undo step that is open for this one.
    if (front !== this.#current) this.#editor.endStep();
    this.pointedSection = undefined;
    // Indexes and selection are taken unchecked here; #deckChanged brings them in line with the
    // deck. The diagram's item is chosen after that, when the selection is settled.
    this.#slides = slides;
    this.#current = front;
    this.#selection = selection;
    this.#followSelection();
    this.#deckChanged();
    this.#chooseItem();
  }

  /**
   * Changes the selection on the slide in front. The text that was open is noted first, because
   * the new selection may open another; whether its box is empty and has to go is looked at last,
   * when everything shows the new selection.
   */
  select(selection: SlideSelection): void {
    const { open } = this.typing;
    // Settled against the slide, so that the rest of this method works with what is really there.
    this.#selection = settledSelection(this.slide, selection);
    this.#followSelection();
    this.#chooseItem();
    this.typing.forgetLook();
    this.front.repaint();
    this.#caret.show(this, true);
    this.moves.show();
    this.tellFrameSoon();
    if (open) dropEmptyBox(this, open);
  }

  keepKeysFor(work: Promise<unknown>): Promise<void> {
    return this.keys.waitFor(work);
  }

  inTurn(work: () => void): void {
    this.keys.inTurn(work);
  }

  /**
   * Gives undefined where no letters wait, so that the caller can go on at once, within the same
   * event. Otherwise the work is done in its turn and the promise settles after it.
   */
  behindTyped(work: () => void): Promise<void> | undefined {
    if (!this.keys.isLate) return undefined;
    // The frame tells what a key means.
    this.keys.inTurn(() => this.tellFrame());
    // The keys may answer with a plain value or a promise; callers get a promise in both cases.
    return Promise.resolve(this.keys.behindTyped(work));
  }

  /** Opens the text of a shape or cell with all of it selected. */
  openText({ shape, cell }: TextTarget): void {
    // What was inserted may come late: who writes notes by then stays there.
    if (!isTypedElsewhere(this.input.element)) this.focusSlide();
    // `cell` is left out for a plain shape rather than set to undefined. The range spans all
    // lines, so the next letter replaces the whole text.
    this.select({
      shapes: [shape.id],
      ...(cell && { cell }),
      text: wholeText(linesOf({ shape, cell })),
    });
  }

  /** Edits the deck as an undo step; settles when the deck's thread has done it. */
  async edit(operations: readonly DeckOperation[], options: ViewEdit = {}): Promise<void> {
    // Read-only documents and empty lists end here, before a step is made or the selection moves.
    // An empty list would have no first operation to take the name from either.
    if (this.refusesEdits() || operations.length === 0) return;
    const { select, name = stepName(operations[0]!), ...others } = options;
    // Looked up before anything changes, while slide and selection are still those that the
    // operations were made for. An edit that can't be repeated makes the frame forget the one
    // before.
    const repeated = repeatedEdit(this, operations);
    if (repeated) this.repeatBy(name, () => void this.edit(repeated(), { name }));
    else this.forgetRepeatedBefore(name);
    // What changes on a master leaves more or less room to the texts of all slides.
    const fits = this.showsMasters ? { completedBy: fitsTexts(this) } : {};
    // The operations were made for the deck that is shown; what comes back is for the editor's
    // deck. The caller's options stand last, so a completedBy of their own wins over the fitting
    // of texts.
    const [applied, rest] = this.#masters.edit(this.#editor.deck, operations, { ...fits, ...others });
    // Taken before the new selection is set, because undo has to lead back to what was selected
    // before the edit.
    const place = this.#place();
    if (select) {
      this.#selection = select;
      this.#followSelection();
    }
    // Whoever clicked in the ribbon goes on in the presentation.
    const isAtWork = this.find.isOpen || paneHasKeyboard() || this.#element.contains(document.activeElement);
    if (!isAtWork) this.focus();
    // Operations that are worked out after the edit need seeds as well, or a later save would make
    // other things of them than were shown.
    const { completedBy } = rest;
    const edited = this.#editor.edit(name, seeded(applied), place, {
      ...rest,
      ...(completedBy && { completedBy: (before, after) => seeded(completedBy(before, after)) }),
    });
    // With a foreseen deck, #deckChanged settles the selection and repaints when that deck is
    // shown; without one, select() does it now.
    if (select && !rest.foreseen) this.select(select);
    // The wait comes last, so selection and focus don't hang on the deck's thread.
    await edited;
  }

  undo(): void {
    this.input.finish();
    // The editor gets the present place along, so that redo can lead back to it. With nothing to
    // undo it gives no place, and #goTo stays where it is.
    this.#goTo(this.#editor.undo(this.#place()));
  }

  redo(): void {
    this.#goTo(this.#editor.redo());
  }

  /** The deck with this slide in the place of the one that it comes from. */
  withSlide(slide: Slide): DeckModel {
    // Copies the list and leaves the present deck as it is. `slide.index` must be an index in the
    // deck that is shown: `with` throws a RangeError beyond its ends.
    return { ...this.deck, slides: this.deck.slides.with(slide.index, slide) };
  }

  run(id: string): void {
    this.do(this.runCommand(id));
  }

  /** Runs a command as it is now, and waits until it is done. */
  async runCommand(id: string): Promise<void> {
    // Brings the commands up to date first, since news to the frame is usually delayed. An unknown
    // or disabled command does nothing.
    this.tellFrame();
    const command = this.state().commands.get(id);
    if (command?.enabled) await command.run();
  }

  /** Opens a context menu at the pointer; `own` are commands that only it has, above all others. */
  openMenu(event: MouseEvent, entries: readonly string[], own: readonly Command[] = []): void {
    event.preventDefault();
    this.tellFrame();
    // Where an id is also among the frame's commands, the menu's own one wins, because it comes
    // later in the map. It runs directly; others go through run(), which looks once more whether
    // they are enabled.
    const ownById = new Map(own.map(each => [each.id, each]));
    openPopupMenu(
      this.#element,
      { x: event.clientX, y: event.clientY },
      own.length > 0 ? [...ownById.keys(), '', ...entries] : entries,
      new Map([...this.state().commands, ...ownById]),
      id => (ownById.has(id) ? void ownById.get(id)!.run() : this.run(id)),
    );
  }

  openLayouts(take: (partPath: string) => void): void {
    const choices = this.#layouts.choices(this.slide);
    const { layouts } = this.deck;
    // A slide knows its layout by id, while the gallery chooses by part path, so the present one
    // is looked up here.
    const now = layouts.find(({ id }) => id === this.slide?.layoutId)?.partPath ?? '';
    openPopupGallery(this.#element, tr('Layout'), choices, now, take);
  }

  /** A save takes along what was typed, however long the deck's thread is at what it is for. */
  override async settled(): Promise<void> {
    // Comes first: letters that still wait turn into edits, and these have to be under way before
    // the frame waits for the work to settle.
    await this.keys.caughtUp;
    await super.settled();
  }

  save(automatic?: boolean): Promise<SavePayload> {
    return this.#saves.save(automatic);
  }

  async copy(withTyped = false): Promise<SavePayload> {
    // Half-typed comments and chart data go along as extra operations for this copy. They don't
    // pass through edit(), so they make no undo step.
    return this.#saves.copy(withTyped ? [...this.comments.edits, ...(await this.#chartDraft())] : []);
  }

  /** What stands half typed in the data of the selected chart. */
  async #chartDraft(): Promise<readonly DeckOperation[]> {
    // Undefined where no chart data is open or nothing was typed there; then the copy goes without
    // it.
    const workbook = await this.charts.host.data?.cells?.draft();
    const [slide, shape] = [this.slide, this.selected[0]];
    if (!workbook || !slide || !shape) return [];
    const frame = { slideIndex: slide.index, frameId: String(shape.id) };
    return [{ type: 'chart.data', ...frame, sourcePackage: toBase64(workbook) }];
  }

  async away(steps: number): Promise<SteppedDocument | undefined> {
    // Waits until the number of applied operations is known, and counts from there: with 12
    // applied and steps of -2, the copy is made at 10.
    const applied = await this.#editor.applied();
    const there = this.#editor.away(steps);
    // All slides are copied: a deck of three gives [0, 1, 2]. Where there is no such step, this
    // and the bytes stay undefined, and so does the result.
    const slides = there?.deck.slides.map((_, at) => at);
    const bytes = slides && (await this.session.copySlides(applied + steps, slides));
    return bytes && { step: there!.name, editGeneration: this.#editor.generation, bytes };
  }

  saved(editGeneration: number, document: OpenedDocument): void {
    // Set before the notes are told, so that they follow the document as it was saved.
    this.opened = document;
    this.notes.readOnly = this.readOnly;
    this.#saves.saved(editGeneration, document.repairs);
    this.tellFrameSoon();
  }

  /**
   * Works in two parts: the new deck is read while the present one stays in use, then the function
   * that is returned changes over in one go. What it needs of the present state is read when it is
   * called, as a person may have moved on or edited meanwhile.
   */
  async reloading(document: OpenedDocument): Promise<() => void> {
    // The slide of the presentation itself, also while masters are shown: then it is the one from
    // which they were opened.
    const front = () =>
      this.#editor.deck.slides[this.#masters.isOn ? this.#masters.slideBefore : this.#current];
    // The check is met when the counterpart of the slide in front is no stub any more, or when
    // there is none to wait for.
    const goOver = await this.session.reloading(document, deck => !slideAgain(deck, front())?.stub);
    return () => {
      // Place and slide have to be read before the editor is replaced; they belong to the old
      // deck.
      const { inMasters, ...place } = this.#place();
      const slide = front();
      this.opened = document;
      this.#editor.close();
      this.#editor = this.#newEditor(goOver());
      // The ids are from the old deck and could meet other shapes in the new one, so nothing is
      // selected while it is put in place.
      this.#selection = nothing;
      this.#switchTo(false);
      // Masters are left on reloading, so a place among them is exchanged for the slide from
      // before, without a selection.
      const seen = inMasters ? { slide: this.#masters.slideBefore, selection: nothing } : place;
      const again = placeAgain(this.deck, slide, seen);
      this.showSlide(again.slide, again.selection);
    };
  }

  async takeBack(object: string, bytes: Uint8Array): Promise<void> {
    await takeWorksheet(this, object, bytes);
    // Whoever saved it may close everything next, and must know of the change before.
    this.tellFrame();
  }

  async heldContent(object: string): Promise<Uint8Array | undefined> {
    return workbookNamed(this, object);
  }

  readsFiles(): boolean {
    return readsOtherFiles(this.deck);
  }

  place(): DeckPlace {
    return deckPlace(this);
  }

  returnTo(place: DocumentPlace): void {
    // Places in other kinds of documents are passed over. An index beyond the end leads to the
    // last slide, through showSlide().
    if (place.kind === 'pptx')
      this.showSlide(place.slideIndex, { shapes: place.selectedShapes.map(({ id }) => id) });
  }

  close(): void {
    // News is stopped and the subscriptions are ended before anything is taken apart, so that no
    // late change reaches closed rooms.
    this.stopNews();
    for (const stop of this.#stops) stop();
    this.#editor.close();
    this.session.close();
    this.#layouts.close();
    this.#thumbnails.remove();
    this.overlays.remove();
    this.spelling.close();
    this.surface.remove();
    this.#element.remove();
  }

  protected shownState(): EditorState {
    // Overlays follow whenever the state for the frame is made, so the two don't drift apart.
    this.overlays.update();
    return viewState(this, this.#layouts.choices(this.slide));
  }

  #notify(message: string | undefined): void {
    if (message) this.host.notify(message);
  }

  /**
   * Used at the start and again on reloading, so each editor is wired alike. `show` passes the
   * deck through the masters: while they are on, an edited presentation still appears as masters
   * and layouts.
   */
  #newEditor(deck: DeckModel): DeckEditor<Place> {
    return new DeckEditor<Place>(deck, {
      show: next => this.session.deck.set(this.#masters.shown(next)),
      apply: (kept, steps) => this.session.apply(kept, steps),
      tookOut: (names, reasons) =>
        void this.host.showError(new UserFacingError(stepsTakenOut(names, reasons))),
      failed: error => void this.host.showError(error),
    });
  }

  #place(): Place {
    return { slide: this.#current, selection: this.#selection, inMasters: this.#masters.isOn };
  }

  #build(): void {
    this.#element.className = 'slides-view';
    const middle = document.createElement('div');
    middle.className = 'slide-area';
    const stage = document.createElement('div');
    stage.className = 'slide-stage';
    stage.dataset.prompt = tr('Click to add the first slide');
    stage.append(this.surface.element);
    stage.addEventListener('contextmenu', event => void openSlideMenu(this, event));
    // A press on the stage while letters wait is put behind them, or it could move the selection
    // before they are in their text.
    holdLatePresses(stage, {
      isLate: () => this.keys.isLate,
      inTurn: press => this.keys.inTurn(press),
      focus: () => this.focusSlide(),
    });
    middle.append(stage, this.notes.element);
    this.#element.append(this.#thumbnails.element, middle);
    // F6 leads to each of them.
    for (const region of [this.#thumbnails.element, stage, this.notes.element]) region.dataset.region = '';
  }

  #goTo(place: Place | undefined): void {
    if (!place) return;
    // The index of a place counts in the deck where it was taken, so that deck has to be shown
    // before the slide is.
    if (place.inMasters !== this.#masters.isOn) this.#switchTo(place.inMasters);
    this.showSlide(place.slide, place.selection);
  }

  /** Delete and the clipboard mean selected objects from now on, and no longer the slides that were clicked before. */
  #followSelection(): void {
    if (!this.#isInThumbnails || this.showsSorter || this.#selection.shapes.length === 0) return;
    // The focus moves just when the thumbnails have it; someone in the ribbon keeps theirs. That
    // is why the flag is also set by hand: no focus event may come.
    if (this.#thumbnails.element === document.activeElement) this.focusSlide();
    this.isInThumbnails = false;
  }

  /** Commands for diagrams are about the shape that has a frame of its own. */
  #chooseItem(): void {
    const { smartArtPointId: item } = innerShape(this.slide, this.#selection) ?? {};
    // Without an item of its own in the selection, the diagram keeps the one that was chosen last.
    if (item !== undefined) this.diagrams.choose(item);
  }

  /**
   * Brings everything in line with the deck that is shown. It runs for each new deck and also
   * after selectSlides(), so it has to be harmless when nothing changed.
   */
  #deckChanged(): void {
    const last = Math.max(0, this.count - 1);
    this.#current = Math.max(0, Math.min(this.#current, last));
    // With slides 3 and 4 chosen, 4 in front and three slides left, last is 2: the front becomes
    // 2, no chosen index remains, and [2] is taken. The front has to be limited before this.
    const chosen = this.#slides.filter(index => index <= last);
    this.#slides = chosen.includes(this.#current) ? chosen : [this.#current];
    // Needs the corrected #current, because shapes are looked up on the slide in front. Painting
    // comes after it, so that shapes that are gone get no marks.
    this.#selection = settledSelection(this.slide, this.#selection);
    this.#element.toggleAttribute('data-empty', this.count === 0);
    this.#thumbnails.show(this.#current, this.#slides);
    this.notes.readOnly = this.readOnly;
    this.notes.show(this.slide?.notes);
    this.front.repaint();
    this.#caret.show(this, true);
    this.moves.show();
    // New content of the file, and a window that closes, ask for unsaved work: they have to know of it at once.
    if (this.#editor.isUnsaved === this.state().unsaved) this.tellFrameSoon();
    else this.tellFrame();
  }

  #placed(): void {
    // The surface tells its first place while this view is still being made.
    if (!this.moves) return;
    // The deck is the same and just its place on the screen is new, so what lies over the slide
    // has to follow, while thumbnails and notes are left alone.
    this.moves.show();
    this.#caret.show(this);
    this.overlays.update();
    this.tellFrameSoon();
  }

  #key(event: KeyboardEvent): boolean {
    // The frame is told before the key is handled, so that a shortcut meets commands that fit the
    // present selection.
    this.tellBeforeShortcut(event);
    return this.keys.press(event);
  }
}
