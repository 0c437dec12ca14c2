// Closes documents and windows, and never loses work through two closes at once: whoever asks about a document
// whose question is open joins it.
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import {
  type DocumentRecord,
  heldFirst,
  isStreamed,
  isWorkedOnSince,
  type WorkMark,
  workMark,
} from '#main/documents/registry/document-record.ts';
import type { SaveAll } from '#main/documents/saving/save-all.ts';
import type { Saving } from '#main/documents/saving/saving.ts';
import { statOrNone } from '#main/files/atomic/file-identity.ts';
import { inTime } from '#shell/desktop/in-time.ts';
import type { WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { LastEdits } from './last-edits.ts';
import { type CloseAnswer, settleDocuments } from './settle-documents.ts';

interface OpenQuestion {
  readonly mark: WorkMark;
  readonly decision: Promise<CloseAnswer>;
}

export class Closing {
  readonly #desk: Desk;
  readonly #saving: Pick<Saving, 'saveDocument'>;
  readonly #saveAll: SaveAll;
  readonly lastEdits: LastEdits;
  readonly #questions = new Map<string, OpenQuestion>();
  readonly #windows = new Map<WindowId, Promise<boolean>>();

  constructor(desk: Desk, saving: Pick<Saving, 'saveDocument'>, saveAll: SaveAll) {
    this.#desk = desk;
    this.#saving = saving;
    this.#saveAll = saveAll;
    this.lastEdits = new LastEdits(desk);
  }

  /** Whether the window's documents are settled, so that it may close. Repeated requests share one answer. */
  mayCloseWindow(window: WindowId): Promise<boolean> {
    const pending = this.#windows.get(window);
    if (pending) return pending;
    const { registry, workbench } = this.#desk;
    const documents = () => heldFirst(registry.all().filter(doc => workbench.ownerOf(doc.docId) === window));
    const decision = this.lastEdits
      .known(documents().length > 0 ? [window] : [])
      .then(() => settleDocuments(documents, doc => this.confirmCloseDocument(doc)))
      .finally(() => this.#windows.delete(window));
    this.#windows.set(window, decision);
    return decision;
  }

  /** Waits for the questions of windows that are closing; a Cancel in any of them ends the quit. */
  async mayQuit(): Promise<boolean> {
    while (this.#windows.size > 0) {
      if ((await Promise.all(this.#windows.values())).includes(false)) return false;
    }
    const { registry, workbench } = this.#desk;
    const owners = registry.all().map(({ docId }) => workbench.ownerOf(docId));
    await this.lastEdits.known(owners.filter(window => window !== undefined));
    return settleDocuments(
      () => heldFirst(registry.all()),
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
    if (!doc.dirty) {
      const question = doc.isUnreadable ? lastGoodCopy : (await isLastCopy(doc)) && lastCopy;
      return question ? this.#askToSave(doc, question(doc.name)) : 'discard';
    }
    await this.#saveAll.running;
    return doc.dirty ? this.#askToSave(doc, unsavedChanges(doc.name)) : 'saved';
  }

  async #askToSave(
    doc: DocumentRecord,
    question: { readonly message: string; readonly detail: string },
  ): Promise<CloseAnswer> {
    const window = windowFor(this.#desk, doc);
    if (window !== undefined) await this.#desk.windows.bringToFront(window);
    const wasDirty = doc.dirty;
    const answer = await this.#desk.dialogs.message(window, {
      kind: 'warning',
      ...question,
      buttons: [tr('Save'), tr("Don't Save"), tr('Cancel')],
      default: 0,
      cancel: 2,
    });
    if (answer === 1) return 'discard';
    if (answer !== 0) return 'cancel';
    await this.#saveAll.running;
    return wasDirty && !doc.dirty ? 'saved' : this.#save(doc);
  }

  async #save(doc: DocumentRecord): Promise<CloseAnswer> {
    const answer = await this.#saving.saveDocument(doc);
    const window = this.#desk.workbench.ownerOf(doc.docId);
    // Until it has heard of the save, the window doesn't keep a first file among its tabs for the next launch.
    if (answer === 'saved' && window !== undefined) await this.lastEdits.known([window]);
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

const unsavedChanges = (name: string) => ({
  message: tr('Do you want to save the changes you made to "{name}"?', { name }),
  detail: tr("Your changes will be lost if you don't save them."),
});

const lastCopy = (name: string) => ({
  message: tr('The file of "{name}" is gone. Do you want to save the document?', { name }),
  detail: tr('It was moved or deleted. What this tab shows may be the last copy.'),
});

const lastGoodCopy = (name: string) => ({
  message: tr('The file of "{name}" can’t be read any longer. Do you want to save the document?', { name }),
  detail: tr('Another program changed it. What this tab shows may be the last good copy.'),
});

/** Nothing was changed, but the file that held the document is no longer there. */
const isLastCopy = async ({ kind, filePath }: DocumentRecord): Promise<boolean> =>
  filePath !== null && !isStreamed(kind) && !(await inTime(filePath, isThere, true));

/** What can't be looked at may well be there. */
const isThere = (path: string): Promise<boolean> =>
  statOrNone(path).then(
    found => found !== undefined,
    () => true,
  );
