// A document that opened in spite of its damage is saved without it: other programs would refuse the file.
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import type { DocumentRepair } from '#main/documents/opening/repair-document.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';

/** Presentations are mended by their own saves. Work that can't be mended is saved all the same. */
export async function withSoundParts(
  { docId, kind, hasDamagedParts }: DocumentRecord,
  content: FileContent,
  repair: DocumentRepair | undefined,
): Promise<FileContent> {
  if (!hasDamagedParts || (kind !== 'docx' && kind !== 'xlsx')) return content;
  try {
    return (await repair?.(kind, wholeOf(content)))?.bytes ?? content;
  } catch (error) {
    console.error('[saving] damaged parts stay in the file', docId, error);
    return content;
  }
}
