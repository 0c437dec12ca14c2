// Saves of any size: what doesn't fit in one message goes ahead of it.

import type { SaveAnswer } from '#shared/channels/documents.ts';
import { IPC } from '#shared/channels.ts';
import { SAVE_CHUNK_BYTES } from '#shared/payload.ts';
import type { SaveRequest } from './kestro.ts';
import { type Ask, sendChunks } from './send-chunks.ts';
import { stageOperations } from './stage-values.ts';

const isLarge = (bytes: Uint8Array | undefined): bytes is Uint8Array =>
  bytes !== undefined && bytes.length > SAVE_CHUNK_BYTES;

export async function saveDocument(ask: Ask, save: SaveRequest): Promise<SaveAnswer> {
  const { workbook, bytes, operations, operationsJson, ...rest } = save;
  const { docId } = save;
  const workbookPart = isLarge(workbook)
    ? { workbookUpload: await sendChunks(ask, IPC.saveWorkbookChunk, docId, workbook) }
    : workbook && { workbook };
  const bytesPart = isLarge(bytes)
    ? { upload: await sendChunks(ask, IPC.saveBytesChunk, docId, bytes) }
    : bytes && { bytes };
  const staged = operations && stageOperations(operations, operationsJson);
  const operationsPart = staged
    ? {
        operations: staged.shell,
        staged: {
          values: staged.values,
          upload: await sendChunks(ask, IPC.saveBytesChunk, docId, staged.bytes),
        },
      }
    : operations && { operations };
  return ask(IPC.saveBytes, { ...rest, ...workbookPart, ...bytesPart, ...operationsPart });
}
