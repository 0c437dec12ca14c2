// A document that opened in spite of its damage is saved without it: other programs would refuse the file.
import { strToU8 } from 'fflate';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { entryContent } from '#core/rescue/entry-content.ts';
import { readableXml } from '#core/xml/readable.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import { damagedParts, lastingDamage } from '#main/documents/opening/damaged-parts.ts';
import type { DocumentRepair } from '#main/documents/opening/repair-document.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { isOffice } from '#types/office-kind.ts';

const noLinks =
  '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"></Relationships>';
const largestPackage = 1024 * 1024 * 1024;

/** Work that can't be mended is saved all the same. */
export async function withSoundParts(
  doc: DocumentRecord,
  content: FileContent,
  repair: DocumentRepair | undefined,
): Promise<FileContent> {
  const { docId, kind } = doc;
  if (!isOffice(kind)) return content;
  try {
    // A save may come before the window has looked at its file.
    doc.hasDamagedParts ??= (await lastingDamage(kind, doc.bytes)).length > 0;
    if (!doc.hasDamagedParts) return content;
    // Its next edits are made for these very parts.
    if (kind === 'pptx') return await withReadableParts(content);
    return (await repair?.(kind, wholeOf(content)))?.bytes ?? content;
  } catch (error) {
    console.error('[saving] damaged parts stay in the file', docId, error);
    return content;
  }
}

/** The same parts, each with what can be read of it. */
async function withReadableParts(content: FileContent): Promise<FileContent> {
  const damaged = new Set(await damagedParts(content));
  const given = new OfficePackage(content, undefined, { keepBytes: true });
  const budget = { left: largestPackage, entry: largestPackage };
  for (const entry of readZipDirectory(content).filter(({ name }) => damaged.has(name))) {
    const { bytes = new Uint8Array() } = entryContent({ ...entry, flags: 0 }, budget) ?? {};
    const isText = /\.(?:xml|rels|vml)$/i.test(entry.name);
    const text = isText ? readableXml(decodeXmlPart(bytes)) : '';
    const isLost = text === '<empty/>';
    if (isLost && !entry.name.endsWith('.rels')) continue;
    given.replacePart(entry.name, isText ? strToU8(isLost ? noLinks : text) : bytes);
  }
  return damaged.size > 0 ? given.toBytesView() : content;
}
