// Channels on which large contents go ahead of the request that names them.
import type { NamedUploadChunk, UploadChunk } from '#shared/payload.ts';
import { request } from './channel.ts';

export const uploadChannels = {
  saveBytesChunk: request<UploadChunk, void>('doc:save-chunk'),
  saveWorkbookChunk: request<UploadChunk, void>('doc:save-workbook-chunk'),
  autoRecoverChunk: request<UploadChunk, void>('doc:auto-recover-chunk'),
  sendFileChunk: request<UploadChunk, void>('doc:send-file-chunk'),
  moveDocumentChunk: request<UploadChunk, void>('doc:move-chunk'),
  /** Answers what went wrong, or an empty text. */
  exportSlidesChunk: request<NamedUploadChunk, string>('doc:export-slides-chunk'),
  printDocumentChunk: request<NamedUploadChunk, string>('doc:print-chunk'),
};
