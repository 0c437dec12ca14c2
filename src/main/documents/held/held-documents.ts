// Documents that lie in others, such as a worksheet on a slide: each opens in a tab of its own, and its saves go back
// into the document that holds it.
import { randomUUID } from 'node:crypto';
import { newDocument } from '#main/documents/opening/new-document.ts';
import type { Opening } from '#main/documents/opening/opening.ts';
import { closeWithTab, type Desk } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { QuestionOf } from '#shared/channels/channel.ts';
import { IPC } from '#shared/channels.ts';
import type { WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

interface Waiting {
  readonly window: WindowId;
  readonly settle: (error: string | undefined) => void;
}

export class HeldDocuments {
  readonly #desk: Desk;
  /** Saves that the page of the outer document is taking over, by their ids. */
  readonly #waiting = new Map<string, Waiting>();

  constructor(desk: Desk) {
    this.#desk = desk;
  }

  /** Shows the object's tab, where it has one already. */
  async open(
    { holder, name, bytes, isOther = false }: QuestionOf<typeof IPC.openHeld>,
    opening: Opening,
    window: WindowId,
  ): Promise<void> {
    const { registry, senders, workbench } = this.#desk;
    const open = registry
      .all()
      .find(({ heldBy }) => heldBy?.docId === holder.docId && heldBy.object === holder.object);
    if (open && isOther && !open.dirty) closeWithTab(this.#desk, open.docId);
    else if (open) {
      const shownIn = workbench.ownerOf(open.docId);
      if (shownIn !== undefined) senders.sendTo(shownIn, IPC.showDocument, { docId: open.docId });
      return;
    }
    const doc = await newDocument('xlsx', 0, () => bytes, { name, bytes });
    Object.assign(doc, { heldBy: holder, dirty: false, beganUnsaved: false });
    await opening.openMade(doc, window);
  }

  /** Those that lie in the document, and that a window other than its own shows. */
  elsewhere(docId: string, window: WindowId): readonly DocumentRecord[] {
    const { registry, workbench } = this.#desk;
    return registry
      .all()
      .filter(doc => doc.heldBy?.docId === docId && workbench.ownerOf(doc.docId) !== window);
  }

  /** Whether saves of the document go into another one, which is still open. */
  isHeld({ heldBy }: DocumentRecord): boolean {
    return heldBy !== undefined && this.#desk.registry.get(heldBy.docId) !== undefined;
  }

  /** Fails when the outer document can't take it, such as after the object was deleted there. */
  async giveBack({ heldBy }: DocumentRecord, bytes: Uint8Array): Promise<void> {
    const window = heldBy && this.#desk.workbench.ownerOf(heldBy.docId);
    if (!heldBy || window === undefined) throw gone();
    const requestId = randomUUID();
    const { promise, resolve } = Promise.withResolvers<string | undefined>();
    this.#waiting.set(requestId, { window, settle: resolve });
    if (this.#desk.senders.sendTo(window, IPC.heldSaved, { requestId, holder: heldBy, bytes }) === null)
      this.taken(requestId, gone().message, window);
    const error = await promise;
    if (error !== undefined) throw new UserFacingError(error);
  }

  /** The page's answer; from another window it counts as none. */
  taken(requestId: string, error: string | undefined, window: WindowId): void {
    const waiting = this.#waiting.get(requestId);
    if (waiting?.window !== window) return;
    this.#waiting.delete(requestId);
    waiting.settle(error);
  }

  /** The window's page can no longer answer. */
  pageLeft(window: WindowId): void {
    for (const [requestId, waiting] of this.#waiting)
      if (waiting.window === window) this.taken(requestId, gone().message, window);
  }
}

const gone = () => new UserFacingError(tr('The document that holds this worksheet isn’t open any more.'));
