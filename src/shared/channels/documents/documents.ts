// Channels of documents: opening, saving, closing, and what the main process tells of them.

import { event, message, request } from '#shared/channels/channel.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';
import type { DocumentPlace } from '#shared/documents/document-place.ts';
import type { DocumentKind, HeldObject, OpenedDocument } from '#shared/documents/documents.ts';
import type { LeftOut, StagedValues } from '#shared/payload.ts';

export type OpenAnswer =
  | { readonly document: OpenedDocument }
  /** The document is shown in another window, which came to the front. */
  | { readonly elsewhere: true }
  /** The message to ask with; `incorrect` after a password that did not open the file. */
  | { readonly passwordNeeded: string; readonly incorrect?: boolean }
  /** The same for the password to modify; without it the document opens for looking at it. */
  | { readonly modifyPasswordNeeded: string }
  /** An empty text: there is nothing to say, the person cancelled. `repairable`: open again with `repair`. */
  | { readonly error: string; readonly repairable?: boolean };

export type SaveAnswer =
  { readonly document: OpenedDocument } | { readonly cancelled: true } | { readonly error: string };

/** Which work is saved, and how. */
export interface SaveOrder {
  readonly docId: string;
  readonly editGeneration: number;
  /** The revision and generation of the document that the editor works on. */
  readonly revision?: number;
  readonly generation?: number;
  /** Asks for a name first. */
  readonly saveAs?: boolean;
  /** AutoSave: never asks anything, fails instead. */
  readonly automatic?: boolean;
}

export interface HeldSave {
  readonly requestId: string;
  readonly holder: HeldObject;
  readonly bytes: Uint8Array;
}

/** The document on the other side of a step of that name. */
interface SteppedCopy {
  readonly name: string;
  readonly copy: DocumentCopy;
}

