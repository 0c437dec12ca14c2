// Channels on which large contents go ahead of the request that names them.
import type { NamedUploadChunk, StoredPart, UploadChunk } from '#shared/payload.ts';
import { request } from './channel.ts';

export const uploadChannels = {
  /** Where the document's content in the main process has the data of these parts; -1 where it hasn't. */
  heldParts: request<
    { readonly docId: string; readonly parts: readonly StoredPart[] },
    { readonly base: string; readonly places: readonly number[] }
  >('doc:held-parts'),
  saveBytesChunk: request<UploadChunk, void>('doc:save-chunk'),
  saveWorkbookChunk: request<UploadChunk, void>('doc:save-workbook-chunk'),
  autoRecoverChunk: request<UploadChunk, void>('doc:auto-recover-chunk'),
  sendFileChunk: request<UploadChunk, void>('doc:send-file-chunk'),
  moveDocumentChunk: request<UploadChunk, void>('doc:move-chunk'),
  /** Answers what went wrong, or an empty text. */
  exportSlidesChunk: request<NamedUploadChunk, string>('doc:export-slides-chunk'),
  printDocumentChunk: request<NamedUploadChunk, string>('doc:print-chunk'),
};
