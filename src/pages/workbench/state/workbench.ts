// The window's documents: opened into tabs, saved, closed, and kept for the next launch.

import { type Kestro, kestro, type ScreenPoint } from '#bridge/kestro.ts';
import type { DocumentView, DocumentViewFactory, ViewHost } from '#pages/shared/document-view.ts';
import { readySettings } from '#pages/shared/settings/settings.ts';
import { Store } from '#pages/shared/store.ts';
import { editorOf, expectDocument } from '#pages/workbench/editors.ts';
import type { OpenAnswer, RecoveredDocument } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import { damagedAdvice, damagedText } from '#shared/documents/damaged-file.ts';
import type { DocumentKind, OpenedDocument } from '#shared/documents/documents.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import { textForPerson } from '#shared/text-for-person.ts';
import { Turns } from '#shared/turns.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { AutoSave } from './auto-save.ts';
import { DocumentEvents } from './document-events.ts';
import { expectFileName } from './file-name-ahead.ts';
import { lastSteps, undoneSteps } from './last-steps.ts';
import { takeFieldText } from './left-field.ts';
import { askToOpen, askToRepair, type OpenOptions } from './open-document.ts';
import { Questions } from './questions.ts';
import { fileName, readSession, writtenSession } from './session.ts';
import {
  type DocumentBar,
  type DocumentTab,
  documentIn,
  frontTab,
  isUnsaved,
  type ReadyTab,
  settingsPage,
  type TabsState,
  withoutTab,
  withTabMoved,
} from './tabs.ts';
import { tellUserView } from './tell-user-view.ts';
import { UnsavedWork } from './unsaved-work.ts';

export type SaveOutcome = 'saved' | 'not-saved' | 'no-editor';

export interface SaveOptions {
  readonly saveAs?: boolean;
  /** Nobody asked for it: it asks nothing, and fails in silence. */
  readonly automatic?: boolean;
}

/** A save may wait for its drive: whoever closes meanwhile is asked then. */
const longestWaitMs = 2_000;

const sleep = (ms: number) => new Promise<void>(resume => setTimeout(resume, ms));

export class Workbench {
  readonly tabs = new Store<TabsState>({ tabs: [], front: null });
  readonly questions = new Questions();
  /** Work that a crash left, opened again in this window. */
  readonly recovered = new Store<readonly RecoveredDocument[]>([]);
  readonly #kestro: Kestro = kestro();
  readonly #saves = new Turns();
  readonly #unsavedWork = new UnsavedWork((docId, reason) => this.#tellUnkept(docId, reason));
  /** By tab, for documents whose views are being made. */
  readonly #opening = new Map<string, AbortController>();
  #beforeSettings: string | null = null;
  /** A tab that was opened from another one, until something else is shown. */
  #cameFrom: { readonly tab: string; readonly from: string | null } | undefined;
  /** Runs a command by its id; set by whoever knows all commands. */
  runCommand: (id: string, value?: string) => void = () => {};

