// Saves a document's theme as a file of its own, for other documents to take; a presentation's comes with its masters.
import { dirname, join } from 'node:path';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { designCopy } from '#pptx/saving/design-copy.ts';
import { themeOfDocument } from '#pptx/themes/theme-of-document.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Asks for the file. `document` holds the unsaved edits, and `slide` is the place of the one in front. */
export async function saveTheme(
  desk: Desk,
  doc: DocumentRecord,
  document: FileContent,
  slide: number,
): Promise<void> {
  const theme = doc.kind === 'pptx' ? designCopy(document, slide) : themeOfDocument(document);
  if (!theme) throw new UserFacingError(tr('“{name}” has no theme to save.', { name: doc.name }));
  const folder = doc.filePath ? dirname(doc.filePath) : '';
  const path = await desk.dialogs.save(windowFor(desk, doc), {
    path: join(folder, `${doc.name.replace(/\.\w+$/, '')}.thmx`),
    filters: [{ name: tr('Office Theme'), extensions: ['thmx'] }],
    endings: ['thmx'],
  });
  if (path !== undefined) await writeAtomically(path, theme);
}
