// Channels on which large contents go ahead of the request that names them.

import { request } from '#shared/channels/channel.ts';
import type { SavePayload } from '#shared/documents/documents.ts';
import type { LeftOut, StagedValues, StoredPart, UploadChunk } from '#shared/payload.ts';

/** A document with its unsaved edits, for something else than its own file. */
export interface DocumentCopy extends Pick<SavePayload, 'bytes' | 'operations'> {
  readonly docId: string;
  /** What went ahead in place of `bytes`. */
  readonly upload?: string;
  readonly leftOut?: LeftOut;
  readonly staged?: StagedValues;
}

export const uploadChannels = {
  /** The addresses of parts that the main process holds as they are; an empty text for any other. */
  heldParts: request<{ readonly docId: string; readonly parts: readonly StoredPart[] }, readonly string[]>(
    'doc:held-parts',
  ),
  saveBytesChunk: request<UploadChunk, void>('doc:save-chunk'),
  saveWorkbookChunk: request<UploadChunk, void>('doc:save-workbook-chunk'),
  autoRecoverChunk: request<UploadChunk, void>('doc:auto-recover-chunk'),
  sendFileChunk: request<UploadChunk, void>('doc:send-file-chunk'),
  moveDocumentChunk: request<UploadChunk, void>('doc:move-chunk'),
  /** Of a question on any other channel; the guard puts it together again. */
  questionChunk: request<UploadChunk, void>('question:chunk'),
};
