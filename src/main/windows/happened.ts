// What rooms of the main process tell each other: whoever cares subscribes, and whoever tells knows nothing of them.
import type { TemplateEntry } from '#shared/channels/documents/templates.ts';
import type { WindowId } from '#shell/shell.ts';
import { Signal } from '#shell/signal.ts';

export class Happened {
  /** The window's page is gone or loads again: what was under way for it ends. */
  readonly pageLeft = new Signal<WindowId>();
  /** After that, where its process ended unexpectedly: each room adds what was lost, for the person to read. */
  readonly pageCrashed = new Signal<{ readonly window: WindowId; readonly lost: string[] }>();
  /** The window no longer stands; these were its documents. */
  readonly windowClosed = new Signal<{ readonly window: WindowId; readonly documents: readonly string[] }>();
  /** The person came back from another program, or looks at another window: files may have changed unseen. */
  readonly windowFocused = new Signal();
  /** Another window came to the front, or none is left. */
  readonly frontChanged = new Signal<WindowId | undefined>();
  /** The document's tab is gone: nothing of it stays. */
  readonly documentClosed = new Signal<string>();
  /** Nobody has opened a document since the last one closed: what only documents need can go. */
  readonly cameToRest = new Signal();
  /** Its work up to this count of edits is on disk or was given up; without a count, all of it. */
  readonly workSettled = new Signal<{ readonly docId: string; readonly editGeneration?: number }>();
  /** So many bytes of documents aren't held any longer. */
  readonly bytesFreed = new Signal<number>();
  /** Whether any document is unsaved may be different now. */
  readonly unsavedChanged = new Signal();
  /** Another file stands in Recent, or in another place. */
  readonly recentChanged = new Signal();
  readonly templatesChanged = new Signal<readonly TemplateEntry[]>();
  /** A file or folder was renamed or moved in the application, or followed to where another program put it. */
  readonly fileMoved = new Signal<{
    readonly from: string;
    readonly to: string;
    /** The open ones among them, with their new paths. */
    readonly documents: readonly { readonly docId: string; readonly filePath: string | null }[];
    /** Its turn can be taken back, and says itself what it did. */
    readonly byAgent?: boolean;
  }>();
  /** No agent works any more. */
  readonly workEnded = new Signal();
}
