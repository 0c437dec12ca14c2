// What the window's frame asks of an editor. Each kind of document gives one `DocumentViewFactory`;
// `src/pages/workbench/editors.ts` joins them.

import type { ComponentType } from 'react';
import type { Command } from '#pages/shared/commands/command.ts';
import type { FindState } from '#pages/shared/find/find-state.ts';
import type { DocumentPlace } from '#shared/documents/document-place.ts';
import type { OpenedDocument, SavePayload, SteppedDocument } from '#shared/documents/documents.ts';
import type { RibbonTab } from './commands/ribbon.ts';

/** Everything that the frame shows of an editor. A new record with shared parts is made at each change. */
export interface DocumentViewState {
  /** Also holds `edit.undo` and `edit.redo`, whose labels name the step ("Undo Typing"). */
  readonly commands: ReadonlyMap<string, Command>;
  readonly ribbon: readonly RibbonTab[];
  /** What was put in last, while it is selected: for each such object, the tab that opens comes to the front. */
  readonly newObject?: string | undefined;
  readonly status: readonly StatusItem[];
  /** 1 is 100 %; nothing where the view does not zoom. */
  readonly zoom?: number;
  /** Rises with each edit, undo, redo and reload; a payload of `save` names the one that it holds. */
  readonly editGeneration: number;
  /** False again when undo comes back to what is on disk. */
  readonly unsaved: boolean;
  /**
   * Something was done that may not be undone, nor may what came before it, also in another window. An editor that
   * doesn't tell seals all unsaved work that it has no step for.
   */
  readonly sealed?: boolean;
  /** What is being typed and isn't part of the document yet: only a copy against a crash holds it. */
  readonly typed?: string;
  readonly panes: readonly Pane[];
  /** While the person searches: the frame draws the find bar over the document. */
  readonly find?: FindState;
  /** At most one, shown over the window until it asks to be closed. */
  readonly dialog?: ComponentType;
}

/**
 * Who gives up the own work for other content gives up an entry that isn't finished, too. Who takes a step back, or makes
 * it again, goes on working in the same way.
 */
export type ReloadReason = 'givenUp' | 'step';

/** What the frame shows of a view that is still being made. */
export const openingState: DocumentViewState = {
  commands: new Map(),
  ribbon: [],
  status: [],
  editGeneration: 0,
  unsaved: false,
  panes: [],
};

export interface StatusItem {
  readonly id: string;
  readonly text: string;
  /** The id of the command that a click runs. */
  readonly command?: string;
}

/** A command named `pane.ID`, where the view has one, shows and hides it; the frame's close button runs it. */
export interface Pane {
  readonly id: string;
  readonly title: string;
  /** What stands above it in place of its title, for panes that are about what is selected. */
  readonly heading?: () => string;
  readonly side: 'left' | 'right';
  readonly body: ComponentType;
  /** Whoever opened it with keys goes on in it. */
  readonly takesKeys?: boolean;
}

export interface DocumentView {
  /** The same record until something changes. */
  state(): DocumentViewState;
  /** `state()` may tell of typing only at its next pause: behind this, it knows every letter. */
  tellFrame?(): void;
  /** Calls back after each change of `state()`; answers the call that ends this. */
  subscribe(changed: () => void): () => void;
  /** Fills the element that the frame keeps for the document; called once. */
  mount(host: HTMLElement): void;
  focus(): void;
  /** Its tab is in front, or not; a view behind holds no timers and few pictures. */
  shown(visible: boolean): void;
  setZoom(zoom: number): void;
  /**
   * Does the work behind what was typed and isn't in the document yet, and answers when; nothing where it all is: then
   * nobody has to wait, and the work isn't done.
   */
  behindTyped?(work: () => void): Promise<void> | undefined;
  /**
   * Settles once everything is done that somebody asked for until now, as far as it doesn't wait for the person: a save
   * behind it holds all of it, and `state()` tells of it.
   */
  settled?(): Promise<void>;
  /** Takes an entry in that is being typed, such as that of a cell. Fails where it can't be taken. */
  takeTyped?(): Promise<void>;
  /**
   * The work as it stands, with typing in progress taken in. The view stays editable meanwhile. An `automatic` save
   * may come while somebody types, and doesn't end an entry that isn't finished.
   */
  save(automatic?: boolean): Promise<SavePayload>;
  /**
   * The work for a copy against a crash: typing and undo steps go on undisturbed. `withTyped` takes in what isn't part
   * of the document yet.
   */
  copy(withTyped?: boolean): Promise<SavePayload>;
  /** The payload of that `editGeneration` is on disk: edits made since then stay unsaved. */
  saved(editGeneration: number, document: OpenedDocument): void;
  /** Its file was renamed, or is in another folder now. */
  moved?(document: OpenedDocument): void;
  /**
   * Reads other content, such as another program wrote into the file, and answers what shows it in place of the old.
   * Until then the view stays editable.
   */
  reloading(document: OpenedDocument, reason?: ReloadReason): Promise<() => void | Promise<void>>;
  /** An object that the view opened in a tab of its own was saved there. Fails when it can't be taken over. */
  takeBack?(object: string, bytes: Uint8Array): Promise<void>;
  /** What such an object holds now; nothing when it is gone. */
  heldContent?(object: string): Promise<Uint8Array | undefined>;
  /** Whether it shows values of other files, which may hold others by now. */
  readsFiles?(): boolean;
  /**
   * The document so many steps away: -1 is that before the last one, 1 that after the next to be made again. Nothing beyond
   * those that undo and redo know.
   */
  away?(steps: number): Promise<SteppedDocument | undefined>;
  /** Where the person is in the document, for the agent; views without places have none. */
  place?(): DocumentPlace | Promise<DocumentPlace>;
  /** Leads to where the person was in the window from which the document comes. */
  returnTo?(place: DocumentPlace): void;
  /**
   * Somebody wants to save or close the document: half written comments are posted, and once this settles, `state()`
   * counts edits that were only just asked for, too.
   */
  closing?(): Promise<void>;
  /** Ends the view and gives back what it holds. */
  close(): void;
}

/** What the frame gives to an editor. */
export interface ViewHost {
  /**
   * Shows a short message that goes by itself; what it answers takes it away before. A button in it opens the file `made`,
   * which the message is about.
   */
  notify(message: string, made?: string): () => void;
  /** Shows what failed, and waits until it was read. */
  showError(error: unknown): Promise<void>;
  /** Asks a question with the given buttons; answers the place of the chosen one, the last when dismissed. */
  ask(question: {
    readonly message: string;
    readonly detail?: string;
    readonly buttons: readonly string[];
    /** The person just asked for it, so that Enter agrees. */
    readonly isExpected?: boolean;
    /** The button that Escape means where the last one isn't the safe choice. */
    readonly atEscape?: number;
  }): Promise<number>;
  /** Tells what the opening is at, while it lasts. */
  opening(stage: string): void;
  /** Raised when the person closes the tab while its document is still being read. */
  readonly closed: AbortSignal;
  /** Brings the document's tab to the front. */
  comeToFront(): void;
  /** Runs a command of the window, such as `file.save`. */
  run(command: string): void;
  /** Takes back the offer to update links: the person saw to them, or they follow their files by themselves. */
  dropLinkOffer(): void;
  /** Keeps unsaved work against a crash, to be asked for before heavy work. Answers whether it is safe now. */
  keepUnsaved(): Promise<boolean>;
}

export type DocumentViewFactory = (document: OpenedDocument, host: ViewHost) => Promise<DocumentView>;
