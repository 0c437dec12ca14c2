// Saves of any size: what doesn't fit in one message goes ahead of it.
import type { RequestChannel } from '#shared/channels/channel.ts';
import type { SaveAnswer } from '#shared/channels/documents.ts';
import { IPC } from '#shared/channels.ts';
import { SAVE_CHUNK_BYTES, type UploadChunk } from '#shared/payload.ts';
import { withoutHeldData } from './held-data.ts';
import type { SaveRequest, ScreenPoint } from './kestro.ts';
import { type Ask, sendChunks } from './send-chunks.ts';
import { stageOperations } from './stage-values.ts';

export async function saveDocument(ask: Ask, save: SaveRequest): Promise<SaveAnswer> {
  const { workbook, ...rest } = save;
  const workbookPart = isLarge(workbook)
    ? { workbookUpload: await sendChunks(ask, IPC.saveWorkbookChunk, save.docId, workbook) }
    : workbook && { workbook };
  const { held, ...sent } = await withoutHeldData(ask, rest);
  const order = await sendable(ask, sent, IPC.saveBytesChunk);
  return ask(IPC.saveBytes, { ...order, ...(held && { held }), ...workbookPart });
}

export async function keepUnsavedWork(ask: Ask, work: SaveRequest): Promise<boolean> {
  const { held, ...sent } = await withoutHeldData(ask, work);
  const order = await sendable(ask, sent, IPC.autoRecoverChunk);
  return ask(IPC.autoRecover, { ...order, ...(held && { held }) });
}

export async function saveTemplate(ask: Ask, work: SaveRequest): Promise<void> {
  const { editGeneration: _, ...sent } = await sendable(ask, work, IPC.saveBytesChunk);
  return ask(IPC.saveTemplate, sent);
}

/** Gives the document's tab to another window; `edits` is the unsaved work, if there is any. */
export async function moveToWindow(
  ask: Ask,
  move: { readonly docId: string; readonly point?: ScreenPoint; readonly savedMeanwhile: boolean },
  edits: SaveRequest | undefined,
): Promise<void> {
  const sent = edits ? await sendable(ask, edits, IPC.moveDocumentChunk) : null;
  return ask(IPC.moveDocument, { ...move, edits: sent });
}

const isLarge = (bytes: Uint8Array | undefined): bytes is Uint8Array =>
  bytes !== undefined && bytes.length > SAVE_CHUNK_BYTES;

/** The request with its large parts sent ahead on the channel. */
export async function sendable(ask: Ask, save: SaveRequest, chunks: RequestChannel<UploadChunk, void>) {
  const { bytes, operations, operationsJson, ...rest } = save;
  const bytesPart = isLarge(bytes)
    ? { upload: await sendChunks(ask, chunks, save.docId, bytes) }
    : bytes && { bytes };
  const staged = operations && stageOperations(operations, operationsJson);
  if (!staged) return { ...rest, ...bytesPart, ...(operations && { operations }) };
  const upload = await sendChunks(ask, chunks, save.docId, staged.bytes);
  return { ...rest, ...bytesPart, operations: staged.shell, staged: { values: staged.values, upload } };
}
