// The file of a document as its editor hands it over.
import { type FileWithGaps, type PartialFile, partialFile } from '#core/zip/distant-data.ts';

/** To be saved: photos that the main process holds stay there. */
export function savedFile(
  file: FileWithGaps,
): { readonly bytes: Uint8Array } | { readonly file: PartialFile } {
  return file.gaps.size > 0 ? { file: partialFile(file) } : { bytes: file.bytes };
}