  /** Brings back the tabs of the last launch, then listens to the main process. */
  start(session: string | null): void {
    const { tabs, front } = readSession(session);
    const asleep = tabs.map(({ path, name, kind }): DocumentTab => {
      return { id: newTabId(), phase: 'asleep', name, kind, filePath: path };
    });
    this.tabs.set({ tabs: asleep, front: null });
    const inFront = asleep.find(({ filePath }) => filePath === front);
    if (inFront) this.show(inFront.id);
    this.tabs.subscribe(() => this.#keepSession());
    new DocumentEvents(this).listen();
    tellUserView(this);
    new AutoSave(this).start();
    this.#kestro.message(IPC.windowListens, undefined);
    void this.#kestro.request(IPC.recoverLeftovers, undefined).catch(console.error);
  }

  front(): DocumentTab | undefined {
    return frontTab(this.tabs.state());
  }

  ready(docId: string): ReadyTab | undefined {
    return this.tabs
      .state()
      .tabs.find((tab): tab is ReadyTab => tab.phase === 'ready' && tab.document.docId === docId);
  }

  /** `null` shows the Start screen. A tab kept from the last launch opens its document now. */
  show(id: string | null): void {
    if (id !== this.#cameFrom?.tab) this.#cameFrom = undefined;
    this.tabs.update({ front: id });
    const tab = this.front();
    if (tab?.phase === 'asleep') void this.#load(tab.id, tab.filePath!);
  }

  openSettings(): void {
    const { front } = this.tabs.state();
    if (front === settingsPage) return;
    this.#beforeSettings = front;
    this.show(settingsPage);
  }

  /** What was in front before is there again, if it is still open. */
  leaveSettings(): void {
    const { tabs, front } = this.tabs.state();
    if (front !== settingsPage) return;
    this.show(tabs.some(({ id }) => id === this.#beforeSettings) ? this.#beforeSettings : null);
  }

  showDocument(docId: string): void {
    const tab = this.ready(docId);
    if (tab) this.show(tab.id);
  }

  showBeside(step: 1 | -1): void {
    const { tabs, front } = this.tabs.state();
    if (tabs.length === 0) return;
    const at = tabs.findIndex(({ id }) => id === front);
    const start = at < 0 && step < 0 ? 0 : at;
    this.show(tabs[(start + step + tabs.length) % tabs.length].id);
  }

  move(id: string, to: number): void {
    this.tabs.set(withTabMoved(this.tabs.state(), id, to));
  }

  /** Shows the file's tab, or opens it in a new one. */
  async open(path: string, options: OpenOptions = {}): Promise<void> {
    const open = this.tabs.state().tabs.find(tab => tab.filePath === path);
    if (open) return this.show(open.id);
    const id = newTabId();
    const kind = fileKindOf(path, options);
    this.#add({ id, phase: 'loading', name: fileName(path), kind, filePath: path });
    await this.#load(id, path, options);
  }

  /** Tries once more what failed: the file may be there by now, or mended. */
  openAgain({ id, filePath }: DocumentTab): void {
    if (filePath !== null) void this.#load(id, filePath);
  }

  async create(kind: DocumentKind): Promise<void> {
    const id = newTabId();
    this.#add({ id, phase: 'loading', name: tr('New document'), kind, filePath: null });
    expectDocument(kind);
    await this.#fill(id, this.#kestro.request(IPC.newDocument, { kind }));
  }

  /** How many tabs stand before this point of the screen; the tab strip tells. */
  tabsBefore: (point: ScreenPoint) => number = () => 0;

  /** A document that the main process made, such as from a template, or whose tab was dropped here. */
  async adopt(document: OpenedDocument, point?: ScreenPoint): Promise<void> {
    const id = newTabId();
    const place = point && this.tabsBefore(point);
    this.#add({ ...nameOf(document), id, phase: 'loading' });
    if (place !== undefined) this.move(id, place);
    await this.#fill(id, Promise.resolve({ document }));
  }

  /** Saves that are asked for while one runs wait for it, then save what came since. */
  save(docId: string, options: SaveOptions = {}): Promise<SaveOutcome> {
    if (!options.automatic) takeFieldText();
    const tab = this.ready(docId);
    if (options.saveAs && tab?.bars.includes('save-waits')) this.#kestro.message(IPC.giveUpSave, { docId });
    const asksForName =
      tab && !options.automatic && (options.saveAs || (tab.filePath === null && !tab.document.heldBy));
    const answered = asksForName ? expectFileName() : undefined;
    const isForTyped = tab && !options.automatic && (tab.view.takeTyped || this.#saves.isBusy(docId));
    const finished = isForTyped ? this.#finishTyping(tab) : undefined;
    return this.#saves.run(docId, () => this.#saveNow(docId, options, answered, finished));
  }

  /** A save is meant for what is typed now, and not for what somebody begins while it has to wait. */
  #finishTyping({ view }: ReadyTab): Promise<void> {
    const finished = (async () => {
      await view.closing?.();
      await view.takeTyped?.();
    })();
    // The save tells what went wrong, when its turn has come.
    finished.catch(() => {});
    return finished;
  }

  /** The main process asks about unsaved work. False when the tab stays: the person cancelled, or closing failed. */
  async close(id: string): Promise<boolean> {
    const tab = this.tabs.state().tabs.find(other => other.id === id);
    if (!tab) return true;
    if (id === this.tabs.state().front) takeFieldText();
    if (tab.phase === 'ready' || tab.phase === 'unshown') {
      const { docId } = tab.document;
      await this.takeHeldIn(docId);
      // Nobody is asked about work that a save holds which is about to end.
      await Promise.race([this.#saves.idle(docId), sleep(longestWaitMs)]);
      if (tab.phase === 'ready') await Promise.race([tab.view.closing?.(), sleep(longestWaitMs)]);
      const answer = this.#kestro.request(IPC.closeDocument, { docId });
      const { closed } = await answer.catch(async error => {
        await this.questions.showError(error);
        return { closed: false };
      });
      if (!closed) return false;
      for (const held of this.heldIn(docId)) await this.close(held.id);
    }
    this.#drop(tab);
    return true;
  }

  /** Tabs whose documents lie in this one, such as worksheets. */
  heldIn(docId: string): readonly ReadyTab[] {
    return this.tabs
      .state()
      .tabs.filter(tab => tab.phase === 'ready' && tab.document.heldBy?.docId === docId) as ReadyTab[];
  }

  /** What was done in those tabs becomes part of the document. */
  async takeHeldIn(docId: string, automatic = false): Promise<void> {
    for (const tab of this.heldIn(docId))
      if (isUnsaved(tab) || tab.view.state().typed) await this.save(tab.document.docId, { automatic });
    // Other windows save them by themselves, but not at once.
    if (!automatic) await this.#kestro.request(IPC.takeHeld, { docId });
  }

  /** Gives a document, with its unsaved work, to the window under the point or to a new one. Answers whether it left. */
  async moveOut(id: string, point?: ScreenPoint): Promise<boolean> {
    const find = () => this.tabs.state().tabs.find(other => other.id === id);
    const asleep = find();
    // Nobody has looked at it since the launch.
    if (asleep?.phase === 'asleep' && asleep.filePath) await this.#load(id, asleep.filePath);
    const tab = find();
    if (tab?.phase !== 'ready' || tab.leaving) return false;
    const { docId } = tab.document;
    const saveGeneration = this.#kestro.saveGeneration(docId);
    this.change(id, () => ({ ...tab, leaving: true }));
    try {
      await tab.view.closing?.();
      await tab.view.settled?.();
      const edits = isUnsaved(tab) ? { docId, ...(await tab.view.save()) } : undefined;
      const place = await tab.view.place?.();
      const steps = await lastSteps(tab);
      await this.#kestro.moveDocument(docId, edits, saveGeneration, {
        ...(point && { point }),
        ...(place && { place }),
        ...(steps && { steps }),
      });
      this.#drop(tab);
      return true;
    } catch (error) {
      this.change(id, now => (now.phase === 'ready' ? { ...now, leaving: false } : now));
      await this.questions.showError(error);
      return false;
    }
  }

  /**
   * Takes back a step that the document brought from another window, or makes it again. Further steps, and a save that is
   * asked for right behind it, are meant for what it shows then: they wait.
   */
  async takeStep(tab: ReadyTab, direction: 'undo' | 'redo'): Promise<void> {
    const {
      id,
      view,
      document: { docId },
    } = tab;
    const mark = (leaving: boolean) =>
      this.change(id, other => (other.phase === 'ready' ? { ...other, leaving } : other));
    mark(true);
    try {
      await this.#saves.run(docId, async () => {
        mark(true);
        const now = await this.#kestro.copyOf({ docId, ...(await view.save()) });
        const undone = await undoneSteps(tab);
        const document = await this.#kestro.request(IPC.takeStep, {
          direction,
          now,
          ...(undone && { undone }),
        });
        const show = document && (await view.reloading(document, 'step'));
        if (document) this.replaceRecord(document);
        await show?.();
      });
      this.#unsavedWork.tell(docId);
    } finally {
      mark(false);
    }
  }

