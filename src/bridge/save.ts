// Saves of any size: what doesn't fit in one message goes ahead of it.
import type { QuestionOf, RequestChannel } from '#shared/channels/channel.ts';
import type { SaveAnswer } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import { type LeftOut, SAVE_CHUNK_BYTES, type UploadChunk } from '#shared/payload.ts';
import type { SaveRequest, UnsavedWork } from './kestro.ts';
import { withoutHeldParts } from './left-out.ts';
import { type Ask, sendChunks } from './send-chunks.ts';
import { stageOperations } from './stage-values.ts';

export async function saveDocument(ask: Ask, save: SaveRequest): Promise<SaveAnswer> {
  const { workbook, ...rest } = save;
  const workbookPart = isLarge(workbook)
    ? { workbookUpload: await sendChunks(ask, IPC.saveWorkbookChunk, save.docId, workbook) }
    : workbook && { workbook };
  const order = await sendable(ask, await withoutHeldParts(ask, rest), IPC.saveBytesChunk);
  return ask(IPC.saveBytes, { ...order, ...workbookPart });
}

export async function keepUnsavedWork(ask: Ask, work: UnsavedWork): Promise<boolean> {
  return ask(IPC.autoRecover, await sendable(ask, await withoutHeldParts(ask, work), IPC.autoRecoverChunk));
}

/** A document as it stands, for something else than its own file. */
export async function copyOf(ask: Ask, work: SaveRequest, chunks = IPC.saveBytesChunk) {
  const { editGeneration: _, ...copy } = await sendable(ask, await withoutHeldParts(ask, work), chunks);
  return copy;
}

/** Gives the document's tab to another window; `edits` is the unsaved work, if there is any. */
export async function moveToWindow(
  ask: Ask,
  move: Pick<QuestionOf<typeof IPC.moveDocument>, 'docId' | 'point' | 'place' | 'steps' | 'savedMeanwhile'>,
  edits: SaveRequest | undefined,
): Promise<void> {
  const rest = edits && (await withoutHeldParts(ask, edits));
  const sent = rest ? await sendable(ask, rest, IPC.moveDocumentChunk) : null;
  return ask(IPC.moveDocument, { ...move, edits: sent });
}

const isLarge = (bytes: Uint8Array | undefined): bytes is Uint8Array =>
  bytes !== undefined && bytes.length > SAVE_CHUNK_BYTES;

/** The request with its large parts sent ahead on the channel. */
async function sendable(
  ask: Ask,
  save: Omit<SaveRequest, 'file'> & { readonly leftOut?: LeftOut },
  chunks: RequestChannel<UploadChunk, void>,
) {
  const { bytes, operations, operationsJson, ...rest } = save;
  const bytesPart = isLarge(bytes)
    ? { upload: await sendChunks(ask, chunks, save.docId, bytes) }
    : bytes && { bytes };
  const staged = operations && stageOperations(operations, operationsJson);
  if (!staged) return { ...rest, ...bytesPart, ...(operations && { operations }) };
  const upload = await sendChunks(ask, chunks, save.docId, staged.bytes);
  return { ...rest, ...bytesPart, operations: staged.shell, staged: { values: staged.values, upload } };
}
