// A document's tab goes to another window, with its unsaved work and its last steps.
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import { type Desk, shownIn } from '#main/documents/registry/desk.ts';
import { asInFile, type DocumentRecord, openedDocument } from '#main/documents/registry/document-record.ts';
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
  { docId, edits, point, savedMeanwhile, place, steps }: MoveRequest,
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
  const edited = edits ? await editedBytes(moved, edits, parts, parts.uploads.move) : undefined;
  const earlier = await Promise.all(
    (steps ?? []).map(async ({ name, before }) => ({
      name,
      content: await editedBytes(moved, before, parts),
    })),
  );
  const { carried } = moved;
  const takeBackEdits = edited ? registry.carryEdits(moved, edited) : () => {};
  const takeBack = () => {
    takeBackEdits();
    moved.carried = carried;
  };
  const { revision } = moved;
  // Those of an earlier move still lead here when nothing was done since.
  if (steps) moved.carried = { revision, undo: earlier.flatMap(hasContent), redo: [] };
  else if (carried) moved.carried = { ...carried, revision };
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

const hasContent = <Step extends { readonly content: FileContent | undefined }>(step: Step) =>
  step.content ? [{ ...step, content: step.content }] : [];

/** Shows the window the document on the other side of a step that it brought along. */
export async function takeStep(
  desk: Desk,
  parts: Pick<MovingParts, 'uploads' | 'applyDeckEdits'>,
  { direction, now }: QuestionOf<typeof IPC.takeStep>,
  window: WindowId,
): Promise<OpenedDocument | null> {
  const doc = shownIn(desk, window, now.docId);
  const content = await editedBytes(doc, now, parts);
  const { carried, revision } = doc;
  const [step, ...further] = carried?.revision === revision ? carried[direction] : [];
  if (!step || !carried || !content) return null;
  const other = direction === 'undo' ? 'redo' : 'undo';
  desk.registry.carryEdits(doc, step.content);
  Object.assign(doc, { dirty: true, beganUnsaved: true, openedAt: undefined });
  const behind = [{ name: step.name, content }, ...carried[other]];
  doc.carried = { ...carried, revision: doc.revision, [direction]: further, [other]: behind };
  const bytes = doc.kind === 'pptx' ? undefined : wholeOf(step.content);
  return { ...openedDocument(doc), ...(bytes && { bytes }) };
}

async function editedBytes(
  doc: DocumentRecord,
  edits: NonNullable<MoveRequest['edits']>,
  { uploads, applyDeckEdits }: Pick<MovingParts, 'uploads' | 'applyDeckEdits'>,
  sent = uploads.saveBytes,
): Promise<FileContent | undefined> {
  const { bytes, operations } = takeSavedContent(uploads, { ...edits, docId: doc.docId }, sent);
  if (!operations) return bytes && asInFile(doc, bytes);
  if (!applyDeckEdits) throw new Error('Nothing here applies the edits of a presentation.');
  return asInFile(doc, await applyDeckEdits(doc, operations));
}
