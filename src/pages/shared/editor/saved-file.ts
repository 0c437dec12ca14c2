// The file of a document as its editor hands it over.
import {
  type FileWithGaps,
  fileWithGaps,
  type PartialFile,
  partialFile,
  wholeFile,
} from '#core/zip/distant-data.ts';
import type { SavePayload } from '#shared/documents.ts';
import { readNow } from './opened-package.ts';

/** To be saved: photos that the main process holds stay there. */
export function savedFile(
  file: FileWithGaps,
): { readonly bytes: Uint8Array } | { readonly file: PartialFile } {
  return file.gaps.size > 0 ? { file: partialFile(file) } : { bytes: file.bytes };
}

/** The whole file, for who does something else with it. */
export function wholeOf({ bytes, file }: Pick<SavePayload, 'bytes' | 'file'>): Uint8Array | undefined {
  return file ? wholeFile(fileWithGaps(file, readNow)) : bytes;
}
