// The page's one road to the main process. `main.ts` builds the object before the page's own code runs;
// a test or a page without a main process sets a stand-in with `useKestro`.
import type { PartialFile } from '#core/zip/distant-data.ts';
import type { EventChannel, MessageChannel, QuestionOf, RequestChannel } from '#shared/channels/channel.ts';
import type { SaveAnswer, SaveOrder } from '#shared/channels/documents/documents.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';
import type { SendAnswer } from '#shared/channels/sending.ts';
import type { IPC } from '#shared/channels.ts';

/** A finished file, or the unsaved edits of a presentation in `operations`. */
export interface SendRequest extends Pick<SaveRequest, 'docId' | 'bytes' | 'file' | 'operations'> {
  readonly name: string;
  readonly via: 'mail' | 'share';
}

export interface SaveRequest extends SaveOrder {
  readonly bytes?: Uint8Array;
  /** In place of `bytes`, where the main process holds the document's photos. */
  readonly file?: PartialFile;
  /** A workbook's new package, where the request also carries its edits. */
  readonly workbook?: Uint8Array;
  readonly operations?: readonly unknown[];
  /** Operations already written as JSON; their places in `operations` hold null. */
  readonly operationsJson?: readonly { readonly index: number; readonly json: string }[];
}

export interface UnsavedWork extends SaveRequest {
  /** It holds what isn't part of the document yet. */
  readonly isTyping?: boolean;
}

export interface ScreenPoint {
  readonly x: number;
  readonly y: number;
}

/** A private channel that the main process opened for this page. */
export interface PagePort {
  post(value: unknown): void;
  /** Replaces the listener before it; values that came earlier are handed over first. */
  listen(received: (value: unknown) => void, closed?: () => void): void;
  close(): void;
}

export interface Kestro {
  /** What the window was opened with. */
  readonly arguments: readonly string[];
  readonly uiLocale: string;
  request<Question, Answer>(channel: RequestChannel<Question, Answer>, question: Question): Promise<Answer>;
  message<Message>(channel: MessageChannel<Message>, message: Message): void;
  /** Answers the call that ends the subscription. */
  on<Message>(channel: EventChannel<Message>, listener: (message: Message) => void): () => void;
  /** Waits for the main process without giving the page a turn: only where a key event needs its answer at once. */
  readSync(channel: string): string;
  port(name: string): PagePort;
  /** Saves a document of any size: large contents go ahead in chunks. */
  saveBytes(save: SaveRequest): Promise<SaveAnswer>;
  /** Hands over unsaved work against a crash; false when the document changed meanwhile. */
  keepUnsaved(work: UnsavedWork): Promise<boolean>;
  /** Hands a copy of the document to the person's mail program. */
  sendCopy(request: SendRequest): Promise<SendAnswer>;
  /** A document with its unsaved edits as one request can carry it, whatever its size. */
  copyOf(work: SaveRequest): Promise<DocumentCopy>;
  /** Gives back memory where documents that were closed left much. */
  documentClosed(): void;
  /** How often a save of this document has begun; read it before putting together edits that move. */
  saveGeneration(docId: string): number;
  /**
   * Gives the document's tab to the window under the point, or to a new one, with its unsaved edits. Fails when a
   * save began since `saveGeneration`: it may hold the edits already.
   */
  moveDocument(
    docId: string,
    edits: SaveRequest | undefined,
    saveGeneration: number,
    to: Pick<QuestionOf<typeof IPC.moveDocument>, 'point' | 'place' | 'steps'>,
  ): Promise<void>;
}

const home = globalThis as { kestro?: Kestro };

/** Throws where no bridge was set: the page was opened by something other than the application. */
export function kestro(): Kestro {
  if (!home.kestro) throw new Error('This page has no main process.');
  return home.kestro;
}

/** For pages drawn without the application: tests and pictures of the interface. */
export function useKestro(standIn: Kestro): void {
  home.kestro = standIn;
}
