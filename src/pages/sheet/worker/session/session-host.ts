// The worker's own part: it opens the workbook, paints when something changed, and tells the page what to show.
import { eventLoopTurn, unhurriedTurn } from '#core/bytes/slices.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { DocumentStamps } from '#core/save-stamp/document-stamps.ts';
import { openedFile, openedPackage, packageOfFile } from '#pages/shared/editor/opened-package.ts';
import { savedFile } from '#pages/shared/editor/saved-file.ts';
import { VersionsBeingSaved } from '#pages/shared/editor/versions-being-saved.ts';
import {
  addFontFaces,
  onFamiliesAsked,
  onFontsChanged,
  pageMeasurer,
} from '#pages/shared/fonts/page-fonts.ts';
import { registerFontFace } from '#pages/shared/fonts/register-face.ts';
import type { FromWorker, HostRequests, SentError, ToWorker } from '#pages/sheet/link/messages.ts';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';
import { paintFormats } from '#pages/sheet/worker/actions/looks/format-painter.ts';
import { pickedText } from '#pages/sheet/worker/actions/typing/typing.ts';
import { SheetPainter } from '#pages/sheet/worker/painting/sheet-painter.ts';
import { WorkerPictures } from '#pages/sheet/worker/painting/worker-pictures.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import { EarlyEntries } from '#pages/sheet/worker/session/opening/early-entries.ts';
import { firstFaces } from '#pages/sheet/worker/session/opening/first-faces.ts';
import { paintAhead } from '#pages/sheet/worker/session/opening/painted-ahead.ts';
import {
  inBackground,
  type StagedReading,
  stagedReading,
} from '#pages/sheet/worker/session/opening/staged-reading.ts';
import { workbookBudget } from '#pages/sheet/worker/session/opening/workbook-budget.ts';
import { fontsChanged } from '#painting/fonts/display-families.ts';
import { encodePdfSceneBatch } from '#painting/scene/scene-batch.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';
import type { SavePayload } from '#shared/documents/documents.ts';
import { UserFacingError } from '#types/errors.ts';
import { tellMemory } from '#types/memory.ts';
import { tr } from '#types/tr.ts';
import { refreshOpenedReports } from '#xlsx/edit/pivots/cache/refresh.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { regionalPaper } from '#xlsx/print/page-setup.ts';
import type { PrintJob } from '#xlsx/print/print-job.ts';
import { inflatePartsAhead } from '#xlsx/read/opening/inflate-parts-ahead.ts';
import { xlsxOpenMode } from '#xlsx/read/opening/open-mode.ts';
import { readWorkbook } from '#xlsx/read/workbook.ts';
import { SaveAhead } from '#xlsx/save/save-ahead.ts';
import { saveWorkbookAsync } from '#xlsx/save/save-workbook.ts';
import { withTyped } from './open-entry.ts';
import { turnsBehindWork, turnsBesideFrames } from './requests/frame-turns.ts';
import { inLinkedStep } from './requests/linked-step.ts';
import { type Done, type LongWork, longWork } from './requests/long-work.ts';
import { type Busy, goesOn, nextInTurn, waits } from './requests/message-order.ts';
import { runAction } from './requests/run-action.ts';
import { type SessionWriting, SheetSession, type WindowSize } from './sheet-session.ts';
import { printJob } from './told-to-page/printed-sheets.ts';
import { selectionStats } from './told-to-page/selection-stats.ts';
import { sheetPlace } from './told-to-page/sheet-place.ts';
import { sheetState } from './told-to-page/sheet-state.ts';

/**
 * Buffers listed in `moved` are transferred, not copied: the worker can't use them after the
 * message is sent.
 */
export type Post = (message: FromWorker, moved?: Transferable[]) => void;

/** After so much time without a change the selection is summed up. */
const statsDelay = 80;

/** So long after opening, the first picture stands. */
const otherFacesAfter = 500;

/**
 * Ties the session in front, its painter and its pointer to one canvas and one channel to the
 * page. A message enters through `take`, is held or carried out, and is answered under its id.
 * What changes the session calls `#changed`, which brings the painting, the state and the
 * statistics. Several sessions may follow each other while a file is read, so code that awaits
 * must not assume that `#opened` is still the same.
 */
