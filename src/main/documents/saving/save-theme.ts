// Saves the theme of a presentation as a file of its own, for other presentations to take.
import { dirname, join } from 'node:path';
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { linkedPart, linksOf } from '#pptx/building/package-links.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { writeThmxTheme } from '#pptx/stored/package/theme-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** The theme file of a presentation's first master, with the pictures that it fills shapes with. */
export function themeFileOf(presentation: Uint8Array): Uint8Array | undefined {
  const parts = new LazyPartMap(presentation);
  const main = linkedPart(parts, '/', 'officeDocument');
  const master = main && linkedPart(parts, main, 'slideMaster');
  const theme = master && linkedPart(parts, master, 'theme');
  const xml = theme && getPartXml(parts, theme);
  if (!xml) return undefined;
  const pictures = linksOf(parts, theme).flatMap(({ id, type, target, external }) => {
    const bytes = external ? undefined : parts.get(target);
    return bytes ? [{ id, type, bytes, extension: target.slice(target.lastIndexOf('.') + 1) }] : [];
  });
  return writeThmxTheme(xml, pictures);
}

/** Asks for the file. `presentation` is the document with its unsaved edits. */
export async function saveTheme(desk: Desk, doc: DocumentRecord, presentation: Uint8Array): Promise<void> {
  const theme = themeFileOf(presentation);
  if (!theme) throw new UserFacingError(tr('“{name}” has no theme to save.', { name: doc.name }));
  const folder = doc.filePath ? dirname(doc.filePath) : '';
  const path = await desk.dialogs.save(windowFor(desk, doc), {
    path: join(folder, `${doc.name.replace(/\.\w+$/, '')}.thmx`),
    filters: [{ name: tr('Office Theme'), extensions: ['thmx'] }],
  });
  if (path !== undefined) await writeAtomically(path, theme);
}
