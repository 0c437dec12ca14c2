// What the main process tells of documents and asks of their editors.
import { kestro } from '#bridge/kestro.ts';
import type { DocumentEvent, HeldSave } from '#shared/channels/documents/documents.ts';
import type { CopyAsked } from '#shared/channels/documents/linked-files.ts';
import { IPC } from '#shared/channels.ts';
import { textForPerson, unsavableText } from '#shared/text-for-person.ts';
import { Turns } from '#shared/turns.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { lastSteps } from './last-steps.ts';
import { replacedWorksheets } from './replaced-worksheets.ts';
import { isUnsaved } from './tabs.ts';
import type { Workbench } from './workbench.ts';

type ReloadedEvent = Extract<DocumentEvent, { readonly event: 'reloaded' }>;

export class DocumentEvents {
  readonly #workbench: Workbench;
  readonly #reloads = new Turns();

  constructor(workbench: Workbench) {
    this.#workbench = workbench;
  }

  listen(): void {
    const bridge = kestro();
    bridge.on(IPC.openRequest, ({ path, ...options }) => void this.#workbench.open(path, options));
    bridge.on(IPC.documentRecovery, entries => this.#workbench.recovered.set(entries));
    bridge.on(IPC.sessionEnds, () => this.#workbench.keepUnsaved());
    bridge.on(IPC.editsAsked, async asked => {
      await this.#workbench.tellEdits();
      bridge.message(IPC.editsTold, asked);
    });
    bridge.on(IPC.showDocument, ({ docId }) => this.#workbench.showDocument(docId));
    bridge.on(IPC.copyAsked, asked => void this.#giveCopy(asked));
    bridge.on(IPC.heldSaved, request => void this.#takeBack(request));
    bridge.on(IPC.documentEvent, event => void this.#handle(event));
    bridge.on(IPC.menuSave, ({ docId, saveAs }) => void this.#saveAsked(docId, saveAs));
    bridge.on(IPC.passwordPromptRequest, request => void this.#askPassword(request));
  }

  async #handle(event: DocumentEvent): Promise<void> {
    switch (event.event) {
      case 'created':
        return this.#workbench.adopt(event.document, event.point);
      case 'moved': {
        // A file that may not be written stays so under its new name.
        const tab = this.#workbench.ready(event.document.docId);
        const { dirty = false, readOnly } = tab?.document ?? {};
        const document = { ...event.document, dirty, ...(readOnly && { readOnly }) };
        this.#workbench.replaceRecord(document);
        return tab?.view.moved?.(document);
      }
      case 'reloaded':
        // The agent may write again while a window still takes over its last edit.
        return this.#reloads.run(event.document.docId, () => this.#reload(event));
      case 'conflict':
        return this.#workbench.setConflict(event.docId, event.byAgent ?? false);
      case 'conflict-resolved':
        this.#workbench.setBar(event.docId, 'unreadable', false);
        return this.#workbench.setBar(event.docId, 'conflict', false);
      case 'deleted':
      case 'unreadable':
        return this.#workbench.setBar(event.docId, event.event, true);
      case 'damaged':
        return this.#workbench.setBar(event.docId, 'damaged', true);
      case 'found':
        this.#workbench.setBar(event.docId, 'unreadable', false);
        return this.#workbench.setBar(event.docId, 'deleted', false);
      case 'save-waits':
        return this.#workbench.setBar(event.docId, 'save-waits', true);
      case 'save-goes-on':
        return this.#workbench.setBar(event.docId, 'save-waits', false);
      case 'version-lost': {
        const name = this.#workbench.ready(event.docId)?.document.name;
        if (name === undefined) return;
        this.#workbench.questions.notify(
          tr('“{name}” is saved, but its earlier version couldn’t be kept. The disk may be full.', { name }),
        );
        return;
      }
      case 'closed':
        return this.#workbench.leave(event.docId);
      case 'released':
        return this.#saveReleased(event.docId);
    }
  }

  /** Someone who typed while the new content was on its way keeps the work; the main process makes it a conflict. */
  async #reload(event: ReloadedEvent): Promise<void> {
    const { document, discarded, byAgent, asksForSteps, hasOwnVersion, isRestored } = event;
    const tab = this.#workbench.ready(document.docId);
    // An editor that was made meanwhile may have heard of it already.
    if (!tab || tab.document.revision === document.revision) return;
    const now = () => {
      tab.view.tellFrame?.();
      return tab.view.state();
    };
    const { unsaved, typed, editGeneration } = now();
    if ((unsaved || typed !== undefined) && editGeneration !== discarded) return;
    // Its editor forgets them with the new content.
    const steps = asksForSteps && !unsaved ? await lastSteps(tab).catch(() => undefined) : undefined;
    const isUntouched = () => now().editGeneration === editGeneration;
    const show = await tab.view.reloading(document, unsaved ? 'givenUp' : undefined).catch(error => {
      // With the first edit the main process goes back to the old content, and the new can't be read.
      if (isUntouched()) throw error;
    });
    if (!show || !isUntouched()) return;
    const { docId, revision } = document;
    if (steps) await kestro().request(IPC.keepSteps, { docId, revision, steps }).catch(console.error);
    const closeReplaced = await replacedWorksheets(this.#workbench, tab);
    if (!isUntouched()) return;
    this.#workbench.replaceRecord({ ...document, dirty: false });
    await show();
    for (const bar of ['conflict', 'damaged'] as const) this.#workbench.setBar(docId, bar, false);
    kestro().message(IPC.modelReady, { docId, revision });
    void closeReplaced().catch(console.error);
    // What the agent does is told by the chat.
    if (byAgent) return;
    if (hasOwnVersion && !isRestored) return this.#workbench.setBar(document.docId, 'replaced', true);
    const { name } = document;
    this.#workbench.questions.notify(
      isRestored
        ? tr('The chosen version of “{name}” is back.', { name })
        : tr('“{name}” now shows what another program saved.', { name }),
    );
  }

  /** A worksheet that a document holds was saved in its own tab. */
  async #takeBack({ requestId, holder: { docId, object }, bytes }: HeldSave): Promise<void> {
    try {
      const view = this.#workbench.ready(docId)?.view;
      if (!view?.takeBack)
        throw new UserFacingError(tr('Show the document with this worksheet once, then save again.'));
      await view.takeBack(object, bytes);
      // The worksheet's own copy against a crash goes with this answer.
      await this.#workbench.keepDocument(docId);
      kestro().message(IPC.heldTaken, { requestId });
    } catch (error) {
      kestro().message(IPC.heldTaken, { requestId, error: textForPerson(error, unsavableText()) });
    }
  }

  /** Another document takes cells from this one, as it is now. */
  async #giveCopy({ requestId, docId, withTyped }: CopyAsked): Promise<void> {
    const view = this.#workbench.ready(docId)?.view;
    const copy = await view
      ?.copy(withTyped)
      .then(content => kestro().copyOf({ docId, ...content }))
      .catch(error => void console.error(error));
    kestro().message(IPC.copyGiven, { requestId, ...(copy && { copy }) });
  }

  /** The program that held the file let go: save what waited for that. */
  async #saveReleased(docId: string): Promise<void> {
    const tab = this.#workbench.ready(docId);
    if (!tab || !isUnsaved(tab) || tab.bars.includes('conflict')) return;
    await this.#workbench.save(docId, { automatic: true });
  }

  async #saveAsked(docId: string | undefined, saveAs = false): Promise<void> {
    if (docId === undefined) return this.#workbench.runCommand(saveAs ? 'file.saveAs' : 'file.save');
    const answer = await this.#workbench.save(docId, { saveAs });
    kestro().message(IPC.menuSaved, { docId, answer });
  }

  async #askPassword({
    requestId,
    name,
    incorrect,
  }: {
    requestId: string;
    name: string;
    incorrect: boolean;
  }) {
    const wrong = tr('The password is incorrect. Check that Caps Lock is off, then try again.');
    const password = await this.#workbench.questions.askText({
      kind: 'password',
      message: tr('{name} is password-protected.', { name }),
      ...(incorrect && { problem: wrong }),
      buttons: [tr('Open'), tr('Cancel')],
    });
    kestro().message(IPC.passwordPromptReply, { requestId, password: password ?? null });
  }
}
