// The content of a picture, clip or PDF, read for the page that shows it and not kept here.
import { stat } from 'node:fs/promises';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { convertedImage, needsConversion } from '#main/files/picked/converted-image.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const mostBytes = 512 * 1024 * 1024;

/** Nothing for files that no viewer shows. */
export async function streamedBytes(doc: DocumentRecord): Promise<Uint8Array | undefined> {
  if (doc.filePath === null || doc.kind === 'binary') return undefined;
  if ((await stat(doc.filePath)).size > mostBytes) {
    throw new UserFacingError(tr('{name} is too large to show here.', { name: doc.name }));
  }
  const converted = needsConversion(doc.filePath) ? await convertedImage(doc.filePath) : null;
  return converted ?? readBytes(doc.filePath);
}