export class SessionHost {
  readonly #post: Post;
  #session: SheetSession | undefined;
  #painter: SheetPainter | undefined;
  #pointer: Pointer | undefined;
  #ahead: SaveAhead | undefined;
  #canvas: OffscreenCanvas | undefined;
  /** Made while nobody waited, for whoever needs one of its size. */
  #spare: OffscreenCanvas | undefined;
  /** The worker no longer waits for a workbook. */
  #isAsked = false;
  /**
   * The number of the requested animation frame, or 0 when none is due. `||=` relies on that 0 to
   * ask for one frame only, and saving looks at it to work beside the frames.
   */
  #painting = 0;
  #telling = false;
  readonly #pictures: WorkerPictures;
  #statsTimer: ReturnType<typeof setTimeout> | undefined;
  #pages: PrintJob | undefined;
  readonly #held: ToWorker[] = [];
  /** What is typed while rows are read. */
  #early: EarlyEntries | undefined;
  /** Loads the fonts that the window didn't need at first; printed pages wait for them. */
  #otherFaces = () => Promise.resolve();
  /** Why the rest of the workbook can't be read: its first rows are only looked at. */
  #broken: Error | undefined;
  /** The device hasn't the memory to change the workbook, wherever its file lies. */
  #isTooLarge = false;
  /**
   * Keeps each workbook handed to a save under its generation, so that `saved` marks that very one
   * as saved and not what was edited since.
   */
  readonly #saving = new VersionsBeingSaved<Workbook>();
  readonly #stamps = new DocumentStamps();
  readonly #requests: { readonly [Name in keyof HostRequests]: HostRequests[Name] | AsyncRequest<Name> };