  /**
   * Settles once the main process knows of all edits that somebody asked for until now, also where an editor is busy, and
   * of the tabs that the next launch brings back: a save may just have given one its file.
   */
  async tellEdits(): Promise<void> {
    takeFieldText();
    const ready = this.tabs.state().tabs.filter(tab => tab.phase === 'ready');
    const settled = Promise.allSettled([this.#saves.allIdle(), ...ready.map(({ view }) => view.closing?.())]);
    await Promise.race([settled, sleep(longestWaitMs)]);
    for (const { document } of ready) this.#unsavedWork.tell(document.docId);
  }

  /** Hands the unsaved work of all documents over, so that the next launch can bring it back. */
  keepUnsaved(): void {
    this.#unsavedWork.keepAllNow();
  }

  /** The same for one document, before something takes place that could lose it. Answers whether it is kept. */
  keepDocument(docId: string): Promise<boolean> {
    return this.#unsavedWork.keepNow(docId);
  }

  /** Replaces a tab's record; does nothing when the tab was closed meanwhile. */
  change(id: string, change: (tab: DocumentTab) => DocumentTab): void {
    const { tabs } = this.tabs.state();
    if (tabs.some(tab => tab.id === id))
      this.tabs.update({ tabs: tabs.map(tab => (tab.id === id ? change(tab) : tab)) });
  }

  /** The main process has closed the document. */
  leave(docId: string): void {
    const tab = this.tabs.state().tabs.find(each => documentIn(each) === docId);
    if (tab) this.#drop(tab);
  }

  #drop(tab: DocumentTab): void {
    this.#opening.get(tab.id)?.abort();
    const after = withoutTab(this.tabs.state(), tab.id);
    const from = this.#cameFrom?.tab === tab.id ? this.#cameFrom.from : undefined;
    // Such as from cells within a document back to that.
    const next = after.tabs.find(({ id }) => id === from)?.id ?? after.front;
    const wasFront = this.tabs.state().front === tab.id;
    this.tabs.set(wasFront ? { ...after, front: null } : after);
    if (tab.phase === 'ready') {
      this.#unsavedWork.forget(tab.document.docId);
      tab.view.close();
      this.#kestro.documentClosed();
    }
    if (wasFront) this.show(next);
  }

  #add(tab: DocumentTab): void {
    const { tabs, front } = this.tabs.state();
    const at = tabs.findIndex(({ id }) => id === front);
    this.tabs.update({ tabs: tabs.toSpliced(at < 0 ? tabs.length : at + 1, 0, tab) });
    this.#cameFrom = { tab: tab.id, from: front };
    this.show(tab.id);
  }

