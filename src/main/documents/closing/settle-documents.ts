// Asks about unsaved work before a window closes or the application ends, until every document is settled.
import {
  type DocumentRecord,
  isWorkedOnSince,
  type WorkMark,
  workMark,
} from '#main/documents/registry/document-record.ts';

/** What became of a document's unsaved work. */
export type CloseAnswer = 'saved' | 'discard' | 'cancel';

interface Decision {
  readonly dirty: boolean;
  readonly mark: WorkMark;
}

/**
 * Asks about one document at a time, and again about one that was worked on after its answer. True when all are
 * settled, which marks them clean; after a Cancel none is, so that the next close asks about all of them.
 */
export async function settleDocuments(
  source: () => readonly DocumentRecord[],
  ask: (doc: DocumentRecord) => Promise<CloseAnswer>,
): Promise<boolean> {
  const decisions = new Map<DocumentRecord, Decision>();
  const isOpen = (doc: DocumentRecord) => {
    const decision = decisions.get(doc);
    if (!decision) return true;
    return doc.dirty && (!decision.dirty || isWorkedOnSince(doc, decision.mark));
  };
  for (;;) {
    const next = source().find(isOpen);
    if (!next) break;
    const asked = { dirty: next.dirty, mark: workMark(next) };
    const answer = await ask(next);
    if (answer === 'cancel' || (answer === 'saved' && next.dirty)) return false;
    decisions.set(next, answer === 'saved' ? { dirty: false, mark: workMark(next) } : asked);
  }
  for (const doc of source()) doc.dirty = false;
  return true;
}
