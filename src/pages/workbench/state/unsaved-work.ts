// Tells the main process of each edit, and hands it the unsaved work from time to time against a crash.
import { kestro } from '#bridge/kestro.ts';
import type { DocumentView } from '#pages/workbench/document-view.ts';
import { IPC } from '#shared/channels.ts';

/** After the first unsaved edit, and then between two copies while editing goes on. */
const recoverAfterMs = 10_000;

export class UnsavedWork {
  readonly #ends = new Map<string, () => void>();

  /** `revision` answers the revision that the view shows at the time. */
  follow(docId: string, view: DocumentView, revision: () => number | undefined): void {
    let told = view.state();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const keepCopy = async () => {
      timer = undefined;
      if (!view.state().unsaved) return;
      const kept = await kestro()
        .keepUnsaved({ docId, ...(await view.save()) })
        .catch(() => false);
      if (!kept) timer ??= setTimeout(keepCopy, recoverAfterMs);
    };
    const unsubscribe = view.subscribe(() => {
      const { editGeneration, unsaved } = view.state();
      if (editGeneration === told.editGeneration && unsaved === told.unsaved) return;
      told = view.state();
      void kestro()
        .request(IPC.edited, { docId, revision: revision(), editGeneration, unsaved })
        .catch(console.error);
      if (unsaved) timer ??= setTimeout(keepCopy, recoverAfterMs);
    });
    this.#ends.set(docId, () => {
      unsubscribe();
      clearTimeout(timer);
    });
  }

  forget(docId: string): void {
    this.#ends.get(docId)?.();
    this.#ends.delete(docId);
  }
}