  #load(id: string, path: string, options: OpenOptions = {}): Promise<void> {
    this.change(id, tab => ({ ...nameOfTab(tab), phase: 'loading' }));
    expectDocument(fileKindOf(path, { ...options, original: true }));
    const repair = () => this.#load(id, path, { ...options, repair: true });
    return this.#fill(id, askToOpen(path, options, this.questions), options.repair ? undefined : repair);
  }

  /** `repair` is for a document whose damage only its editor meets. */
  async #fill(id: string, opening: Promise<OpenAnswer>, repair?: () => Promise<void>): Promise<void> {
    try {
      const answer = await opening;
      if ('document' in answer) return await this.#showDocument(id, answer.document);
      const error = 'error' in answer ? answer.error : '';
      if (error) await this.#fail(id, error);
      else await this.close(id);
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      const isDamaged = error instanceof DamagedDocumentError;
      if (repair && isDamaged && (await askToRepair(message, this.questions))) return await repair();
      await this.#fail(id, message);
    }
  }

  async #fail(id: string, error: string): Promise<void> {
    this.change(id, tab => ({ ...nameOfTab(tab), phase: 'failed', error }));
    const path = this.tabs.state().tabs.find(tab => tab.id === id)?.filePath;
    const hasVersions = path && (await this.#kestro.request(IPC.hasVersions, { path }));
    if (hasVersions) this.change(id, tab => (tab.phase === 'failed' ? { ...tab, hasVersions } : tab));
  }

  async #showDocument(id: string, document: OpenedDocument): Promise<void> {
    // A file may have several paths, such as through a link: its document has one editor all the same.
    const other = this.tabs.state().tabs.find(tab => tab.id !== id && documentIn(tab) === document.docId);
    if (other) return this.#showInstead(id, other.id);
    this.change(id, tab => (tab.phase === 'loading' ? { ...tab, docId: document.docId } : tab));
    const [factory] = await Promise.all([editorOf(document.kind), readySettings()]);
    if (!factory) return this.change(id, () => ({ ...nameOf(document), id, phase: 'unshown', document }));
    const view = await this.#makeView(id, factory, document);
    const isOpen = this.tabs.state().tabs.some(tab => tab.id === id);
    if (!isOpen) {
      view.close();
      await this.#kestro.request(IPC.closeDocument, { docId: document.docId });
      return;
    }
    const { docId } = document;
    this.#unsavedWork.follow(docId, view, () => this.ready(docId) ?? { document, view });
    this.#kestro.message(IPC.modelReady, { docId, revision: document.revision });
    const bars = firstBars(document, view);
    // The bytes belong to the view now; a tab would keep them alive.
    const { bytes: _, file: __, place, ...record } = document;
    this.change(id, () => ({ ...nameOf(document), id, phase: 'ready', document: record, view, bars }));
    if (place) view.returnTo?.(place);
  }

  #showInstead(id: string, other: string): void {
    const { tabs, front } = this.tabs.state();
    if (front === id) this.show(other);
    const tab = tabs.find(each => each.id === id);
    if (tab) this.#drop(tab);
  }

  /** A document whose view can't be made, or is no longer wanted, doesn't stay open unseen. */
  async #makeView(id: string, factory: DocumentViewFactory, document: OpenedDocument): Promise<DocumentView> {
    const { docId, dirty } = document;
    const closed = new AbortController();
    this.#opening.set(id, closed);
    try {
      return await factory(document, this.#viewHost(id, docId, closed.signal));
    } catch (error) {
      if (!dirty) await this.#kestro.request(IPC.closeDocument, { docId });
      throw forPerson(error, document);
    } finally {
      this.#opening.delete(id);
    }
  }

  /**
   * `answered` hears when the main process is done with the save, before anything else is asked. `finished` settles when
   * what was typed is in the document, where that was asked for before.
   */
  async #saveNow(
    docId: string,
    options: SaveOptions,
    answered?: () => void,
    finished?: Promise<void>,
  ): Promise<SaveOutcome> {
    const tab = this.ready(docId);
    if (!tab) return 'no-editor';
    await this.takeHeldIn(docId, options.automatic);
    try {
      const { answer, editGeneration } = await this.#write(tab, options, finished).finally(answered);
      if ('document' in answer) {
        tab.view.saved(editGeneration, answer.document);
        // What was typed meanwhile, the view knows itself.
        this.replaceRecord({ ...answer.document, dirty: false });
        this.setBehind(docId, false);
        this.#unsavedWork.saved(docId);
        for (const other of this.tabs.state().tabs)
          if (other.phase === 'asleep' && other.filePath === answer.document.filePath) this.#drop(other);
        // They tell of the file that the document had.
        if (answer.document.filePath !== tab.filePath)
          for (const bar of ['replaced', 'damaged'] as const) this.setBar(docId, bar, false);
        return 'saved';
      }
      if ('error' in answer && !options.automatic) {
        const chosen = await this.questions.ask(saveFailed(tab.name, answer.error));
        if (chosen === 0) return await this.#saveNow(docId, { saveAs: true }, expectFileName());
      }
    } catch (error) {
      const isToldAlready = (error as Error).name === 'AbortError';
      if (!options.automatic && !isToldAlready) await this.questions.showError(error);
    }
    return 'not-saved';
  }

  async #write(
    { view, document: { docId, revision, generation } }: ReadyTab,
    options: SaveOptions,
    finished?: Promise<void>,
  ) {
    const leavesTyping = options.automatic || finished !== undefined;
    if (!leavesTyping) await view.closing?.();
    await finished;
    await view.settled?.();
    const payload = await view.save(leavesTyping);
    const answer = await this.#kestro.saveBytes({ docId, revision, generation, ...payload, ...options });
    return { answer, editGeneration: payload.editGeneration };
  }

  setBar(docId: string, bar: DocumentBar, shown: boolean): void {
    const tab = this.ready(docId);
    if (!tab || tab.bars.includes(bar) === shown) return;
    const bars = shown ? [...tab.bars, bar] : tab.bars.filter(other => other !== bar);
    this.change(tab.id, () => ({ ...tab, bars }));
  }

  /** The file holds something else than the document with its unsaved work. */
  setConflict(docId: string, agentChanged: boolean): void {
    this.setBar(docId, 'replaced', false);
    this.setBar(docId, 'conflict', true);
    const tab = this.ready(docId);
    if (tab) this.change(tab.id, () => ({ ...tab, agentChanged }));
  }

  /** Marks the tab as long as AutoSave can't write its file. */
  setBehind(docId: string, behind: boolean): void {
    const tab = this.ready(docId);
    if (tab && behind !== (tab.behind ?? false)) this.change(tab.id, () => ({ ...tab, behind }));
  }

  /** Without a reason the work is kept again. */
  #tellUnkept(docId: string, reason: string | undefined): void {
    this.setBar(docId, 'unkept', reason !== undefined);
    const tab = this.ready(docId);
    if (tab && reason !== undefined) this.change(tab.id, () => ({ ...tab, unkept: reason }));
  }

  /** The document was saved, moved or reloaded. */
  replaceRecord(document: OpenedDocument): void {
    const tab = this.ready(document.docId);
    const { bytes: _, file: __, ...record } = document;
    if (tab) this.change(tab.id, () => ({ ...tab, ...nameOf(document), document: record }));
  }

  /** The file lacks something that its editor knows nothing of, such as a new password. */
  noteUnsaved(docId: string): void {
    const tab = this.ready(docId);
    if (!tab) return;
    this.replaceRecord({ ...tab.document, dirty: true });
    this.#unsavedWork.tell(docId);
  }

  /** A template holds the document as it was after this edit. With no file of its own, nothing is left to save. */
  noteInTemplate(docId: string, inTemplate: number): void {
    const tab = this.ready(docId);
    if (!tab || tab.filePath !== null) return;
    this.change(tab.id, () => ({ ...tab, inTemplate }));
    this.#unsavedWork.tell(docId);
  }

  #viewHost(id: string, docId: string, closed: AbortSignal): ViewHost {
    return {
      closed,
      opening: stage => this.change(id, tab => (tab.phase === 'loading' ? { ...tab, stage } : tab)),
      notify: (message, made) =>
        this.questions.notify(
          message,
          made === undefined ? undefined : { label: tr('Open'), run: () => void this.open(made) },
        ),
      showError: async error => {
        // What a view was still at when its tab was closed is nobody's concern.
        if (!this.tabs.state().tabs.some(tab => tab.id === id)) return;
        const command = await this.questions.showError(error);
        if (command) this.runCommand(command);
      },
      ask: question => this.questions.ask(question),
      comeToFront: () => this.show(id),
      run: command => this.runCommand(command),
      dropLinkOffer: () => this.setBar(docId, 'linked', false),
      keepUnsaved: () => this.keepDocument(docId),
    };
  }

  #keepSession(): void {
    const { tabs, front } = this.tabs.state();
    const kept = tabs.flatMap(({ filePath, name, kind }) =>
      filePath ? [{ path: filePath, name, kind }] : [],
    );
    const text = writtenSession({ tabs: kept, front: tabs.find(({ id }) => id === front)?.filePath ?? null });
    this.#kestro.request(IPC.saveWindowSession, { text }).catch(console.error);
  }
}

