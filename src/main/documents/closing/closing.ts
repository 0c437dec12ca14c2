// Closes documents and windows, and never loses work through two closes at once: whoever asks about a document
// whose question is open joins it.
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import {
  type DocumentRecord,
  isWorkedOnSince,
  type WorkMark,
  workMark,
} from '#main/documents/registry/document-record.ts';
import type { SaveAll } from '#main/documents/saving/save-all.ts';
import type { Saving } from '#main/documents/saving/saving.ts';
import type { WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { type CloseAnswer, settleDocuments } from './settle-documents.ts';

interface OpenQuestion {
  readonly mark: WorkMark;
  readonly decision: Promise<CloseAnswer>;
}

export class Closing {
  readonly #desk: Desk;
  readonly #saving: Pick<Saving, 'saveDocument'>;
  readonly #saveAll: SaveAll;
  readonly #questions = new Map<string, OpenQuestion>();
  readonly #windows = new Map<WindowId, Promise<boolean>>();

  constructor(desk: Desk, saving: Pick<Saving, 'saveDocument'>, saveAll: SaveAll) {
    this.#desk = desk;
    this.#saving = saving;
    this.#saveAll = saveAll;
  }

  /** Whether the window's documents are settled, so that it may close. Repeated requests share one answer. */
  mayCloseWindow(window: WindowId): Promise<boolean> {
    const pending = this.#windows.get(window);
    if (pending) return pending;
    const { registry, workbench } = this.#desk;
    const documents = () => registry.all().filter(doc => workbench.ownerOf(doc.docId) === window);
    const decision = settleDocuments(documents, doc => this.confirmCloseDocument(doc)).finally(() =>
      this.#windows.delete(window),
    );
    this.#windows.set(window, decision);
    return decision;
  }

  /** Waits for the questions of windows that are closing; a Cancel in any of them ends the quit. */
  async mayQuit(): Promise<boolean> {
    while (this.#windows.size > 0) {
      if ((await Promise.all(this.#windows.values())).includes(false)) return false;
    }
    return settleDocuments(
      () => this.#desk.registry.all(),
      doc => this.confirmCloseDocument(doc),
    );
  }

  /** An answer Don't Save holds only for the work that was there when it was asked. */
  async confirmCloseDocument(doc: DocumentRecord): Promise<CloseAnswer> {
    for (;;) {
      const { mark, decision } = this.#questions.get(doc.docId) ?? this.#open(doc);
      const answer = await decision;
      if (answer !== 'discard' || !doc.dirty || !isWorkedOnSince(doc, mark)) return answer;
    }
  }

  #open(doc: DocumentRecord): OpenQuestion {
    const decision = this.#ask(doc).finally(() => this.#questions.delete(doc.docId));
    const question = { mark: workMark(doc), decision };
    this.#questions.set(doc.docId, question);
    return question;
  }

  async #ask(doc: DocumentRecord): Promise<CloseAnswer> {
    if (!doc.dirty) return 'discard';
    await this.#saveAll.running;
    if (!doc.dirty) return 'saved';
    const window = windowFor(this.#desk, doc);
    if (window !== undefined) await this.#desk.windows.bringToFront(window);
    const answer = await this.#desk.dialogs.message(window, {
      kind: 'warning',
      message: tr('Do you want to save the changes you made to "{name}"?', { name: doc.name }),
      detail: tr("Your changes will be lost if you don't save them."),
      buttons: [tr('Save'), tr("Don't Save"), tr('Cancel')],
      default: 0,
      cancel: 2,
    });
    if (answer === 1) return 'discard';
    return answer === 0 ? this.#save(doc) : 'cancel';
  }

  async #save(doc: DocumentRecord): Promise<CloseAnswer> {
    await this.#saveAll.running;
    if (!doc.dirty) return 'saved';
    const answer = await this.#saving.saveDocument(doc);
    if (answer === 'no-editor') {
      await this.#desk.dialogs.message(windowFor(this.#desk, doc), {
        kind: 'warning',
        message: tr('"{name}" couldn\'t be saved.', { name: doc.name }),
        detail: tr(
          "The document hasn't loaded in an editor yet. Open its tab and wait for it to finish loading, then save it again. The document is still open.",
        ),
        buttons: [tr('OK')],
      });
    }
    return answer === 'saved' ? 'saved' : 'cancel';
  }
}
