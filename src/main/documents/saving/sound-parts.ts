// A document that opened in spite of its damage is saved without it: other programs would refuse the file.
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import { lastingDamage } from '#main/documents/opening/damaged-parts.ts';
import type { DocumentRepair } from '#main/documents/opening/repair-document.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';

/** Presentations are mended by their own saves. Work that can't be mended is saved all the same. */
export async function withSoundParts(
  doc: DocumentRecord,
  content: FileContent,
  repair: DocumentRepair | undefined,
): Promise<FileContent> {
  const { docId, kind } = doc;
  if (kind !== 'docx' && kind !== 'xlsx') return content;
  try {
    // A save may come before the window has looked at its file.
    doc.hasDamagedParts ??= (await lastingDamage(kind, doc.bytes)).length > 0;
    if (!doc.hasDamagedParts) return content;
    return (await repair?.(kind, wholeOf(content)))?.bytes ?? content;
  } catch (error) {
    console.error('[saving] damaged parts stay in the file', docId, error);
    return content;
  }
}