export const documentChannels = {
  /** Asks for files with the system's dialog; the answers come as `openRequest` events. */
  chooseFiles: request<
    {
      /** The choice starts in the folder of this document. */
      readonly beside?: string | undefined;
      readonly asText?: boolean;
      readonly original?: boolean;
    },
    void
  >('doc:choose'),
  openDocument: request<
    {
      readonly path: string;
      readonly password?: string;
      /** To change the document; null opens it for looking at it only. */
      readonly modifyPassword?: string | null;
      /** Delimited text and web pages as text instead of as a workbook. */
      readonly asText?: boolean;
      /** A template itself instead of a new document made from it. */
      readonly original?: boolean;
      /** Open what can be read of a damaged workbook, as a new document. */
      readonly repair?: boolean;
    },
    OpenAnswer
  >('doc:open'),
  newDocument: request<{ readonly kind: DocumentKind }, OpenAnswer>('doc:new'),
  /**
   * A document that the page has made, such as merged letters, or that lay in another one, opens without a file. The ending
   * of its name tells its kind. `beside` is the file that it was made from, if that has been saved.
   */
  openMade: request<
    { readonly name: string; readonly bytes: Uint8Array; readonly beside?: string | undefined },
    void
  >('doc:made'),
  /** A workbook that lies in another document opens in a tab of its own; its saves go back there. */
  openHeld: request<
    {
      readonly holder: HeldObject;
      readonly name: string;
      readonly bytes: Uint8Array;
      /** Its tab shows something else than the document has now, and gives way unless it holds unsaved work. */
      readonly isOther?: boolean;
    },
    void
  >('doc:open-held'),
  /** What other windows show of the document, such as a worksheet, is saved into it. Answers the names of these objects. */
  takeHeld: request<{ readonly docId: string }, readonly string[]>('doc:take-held'),
  /** These objects hold something else now: tabs of other windows that show what they held are closed. */
  leaveHeld: request<{ readonly docId: string; readonly objects: readonly string[] }, void>('doc:leave-held'),
  /** The workbook was saved: the editor of the outer document takes it over, and answers. */
  heldSaved: event<HeldSave>('doc:held-saved'),
  heldTaken: message<{ readonly requestId: string; readonly error?: string }>('doc:held-taken'),
  /** The document's tab comes to the front. */
  showDocument: event<{ readonly docId: string }>('doc:show'),
  /** Large contents go ahead as an upload, which `upload` then names. */
  saveBytes: request<
    SaveOrder & {
      readonly bytes?: Uint8Array;
      readonly operations?: readonly unknown[];
      /** Values of `operations` that went ahead, where their places hold null. */
      readonly staged?: StagedValues;
      readonly upload?: string;
      readonly leftOut?: LeftOut;
      readonly workbook?: Uint8Array;
      readonly workbookUpload?: string;
    },
    SaveAnswer
  >('doc:save'),
  /** The save that a `save-waits` event told of isn't waited for any longer: it ends as cancelled. */
  giveUpSave: message<{ readonly docId: string }>('doc:give-up-save'),
  /** The page's count of edits, so that closing and AutoRecover know of unsaved work. */
  edited: request<
    {
      readonly docId: string;
      readonly editGeneration: number;
      /**
       * The revision that the editor shows. Someone who typed while a `reloaded` event was under way keeps the
       * work: the page passes that event over, and a `conflict` event follows this message.
       */
      readonly revision?: number;
      /** False after undoing back to what is on disk. */
      readonly unsaved: boolean;
    },
    void
  >('doc:edited'),
  closeDocument: request<{ readonly docId: string }, { readonly closed: boolean }>('doc:close'),
  /**
   * The document's tab goes to another window: the one under the point, else a new one. Unsaved work goes along.
   * Fails, and leaves everything as it was, when a save began after the page had put that work together.
   */
  moveDocument: request<
    {
      readonly docId: string;
      readonly edits: {
        readonly bytes?: Uint8Array;
        readonly operations?: readonly unknown[];
        readonly staged?: StagedValues;
        readonly upload?: string;
        readonly leftOut?: LeftOut;
      } | null;
      /** On the screen. */
      readonly point?: { readonly x: number; readonly y: number };
      readonly savedMeanwhile?: boolean;
      /** Where the person is in it. */
      readonly place?: DocumentPlace;
      /** The document before its last steps, the newest first; missing where nothing was done in this window. */
      readonly steps?: readonly SteppedCopy[];
    },
    void
  >('doc:move'),
  /**
   * Takes back a step that the document brought from another window, or makes it again. `now` is the document as it is;
   * answers the one to be shown instead, and nothing where there is no such step. `undone` are the steps that the window
   * had taken back before, the next to be made again first: they follow behind this one.
   */
  takeStep: request<
    {
      readonly direction: 'undo' | 'redo';
      readonly now: DocumentCopy;
      readonly undone?: readonly SteppedCopy[];
    },
    OpenedDocument | null
  >('doc:take-step'),
  /**
   * What was done in the window before the agent wrote that revision, the newest first: a document that is shown anew can
   * go back over these steps, too.
   */
  keepSteps: request<
    { readonly docId: string; readonly revision: number; readonly steps: readonly SteppedCopy[] },
    void
  >('doc:keep-steps'),
  /** Answers the new path; fails with what the person has to know. */
  renameDocument: request<{ readonly docId: string; readonly name: string }, { readonly filePath: string }>(
    'doc:rename',
  ),
  /** After a conflict: save over the other program's version from now on, or show that version instead. */
  resolveConflict: request<{ readonly docId: string; readonly keep: 'mine' | 'theirs' }, void>(
    'doc:resolve-conflict',
  ),

  /** The editor stands and needs no more memory than it holds now. */
  modelReady: message<{
    readonly docId: string;
    readonly revision: number;
    readonly fullyResident?: boolean;
  }>('doc:model-ready'),
  saveAll: request<void, void>('doc:save-all'),
  /**
   * The theme of a document, with these unsaved edits, as a file that the person names; of a presentation, the whole
   * design of that slide.
   */
  saveTheme: request<DocumentCopy & { readonly slide?: number }, void>('doc:save-theme'),
  /** An empty text takes the password away. The next save writes the file with it. */
  setOpenPassword: request<{ readonly docId: string; readonly password: string }, void>('doc:set-password'),
  /** From the next save on, the file can only be changed with this password; an empty text takes it away. */
  setModifyPassword: request<{ readonly docId: string; readonly password: string }, void>(
    'doc:set-modify-password',
  ),
  /** New presentations start with this grid. */
  setGridDefaults: request<{ readonly spacingEmu: number; readonly snapToGrid: boolean }, void>(
    'doc:set-grid-defaults',
  ),
  /** New Word documents start with these styles, theme and lists: the whole text of each part. */
  setDesignDefaults: request<
    { readonly styles: string; readonly theme?: string; readonly numbering?: string },
    void
  >('doc:set-design-defaults'),
  /** Lets the person choose among the kept versions; the chosen one opens, or becomes the saved file again. */
  /** Whether the file was saved here before, and what it held then is kept. */
  hasVersions: request<{ readonly path: string }, boolean>('doc:has-versions'),
  /** Of a file that doesn't open: the person chooses a version, which opens as a new document. */
  openVersion: request<{ readonly path: string }, void>('doc:open-version'),
  browseVersions: request<{ readonly docId: string }, void>('doc:versions'),
  /** Opens what the person had before another program replaced the file, beside the document. */
  showOwnVersion: request<{ readonly docId: string }, void>('doc:own-version'),

  /** The unsaved work as it stands, kept against a crash; false when the document changed meanwhile. */
  autoRecover: request<
    {
      readonly docId: string;
      readonly editGeneration: number;
      readonly bytes?: Uint8Array;
      readonly operations?: readonly unknown[];
      readonly staged?: StagedValues;
      readonly upload?: string;
      readonly leftOut?: LeftOut;
      /** It holds what isn't part of the document yet, such as a comment that is half written. */
      readonly isTyping?: boolean;
    },
    boolean
  >('doc:auto-recover'),
  /** Opens what the last run left; asked once when a window's page has started. */
  recoverLeftovers: request<void, void>('doc:recover-leftovers'),
  recoverUnsaved: request<void, void>('doc:recover-unsaved'),
  /** The entries of this window's Document Recovery pane. */
  documentRecovery: event<readonly RecoveredDocument[]>('doc:recovery'),
  dismissRecovery: message<void>('doc:dismiss-recovery'),

  /** Open this path in a tab: from a menu, a dialog or a second launch. */
  openRequest: event<{ readonly path: string; readonly asText?: boolean; readonly original?: boolean }>(
    'doc:open-request',
  ),
  documentEvent: event<DocumentEvent>('doc:event'),
  /** The system may end the application any moment: pages hand over their unsaved work at once. */
  sessionEnds: event<void>('doc:session-ends'),
  /** A window is about to close: its page first tells of edits that somebody has only just asked for. */
  editsAsked: event<{ readonly requestId: string }>('doc:edits-asked'),
  editsTold: message<{ readonly requestId: string }>('doc:edits-told'),
  /** The main process wants the editor's work: for Save, closing or AutoRecover. */
  menuSave: event<{ readonly docId?: string; readonly saveAs?: boolean }>('doc:menu-save'),
  /** How the save that `menuSave` asked for ended; no editor: the tab hasn't been shown since the launch. */
  menuSaved: message<{ readonly docId: string; readonly answer: 'saved' | 'not-saved' | 'no-editor' }>(
    'doc:menu-saved',
  ),

  /** The password to open a file; `incorrect` after one that didn't open it. */
  passwordPromptRequest: event<{
    readonly requestId: string;
    readonly name: string;
    readonly incorrect: boolean;
  }>('doc:password-prompt'),
  /** `null` when the person cancelled. */
  passwordPromptReply: message<{ readonly requestId: string; readonly password: string | null }>(
    'doc:password-reply',
  ),
};

