// A document's tab goes to another window, with its unsaved work.
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import type { Desk } from '#main/documents/registry/desk.ts';
import { asInFile, type DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { ApplyDeckEdits, Saving } from '#main/documents/saving/saving.ts';
import { takeSavedContent, type UploadStores } from '#main/pages/messages/upload-stores.ts';
import type { QuestionOf } from '#shared/channels/channel.ts';
import type { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents.ts';
import type { Bounds, WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export type MoveRequest = QuestionOf<typeof IPC.moveDocument>;

/** Where a tab that leaves its window can go. */
export interface WindowsForTabs {
  /** Another window under the point on the screen, else a new one. Its page listens when this answers. */
  windowFor(from: WindowId, point?: Pick<Bounds, 'x' | 'y'>): Promise<WindowId>;
}

export interface MovingParts {
  readonly windows: WindowsForTabs;
  readonly uploads: UploadStores;
  readonly saving: Pick<Saving, 'saving'>;
  readonly applyDeckEdits?: ApplyDeckEdits | undefined;
  readonly content: (doc: DocumentRecord) => Promise<OpenedDocument>;
  /** The recovery copy belongs to another window now. */
  readonly placed: (docId: string, window: WindowId) => void;
}

/** Fails, and leaves the document where it is, unless the new window took it whole. */
export async function moveDocument(
  desk: Desk,
  parts: MovingParts,
  { docId, edits, point, savedMeanwhile, place }: MoveRequest,
  window: WindowId,
): Promise<void> {
  const { registry, workbench, senders } = desk;
  const doc = registry.get(docId);
  const assertHere = () => {
    if (!doc || !registry.holds(doc) || workbench.ownerOf(docId) !== window)
      throw new UserFacingError(tr('The document is no longer open in this window.'));
    if (savedMeanwhile || parts.saving.saving(docId))
      throw new UserFacingError(
        tr('“{name}” is being saved. Move it when that is done.', { name: doc.name }),
      );
    return doc;
  };
  const moved = assertHere();
  const edited = edits ? await editedBytes(moved, edits, parts) : undefined;
  const takeBack = edited ? registry.carryEdits(moved, edited) : () => {};
  try {
    const target = await parts.windows.windowFor(window, point);
    const { file, bytes, ...record } = await parts.content(moved);
    const content = edited || bytes ? { bytes: edited ? wholeOf(edited) : bytes } : file && { file };
    const document = { ...record, ...content, ...(place && { place }) };
    assertHere();
    // The new editor counts its edits from the beginning.
    Object.assign(moved, {
      editGeneration: 0,
      savedGeneration: undefined,
      beganUnsaved: moved.dirty,
      openedAt: undefined,
    });
    workbench.claimDocument(docId, target);
    senders.sendDocumentEvent({ event: 'created', document, ...(point && { point }) }, target);
    parts.placed(docId, target);
  } catch (error) {
    takeBack();
    throw error;
  }
}

async function editedBytes(
  doc: DocumentRecord,
  edits: NonNullable<MoveRequest['edits']>,
  { uploads, applyDeckEdits }: MovingParts,
): Promise<FileContent | undefined> {
  const { bytes, operations } = takeSavedContent(uploads, { ...edits, docId: doc.docId }, uploads.move);
  if (!operations) return bytes && asInFile(doc, bytes);
  if (!applyDeckEdits) throw new Error('Nothing here applies the edits of a presentation.');
  return asInFile(doc, await applyDeckEdits(doc, operations));
}