  constructor(post: Post) {
    this.#post = post;
    this.#pictures = new WorkerPictures(post);
    this.#requests = {
      // Has to come before `prepare`, `resize` and an `open` with a size, which use the canvas
      // without checking for it.
      takeCanvas: canvas => {
        this.#canvas = canvas;
      },
      prepare: async preparation => {
        this.#spare = await paintAhead(this.#canvas!, preparation, () => !this.#isAsked);
      },
      open: given => this.#open(given),
      addFaces: faces => addFontFaces(faces),
      setPictureShare: bytes => {
        this.#pictures.sizes.share = bytes;
      },
      // The options and the session are read first, because `#show` puts a new session in front
      // and `#opened` means that one from then on. The answer is the generation of the new
      // session.
      reload: document => {
        const { locale, formulaLanguage, readOnly } = this.#opened.options;
        const before = this.#opened;
        this.#show(readWorkbook(openedPackage(document)), { locale, formulaLanguage }, readOnly);
        this.#opened.takeWindow(before);
        this.#opened.followCells(before);
        return this.#opened.generation;
      },
      resize: size => {
        const { width, height, scale } = this.#opened.size;
        if (width === size.width && height === size.height && scale === size.scale) return;
        this.#fit(size);
        this.#changed();
        // Setting the size emptied the canvas, so it is painted in the same turn.
        this.#paint();
      },
      setDark: (dark, isInverse = false) => {
        this.#pictures.isInverse = isInverse;
        if (dark === this.#opened.dark) return;
        this.#opened.dark = dark;
        this.#changed();
      },
      // `phase` is the name of the pointer's method to call. Cells picked for a formula get their
      // reference as text on the way out.
      pointer: (phase, at) => {
        const answer = this.#pointer![phase](at);
        return answer.picked ? { ...answer, reference: pickedText(this.#opened, answer.picked) } : answer;
      },
      // `up` has to end first, since the copied formats go to what is selected by then. A
      // cancelled gesture paints none.
      release: async cancelled => {
        if (cancelled) this.#pointer!.cancel();
        else await this.#pointer!.up();
        if (!cancelled) paintFormats(this.#opened);
      },
      // Recalculating and keeping the views both change the workbook, so they come before it is
      // handed over. Nothing is awaited between `keepViews` and the start of `#written`, so the
      // generation handed over belongs to the workbook that is written.
      save: async by => {
        const session = this.#opened;
        await this.#recalculateBeforeSave(session);
        session.keepViews();
        this.#saving.handOver(session.generation, session.book);
        return this.#written(by, eventLoopTurn);
      },
      // Nobody waits for it: it rests while somebody waits for a command.
      copy: (by, typed) =>
        this.#written(
          by,
          turnsBehindWork(eventLoopTurn, () => this.#opened.work !== undefined),
          withTyped(this.#opened, typed),
        ),
      away: (steps, by) => this.#away(steps, by),
      saved: (generation, readOnly) => {
        const book = this.#saving.saved(generation);
        if (book) this.#opened.editor.markSaved(book);
        this.#stamps.saved();
        this.#opened.told = properties => this.#stamps.told(properties);
        if (!readOnly) this.#allowEdits(this.#opened);
      },
      place: () => sheetPlace(this.#opened),
      // Texts measured with a substitute font would break pages elsewhere, so the remaining fonts
      // are awaited. The job is kept for `page` and `packedPages`, which can only be asked for
      // after this.
      layoutPages: async names => {
        await this.#otherFaces();
        this.#pages = printJob(this.#opened, names);
        return { count: this.#pages.count };
      },
      page: index => this.#pages!.page(index),
      packedPages: indexes => encodePdfSceneBatch(indexes.map(index => this.#pages!.page(index))),
      decoded: (id, picture) => this.#pictures.decoded(id, picture),
    };
  }

  async #open({
    document,
    faces,
    writing,
    isTight,
    memoryGiB,
    size,
    ...given
  }: Parameters<HostRequests['open']>[0]): Promise<ReturnType<HostRequests['open']>> {
    // From here on the callback that `prepare` gave to `paintAhead` answers false.
    this.#isAsked = true;
    tellMemory(memoryGiB);
    const file = openedFile(document);
    const source = packageOfFile(file);
    await inflatePartsAhead(source);
    // The size of the file is only weighed on a device that is tight on memory. The outcome makes
    // the workbook read-only, and `#isTooLarge` keeps it so even when it is saved in another
    // place.
    const viewOnly = isTight && xlsxOpenMode(file.bytes, workbookBudget(memoryGiB)) === 'view';
    this.#isTooLarge = viewOnly;
    const readOnly = given.readOnly || viewOnly;
    const staged = stagedReading(source);
    const book = staged?.first ?? readWorkbook(source);
    // Only the faces chosen for the first picture are awaited, so that it is measured with them.
    // The rest load later and don't delay it.
    const first = firstFaces(faces, book);
    await addFontFaces([...first]);
    onFontsChanged(() => this.#session?.forgetWidths());
    onFamiliesAsked(families => this.#post({ families }));
    if (staged) this.#showInStages(staged, writing, readOnly);
    else this.#show(book, writing, readOnly);
    // The size is written into the session, so one has to be in front already.
    if (size) this.#fit(size);
    let others: Promise<void> | undefined;
    // The timer and `layoutPages` both call this. Whichever comes first starts the loading, and
    // the other gets the same promise.
    this.#otherFaces = () => (others ??= this.#addQuietly(faces.filter(face => !first.has(face))));
    setTimeout(this.#otherFaces, otherFacesAfter);
    return { viewOnly };
  }

  /** The file as it is so many steps before the present one, or after it. */
  async #away(steps: number, by: string): Promise<ReturnType<HostRequests['away']>> {
    const { editor, generation, opened } = this.#opened;
    const { done, undone } = editor.history;
    // Both lists are read from their end, where the nearest step stands. With -2 it is the last
    // but one that was done, as it was before it; with 1 it is the last that was undone, as it was
    // after it. Beyond either list there is no step and no file.
    const step = steps < 0 ? done.at(steps) : undone.at(-steps);
    if (!step) return undefined;
    const book = steps < 0 ? step.before : step.after;
    const stamped = (changed: OfficePackage) => this.#stamps.stamped(changed, by);
    const file = await saveWorkbookAsync(book, opened, stamped, { yield: eventLoopTurn });
    return { step: step.label, editGeneration: generation, ...savedFile(file) };
  }

  /** Faces that hardly anything in view needs: it is painted again, but nothing moves under a person's hand. */
  async #addQuietly(faces: readonly FontFaceAddress[]): Promise<void> {
    // A face that fails to load doesn't keep the others from being used.
    await Promise.allSettled(faces.map(face => registerFontFace(face).ready));
    fontsChanged();
    this.#painter?.forget();
    this.#painting ||= requestAnimationFrame(() => this.#paint());
  }

  async #written(
    by: string,
    pause: () => Promise<void>,
    book: Workbook = this.#opened.book,
  ): Promise<SavePayload> {
    // Read before the first pause, as is the default of `book`: edits made while the file is
    // written belong to a later generation and don't change what the payload says of itself.
    const { generation, opened } = this.#opened;
    const stamped = (changed: OfficePackage) => this.#stamps.stamped(changed, by);
    const turn = this.#besideFrames(pause);
    const write = () => saveWorkbookAsync(book, opened, stamped, { yield: turn });
    const file = await (this.#ahead?.save(write, turn) ?? write());
    return { editGeneration: generation, ...savedFile(file) };
  }

  #besideFrames(turn: () => Promise<void>): () => Promise<void> {
    return turnsBesideFrames(turn, () => this.#painting);
  }

  /** A workbook that is calculated by hand shows others its newest results, as long as it doesn't ask for the old ones. */
  async #recalculateBeforeSave(session: SheetSession): Promise<void> {
    const { editor, book } = session;
    const { mode, recalculateBeforeSave } = book.calculation;
    // Three things must hold together: calculation by hand, the workbook's wish to be calculated
    // before a save, and unsaved changes.
    if (mode !== 'manual' || !recalculateBeforeSave || !editor.hasUnsavedChanges) return;
    await longWork(session, tr('Calculating…'), editor.calculateInSteps());
    // Messages were held while it calculated. They go on now and needn't wait until the file is
    // written as well.
    this.#carryOutHeld();
  }

  /** While a change takes long, what is asked for meanwhile waits for its end, so that all comes in order. */
  take(message: ToWorker): void {
    // The promise can be dropped, because `#carryOut` posts failures itself and doesn't reject for
    // them.
    if (waits(message, this.#held, this.#busy)) this.#held.push(message);
    else void this.#carryOut(message);
  }

  get #busy(): Busy {
    return {
      works: this.#session?.work !== undefined,
      reads: this.#session?.reading !== undefined,
      isEarly: message => this.#early?.takes(message) === true,
    };
  }

  /**
   * Answers each message once under its id, with the result or with the error. Either way,
   * messages that were held get their chance afterwards.
   */
  async #carryOut(message: ToWorker): Promise<void> {
    const { id } = message;
    try {
      if (this.#broken && !goesOn(message)) throw this.#broken;
      const answer =
        'action' in message ? await this.#run(message) : await this.#ask(message.host, message.args);
      const saved = answer as Partial<SavePayload> | undefined;
      // An answer may be bytes itself, or hold them directly or as the rest of a file. The whole
      // buffer behind them is transferred, so it must not be one that the worker still needs.
      const bytes = answer instanceof Uint8Array ? answer : (saved?.bytes ?? saved?.file?.rest);
      this.#post({ id, answer }, bytes ? [bytes.buffer as ArrayBuffer] : []);
    } catch (error) {
      this.#post({ id, failed: sentError(error as Error) });
    }
    this.#carryOutHeld();
  }

  #carryOutHeld(): void {
    // `#busy` is read anew for each message: one that was just begun may have started long work,
    // and those behind it then stay held. It is taken out of the list before it runs, so a nested
    // call can't carry it out twice.
    for (let at = nextInTurn(this.#held, this.#busy); at >= 0; at = nextInTurn(this.#held, this.#busy))
      void this.#carryOut(this.#held.splice(at, 1)[0]!);
  }

  get #opened(): SheetSession {
    if (!this.#session) throw new Error('No workbook is open');
    return this.#session;
  }

  #run(message: Extract<ToWorker, { readonly action: ActionName }>): unknown {
    const { action, args, linked } = message;
    // While rows are still being read, entries are collected here instead, to be moved into the
    // sessions that follow.
    if (this.#early?.takes(message)) return this.#early.run(action, args);
    const run = () => runAction(this.#opened, action, args);
    return linked ? inLinkedStep(this.#opened, linked, run) : run();
  }

  #ask(host: keyof HostRequests, args: readonly unknown[]): unknown {
    return (this.#requests[host] as (...args: readonly unknown[]) => unknown)(...args);
  }

  /** The first rows can be scrolled and typed into while the others are read; everything else waits for these. */
  #showInStages(staged: StagedReading, writing: SessionWriting, readOnly: boolean): void {
    // Up to three kinds of session follow each other: the first rows, more complete ones, and the
    // whole workbook. `early` stays the same through all of them and carries what was typed from
    // one to the next.
    const showing = (book: Workbook) => this.#newSession(book, writing, readOnly);
    const tell = (share: number) => {
      this.#opened.reading = readingRows(share);
      this.#changed();
    };
    const first = showing(staged.first);
    // Set before the session comes to the front, so that the first state told to the page already
    // shows the reading.
    first.reading = readingRows(0);
    this.#bringToFront(first);
    const early = new EarlyEntries(first);
    this.#early = early;
    const complete = async (book: Workbook) => {
      const rows = showing(book);
      rows.reading = this.#opened.reading;
      // Typed letters needn't wait for all of this at once.
      await eventLoopTurn();
      rows.look();
      await eventLoopTurn();
      await this.#replaceEarly(rows, early);
    };
    // With nothing typed, the whole workbook is shown at once and made ready behind that. With
    // something typed, it is made ready first, and the session with the entries stays in front
    // meanwhile.
    const whole = staged.whole(complete, tell).then(async book => {
      const session = showing(book);
      const isTyped = !early.isEmpty;
      // What was typed stays in sight until the whole workbook holds it.
      if (isTyped) await this.#prepare(session);
      await this.#replaceEarly(session, early);
      // Only after the move, so that no entry is lost between the two sessions. From now on
      // actions take the ordinary way.
      this.#early = undefined;
      if (!isTyped) void this.#prepare(session);
    });
    // Held messages are let go after a failure too, and those that can't go on are then answered
    // with that error.
    whole.catch(error => this.#showBroken(error)).finally(() => this.#carryOutHeld());
  }

  async #replaceEarly(next: SheetSession, early: EarlyEntries): Promise<void> {
    // Entries were answered long ago, so one that fails now is reported as trouble without an id.
    await early.moveTo(next, error => this.#post({ trouble: sentError(error) }));
    // Has to come before `#bringToFront`, after which `#opened` would be `next` itself.
    next.follow(this.#opened);
    this.#bringToFront(next);
  }

  /** The first rows can still be looked at, as they are in the file. */
  #showBroken(error: Error): void {
    this.#broken = error;
    const rows = this.#opened;
    // Ends the wait for rows; otherwise what is held for them would never be answered.
    rows.reading = undefined;
    if (this.#early?.takeBack()) this.#post({ trouble: sentError(error) });
    this.#early = undefined;
    this.#changed();
  }

  #show(book: Workbook, writing: SessionWriting, readOnly: boolean): void {
    const session = this.#newSession(book, writing, readOnly);
    this.#bringToFront(session);
    void this.#prepare(session);
  }

  /** A workbook whose file can't be changed was saved in another place. */
  #allowEdits(session: SheetSession): void {
    if (!session.options.readOnly || this.#isTooLarge) return;
    session.allowEdits();
    void this.#calculateOpened(session);
  }

  /** Gets a workbook that was just read ready for edits and saves. */
  #prepare(session: SheetSession): Done {
    // An earlier file may have failed to read, and its error would still refuse messages for this
    // one.
    this.#broken = undefined;
    const { editor, opened, options } = session;
    const turn = turnsBehindWork(this.#besideFrames(unhurriedTurn), () => session.work !== undefined);
    // The workbook is asked for through a function, since each edit puts another one in the
    // editor. The work rests while the session has long work of its own.
    const ahead = new SaveAhead(opened, () => editor.book, turn);
    // The former one would go on preparing a workbook that is no longer in use.
    this.#ahead?.stop();
    this.#ahead = ahead;
    editor.subscribe(notice => {
      if (notice === 'change') ahead.changed();
    });
    return options.readOnly ? undefined : this.#calculateOpened(session);
  }

  /** Has a workbook that may be changed calculate the results that its file lacks. */
  #calculateOpened(session: SheetSession): Done {
    const { editor } = session;
    refreshOpenedReports(editor);
    const findCircles = () => void inBackground(editor.findCirclesInSteps()).catch(console.error);
    // The search for circles is given along as what follows the calculation, and runs in the
    // background. Without a promise there was nothing to wait for, and nothing held to let go.
    const calculated = longWork(session, tr('Calculating…'), editor.calculateOpenedInSteps(), findCircles);
    return calculated?.catch(console.error).finally(() => this.#carryOutHeld());
  }

  #newSession(book: Workbook, writing: SessionWriting, readOnly: boolean): SheetSession {
    const printed = { ...book, defaultPaper: regionalPaper(writing.locale) };
    return new SheetSession(printed, {
      measure: pageMeasurer(),
      ...writing,
      readOnly,
      decode: (name, among) => this.#pictures.decode(name, among),
      pictureBytes: () => this.#pictures.sizes.share,
      changed: () => this.#changed(),
    });
  }

  /**
   * The painter and the pointer each belong to one session, so both are made anew with it.
   */
  #bringToFront(session: SheetSession): void {
    this.#session = session;
    this.#painter = new SheetPainter(session, (width, height) => this.#newCanvas(width, height));
    this.#pointer = new Pointer(session);
    this.#changed();
  }

  #newCanvas(width: number, height: number): OffscreenCanvas {
    const spare = this.#spare;
    // Given up at the first request even when its size doesn't fit, so it is handed out once at
    // most.
    this.#spare = undefined;
    return spare?.width === width && spare.height === height ? spare : new OffscreenCanvas(width, height);
  }

  #fit(size: WindowSize): void {
    const { width, height } = size;
    this.#opened.size = size;
    // Even the same size would have the browser make the canvas anew.
    if (this.#canvas!.width !== width || this.#canvas!.height !== height)
      Object.assign(this.#canvas!, { width, height });
  }

  /** Once for all changes of a turn: the page hears of them, and the window is painted before the next frame. */
  #changed(): void {
    this.#painting ||= requestAnimationFrame(() => this.#paint());
    if (this.#telling) return;
    this.#telling = true;
    queueMicrotask(() => {
      // Reset before the state is put together, so that a change made during that is told in
      // another message.
      this.#telling = false;
      if (this.#session) this.#post({ state: sheetState(this.#session) });
    });
    // Each change starts the wait again: with changes at 0, 50 and 100 ms, the sum comes at 180
    // ms.
    clearTimeout(this.#statsTimer);
    this.#statsTimer = setTimeout(() => {
      if (!this.#session) return;
      this.#post({ stats: selectionStats(this.#session) });
      void this.#lookAtContrast(this.#session).catch(console.error);
    }, statsDelay);
  }

  async #lookAtContrast(session: SheetSession): Promise<void> {
    if (session.reading || session.work) return;
    const isNews = await session.contrast.look(session.book);
    // Another session may have come to the front during the look, and the result says nothing
    // about that one.
    if (isNews && session === this.#session) this.#changed();
  }

  #paint(): void {
    // `resize` paints without waiting for a frame, so one that is still due would paint the same
    // again. The 0 lets the next change ask for a new one.
    cancelAnimationFrame(this.#painting);
    this.#painting = 0;
    const context = this.#canvas?.getContext('2d', { alpha: false });
    if (!context || this.#opened.size.width === 0) return;
    const start = performance.now();
    this.#painter!.paint(context as unknown as PaintContext);
    // Only the last frame's time is kept, for whoever measures.
    performance.clearMeasures('paint');
    performance.measure('paint', { start });
  }
}

type AsyncRequest<Name extends keyof HostRequests> = (
  ...args: Parameters<HostRequests[Name]>
) => Promise<ReturnType<HostRequests[Name]>>;

/**
 * The page gets only the message and whether it is meant for a person. The stack of any other
 * error is logged here, as it isn't sent along.
 */
function sentError(error: Error): SentError {
  const forPerson = error instanceof UserFacingError;
  if (!forPerson) console.error(error.stack);
  return { message: error.message, forPerson };
}

const readingRows = (share: number): LongWork => ({ label: tr('Reading rows…'), share, mustEnd: true });
