// The editor of workbooks. A worker holds the workbook and paints the grid; this view draws what is around it, takes
// what is typed, and tells the frame what can be done.

import { type ComponentType, createElement } from 'react';
import { ChartEditor } from '#pages/charts/chart-editor.ts';
import { DocumentOutput } from '#pages/output/document-output.ts';
import type { PrintedPages } from '#pages/output/printed-pages.ts';
import { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import { DiagramDesk } from '#pages/shared/diagrams/diagram-desk.ts';
import { pointedField } from '#pages/shared/dialogs/pointed-field.ts';
import type {
  DocumentView,
  DocumentViewFactory,
  ReloadReason,
  ViewHost,
} from '#pages/shared/document-view.ts';
import { DamageNotices } from '#pages/shared/editor/damaged-parts.ts';
import { EditorFrame, type EditorState } from '#pages/shared/editor/editor-frame.ts';
import { fileOf } from '#pages/shared/editor/opened-package.ts';
import { opensReadOnly } from '#pages/shared/editor/read-only.ts';
import { SidePanes } from '#pages/shared/editor/side-panes.ts';
import { equationTab } from '#pages/shared/equations/equation-tab.ts';
import { readyFonts } from '#pages/shared/fonts/page-fonts.ts';
import { LinkDesk } from '#pages/shared/links/link-desk.ts';
import { openAddress } from '#pages/shared/links/open-address.ts';
import { formatKind } from '#pages/shared/objects/format-tab.ts';
import { endsCropping, pressObjectKey } from '#pages/shared/objects/object-keys.ts';
import { ShapePulling } from '#pages/shared/objects/place/shape-pulling.ts';
import { OfferedColors } from '#pages/shared/pickers/color-field.tsx';
import { onDroppedPictures } from '#pages/shared/pictures/dropped-pictures.ts';
import { pictureShare } from '#pages/shared/pictures/picture-share.ts';
import { readySettings, settings, userName } from '#pages/shared/settings/settings.ts';
import { isPaperInverse } from '#pages/shared/surface/inverse-paper.ts';
import { ControlAnswers } from '#pages/sheet/controls/control-answers.ts';
import { opensEmbedded } from '#pages/sheet/controls/embedded-commands.ts';
import { SheetEquations } from '#pages/sheet/equations/sheet-equations.ts';
import { CellHint } from '#pages/sheet/formulas/cell-hint.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import { expectedSize } from '#pages/sheet/link/expected-size.ts';
import { keepWorkerReadySoon, takeWorker, workerFaces } from '#pages/sheet/link/ready-worker.ts';
import { SessionClient } from '#pages/sheet/link/session-client.ts';
import { CommentCards } from '#pages/sheet/notes/comment-cards.tsx';
import { NoteField } from '#pages/sheet/notes/note-field.ts';
import { type SheetCommentEdit, SheetComments } from '#pages/sheet/notes/sheet-comments.ts';
import { SheetCharts } from '#pages/sheet/objects/charts/sheet-charts.ts';
import { ShapeTextField } from '#pages/sheet/objects/shape-text-field.ts';
import { SheetDiagrams } from '#pages/sheet/objects/sheet-diagrams.ts';
import { SheetObjects } from '#pages/sheet/objects/sheet-objects.ts';
import { unlockRange } from '#pages/sheet/protection/protection-commands.ts';
import { asksForReadOnly } from '#pages/sheet/protection/read-only-question.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { barText } from '#pages/sheet/typing/bar-text.ts';
import { BeingWritten } from '#pages/sheet/typing/being-written.ts';
import { CellTyping } from '#pages/sheet/typing/cell-typing.ts';
import { withLinks } from '#pages/sheet/typing/typed-links.ts';
import { CellRuleSigns } from '#pages/sheet/validation/cell-rule-signs.ts';
import { judgeEntry } from '#pages/sheet/validation/judge-entry.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { DocumentPlace, SheetPlace } from '#shared/documents/document-place.ts';
import type { OpenedDocument, SavePayload, SteppedDocument } from '#shared/documents/documents.ts';
import { UserFacingError } from '#types/errors.ts';
import { usableMemory } from '#types/memory.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { PrintSettings } from '#xlsx/print/print-settings.ts';
import { OtherWaysButton } from './clipboard/other-ways.ts';
import { SheetClipboard } from './clipboard/sheet-clipboard.ts';
import { putPictures } from './commands/insert-commands.ts';
import { sheetCommands } from './commands/sheet-commands.ts';
import { openFilterMenu } from './data/filters/filter-menu.tsx';
import { FollowedSources } from './data/followed-sources.ts';
import { sheetLinks } from './data/sheet-links.ts';
import { WorkBar } from './data/work-bar.ts';
import { ChosenPrintSettings } from './dialogs/print-settings.tsx';
import { FormulaBar } from './formula-bar.ts';
import { GridSurface } from './grid-surface.ts';
import { HeaderField } from './header-field.ts';
import { sheetPanes } from './panes.ts';
import { PointedCells } from './pointed-cells.ts';
import { sheetRibbon } from './ribbon.ts';
import { SheetFind } from './sheet-find.ts';
import { SheetMenus } from './sheet-menus.ts';
import { SheetTabs } from './sheet-tabs.ts';
import { SpokenNews } from './spoken-news.ts';
import { selectionStatus } from './status.ts';
import { tabHandlers } from './tab-handlers.ts';
import { fixedThemeColors } from './theme-colors.ts';

/**
 * The worker starts to load the workbook only in `view.open`, after the view with all its parts
 * exists. Whoever awaits this gets a view that has its workbook, or the error that stopped it.
 */
export const openWorkbook = async (
  ...[document, host]: Parameters<DocumentViewFactory>
): Promise<SheetView> => {
  const view = new SheetView(new SessionClient(takeWorker()), document, host);
  try {
    // The page itself draws no cells: it measures when somebody types into one.
    void readyFonts().catch(console.error);
    await Promise.all([view.open(document), readySettings()]);
  } catch (error) {
    // Nobody else has the view yet, so it is closed here, and its session with it, before the
    // error goes on.
    view.close();
    throw error;
  } finally {
    // Runs after success and failure alike, since `takeWorker` was called in both cases.
    keepWorkerReadySoon();
  }
  return view;
};

/**
 * Both are made once for all views; `shownState` adds one of them while the equation editor is
 * open.
 */
const [sheetEquationTab, newEquationTab] = [equationTab(false), equationTab(true)];

/**
 * `key` has one character for what would be typed, also for a space, and a longer name such as
 * "Enter" for other keys. Shift is let through: "A" is a letter too, while Ctrl+A is not.
 */
const isLetter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  key.length === 1 && !ctrlKey && !metaKey && !altKey;

/** What would select or change cells: not where a chart sheet hides them. */
const isForCells = (event: KeyboardEvent): boolean =>
  isLetter(event) || /^(?: |F2|Delete|Backspace|Tab|Enter|Home|End|Arrow\w+)$/.test(event.key);

/**
 * Stands between the frame, the worker's session and the parts around the grid. Edits go to the
 * worker through `client`; its new state comes back by subscription, makes the frame ask for
 * `shownState`, and is handed from there to each part. What people type waits in the page until it
 * is entered, so saving, closing and copying first deal with open fields. Fields with an
 * initializer are filled after `super()` and before the constructor's body, where `client`,
 * `typing`, `objects` and `charts` are set.
 */
export class SheetView extends EditorFrame implements DocumentView, SheetRooms {
  readonly client: SessionClient;
  readonly typing: CellTyping;
  readonly find: SheetFind;
  readonly tabs: SheetTabs;
  readonly output: DocumentOutput;
  /**
   * This and the other parts made with `this` in an initializer get a view that isn't complete:
   * `client` is still undefined. They may keep the view, but must not read such fields while they
   * are constructed.
   */
  readonly clipboard = new SheetClipboard(this);
  readonly objects: SheetObjects;
  /** The same, with the elements of a selected chart. */
  readonly charts: ChartEditor;
  readonly diagrams = new DiagramDesk(new SheetDiagrams(this), () => this.tellFrameSoon());
  readonly links = new LinkDesk(sheetLinks(this), this.host);
  readonly comments: CommentDesk<SheetCommentEdit> = new CommentDesk<SheetCommentEdit>(
    new SheetComments(this),
    isNew => this.followComment(isNew),
    () => this.tellFrameSoon(),
  );
  readonly cards: CommentCards;
  readonly noteField = new NoteField(this);
  readonly shapeText = new ShapeTextField(this);
  readonly equations = new SheetEquations(this);
  /**
   * Worked out anew at each call, since zooming and scrolling change the grid's pixel. With a unit
   * of 2 and a pixel 0.5 wide the result is 1; before the first state the unit counts as 1.
   */
  readonly pulling = new ShapePulling(() => (this.sheet?.objects.unit ?? 1) * this.#pixel.width);
  readonly panes = new SidePanes(sheetPanes(this), () => this.tellFrameSoon());
  readonly #element = document.createElement('div');
  readonly #bar: FormulaBar;
  readonly #grid: GridSurface;
  readonly #header: HeaderField;
  readonly #written: BeingWritten;
  readonly #rule = new CellRuleSigns(this);
  readonly #controls = new ControlAnswers(this);
  readonly #work: WorkBar;
  readonly #spoken = new SpokenNews();
  /**
   * Does nothing until `open` has subscribed, so that `close` can call it also after an opening
   * that failed.
   */
  #unfollow = () => {};
  /**
   * Needs `#element`, which therefore has to be initialized further up.
   */
  readonly #menus = new SheetMenus(this, this.#element);
  readonly #pointed = new PointedCells(this, this.#element);
  /**
   * Whether the worker's present question has been put to the person already; states that repeat
   * it must not ask again.
   */
  #isAsking = false;
  /** What was chosen holds for the sheet that was in front: every other one begins with its own setup. */
  #printed: { readonly settings: PrintSettings; readonly front?: number } = {
    settings: { what: 'activeSheets' },
  };

  /**
   * An arrow function, because it is handed on as a bare callback and still needs this view.
   */
  readonly #failed = (error: unknown): void => void this.host.showError(error);

  /**
   * The order counts: the charts take the objects, the formula bar takes the typing, and
   * `#written` and the layers over the cells take the fields made before them. The session is
   * followed last, when all parts that `shownState` fills are there.
   */
  constructor(client: SessionClient, opened: OpenedDocument, host: ViewHost) {
    super(opened, host, { pauseMs: 0 });
    this.client = client;
    client.onTrouble = this.#failed;
    this.objects = new SheetObjects(
      client,
      () => this.readOnly,
      done => this.do(done),
    );
    this.charts = new ChartEditor(
      new SheetCharts(
        client,
        this.objects,
        done => this.do(done),
        () => this.panes.show('format'),
        () => this.typing.taken(),
      ),
    );
    this.typing = this.#newTyping();
    this.find = new SheetFind(this);
    this.#bar = new FormulaBar(this.typing, {
      goTo: text => this.#goTo(text).catch(this.#failed),
      insertFunction: () => host.run('formula.insert'),
    });
    this.#grid = this.#newGrid();
    // The handlers get the view and its menus, so a tab's menu opens over the same element as the
    // grid's.
    this.tabs = new SheetTabs(tabHandlers(this, this.#menus));
    this.output = new DocumentOutput({
      // Read at each use, not kept: `opened` is replaced when the document is reloaded.
      document: () => this.opened,
      pages: () => this.printedPages(),
      settings: ({ changed }) => createElement(ChosenPrintSettings, { view: this, changed }),
      host,
      changed: () => this.tellFrameSoon(),
    });
    this.#header = new HeaderField(
      (place, text) => this.do(client.run('editHeader', place, text)),
      () => this.tellFrameSoon(),
    );
    const { typing, shapeText, equations, noteField, comments } = this;
    this.#written = new BeingWritten({
      typing,
      shapeText,
      equations,
      noteField,
      header: this.#header,
      comments,
    });
    this.cards = this.#layOverCells();
    this.#work = new WorkBar(() => this.do(client.run('stopWork')));
    this.#arrange();
    this.#followSession();
  }

  #newTyping(): CellTyping {
    const { client } = this;
    return new CellTyping(client, {
      failed: this.#failed,
      // `#bar` is made after the typing, from it. That works because this is looked up only when
      // something is typed.
      changed: () => this.#bar.typingChanged(),
      judge: text => judgeEntry(this, text),
      withLinks: text => withLinks(client, this.docId, text),
      keyOnObjects: event => this.#keyOnObjects(event),
      // While a dialog's field that takes cells by pointing has a text being typed, the bar shows
      // that text; otherwise the one `barText` finds.
      inBar: () => {
        const { typing } = pointedField.state() ?? {};
        return typing ? { text: typing.text } : barText(client, this.charts);
      },
      locked: () => {
        // Each step is tried only if the one before it didn't settle the matter: a view that
        // refuses edits never gets to `unlockRange`, and the worker gets an empty entry only if
        // that returns false too.
        if (!this.refusesEdits() && !unlockRange(this)) this.do(client.run('enter', '', 'stay'));
      },
      choose: () => this.do(this.#openChoices()),
      clipboard: event => {
        // On a chart sheet the cells can't be seen, so cut and paste do nothing there; copying
        // changes nothing and goes on.
        if (event.type !== 'copy' && this.sheet?.showsChart) return;
        this.do(
          event.type === 'paste' ? this.clipboard.paste(event) : this.clipboard.copy(event.type === 'cut'),
        );
      },
    });
  }

  /** What is typed while an object is selected is never meant for the cell behind it. */
  #keyOnObjects(event: KeyboardEvent): boolean {
    // True means that the key is used up. The chart is asked first; keys it leaves that would
    // select or change cells are swallowed, and others, such as F5, stay with the caller.
    if (this.sheet?.showsChart) return this.charts.key(event) || isForCells(event);
    // Nothing is selected, so the key belongs to the cells.
    if (this.objects.selected().length === 0) return false;
    // Escape ends the painter before anything else, and only if it was at work; otherwise the same
    // key goes on to cropping and the object.
    if (event.key === 'Escape' && this.objects.painter.stop()) return true;
    if (this.objects.cropped && endsCropping(event)) {
      this.objects.toggleCrop();
      return true;
    }
    // The first that takes the key wins, so a text in a shape comes before commands on the whole
    // object. Letters that nobody took end here; an arrow key that nobody took returns false.
    return (
      this.shapeText.key(event) ||
      this.diagrams.key(event) ||
      pressObjectKey(this.charts, event) ||
      isLetter(event)
    );
  }

  #newGrid(): GridSurface {
    // The wrappers lie around the chart's own handling: shape text around `charts.inner`, diagrams
    // around that, and embedded objects outermost. The callbacks run later and may use parts that
    // the constructor hasn't made yet.
    return new GridSurface(this.client, this.objects, {
      inner: opensEmbedded(this, this.diagrams.inside(this.shapeText.inside(this.charts.inner))),
      // Pointing at cells gives a reference instead of a selection, either for a dialog's field or
      // for a formula being typed.
      picks: () => pointedField.state() !== undefined || this.typing.picks,
      leaving: press => {
        // With an entry open, or earlier work still to settle, the press goes through `leave`,
        // which gets it as a function; else it is carried out at once. The focus moves without
        // waiting for the result.
        const { typing } = this;
        const pressed = typing.active || typing.pending.settled ? typing.leave(press) : press();
        typing.focus();
        return pressed;
      },
      picked: (reference, adds) => {
        // A reference has three possible takers: the text typed in a dialog's field, the field
        // itself, or the cell's formula. The first two come before the third, so a formula gets
        // nothing while a dialog's field is pointing.
        const field = pointedField.state();
        // The reference is still a promise here and is passed on as such.
        if (field?.typing) field.typing.pick(reference, this.opened);
        else if (field) this.do(reference.then(text => text && field.take(text, adds)));
        else this.typing.picked(reference);
      },
      focus: () => this.typing.focus(),
      opens: () => this.typing.edit(),
      filters: place => this.do(this.#menus.openFilters(place)),
      follows: () => this.do(this.followLink()),
      link: address => this.do(this.#openLink(address)),
      comment: (id, at) => this.cards.hover(id, at),
      header: place => this.#header.open(place, this.#grid.pageBox(place.box)),
      control: answer => this.#controls.take(answer, box => this.#grid.pageBox(box)),
      menu: (x, y, ids) => (ids ? this.#menus.open({ x, y }, ids) : this.#menus.openOnGrid({ x, y })),
      // The factor applies to the zoom shown now: 1.5 times 1.2 asks for 1.8, which `setZoom`
      // sends as 180.
      zoom: factor => this.setZoom((this.sheet?.zoom ?? 1) * factor),
      failed: this.#failed,
    });
  }

  /** Fields, hints and cards, from the lowest up. */
  #layOverCells(): CommentCards {
    const { overlay } = this.#grid;
    const { element, area } = this.typing.cell;
    const otherWays = new OtherWaysButton(this);
    otherWays.watch(this.#element, area);
    overlay.append(element, this.#header.element, new CellHint(this).element);
    overlay.append(this.#rule.element, this.#controls.element, otherWays.element);
    const cards = new CommentCards(overlay, this.comments);
    overlay.append(
      this.noteField.element,
      this.shapeText.element,
      this.equations.element,
      this.pulling.element,
    );
    return cards;
  }

  #arrange(): void {
    this.#element.className = 'sheet-view';
    this.#grid.element.append(this.#work.element);
    for (const { element } of [this.#grid, this.tabs]) element.dataset.takesPointing = '';
    this.#element.append(this.#bar.element, this.#grid.element, this.tabs.element);
    // The typing's text area has the keys while somebody is in the grid, so the menu key and
    // Shift+F10 are heard there.
    this.typing.cell.area.addEventListener('keydown', event => {
      if (event.key === 'ContextMenu' || (event.shiftKey && event.key === 'F10'))
        this.#menus.openByKey(event);
    });
    onDroppedPictures(
      this.#grid.element,
      () => !this.readOnly,
      (pictures, { clientX: x, clientY: y }) => {
        // Taken at the drop, not when the files have been read: the grid may have scrolled by
        // then, and the pictures belong where they were let go.
        const at = this.gridPoint({ x, y });
        const put = (dropped: readonly File[]) => putPictures(this, dropped, { at });
        this.do(this.typing.pending.bring(Promise.resolve(pictures), put));
      },
    );
  }

  /**
   * Three sources lead to the same refresh: the workbook's state, the figures for the selection,
   * and whether a change is waiting. Only the first can bring news of damaged parts.
   */
  #followSession(): void {
    const { state, stats, late } = this.client;
    const damage = new DamageNotices(message => this.host.notify(message));
    state.subscribe(() => {
      damage.tell(this.sheet?.damaged ?? []);
      this.tellFrameSoon();
    });
    stats.subscribe(() => this.tellFrameSoon());
    late.wait.subscribe(() => this.tellFrameSoon());
  }

  /**
   * Set at the end of `open`; whatever may run before that, or after a failed opening, has to
   * allow for undefined.
   */
  #sources: FollowedSources | undefined;

  /**
   * Settles whether the workbook may be changed, sends it to the worker, and only then subscribes
   * to settings and starts the grid. A failure on the way rejects, and leaves `#sources` and
   * `#unfollow` as they were.
   */
  async open(document: OpenedDocument): Promise<void> {
    // The person is asked only if the document isn't read-only already and `asksForReadOnly` says
    // so.
    const readOnly =
      document.readOnly === true ||
      (asksForReadOnly(document) && (await opensReadOnly(document.name, this.host)));
    // Before the worker is asked, so that page and worker agree from the first state on.
    if (readOnly) this.opened = { ...this.opened, readOnly };
    const faces = await workerFaces();
    await readySettings();
    const given = {
      document: fileOf(document),
      faces,
      readOnly,
      isTight: document.boundedRows === true,
      memoryGiB: usableMemory() ?? 8,
      size: expectedSize(),
    };
    // Sent once ahead of `open`, so that the worker has the share before it reads the workbook,
    // and again at each change of it.
    const sharePictures = () => this.do(this.client.ask('setPictureShare', [pictureShare.state()]));
    sharePictures();
    // The way of writing is read just here, after the settings are ready; earlier it could be
    // taken from settings not loaded yet.
    const opened = await this.client.ask('open', [{ ...given, writing: sessionWriting() }]);
    if (opened.viewOnly) {
      this.host.notify(tr('This workbook is too large to be changed on this computer. You can look at it.'));
    }
    const stops = [
      settings.subscribe(() => this.do(this.client.run('writeAs', sessionWriting()))),
      pictureShare.subscribe(sharePictures),
    ];
    this.#unfollow = () => {
      for (const stop of stops) stop();
    };
    this.#nameDocument();
    this.#grid.start();
    this.#sources = new FollowedSources(this);
  }

  /**
   * Undefined until the worker has told its first state, which is why so many callers give a
   * fallback.
   */
  get sheet(): SheetState | undefined {
    return this.client.state.state();
  }

  readsFiles(): boolean {
    return (this.sheet?.formulas.linkedFiles.length ?? 0) > 0;
  }

  mount(host: HTMLElement): void {
    host.append(this.#element);
    // Comes after the append: outside the document the element has no computed style from which
    // the theme could be read.
    this.#followTheme();
    // The event bubbles up from children too, and only the element's own transition counts.
    // Halfway through one the colours are still mixed, so the theme is read again at its end.
    this.#element.addEventListener('transitionend', ({ target }) => {
      if (target === this.#element) this.#followTheme();
    });
  }

  #followTheme(): void {
    const isInverse = isPaperInverse();
    // Inverse paper rules out dark: the worker is told one of them or neither, never both.
    this.do(this.client.ask('setDark', [!isInverse && isDark(this.#element), isInverse]));
  }

  focus(): void {
    // Each returns whether it took the focus, and the first that does keeps it; the cells get it
    // only when neither an equation nor a shape's text is open.
    if (!this.equations.focus() && !this.shapeText.focus()) this.typing.focus();
  }

  shown(visible: boolean): void {
    if (!visible) this.shapeText.end();
    // The theme may have changed while the view was hidden.
    if (visible) this.#followTheme();
    this.#pointed.shown(visible);
  }

  /** Who closes while a long change is under way is asked at once. */
  behindTyped(work: () => void): Promise<void> | undefined {
    // Undefined tells the caller that nothing is waiting and that it may do the work itself at
    // once. Otherwise the work is queued behind what was typed.
    const { pending } = this.typing;
    if (!pending.isLate) return undefined;
    // The frame tells what a key means.
    void pending.after(() => this.tellFrame());
    return Promise.resolve(pending.after(work));
  }

  override async closing(): Promise<void> {
    // Texts still open on objects are handed over first, so that they count among the changes
    // `tellNow` passes on.
    this.#written.keepOnObjects();
    const { late } = this.client;
    late.tellNow();
    // Looked at after `tellNow`. If a change is still waiting, the frame's own wait is left out,
    // since it could last as long as that change.
    if (!late.wait.state()) await super.closing();
  }

  setZoom(zoom: number): void {
    // Kept between 10 and 400 percent and rounded: 5 becomes 400, 0.03 becomes 10, and 1.254
    // becomes 125.
    const percent = Math.round(Math.min(Math.max(zoom, 0.1), 4) * 100);
    this.do(this.client.run('changeView', { zoom: percent }));
    this.takeKeysBack();
  }

  async takeTyped(): Promise<void> {
    // An entry that was refused before isn't tried again, so the person isn't told twice.
    if (!this.typing.isRefused) await this.#finishEntry();
  }

  /**
   * Everything that belongs in the file has to reach the worker before `save` is asked: the entry,
   * the texts on objects, the last press in the grid, and the sources being read. Any step that
   * fails ends the saving.
   */
  async save(automatic = false): Promise<SavePayload> {
    const { hasKeys, isRefused } = this.typing;
    // An automatic save doesn't disturb somebody who is typing, and no save insists on an entry
    // already refused; both are saved without the entry. A save by hand during ordinary typing
    // finishes it first.
    const staysOpen = isRefused || (automatic && hasKeys);
    if (!staysOpen) await this.#finishEntry();
    this.#written.keepOnObjects();
    await this.#grid.pressed;
    // The file would keep their errors.
    await this.#sources?.copiedRead();
    return this.client.ask('save', [userName()]);
  }

  /** Fails where the entry can't be taken: it stays open. */
  async #finishEntry(): Promise<void> {
    let reason: unknown;
    // `commit` returns whether the entry was taken and tells an error through the callback, so the
    // reason has to be caught in a variable.
    const isTaken = await this.typing.commit('stay', 'one', error => {
      reason = error;
    });
    // Not taken, but no longer open either: nothing is left that would be missing from the file.
    if (isTaken || !this.typing.active) return;
    const unsaved = tr('The workbook isn’t saved yet: finish the entry first.');
    // The text for the person grows by one sentence about saving, and the first error stays as the
    // cause.
    if (reason instanceof UserFacingError)
      throw new UserFacingError(`${reason.message} ${unsaved}`, { cause: reason });
    // Other errors go on unchanged, since their messages aren't meant for the person.
    if (reason) throw reason;
    // The person was asked about the entry, and knows what is wrong with it.
    this.host.notify(unsaved);
    // Still has to throw, or `save` would go on without the entry. The name AbortError sets it
    // apart from a failure that needs a message.
    throw new DOMException('The entry can’t be taken', 'AbortError');
  }

  async copy(withTyped = false): Promise<SavePayload> {
    // Unlike `save`, this leaves open fields alone: their texts travel beside the workbook, and
    // only when asked for.
    const typed = withTyped ? await this.#written.all() : { comments: [] };
    return this.client.ask('copy', [userName(), typed]);
  }

  away(steps: number): Promise<SteppedDocument | undefined> {
    return this.client.ask('away', [steps, userName()]);
  }

  override moved(document: OpenedDocument): void {
    // Compared before `super.moved`, while `opened` still has the old path. A mere change of name
    // in place doesn't concern the followed sources.
    const isElsewhere = document.filePath !== this.opened.filePath;
    super.moved(document);
    if (isElsewhere) this.#sources?.filed();
    this.#nameDocument();
  }

  saved(editGeneration: number, document: OpenedDocument): void {
    // First, since a workbook that may be changed calculates what depends on its name.
    this.do(this.client.ask('saved', [editGeneration, document.readOnly === true]));
    // Follows the message above, so the name reaches the worker when it knows whether the workbook
    // may be changed.
    this.moved(document);
    if (this.typing.isRefused) this.host.notify(tr('Saved without the entry that is still open.'));
  }

  #nameDocument(): void {
    const { name, filePath } = this.opened;
    this.do(this.client.run('nameDocument', name, filePath ?? ''));
  }

  /** What is typed meanwhile is entered into the new content: the worker takes everything in its order. */
  async reloading(document: OpenedDocument, reason?: ReloadReason): Promise<() => Promise<void>> {
    // Nothing happens until the returned function is called. An open entry survives the reload,
    // except where the changes were given up: then it goes with them.
    return async () => {
      if (reason === 'givenUp') this.typing.cancel();
      await this.reload(document);
    };
  }

  /** Shows other content; gives the `editGeneration` that it begins with, which `state()` may tell later. */
  async reload(document: OpenedDocument): Promise<number> {
    this.opened = document;
    // The name is sent after the new content is in, because it is to apply to that content.
    const generation = await this.client.ask('reload', [fileOf(document)]);
    this.#nameDocument();
    return generation;
  }

  place(): Promise<SheetPlace> {
    return this.client.ask('place', []);
  }

  returnTo(place: DocumentPlace): void {
    // A place remembered from another kind of document means nothing here and is ignored.
    if (place.kind === 'xlsx') this.do(this.client.run('returnTo', place));
  }

  /**
   * Also runs after an opening that failed, when there are no sources and nothing to unfollow. The
   * client comes last, and takes what closing the clipboard returns.
   */
  close(): void {
    this.#sources?.close();
    this.#pointed.close();
    this.#unfollow();
    this.cards.remove();
    this.#grid.remove();
    this.tabs.close();
    this.#element.remove();
    this.client.close(this.clipboard.close());
  }

  /** What is asked of a busy worker takes long, and may lead to more. */
  override async settled(): Promise<void> {
    // The frame's own work may still send requests, so the worker's quiet is awaited after it.
    await super.settled();
    await this.client.quiet();
  }

  /** After a command of the ribbon, keys go to the cells again; a field or dialog that it opened keeps them. */
  takeKeysBack(): void {
    // The body has the focus when the element that had it is gone, such as the item of a closed
    // menu. Any other element outside the ribbon is left alone.
    const { activeElement } = document;
    if (!this.hasDialog && (activeElement === document.body || activeElement?.closest('.ribbon')))
      this.focus();
  }

  override openDialog(dialog: ComponentType | undefined): void {
    // The colours are worked out once, as the dialog opens, and stay the same until it closes.
    const colors = fixedThemeColors(this.sheet?.theme ?? []);
    // The wrapper puts the theme's colours around the dialog, so its colour fields can offer them
    // without being given them one by one.
    const offering = () => createElement(OfferedColors, { value: colors }, dialog && createElement(dialog));
    super.openDialog(dialog && offering);
    // Undefined closes the dialog, and with it ends the pointing at cells for its fields.
    if (!dialog) this.#pointed.end();
  }

  /** Laid out as the workbook is now. */
  async printedPages(): Promise<PrintedPages> {
    const { name, filePath } = this.opened;
    const names = { file: name, path: filePath ?? '', settings: this.printSettings };
    // The worker lays out the pages first and tells only their number; each page is fetched by its
    // index when it is wanted.
    const { count } = await this.client.ask('layoutPages', [names]);
    return {
      count,
      page: index => this.client.ask('page', [index]),
      packed: indexes => this.client.ask('packedPages', [indexes]),
      structure: { children: [], cells: true },
    };
  }

  /** What the next prints and exports hold. */
  get printSettings(): PrintSettings {
    const { settings, front } = this.#printed;
    // Settings chosen with sheet 3 in front hold while 3 is in front. With sheet 5 there, only
    // `what` remains, and the rest is left to that sheet's own setup.
    return front === this.sheet?.front ? settings : { what: settings.what };
  }

  setPrintSettings(settings: PrintSettings): void {
    this.#printed = { settings, front: this.sheet?.front };
    this.tellFrameSoon();
  }

  /** Goes where the link of the active cell leads, also out of the workbook. */
  async followLink(): Promise<void> {
    const address = await this.client.run('followLink');
    if (address) openAddress(address, this.host);
  }

  async #openLink(address: string): Promise<void> {
    // An address with "#" leads within the workbook: "#Sheet2!A1" is opened as the place
    // "Sheet2!A1". Others are left to the host.
    if (address.startsWith('#')) await this.client.run('openPlace', address.slice(1));
    else openAddress(address, this.host);
  }

  clientBox(box: Box): DOMRect {
    return this.#grid.clientBox(box);
  }

  /** The first device pixel of the grid. */
  get #pixel(): DOMRect {
    // Its position is the grid's origin on the page, and its size tells how large one grid pixel
    // is there.
    return this.clientBox({ x: 0, y: 0, width: 1, height: 1 });
  }

  /** A point of the page as the grid counts it. */
  gridPoint({ x, y }: { readonly x: number; readonly y: number }): { x: number; y: number } {
    const { left, top, width, height } = this.#pixel;
    // The reverse of `clientBox`: with the grid's left edge at 100 and pixels 0.5 wide, the page's
    // x of 150 is 100 in the grid.
    return { x: (x - left) / width, y: (y - top) / height };
  }

  /** Below a header with a filter, its menu; else the list of entries. */
  async #openChoices(): Promise<void> {
    const place = await this.client.run('filterButtonHere');
    if (place) await openFilterMenu(this, place);
    else await this.#rule.openList();
  }

  async #goTo(text: string): Promise<void> {
    // Keys behind it are for what it selects, which may be a cell where an object was selected.
    await this.typing.leave(() =>
      this.client.run('goTo', text).catch(error => {
        // Keys typed ahead were meant for the new selection; without it they would land in the old
        // one.
        this.typing.pending.forgetKeys();
        this.#failed(error);
      }),
    );
  }

  unhideSheet(): void {
    this.#menus.unhideSheet(this.tabs.element);
  }

  async #answerQuestion(): Promise<void> {
    // The argument is awaited first, so the worker hears nothing until the person has chosen.
    await this.client.run('answerQuestion', await this.mayReplace());
  }

  /** Asks whether what cells hold may go. */
  async mayReplace(): Promise<boolean> {
    const message = tr('There is data here already. Do you want to replace it?');
    const buttons = [tr('Replace'), tr('Cancel')];
    // The answer is the index of the button: 0 is Replace, and anything else counts as no.
    return (await this.host.ask({ message, buttons, isExpected: true })) === 0;
  }

  protected shownState(): EditorState | undefined {
    const { sheet } = this;
    if (!sheet) return undefined;
    // The question stays in the state until it is answered, and many states may come meanwhile. It
    // is asked at the first of them; once a state has none, the next question can be asked.
    if (sheet.question && !this.#isAsking) this.do(this.#answerQuestion());
    this.#isAsking = sheet.question !== undefined;
    this.#element.classList.toggle('shows-chart', sheet.showsChart);
    // First, because the parts below are placed by the grid's scale, which is read only after the
    // grid has the new state.
    this.#grid.show(sheet);
    this.#rule.show(sheet, this.#grid.scale);
    this.cards.show(sheet, this.#grid.scale);
    this.noteField.show(sheet, this.#grid.scale);
    this.shapeText.show(sheet, this.#grid.scale);
    this.equations.show(sheet, this.#grid.scale);
    this.typing.show(sheet, this.#grid.scale);
    this.#bar.show(sheet);
    this.tabs.show(sheet);
    this.#work.show(sheet.work);
    // A change that waits in the page counts as made: with generation 12 from the worker the frame
    // is told 13, and unsaved, so it won't take the document for saved.
    const isLate = this.client.late.wait.state();
    const status = selectionStatus(sheet, this.client.stats.state(), sessionWriting().locale);
    this.#spoken.show(sheet, status);
    const { editor } = this.equations;
    // Left out of the result altogether when nothing is being typed, rather than given as
    // undefined.
    const typed = this.#written.text;
    return {
      commands: sheetCommands(this, sheet),
      ribbon: [
        ...sheetRibbon(sheet, formatKind(this.charts.selected()), sheet.objects),
        ...(editor.isOpen ? [editor.isNew ? newEquationTab : sheetEquationTab] : []),
      ],
      newObject: sheet.objects.isNew ? sheet.objects.selected.map(({ id }) => id).join() : undefined,
      status,
      zoom: sheet.zoom,
      // The change that waits is one more than the worker has counted.
      editGeneration: sheet.generation + Number(isLate),
      unsaved: sheet.unsaved || isLate,
      ...(typed !== undefined && { typed }),
    };
  }
}

/** The frame's theme, told by how light its surfaces are. */
function isDark(element: HTMLElement): boolean {
  // A custom property may come with the spaces written around it, hence the trim.
  const color = getComputedStyle(element).getPropertyValue('--colorNeutralBackground1').trim();
  const value = Number.parseInt(color.replace('#', ''), 16);
  // Green stands for the lightness, as it weighs most in it: #292929 has 41 and is dark, #ffffff
  // has 255 and is light. Where no number can be read, the theme counts as light.
  return Number.isFinite(value) && ((value >> 8) & 255) < 128;
}