let lastTab = 0;
const newTabId = () => `tab-${++lastTab}`;

function firstBars(
  { conversionNotice, removed, boundedRows, readOnly }: OpenedDocument,
  view: DocumentView,
): readonly DocumentBar[] {
  const isChanged = conversionNotice !== undefined || removed !== undefined;
  return [
    ...(isChanged ? (['converted'] as const) : []),
    ...(boundedRows ? (['bounded'] as const) : []),
    ...(view.readsFiles?.() && !readOnly ? (['linked'] as const) : []),
  ];
}

/** A document that its editor can't read: what is left of it can be repaired. */
class DamagedDocumentError extends UserFacingError {
  override name = 'DamagedDocumentError';
}

/** What an editor met in a file is for its makers; the person hears what that means. */
function forPerson(error: unknown, { name, kind, filePath }: OpenedDocument): unknown {
  if (error instanceof UserFacingError || (error as Error).name === 'AbortError') return error;
  const text = textForPerson(error, `${damagedText(name)} ${damagedAdvice()}`);
  if (isOffice(kind) && filePath) return new DamagedDocumentError(damagedText(name), { cause: error });
  return new UserFacingError(text, { cause: error });
}

const nameOf = ({ name, kind, filePath }: OpenedDocument) => ({ name, kind, filePath });
const nameOfTab = ({ id, name, kind, filePath }: DocumentTab) => ({ id, name, kind, filePath });

const saveFailed = (name: string, detail: string) => ({
  kind: 'error' as const,
  message: tr('“{name}” couldn’t be saved.', { name }),
  detail,
  buttons: [tr('Save As…'), tr('Close')],
});
