// What the Document Recovery panes list: each recovered document in the window that shows it.
import type { RecoveredDocument } from '#shared/channels/documents/documents.ts';
import type { WindowId } from '#shell/shell.ts';

export interface RecoveryWindows {
  owner(docId: string): WindowId | undefined;
  open(window: WindowId): boolean;
  front(): WindowId | undefined;
}

export class DocumentRecovery {
  #entries: readonly RecoveredDocument[] = [];
  /** The window in which a document was last seen, for when its tab is closed. */
  readonly #seen = new Map<string, WindowId>();
  readonly #windows: RecoveryWindows;
  readonly #changed: () => void;

  constructor(windows: RecoveryWindows, changed: () => void) {
    this.#windows = windows;
    this.#changed = changed;
  }

  windowOf({ docId }: RecoveredDocument): WindowId | undefined {
    const owner = this.#windows.owner(docId);
    if (owner !== undefined && this.#windows.open(owner)) {
      this.#seen.set(docId, owner);
      return owner;
    }
    const seen = this.#seen.get(docId);
    return seen !== undefined && this.#windows.open(seen) ? seen : this.#windows.front();
  }

  list(window: WindowId): readonly RecoveredDocument[] {
    return this.#entries.filter(entry => this.windowOf(entry) === window);
  }

  add(entry: RecoveredDocument): void {
    const others = this.#entries.filter(({ docId }) => docId !== entry.docId);
    this.#entries = [...others, entry].sort((one, other) => one.name.localeCompare(other.name));
    this.#changed();
  }

  /** There is nothing to look at any longer. */
  documentClosed(docId: string): void {
    if (!this.#entries.some(entry => entry.docId === docId)) return;
    this.#entries = this.#entries.filter(entry => entry.docId !== docId);
    this.#seen.delete(docId);
    this.#changed();
  }

  /** The pane of this window closes; the documents stay open. Without a window all panes do. */
  dismiss(window?: WindowId): void {
    const gone = new Set(window === undefined ? this.#entries : this.list(window));
    if (gone.size === 0) return;
    this.#entries = this.#entries.filter(entry => !gone.has(entry));
    for (const { docId } of gone) this.#seen.delete(docId);
    this.#changed();
  }
}
