// What happens to documents when the page of their window loads again or is gone, and when the window has closed.
import type { HeldDocuments } from '#main/documents/held/held-documents.ts';
import type { PasswordPrompts } from '#main/documents/passwords/password-prompts.ts';
import { pageGoneDetail, type Recovery } from '#main/documents/recovery/recovery.ts';
import { closeDocument, type Desk } from '#main/documents/registry/desk.ts';
import type { Saving } from '#main/documents/saving/saving.ts';
import type { UploadStores } from '#main/pages/messages/upload-stores.ts';
import type { WindowId } from '#shell/shell.ts';

export interface WindowDutyRooms {
  readonly desk: Desk;
  readonly recovery: Recovery;
  readonly saving: Saving;
  readonly held: HeldDocuments;
  readonly prompts: PasswordPrompts;
  readonly uploads: UploadStores;
}

export class WindowDuties {
  readonly #rooms: WindowDutyRooms;
  /** The names of documents whose work went with the last page of each window. */
  readonly #lost = new Map<WindowId, readonly string[]>();

  constructor(rooms: WindowDutyRooms) {
    this.#rooms = rooms;
  }

  /** Nothing waits for the page any longer; its unsaved work is left to the recovery copies. */
  pageLeft(window: WindowId): void {
    const { desk, recovery, saving, held, prompts, uploads } = this.#rooms;
    const lost = recovery.pageLeft(window);
    const names = lost.map(({ name }) => name);
    this.#lost.set(window, names);
    // A file opens again as it was saved; a document without one comes back from its recovery copy, if there is any.
    for (const doc of lost)
      if (doc.filePath !== null)
        Object.assign(doc, { dirty: false, editGeneration: 0, savedGeneration: undefined });
    for (const docId of desk.workbench.documentsOf(window))
      if (desk.registry.get(docId)?.filePath === null) closeDocument(desk, docId);
    desk.happened.unsavedChanged.emit();
    const documents = desk.workbench.documentsOf(window);
    saving.waiters.abandon(documents);
    for (const docId of documents) uploads.drop(docId);
    prompts.cancelPasswordPrompts(window);
    held.pageLeft(window);
  }

  pageCrashed(window: WindowId): string {
    return pageGoneDetail(this.#lost.get(window) ?? []);
  }

  windowClosed(window: WindowId, documents: readonly string[]): void {
    const { desk, saving, held, prompts } = this.#rooms;
    // Nobody is there any longer to answer.
    saving.waiters.abandon(documents);
    prompts.cancelPasswordPrompts(window);
    held.pageLeft(window);
    this.#lost.delete(window);
    for (const docId of documents) {
      closeDocument(desk, docId);
      // With the last window the application ends: a quit that was meant removes the copies itself.
      if (desk.workbench.ids().length > 0) desk.happened.workSettled.emit({ docId });
    }
  }
}
