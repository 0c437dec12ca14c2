// Tells the main process of each edit, and hands it the unsaved work from time to time against a crash.
import { kestro } from '#bridge/kestro.ts';
import type { DocumentView } from '#pages/shared/document-view.ts';
import { IPC } from '#shared/channels.ts';
import type { SavePayload } from '#shared/documents/documents.ts';
import { textForPerson } from '#shared/text-for-person.ts';
import { tr } from '#types/tr.ts';
import { isUnsaved, type ShownDocument } from './tabs.ts';

/** After the first unsaved edit, and then whenever somebody pauses for so long. */
const recoverAfterMs = 1_000;
/** Large documents take their time to copy: while editing goes on, most of it is left to whoever works on them. */
const restPerCopy = 2;
const longestRestMs = 10_000;

/** One failure may pass: the next copy tries again. */
const failuresToTell = 2;

/** Hears why a document's copies fail, and once more without a reason when they no longer do. */
type Unkept = (docId: string, reason: string | undefined) => void;

export class UnsavedWork {
  readonly #unkept: Unkept;
  /** How many copies of a document failed, one after the other. */
  readonly #failures = new Map<string, number>();
  readonly #followed = new Map<
    string,
    {
      readonly keepNow: () => Promise<boolean>;
      readonly tell: () => void;
      readonly saved: () => void;
      readonly end: () => void;
    }
  >();

  constructor(unkept: Unkept) {
    this.#unkept = unkept;
  }

  /** `tab` answers what stands in the window at the time. */
  follow(docId: string, view: DocumentView, tab: () => ShownDocument): void {
    const now = () => {
      const { editGeneration, typed } = view.state();
      return { editGeneration, typed, unsaved: typed !== undefined || isUnsaved(tab()) };
    };
    let told = now();
    let timer: ReturnType<typeof setTimeout> | undefined;
    let rest = recoverAfterMs;
    /** When the next copy is made, even if nobody pauses. */
    let latest = 0;
    let copying = false;
    let ended = false;
    const keepCopy = async () => {
      copying = true;
      const { editGeneration, typed, unsaved } = now();
      const start = performance.now();
      const kept = unsaved
        ? await this.#keep(docId, () => view.copy(true), typed !== undefined)
        : this.#safe(docId);
      const took = kept ? performance.now() - start : Number.POSITIVE_INFINITY;
      rest = Math.min(Math.max(took * restPerCopy, recoverAfterMs), longestRestMs);
      const later = now();
      const isCurrent = kept && later.editGeneration === editGeneration && later.typed === typed;
      copying = false;
      latest = performance.now() + rest;
      timer = ended || isCurrent ? undefined : setTimeout(keepCopy, kept ? recoverAfterMs : rest);
    };
    const edited = () => {
      if (copying) return;
      if (timer === undefined) latest = performance.now() + rest;
      clearTimeout(timer);
      const wait = Math.min(recoverAfterMs, latest - performance.now());
      // Who types without a pause keeps a slow page so busy that its timers hardly ever come.
      if (wait > 0) timer = setTimeout(keepCopy, wait);
      else void keepCopy();
    };
    const tell = () => {
      const before = told;
      told = now();
      const { editGeneration, typed, unsaved } = told;
      const isEdited = editGeneration !== before.editGeneration || unsaved !== before.unsaved;
      if (isEdited)
        void kestro()
          .request(IPC.edited, { docId, revision: tab().document.revision, editGeneration, unsaved })
          .catch(console.error);
      if (unsaved && (isEdited || typed !== before.typed)) edited();
    };
    // It may have come with work that no file holds, such as merged letters.
    if (told.unsaved) edited();
    const unsubscribe = view.subscribe(tell);
    const end = () => {
      ended = true;
      unsubscribe();
      clearTimeout(timer);
    };
    this.#followed.set(docId, {
      end,
      tell,
      saved: () => {
        if (now().typed !== undefined) edited();
      },
      keepNow: async () => !now().unsaved || this.#keep(docId, () => view.save()),
    });
  }

  /** Something else than an edit made the work safe. */
  tell(docId: string): void {
    this.#followed.get(docId)?.tell();
  }

  /** The document's copy went with the save, though the file lacks what is still being typed. */
  saved(docId: string): void {
    this.#followed.get(docId)?.saved();
  }

  /** Before heavy work that could end the application. Answers whether everything can be recovered. */
  async keepNow(docId: string): Promise<boolean> {
    return (await this.#followed.get(docId)?.keepNow()) ?? true;
  }

  keepAllNow(): void {
    for (const { keepNow } of this.#followed.values()) void keepNow();
  }

  async #keep(docId: string, work: () => Promise<SavePayload>, isTyping = false): Promise<boolean> {
    try {
      const isKept = await kestro().keepUnsaved({ docId, ...(await work()), ...(isTyping && { isTyping }) });
      this.#safe(docId);
      return isKept;
    } catch (error) {
      const failures = (this.#failures.get(docId) ?? 0) + 1;
      this.#failures.set(docId, failures);
      const reason = textForPerson(error, tr('The copy of your last changes couldn’t be written.'));
      if (failures === failuresToTell) this.#unkept(docId, reason);
      return false;
    }
  }

  #safe(docId: string): true {
    if (this.#failures.delete(docId)) this.#unkept(docId, undefined);
    return true;
  }

  forget(docId: string): void {
    this.#followed.get(docId)?.end();
    this.#followed.delete(docId);
    this.#failures.delete(docId);
  }
}
