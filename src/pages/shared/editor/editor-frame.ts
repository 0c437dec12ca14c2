// What an editor is towards the window around it, the same for all kinds of documents.
import type { ComponentType } from 'react';
import { type DocumentViewState, openingState, type ViewHost } from '#pages/shared/document-view.ts';
import type { FindState } from '#pages/shared/find/find-state.ts';
import { Store } from '#pages/shared/store.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import { EditorDialog } from './editor-dialog.ts';
import { LateNews } from './late-news.ts';
import { refusesEdits } from './read-only.ts';
import type { SidePanes } from './side-panes.ts';
import { WorkUnderWay } from './work-under-way.ts';

/** What F4 does. */
export interface RepeatedEdit {
  readonly name: string;
  readonly again: () => void;
}

/** What only the editor knows of what the frame shows. */
export type EditorState = Omit<DocumentViewState, 'panes' | 'find' | 'dialog'>;

/** When the frame hears of changes: typing never waits for the ribbon. */
export interface Pace {
  /** At the next pause of this length; 0 for at once. */
  readonly pauseMs: number;
  /** While changes go on, this late at most. */
  readonly longestMs?: number;
}

export abstract class EditorFrame {
  readonly host: ViewHost;
  abstract readonly panes: SidePanes;
  /** Printing and the like, which may show a dialog of its own. */
  abstract readonly output: { readonly dialog: ComponentType | undefined };
  abstract readonly comments: { readonly typed: string; postDrafts(): void };
  abstract readonly find: { readonly state: FindState | undefined };
  readonly #store = new Store<DocumentViewState>(openingState);
  readonly #dialog = new EditorDialog(this);
  readonly #underWay = new WorkUnderWay();
  readonly #pauseMs: number;
  readonly #news: LateNews;
  #repeated: RepeatedEdit | undefined;
  /** As its file is now. */
  protected opened: OpenedDocument;

  constructor(opened: OpenedDocument, host: ViewHost, { pauseMs, longestMs = pauseMs }: Pace) {
    this.opened = opened;
    this.host = host;
    this.#pauseMs = pauseMs;
    this.#news = new LateNews(() => this.#tell(), longestMs);
  }

  readonly state = (): DocumentViewState => this.#store.state();
  readonly subscribe = (changed: () => void): (() => void) => this.#store.subscribe(changed);

  get docId(): string {
    return this.opened.docId;
  }

  /** What its file is called. */
  get fileName(): string {
    return this.opened.name;
  }

  /** Nothing for a document that was never saved. */
  get filePath(): string | undefined {
    return this.opened.filePath ?? undefined;
  }

  /** Relative addresses of other files count from the folder of this one. */
  get addressedFrom(): string | null {
    return this.opened.addressedFrom ?? this.opened.filePath;
  }

  moved(document: OpenedDocument): void {
    this.opened = document;
  }

  get readOnly(): boolean {
    return this.opened.readOnly === true;
  }

  /** Tells the person where the file itself can't be changed; an editor may have more reasons to be `readOnly`. */
  refusesEdits(): boolean {
    return refusesEdits(this.opened.readOnly, this.host);
  }

  /** Whoever saves or closes the document right behind this work waits for it; gives it back. */
  readonly follow = <Work>(work: Work): Work => this.#underWay.follow(work);

  /** The same for work that nobody else waits for: shows why it failed, and the person goes on. */
  do(work: Promise<unknown>): void {
    this.follow(work).catch(error => this.host.showError(error));
  }

  settled(): Promise<void> {
    return this.#underWay.settled();
  }

  closing(): Promise<void> {
    this.comments.postDrafts();
    return this.settled();
  }

  /** One at a time; nothing closes it. */
  openDialog(dialog: ComponentType | undefined): void {
    this.#dialog.open(dialog);
  }

  get hasDialog(): boolean {
    return this.#dialog.shown !== undefined;
  }

  /** The last edit that can be made again on what is selected now. */
  get repeated(): RepeatedEdit | undefined {
    return this.#repeated;
  }

  /** F4 does this from now on. */
  repeatBy(name: string, again: () => void): void {
    this.#repeated = { name, again };
  }

  /** What was done last can't be done again, or makes no sense on what is shown from now on. */
  forgetRepeated(): void {
    this.#repeated = undefined;
  }

  /** Called with the name of each step: behind one that can't be made again, F4 does nothing rather than an older one. */
  forgetRepeatedBefore(step: string): void {
    if (this.#repeated?.name !== step) this.#repeated = undefined;
  }

  /** What changes again within the pause is told with it. */
  readonly tellFrameSoon = (pauseMs = this.#pauseMs): void => {
    if (pauseMs === 0) this.tellFrame();
    else this.#news.later(pauseMs);
  };

  /** Tells the frame at once: what opens now takes the next key. */
  tellFrame(): void {
    this.#news.now();
  }

  /** The frame looks for a shortcut's command behind this key, and must not find the one before the last change. */
  protected tellBeforeShortcut({ ctrlKey, metaKey, altKey, key }: KeyboardEvent): void {
    const isShortcut = ctrlKey || metaKey || altKey || /^F\d/.test(key);
    if (isShortcut && this.#news.isWaiting) this.tellFrame();
  }

  /** A comment is begun or done with: its card comes or goes over the document, or in the pane. */
  protected followComment(isNew: boolean): void {
    this.tellFrame();
    if (!isNew) this.focus();
  }

  protected stopNews(): void {
    this.#news.stop();
  }

  abstract focus(): void;

  /** Draws what lies over the document, too; nothing as long as there is none. */
  protected abstract shownState(): EditorState | undefined;

  #tell(): void {
    const shown = this.shownState();
    if (!shown) return;
    const dialog = this.output.dialog ?? this.#dialog.shown;
    const find = this.find.state;
    const typed = [shown.typed, this.comments.typed].filter(Boolean).join('\n');
    this.#store.set({
      ...shown,
      ...(typed && { typed }),
      panes: this.panes.shown,
      ...(find && { find }),
      ...(dialog && { dialog }),
    });
  }
}
