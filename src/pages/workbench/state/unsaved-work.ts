// Tells the main process of each edit, and hands it the unsaved work from time to time against a crash.
import { kestro } from '#bridge/kestro.ts';
import type { DocumentView } from '#pages/shared/document-view.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument, SavePayload } from '#shared/documents.ts';

/** After the first unsaved edit, and then between two copies while editing goes on. */
const recoverAfterMs = 2_000;
/** Large documents take their time to copy: most of it is left to whoever works on them. */
const restPerCopy = 4;
const longestRestMs = 10_000;

export class UnsavedWork {
  readonly #followed = new Map<
    string,
    { readonly keepNow: () => Promise<boolean>; readonly end: () => void }
  >();

  /** `document` answers the record of what the view shows at the time. */
  follow(docId: string, view: DocumentView, document: () => OpenedDocument): void {
    // Work that came with the document is unsaved until the next save, whatever the view undoes.
    const now = () => {
      const { editGeneration, unsaved } = view.state();
      return { editGeneration, unsaved: unsaved || document().dirty };
    };
    let told = now();
    let timer: ReturnType<typeof setTimeout> | undefined;
    let rest = recoverAfterMs;
    let ended = false;
    const keepCopy = async () => {
      const { editGeneration, unsaved } = now();
      const start = performance.now();
      const kept = !unsaved || (await this.#keep(docId, () => view.copy()));
      const took = kept ? performance.now() - start : Number.POSITIVE_INFINITY;
      rest = Math.min(Math.max(took * restPerCopy, recoverAfterMs), longestRestMs);
      const isCurrent = kept && now().editGeneration === editGeneration;
      timer = ended || isCurrent ? undefined : setTimeout(keepCopy, rest);
    };
    const unsubscribe = view.subscribe(() => {
      const { editGeneration, unsaved } = now();
      if (editGeneration === told.editGeneration && unsaved === told.unsaved) return;
      told = { editGeneration, unsaved };
      void kestro()
        .request(IPC.edited, { docId, revision: document().revision, editGeneration, unsaved })
        .catch(console.error);
      if (unsaved) timer ??= setTimeout(keepCopy, rest);
    });
    const end = () => {
      ended = true;
      unsubscribe();
      clearTimeout(timer);
    };
    this.#followed.set(docId, {
      end,
      keepNow: async () => !now().unsaved || this.#keep(docId, () => view.save()),
    });
  }

  /** Before heavy work that could end the application. Answers whether everything can be recovered. */
  async keepNow(docId: string): Promise<boolean> {
    return (await this.#followed.get(docId)?.keepNow()) ?? true;
  }

  keepAllNow(): void {
    for (const { keepNow } of this.#followed.values()) void keepNow();
  }

  async #keep(docId: string, work: () => Promise<SavePayload>): Promise<boolean> {
    try {
      return await kestro().keepUnsaved({ docId, ...(await work()) });
    } catch (error) {
      console.error(error);
      return false;
    }
  }

  forget(docId: string): void {
    this.#followed.get(docId)?.end();
    this.#followed.delete(docId);
  }
}
