// Channels of documents: opening, saving, closing, and what the main process tells of them.
import type { DocumentKind, OpenedDocument } from '#shared/documents.ts';
import type { StagedValues } from '#shared/payload.ts';
import { event, message, request } from './channel.ts';

export type OpenAnswer =
  | { readonly document: OpenedDocument }
  /** The document is shown in another window, which came to the front. */
  | { readonly elsewhere: true }
  | { readonly passwordNeeded: string }
  | { readonly error: string };

export type SaveAnswer =
  { readonly document: OpenedDocument } | { readonly cancelled: true } | { readonly error: string };

export const documentChannels = {
  /** Asks for files with the system's dialog; the answers come as `openRequest` events. */
  chooseFiles: request<{ readonly folder?: string }, void>('doc:choose'),
  openDocument: request<{ readonly path: string; readonly password?: string }, OpenAnswer>('doc:open'),
  newDocument: request<{ readonly kind: DocumentKind }, OpenAnswer>('doc:new'),
  /** `saveAs` asks for a name first. Large contents go ahead as an upload, which `upload` then names. */
  saveBytes: request<
    {
      readonly docId: string;
      readonly editGeneration: number;
      readonly saveAs?: boolean;
      readonly bytes?: Uint8Array;
      readonly operations?: readonly unknown[];
      /** Values of `operations` that went ahead, where their places hold null. */
      readonly staged?: StagedValues;
      readonly upload?: string;
      readonly workbook?: Uint8Array;
      readonly workbookUpload?: string;
    },
    SaveAnswer
  >('doc:save'),
  /** The page's count of edits, so that closing and AutoRecover know of unsaved work. */
  edited: request<
    {
      readonly docId: string;
      readonly editGeneration: number;
      /** False after undoing back to what is on disk. */
      readonly unsaved: boolean;
    },
    void
  >('doc:edited'),
  closeDocument: request<{ readonly docId: string }, { readonly closed: boolean }>('doc:close'),
  /** Answers the new path; fails with what the person has to know. */
  renameDocument: request<{ readonly docId: string; readonly name: string }, { readonly filePath: string }>(
    'doc:rename',
  ),
  /** After a conflict: save over the other program's version from now on, or show that version instead. */
  resolveConflict: request<{ readonly docId: string; readonly keep: 'mine' | 'theirs' }, void>(
    'doc:resolve-conflict',
  ),

  /** Open this path in a tab: from a menu, a dialog or a second launch. */
  openRequest: event<{ readonly path: string }>('doc:open-request'),
  documentEvent: event<DocumentEvent>('doc:event'),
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

export type DocumentEvent =
  | { readonly event: 'created' | 'reloaded' | 'moved'; readonly document: OpenedDocument }
  | {
      readonly event: 'conflict' | 'conflict-resolved' | 'found' | 'released' | 'deleted';
      readonly docId: string;
    };
