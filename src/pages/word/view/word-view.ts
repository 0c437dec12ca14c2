// The editor of Word documents: pages on a canvas, with a caret in them.

import { createElement } from 'react';
import { eventLoopTurn } from '#core/bytes/slices.ts';
import type { DocumentProperties } from '#core/document-properties/package-properties.ts';
import {
  isCaret,
  ordered,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { editChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { isClosed, isFreeText } from '#docx/edit/review/protection/open-places.ts';
import { protectionOf, recommendsReadOnly } from '#docx/edit/review/protection/protection.ts';
import { hasSetting } from '#docx/edit/review/track-setting.ts';
import { runCommand } from '#docx/edit/session/run-command.ts';
import { selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { sectionAt } from '#docx/edit/tables/grid/text-width.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { isBehindLetter, type TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import type { ViewOptions } from '#docx/views/prepared-document.ts';
import { readyWorkbooks } from '#pages/charts/data/ready-workbooks.ts';
import { DocumentOutput } from '#pages/output/document-output.ts';
import { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import type {
  DocumentView,
  DocumentViewFactory,
  ReloadReason,
  ViewHost,
} from '#pages/shared/document-view.ts';
import { damageNotice } from '#pages/shared/editor/damaged-parts.ts';
import { EditorFrame, type EditorState } from '#pages/shared/editor/editor-frame.ts';
import { SidePanes } from '#pages/shared/editor/side-panes.ts';
import { onFontsChanged, readyFirstPage, readyFonts, readyLetters } from '#pages/shared/fonts/page-fonts.ts';
import { LinkDesk } from '#pages/shared/links/link-desk.ts';
import { ShapePulling } from '#pages/shared/objects/place/shape-pulling.ts';
import { readySettings, region, settings, userName } from '#pages/shared/settings/settings.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { Caret } from '#pages/shared/surface/caret.ts';
import { holdLatePresses } from '#pages/shared/surface/late-presses.ts';
import { TextInput } from '#pages/shared/surface/text-input.ts';
import { PasteOptions } from '#pages/word/clipboard/paste-options.ts';
import { WordClipboard } from '#pages/word/clipboard/word-clipboard.ts';
import { updateAsAsked } from '#pages/word/commands/references/update-selected.ts';
import { wordCommands } from '#pages/word/commands/word-commands.ts';
import { balloonRoom } from '#pages/word/comments/balloon-places.ts';
import { Balloons } from '#pages/word/comments/balloons.tsx';
import { type CommentedPages, commentMarks } from '#pages/word/comments/comment-places.ts';
import { ReviewCard } from '#pages/word/comments/review-card.ts';
import { type DraftEdit, WordComments } from '#pages/word/comments/word-comments.ts';
import { openDocuments } from '#pages/word/comparing/open-documents.ts';
import { takeWorksheet, workbookNamed } from '#pages/word/embedded/word-worksheets.ts';
import { WordEquations } from '#pages/word/equations/word-equations.ts';
import { WordFind } from '#pages/word/find/word-find.ts';
import { ControlTitle } from '#pages/word/forms/control-title.ts';
import { formMarks } from '#pages/word/forms/form-marks.ts';
import { WordForms } from '#pages/word/forms/word-forms.ts';
import { MailMerge } from '#pages/word/mailings/mail-merge.ts';
import { takeDroppedPictures } from '#pages/word/objects/dropped-pictures.ts';
import { hasChartsToUpdate, readsOtherFiles } from '#pages/word/objects/links/read-files.ts';
import { wordLinks } from '#pages/word/objects/links/word-links.ts';
import { SelectedObjects } from '#pages/word/objects/selected-objects.ts';
import { PrintSettingsFields, type WordPrintSettings } from '#pages/word/output/print-settings.tsx';
import { paperLayouts, printedDocument } from '#pages/word/output/printed-document.ts';
import { PageView } from '#pages/word/pages/page-view.ts';
import { WordSpelling } from '#pages/word/spelling/word-spelling.ts';
import { followTemplate } from '#pages/word/styles/follow-template.ts';
import { FormattingGuides } from '#pages/word/styles/formatting-guides.ts';
import { TablePointer } from '#pages/word/tables/table-pointer.ts';
import { CodeEditor } from '#pages/word/typing/code-editor.ts';
import { WordKeys } from '#pages/word/typing/keys.ts';
import { LaterNumbers } from '#pages/word/typing/later-numbers.ts';
import { topOfPage } from '#pages/word/typing/line-moves.ts';
import { WordPointer } from '#pages/word/typing/pointer.ts';
import { restingPlace } from '#pages/word/typing/resting-places.ts';
import { WordTyping } from '#pages/word/typing/typing.ts';
import type { FieldShading, WordEditor } from '#pages/word/word-editor.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import type { DocumentPlace, TextPlace } from '#shared/documents/document-place.ts';
import type { OpenedDocument, SavePayload, SteppedDocument } from '#shared/documents/documents.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { ribbonContext } from './context-tabs.ts';
import { firstFamilies, texts } from './first-families.ts';
import { FormatState } from './format-state.ts';
import { keepInView, takeSelection } from './kept-place.ts';
import { composedMarks, pageMarks } from './page-marks.ts';
import { wordPanes } from './panes.ts';
import { readModel } from './read-model.ts';
import { openingView } from './reviewing.ts';
import { wordRibbon } from './ribbon.ts';
import { SavedWork } from './saved-work.ts';
import { shadedField } from './shaded-field.ts';
import { wordStatus } from './status.ts';
import { WordStories } from './stories.ts';
import { textPlace } from './text-place.ts';
import { tellCaret } from './told-place.ts';
import { pauseMs, typingPauseMs, WordEdits } from './word-edits.ts';

export const openWord: DocumentViewFactory = async (document, host) => {
  const reading = readModel(document, host);
  // Fonts and settings are fetched while the document is still being read, since neither needs the
  // model. What follows does: the letters and font families to get ready are taken from it.
  const [model] = await Promise.all([reading, readyFonts(), readySettings()]);
  await Promise.all([readyLetters(texts(model)), readyFirstPage(firstFamilies(model))]);
  if (recommendsReadOnly(model))
    host.notify(
      tr('The author of “{name}” asks to change it only where it is necessary.', { name: document.name }),
    );
  const damage = damageNotice(model.package.damagedParts());
  if (damage) host.notify(damage);
  const view = new WordView(model, document, host);
  // Neither this nor the update of fields is waited for: the view is handed over at once, and an
  // error in them is shown instead of failing the opening.
  if (hasSetting(model, 'linkStyles')) followTemplate(view).catch(error => host.showError(error));
  if (hasSetting(model, 'updateFields')) updateAsAsked(view).catch(error => host.showError(error));
  return view;
};

/** However fast somebody types, the frame shows it by then. */
const longestWaitMs = 1500;

/**
 * An edit runs through `#edits` to `#followEdit`, which gives the pages the new model and goes on
 * to `#followSelection`. A change of the selection alone begins there. Both end by showing the
 * caret, describing it to the input, and telling the frame after a pause.
 */
export class WordView extends EditorFrame implements DocumentView, WordWriting {
  readonly pages: PageView;
  readonly typing: WordTyping;
  readonly input: TextInput;
  readonly output: DocumentOutput;
  /**
   * These fields are set as soon as `super` returns, before the body of the constructor gives
   * `#session`, `pages` or `input` a value. What is built here may keep the view, but mustn't read
   * those until later.
   */
  readonly clipboard = new WordClipboard(this);
  readonly format = new FormatState(this);
  readonly stories = new WordStories(this);
  readonly find = new WordFind(this);
  readonly guides = new FormattingGuides(this);
  readonly forms = new WordForms(this);
  readonly codes = new CodeEditor(this);
  readonly equations = new WordEquations(this);
  readonly merge = new MailMerge(this);
  readonly tables: TablePointer;
  readonly pasteOptions: PasteOptions;
  readonly spelling: WordSpelling;
  readonly objects: SelectedObjects;
  /** Where new shapes are pulled up. */
  readonly pulling = new ShapePulling(() => this.pages.surface.zoom * pixelsPerPoint);
  readonly commentEditor = new WordComments(this);
  readonly links = new LinkDesk(wordLinks(this), this.host);
  readonly comments = new CommentDesk(
    this.commentEditor,
    isNew => this.followComment(isNew),
    () => this.tellFrameSoon(),
  );
  readonly panes = new SidePanes(wordPanes(this), () => {
    // What stands beside the pages may go into a pane.
    this.pages.restack();
    this.tellFrameSoon();
  });
  readonly #caret: Caret;
  readonly #keys: WordKeys;
  readonly #balloons: Balloons;
  /**
   * Replaced as a whole when the document is read anew, in `#showAnew`. Whoever keeps a session
   * beyond that holds the old document, which is why `LaterNumbers` is given a function that asks
   * for it.
   */
  #session: WordEditorSession;
  /** Of a caret where a line broke: it stands at that line's end. */
  #atLineEnd = false;
  #marksText = false;
  #fieldShading: FieldShading = 'selected';
  /**
   * Counted from 0, and kept as last seen: after an edit that leaves fewer pages it may lie behind
   * the last one. `caretPage` limits it to the pages there are, and `section` checks it first.
   */
  #caretPage = 0;
  /**
   * The anchor that `#showsCells` met last, kept to tell by identity whether a selection was
   * extended or begun anew.
   */
  #anchor: WordPosition | undefined;
  #options: ViewOptions;
  readonly #work: SavedWork;
  readonly #stopFonts: () => void;
  readonly #stopRegion: () => void;
  readonly #edits = new WordEdits(this, {
    edit: pause => this.#followEdit(pause),
    selection: () => this.#followSelection(),
  });
  /**
   * The second function shows the numbers without `#followEdit`: the work isn't counted as edited
   * once more, and the view doesn't scroll to the caret.
   */
  readonly #numbers = new LaterNumbers(
    () => this.#session,
    () => {
      this.pages.update(this.#session.document.model);
      this.pages.surface.repaint();
      this.#showCaret();
    },
  );
  readonly #controlTitle: ControlTitle;

  constructor(read: WordDocumentModel, opened: OpenedDocument, host: ViewHost) {
    super(opened, host, { pauseMs, longestMs: longestWaitMs });
    this.#session = new WordEditorSession(read, { author: userName });
    const { model } = this.#session.document;
    this.#work = new SavedWork(read.package, model);
    this.#options = openingView(model);
    // The pages get functions rather than values, so that whenever they draw they ask for the
    // state of that moment, such as a session that has been replaced since.
    this.pages = new PageView(model, this.#options, {
      marksText: () => this.#marksText,
      written: () => this.#written,
      shadedField: () => shadedField(this),
      editedStory: () => this.session.document.story,
      marks: page => [
        ...this.guides.marks(page),
        ...commentMarks(this.commented, page),
        ...formMarks(this, page),
        ...pageMarks(this, page),
        ...composedMarks(this, page),
      ],
      // `spelling` is set further down in the constructor. Pages that ask before that get no
      // waves.
      waves: page => this.spelling?.waves(page) ?? [],
      roomBeside: () => balloonRoom(this),
      zoomAsked: (zoom, around) => this.setZoom(zoom, around),
      // Pages that have just been laid out may give the caret a place it didn't have before, so it
      // is shown anew, but without scrolling to it.
      laidOut: () => {
        this.#showCaret();
        this.tellFrameSoon(typingPauseMs);
      },
      turned: () => this.tellFrameSoon(typingPauseMs),
    });
    this.typing = new WordTyping(this);
    this.#keys = new WordKeys(this);
    this.input = new TextInput(tr('Document'), {
      insert: text => this.typing.insert(text),
      compose: text => this.typing.compose(text),
      key: event => {
        this.tellBeforeShortcut(event);
        return this.#keys.press(event);
      },
      clipboard: event => this.clipboard.take(event),
      focused: has => (has ? this.#showCaret() : this.#caret.hide()),
    });
    // Needs both the surface of the pages and the element of the input, so it can't be made before
    // them.
    this.#caret = new Caret(this.pages.surface, this.input.element);
    this.#controlTitle = new ControlTitle(this);
    this.tables = new TablePointer(this);
    this.objects = new SelectedObjects(this);
    this.pasteOptions = new PasteOptions(this);
    this.spelling = new WordSpelling(this);
    new ReviewCard(this);
    this.#balloons = new Balloons(this);
    takeDroppedPictures(this);
    new WordPointer(this);
    // While something from the clipboard is still pending, presses wait their turn behind it.
    holdLatePresses(this.pages.surface.element, {
      isLate: () => this.clipboard.pending.isLate,
      inTurn: press => void this.clipboard.pending.after(press),
      focus: () => this.input.focus(),
    });
    // Inside the getter below, `this` would be the object handed to `DocumentOutput`. The arrow
    // function keeps that of the view.
    const layouts = () => paperLayouts(this);
    // Lives as long as the view, shared by the two functions below: `settings` replaces it as a
    // whole and calls `changed`, and `pages` reads whatever is there when it is called.
    let paper: WordPrintSettings = { hiddenText: false, booklet: false };
    this.output = new DocumentOutput({
      document: () => this.opened,
      pages: async layout => printedDocument(this, layout, paper),
      get layouts() {
        return layouts();
      },
      settings: ({ changed }) => {
        const change = (settings: WordPrintSettings) => {
          paper = settings;
          changed();
        };
        return createElement(PrintSettingsFields, { settings: paper, change });
      },
      host,
      changed: () => this.tellFrameSoon(),
    });
    this.#stopRegion = settings.subscribe(() => {
      // The settings report other changes too. Only another region means that the pages have to be
      // updated with new options.
      if (this.#options.locale !== region()) this.show({ locale: region() });
    });
    this.#stopFonts = onFontsChanged(() => this.pages.remeasure(this.#session.document.model, this.#options));
    openDocuments.add(this);
    // Comes when all fields are set: telling the frame before that could reach for objects that
    // aren't there yet.
    this.forms.begin();
    this.tellFrame();
    if (hasChartsToUpdate(this)) this.links.updateOpened().catch(error => host.showError(error));
  }

  get session(): WordEditorSession {
    return this.#session;
  }

  /** Also where the document's protection leaves nothing but comments open, so that no command asks anything in vain. */
  override get readOnly(): boolean {
    return super.readOnly || isClosed(this.#session.document.model);
  }

  get mayEdit(): boolean {
    return !this.readOnly && isFreeText(this.#session.document, ordered(this.selection));
  }

  get mayComment(): boolean {
    // Asks `super.readOnly`, not `readOnly`: the latter is also true where protection leaves only
    // comments open, which is the very case to be let through here.
    return this.mayEdit || (!super.readOnly && protectionOf(this.#session.document.model) === 'comments');
  }

  get selection(): WordSelection {
    return this.#session.selection;
  }

  /** The page on which the caret was seen last. */
  get caretPage(): number {
    // An edit may leave fewer pages, and no place for a caret.
    return Math.max(0, Math.min(this.#caretPage, this.pages.pages.count - 1));
  }

  /** Where to look for the caret first. A header is on many pages, and the caret only on the one it was put on. */
  get nearPage(): number {
    return this.stories.isBody ? this.#caretPage : this.#caretPage + 1;
  }

  /** The section of the caret, which may begin in the middle of a page; of a header, that of its page. */
  get section(): WordSection | undefined {
    if (this.stories.isBody) return sectionAt(this.#session.document, this.selection.focus.paragraph);
    const { pages } = this.pages;
    // An edit may have left fewer pages than when the caret was last seen, and then there is no
    // page to take a section from.
    if (this.#caretPage >= pages.count) return undefined;
    const { sections } = this.#session.document.model;
    // Where the model has no list of sections, the page's own section answers.
    return sections?.[pages.sectionIndex(this.#caretPage)] ?? pages.page(this.#caretPage).section;
  }

  /** What pages show beside the text as it was saved. */
  get options(): ViewOptions {
    return this.#options;
  }

  show(options: { [option in keyof ViewOptions]: ViewOptions[option] | undefined }): void {
    // An option given as `undefined` is taken out, while one that isn't named keeps its value.
    // With `{ entryCodes: undefined }`, the spread first overwrites the old value, and the filter
    // then drops the key.
    const all = { ...this.#options, ...options };
    const set = Object.entries(all).filter(([, value]) => value !== undefined);
    this.#options = Object.fromEntries(set) as ViewOptions;
    this.pages.update(this.#session.document.model, this.#options);
    this.#followSelection();
  }

  get #written(): SourceRef | undefined {
    const { document, selection } = this.#session;
    // Nothing counts as being written where the view is read-only.
    const paragraph = this.readOnly ? undefined : document.paragraph(selection.focus.paragraph);
    return paragraph && { part: document.story.part, address: paragraph.id };
  }

  /** F8 has moves of the caret select. */
  get isExtending(): boolean {
    return this.#keys.isExtending;
  }

  get marksText(): boolean {
    return this.#marksText;
  }

  get fieldShading(): FieldShading {
    return this.#fieldShading;
  }

  shadeFields(which: FieldShading): void {
    this.#fieldShading = which;
    // Shading changes only what is painted, so the pages needn't be updated as they are in `show`.
    this.pages.surface.repaint();
    this.tellFrameSoon();
  }

  /** Blanks, tabs, paragraph ends and entries for indexes show, or not. */
  toggleMarks(): void {
    this.#marksText = !this.#marksText;
    // `|| undefined` has `show` remove the option when marks are turned off, rather than keep it
    // as `false`.
    this.show({ entryCodes: this.#marksText || undefined });
    this.focus();
  }

  /** The caret is to be looked for on this page. */
  lookAt(page: number): void {
    this.#caretPage = page;
  }

  behindTyped(work: () => void): Promise<void> | undefined {
    const { pending } = this.clipboard;
    // Nothing is pending, and `work` hasn't been run: the caller that gets `undefined` has to do
    // it itself.
    if (!pending.isLate) return undefined;
    // The frame tells what a key means.
    void pending.after(() => this.tellFrame());
    return Promise.resolve(pending.after(work));
  }

  mount(host: HTMLElement): void {
    host.append(this.pages.surface.element, this.pulling.element);
    // The elements have only just been added, so the caret is shown in the next frame.
    requestAnimationFrame(() => this.#showCaret());
  }

  focus(): void {
    this.input.focus();
  }

  shown(visible: boolean): void {
    if (visible) this.#showCaret();
    else this.pages.rest();
  }

  /** Whoever looked for a place on small pages comes nearer to it: a caret in sight stays there. */
  setZoom(zoom: number, around?: Point): void {
    const { surface } = this.pages;
    const place = this.textPosition(this.#session.drawnSelection.focus);
    // A point given by the caller, as by a wheel, goes before the caret. Without one, the zoom
    // keeps to the caret, but only if it was in sight; otherwise `around` goes on as `undefined`.
    const isSeen = !around && this.pages.isInSight(place, this.nearPage);
    const caret = isSeen ? this.pages.caret(place, this.nearPage) : undefined;
    const { x, width } = surface.visible();
    // The point is the middle of what is visible across, at the height of the caret: with x 100
    // and a width of 800, it is 500.
    surface.setZoom(zoom, caret ? { x: x + width / 2, y: caret.y } : around);
    // The caret's place is asked for anew after the zoom, with the earlier one to fall back on.
    if (caret) this.pages.reveal(this.pages.caret(place, this.nearPage) ?? caret);
    this.#balloons.update();
    this.pasteOptions.update();
    this.#showCaret();
    // A wheel goes on; the next key counts from here.
    if (around) this.tellFrameSoon();
    else this.tellFrame();
  }

  async save(automatic?: boolean): Promise<SavePayload> {
    // Everything that may still change the document comes first: the chart's cells, what the
    // clipboard has pending, and the text in the input. Only then is the step closed and the model
    // read, so that what is handed over includes them.
    await this.objects.charts.host.data?.cells?.finish(automatic);
    await this.clipboard.pending.settled;
    this.input.finish();
    this.#session.closeStep();
    return this.#work.handOver(this.#session.document.model);
  }

  async copy(withTyped = false): Promise<SavePayload> {
    // Waited for before the session is read, so that document and selection are of the same
    // moment.
    const cells = withTyped ? await this.#chartDraft() : undefined;
    const { document, selection } = this.#session;
    const edits = withTyped ? [...this.comments.edits, ...(cells ? [cells] : [])] : [];
    // The commands run on the document alone, each on the result of the one before, and the
    // session isn't touched: half-typed comments and chart data get into the copy without becoming
    // steps that can be undone. A command that names no place of its own runs on the current
    // selection.
    const { model } = edits.reduce(
      (now, { command, on = selection }) => runCommand(now, on, command, undefined, userName()).document,
      document,
    );
    return this.#work.payload(model);
  }

  /** What stands half typed in the data of the selected chart. */
  async #chartDraft(): Promise<DraftEdit | undefined> {
    const workbook = await this.objects.charts.host.data?.cells?.draft();
    const { place } = this.objects;
    if (!workbook || !place) return undefined;
    // The workbooks have to be ready before `editChart` is given one.
    await readyWorkbooks();
    return { command: editChart(place, { workbook }) };
  }

  async away(steps: number): Promise<SteppedDocument | undefined> {
    const there = this.#session.away(steps);
    return there && { step: there.name, ...(await this.#work.payload(there.model, eventLoopTurn)) };
  }

  get properties(): DocumentProperties {
    return this.#work.properties(this.#session.document.model);
  }

  saved(editGeneration: number, document: OpenedDocument): void {
    this.opened = document;
    this.#work.saved(editGeneration);
    this.tellFrameSoon();
  }

  /**
   * Reads first and swaps later: the old document stays until the returned function is called, and
   * stays altogether if reading fails. The swap itself has no waiting in it, so nothing comes
   * between its steps.
   */
  async reloading(document: OpenedDocument, reason?: ReloadReason): Promise<() => void> {
    const read = await readModel(document);
    return () => this.#showAnew(document, read, reason);
  }

  #showAnew(document: OpenedDocument, read: WordDocumentModel, reason?: ReloadReason): void {
    this.opened = document;
    const before = this.#session;
    // The place in view and the discussions are taken down while pages and comments still belong
    // to the old document. After the new session is set, they are matched with the new one.
    const showAgain = keepInView(this.pages, before.document);
    const discussions = this.commentEditor.discussions();
    this.#session = new WordEditorSession(read, { author: userName });
    takeSelection(this.#session, before);
    this.commentEditor.follow(before.document);
    this.comments.follow(discussions);
    this.#work.reloaded(read.package, this.#session.document.model);
    // Only for a move between steps is tracking carried over from the document before; otherwise
    // it is as the new one was read.
    if (reason === 'step') this.#session.trackAsIn(before.document.model);
    // Selected objects and the remembered line end belong to the old document. They go before the
    // pages are updated and the caret is shown.
    this.objects.drop();
    this.#atLineEnd = false;
    this.format.forget();
    this.pages.update(this.#session.document.model);
    // Has to follow the update of the pages, since it looks for the old place in the new document.
    showAgain(this.#session.document);
    this.pages.surface.repaint();
    this.#showCaret();
    this.tellFrameSoon();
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
    return readsOtherFiles(this);
  }

  place(): TextPlace {
    return textPlace(this);
  }

  returnTo(place: DocumentPlace): void {
    if (place.kind !== 'docx') return;
    const last = this.session.document.paragraphs.length - 1;
    // The document may be shorter than when the place was noted: paragraph 40 of a document that
    // now has 12 becomes 11, the last one counted from 0. Offset 0 exists even in an empty
    // paragraph.
    const caret = { paragraph: Math.min(place.paragraph, last), offset: 0 };
    this.select({ anchor: caret, focus: caret });
  }

  close(): void {
    // The set of open documents and the listeners for fonts and region outlive the view. Left
    // there, they would go on holding it and calling into it.
    openDocuments.delete(this);
    this.#stopFonts();
    this.#stopRegion();
    this.spelling.close();
    this.#balloons.close();
    this.stopNews();
    this.#numbers.close();
    this.pages.close();
  }

  /** What comments and balloons go by. */
  get commented(): CommentedPages {
    const { document } = this.#session;
    return { pages: this.pages.pages, document, markup: this.#options.markup };
  }

  /**
   * Arrow functions in fields, so they can be passed on by themselves without losing the view.
   */
  readonly edit: WordEditor['edit'] = (...given) => this.#edits.edit(...given);
  readonly apply: WordEditor['apply'] = record => this.#edits.apply(record);
  readonly editOnce: WordEditor['editOnce'] = (...given) => this.#edits.editOnce(...given);
  readonly editStories: WordEditor['editStories'] = (...given) => this.#edits.editStories(...given);

  undo(): void {
    // The document is followed only if there was a step to undo, but the frame is told in both
    // cases.
    if (this.#session.undo()) this.#followEdit();
    this.tellFrame();
  }

  /** Takes back what was only shown for a moment. */
  drop(): void {
    if (this.#session.drop()) this.#followEdit();
  }

  redo(): void {
    if (this.#session.redo()) this.#followEdit();
    this.tellFrame();
  }

  select(selection: WordSelection, atLineEnd = false): void {
    this.equations.close();
    this.#session.select(selection);
    this.objects.drop();
    // Set before `#followSelection`, which reads it through `textPosition` to place the caret.
    this.#atLineEnd = atLineEnd;
    this.format.forget();
    this.#followSelection();
  }

  /** The caret stands elsewhere, though the selection is the same. */
  readonly followCaret = (): void => this.#followSelection();

  /** Puts the caret at the beginning of a page's text; of the last one's, where there are fewer. */
  goToPage(index: number): void {
    // What is at the top of a page's text belongs to the body, and `wordPosition` finds nothing in
    // a story that isn't open.
    this.stories.close();
    this.pages.layOutUntil(() => this.pages.pages.count > index);
    const { pages } = this.pages;
    // Beyond the last page the last one is taken: index 9 of 4 pages gives 3, and a negative index
    // gives 0.
    const page = Math.min(Math.max(index, 0), pages.count - 1);
    const top = topOfPage(pages, page);
    const place = top && this.wordPosition(top);
    if (!place) return;
    this.select({ anchor: place, focus: place });
    // After `select`, which only brings the caret into sight: this then has the page itself shown
    // from its top.
    this.pages.showTop(page);
    this.focus();
  }

  selectAll(): void {
    const { paragraphs } = this.#session.document;
    const last = paragraphs.length - 1;
    this.focus();
    // Goes to the session itself and not through `select`, which would have the caret revealed and
    // so could scroll away from what is being read.
    this.#session.select({
      anchor: { paragraph: 0, offset: 0 },
      focus: { paragraph: last, offset: paragraphs[last]!.text.length },
      whole: true,
    });
    this.objects.drop();
    this.pages.surface.repaint();
    this.tellFrameSoon();
  }

  /** A place of the text as pages name it. */
  textPosition({ paragraph, offset }: WordPosition): TextPosition {
    const { document, drawnSelection } = this.#session;
    // The paragraph must exist in the open story; a number beyond its end fails here.
    const { id } = document.paragraph(paragraph)!;
    // Where a line breaks, one offset is both the end of a line and the beginning of the next. The
    // mark for the former applies only to the focus, so other positions are given without it.
    const atLineEnd = this.#atLineEnd && samePosition(drawnSelection.focus, { paragraph, offset });
    return {
      paragraph: { part: document.story.part, address: id },
      offset,
      ...(atLineEnd && { atLineEnd }),
    };
  }

  /** A place on the pages in the open story; nothing for one of another story. */
  wordPosition({ paragraph, offset }: TextPosition): WordPosition | undefined {
    const { document } = this.#session;
    // The part is compared first, because the address is looked up only in the open story. A first
    // paragraph has index 0, hence the comparison with `undefined` below.
    const index = paragraph.part === document.story.part ? document.indexOf(paragraph.address) : undefined;
    return index === undefined ? undefined : restingPlace(this, { paragraph: index, offset });
  }

  protected override followComment(isNew: boolean): void {
    if (isNew && !this.commentEditor.showsCards) this.panes.show('comments');
    this.pages.restack();
    super.followComment(isNew);
  }

  get #isUnsaved(): boolean {
    return this.#work.isUnsaved(this.#session.document.model);
  }

  #followEdit(pause?: number): void {
    this.#work.edited();
    this.spelling.edited();
    this.#numbers.edited();
    this.tables.handles.hide();
    // Cleared first, because `textPosition` would otherwise carry the old line end into the
    // question that `isBehindLetter` answers from the updated pages. The answer is then used when
    // the caret is shown.
    this.#atLineEnd = false;
    this.pages.update(this.#session.document.model);
    const caret = this.textPosition(this.#session.drawnSelection.focus);
    this.#atLineEnd = isBehindLetter(this.pages.pages, caret, this.nearPage);
    this.#followSelection(pause);
    // A window that closes asks for unsaved work, so it has to know of it at once.
    if (this.#isUnsaved !== this.state().unsaved) this.tellFrame();
  }

  #followSelection(pause?: number): void {
    this.pages.surface.repaint();
    this.#showCaret(true);
    tellCaret(this);
    this.tellFrameSoon(pause);
  }

  #showCaret(reveal = false): void {
    // Set only late in the constructor, hence the `?.`.
    this.objects?.show();
    const position = this.textPosition(this.#session.drawnSelection.focus);
    // An edit may take the caret to a page that isn't laid out yet.
    if (reveal) this.pages.layOutUntil(() => this.pages.shows(position, this.nearPage));
    // The caret of an open equation takes precedence over that of the text. The latter is still
    // kept, as its `isCut` decides below whether the caret is hidden.
    const inText = this.pages.caret(position, this.nearPage);
    const box = this.equations.caret() ?? inText;
    this.equations.marks.show();
    // Without a place the caret is hidden, and `#caretPage` keeps the page on which it was last
    // seen.
    if (!box) {
      this.#caret.hide();
      return;
    }
    // The next search for the caret starts from this page.
    this.#caretPage = box.page;
    this.#controlTitle.show();
    if (reveal && !this.#showsCells()) {
      this.pages.reveal(box);
      this.pages.hold(position, this.nearPage);
    }
    // Given its new place first, then hidden if something is selected, if the text's caret is cut
    // off, or if the keyboard is elsewhere. `document` is the browser's here, not the session's.
    this.#caret.show(box);
    const isSelecting = !isCaret(this.selection) || this.equations.isSelecting;
    if (isSelecting || inText?.isCut || this.objects.shown || document.activeElement !== this.input.element)
      this.#caret.hide();
  }

  /** A whole column that comes to be selected may end out of sight. */
  #showsCells(): boolean {
    const { anchor } = this.#session.drawnSelection;
    // Compared by identity: the same anchor object means that the selection grew from it, and the
    // view should then follow the focus. The anchor is noted before the early return, so that the
    // next call has it to compare with.
    const isExtended = anchor === this.#anchor;
    this.#anchor = anchor;
    if (isExtended || !selectedCells(this.#session.document, this.selection)) return false;
    // With the anchor in sight, newly selected cells count as shown, and `#showCaret` doesn't
    // scroll to their far end.
    return this.pages.isInSight(this.textPosition(anchor), this.nearPage);
  }

  protected shownState(): EditorState {
    // More than an answer: asking for the state also brings balloons and paste options up to date
    // and describes the caret anew.
    this.#balloons.update();
    this.pasteOptions.update();
    tellCaret(this);
    return {
      commands: wordCommands(this),
      newObject: this.objects.newObject,
      ribbon: wordRibbon(this.#session.document.model, ribbonContext(this)),
      status: wordStatus(this, this.isExtending),
      zoom: this.pages.surface.zoom,
      editGeneration: this.#work.generation,
      unsaved: this.#isUnsaved,
      sealed: this.#session.isSealed,
      typed: this.objects.charts.host.data?.cells?.typed,
    };
  }
}