export interface RecoveredDocument {
  readonly docId: string;
  readonly name: string;
  /** The saved file that the recovered work was made from. */
  readonly source?: string;
  /** When the recovered work was kept, and when that file was changed last. */
  readonly keptAt?: number;
  readonly savedAt?: number;
}

export type DocumentEvent =
  | {
      readonly event: 'created';
      readonly document: OpenedDocument;
      /** Where on the screen its tab was dropped. */
      readonly point?: { readonly x: number; readonly y: number };
    }
  | { readonly event: 'moved'; readonly document: OpenedDocument }
  | {
      readonly event: 'reloaded';
      readonly document: OpenedDocument;
      /** The person gave up the unsaved work up to this count of edits; without it, none. */
      readonly discarded?: number;
      /** The agent wrote it: the chat tells what. */
      readonly byAgent?: boolean;
      /** `keepSteps` is to take the person's last steps, which the new content would end. */
      readonly asksForSteps?: boolean;
      /** What the person had until then can be shown with `showOwnVersion`. */
      readonly hasOwnVersion?: boolean;
      /** The person brought back an earlier version. */
      readonly isRestored?: boolean;
    }
  | {
      /**
       * `save-waits`: the file's drive doesn't answer a save; it goes on when it does. `version-lost`: what the last
       * save replaced couldn't be kept. `closed`: another document took
       * the file, and nobody had worked on this one.
       */
      readonly event:
        | 'conflict'
        | 'conflict-resolved'
        | 'found'
        | 'released'
        | 'deleted'
        | 'unreadable'
        | 'damaged'
        | 'save-waits'
        | 'save-goes-on'
        | 'version-lost'
        | 'closed';
      readonly docId: string;
      /** Of a conflict: the agent wrote the file. */
      readonly byAgent?: boolean;
    };
