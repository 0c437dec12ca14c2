// What all rooms of documents share: the open documents, the windows that show them, and the way to the person.
import type { Happened } from '#main/windows/happened.ts';
import type { Senders } from '#main/windows/send.ts';
import type { Workbench } from '#main/windows/workbench.ts';
import type { Dialogs, WindowId, Windows } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { DiskChecks } from './disk-checks.ts';
import type { DocumentRecord } from './document-record.ts';
import type { DocumentRegistry } from './document-registry.ts';

export interface Desk {
  readonly registry: DocumentRegistry;
  readonly checks: DiskChecks;
  readonly workbench: Workbench;
  readonly senders: Senders;
  readonly windows: Pick<Windows, 'bringToFront'>;
  readonly dialogs: Dialogs;
  /** How the person writes dates and numbers, as a BCP 47 tag. */
  readonly region: () => string;
  /** What rooms tell each other. */
  readonly happened: Happened;
}

/** The document, for the window that shows it alone: after a tab moved, its old window may not touch it. */
export function shownIn(
  { registry, workbench }: Pick<Desk, 'registry' | 'workbench'>,
  window: WindowId,
  docId: string,
): DocumentRecord {
  const doc = registry.get(docId);
  if (doc && workbench.ownerOf(docId) === window) return doc;
  throw new UserFacingError(tr('The document is no longer open in this window.'));
}

/** The window on which a question about the document belongs. */
export const windowFor = (desk: Desk, doc: DocumentRecord): WindowId | undefined =>
  desk.workbench.ownerOf(doc.docId) ?? desk.workbench.frontId();

/** The document's tab is gone, and its window shows it no longer. */
export function closeDocument({ registry, checks, workbench, happened }: Desk, docId: string): void {
  happened.bytesFreed.emit(registry.get(docId)?.bytes?.length ?? 0);
  registry.close(docId);
  checks.forgetReload(docId);
  workbench.release(docId);
  happened.documentClosed.emit(docId);
  happened.unsavedChanged.emit();
}

/** The same for one whose tab nobody closed: it goes, too. */
export function closeWithTab(desk: Desk, docId: string): void {
  desk.senders.sendDocumentEvent({ event: 'closed', docId });
  closeDocument(desk, docId);
}
