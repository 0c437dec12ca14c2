// A document's tab goes to another window, with its unsaved work and its last steps.
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import { withinBudget, withStepsBefore } from '#main/documents/registry/agent-steps.ts';
import { type Desk, shownIn } from '#main/documents/registry/desk.ts';
import {
  asInFile,
  type CarriedStep,
  type DocumentRecord,
  openedDocument,
} from '#main/documents/registry/document-record.ts';
import type { ApplyDeckEdits, Saving } from '#main/documents/saving/saving.ts';
import { takeSavedContent, type UploadStores } from '#main/pages/messages/upload-stores.ts';
import type { QuestionOf } from '#shared/channels/channel.ts';
import type { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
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

type EditingParts = Pick<MovingParts, 'uploads' | 'applyDeckEdits'>;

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
  const earlier = await stepsOf(moved, steps ?? [], parts);
  const { carried } = moved;
  const known = carried?.revision === moved.revision ? carried.undo : [];
  const takeBackEdits = edited ? registry.carryEdits(moved, edited) : () => {};
  const takeBack = () => {
    takeBackEdits();
    moved.carried = carried;
  };
  const { revision } = moved;
  // Those of an earlier move, and of the agent, lie before what was done since.
  if (steps) moved.carried = { revision, undo: withinBudget([...earlier, ...known]), redo: [] };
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

async function stepsOf(
  doc: DocumentRecord,
  steps: NonNullable<MoveRequest['steps']>,
  parts: EditingParts,
): Promise<readonly CarriedStep[]> {
  const contents = await Promise.all(steps.map(({ copy }) => editedBytes(doc, copy, parts)));
  return steps.flatMap(({ name }, at) => (contents[at] ? [{ name, content: contents[at] }] : []));
}

/** Steps from before one of the agent; nothing happens where that was taken back meanwhile. */
export async function keepSteps(
  desk: Desk,
  parts: EditingParts,
  { docId, revision, steps }: QuestionOf<typeof IPC.keepSteps>,
  window: WindowId,
): Promise<void> {
  const doc = shownIn(desk, window, docId);
  const earlier = await stepsOf(doc, steps, parts);
  if (doc.carried) doc.carried = withStepsBefore(doc.carried, revision, earlier);
}

/** Shows the window the document on the other side of a step that its editor doesn't know. */
export async function takeStep(
  desk: Desk,
  parts: EditingParts,
  { direction, now, undone }: QuestionOf<typeof IPC.takeStep>,
  window: WindowId,
): Promise<OpenedDocument | null> {
  const doc = shownIn(desk, window, now.docId);
  const content = await editedBytes(doc, now, parts);
  const later = undone && (await stepsOf(doc, undone, parts));
  const { carried, revision } = doc;
  const [step, ...further] = carried?.revision === revision ? carried[direction] : [];
  if (!step || !carried || !content) return null;
  const other = direction === 'undo' ? 'redo' : 'undo';
  desk.registry.carryEdits(doc, step.content);
  Object.assign(doc, { dirty: true, beganUnsaved: true, openedAt: undefined });
  // What was taken back in the window came after all that is carried for it.
  const behind = [{ name: step.name, content }, ...(later ?? carried[other])];
  doc.carried = { ...carried, revision: doc.revision, [direction]: further, [other]: behind };
  const bytes = doc.kind === 'pptx' ? undefined : wholeOf(step.content);
  return { ...openedDocument(doc), ...(bytes && { bytes }) };
}

async function editedBytes(
  doc: DocumentRecord,
  edits: NonNullable<MoveRequest['edits']>,
  { uploads, applyDeckEdits }: EditingParts,
  sent = uploads.saveBytes,
): Promise<FileContent | undefined> {
  const { bytes, operations } = takeSavedContent(uploads, { ...edits, docId: doc.docId }, sent);
  if (!operations) return bytes && asInFile(doc, bytes);
  if (!applyDeckEdits) throw new Error('Nothing here applies the edits of a presentation.');
  return asInFile(doc, await applyDeckEdits(doc, operations));
}
