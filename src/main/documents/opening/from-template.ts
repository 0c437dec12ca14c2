// A new document made from a template: untitled, the person's own, and with nothing to save as long as it stays so.
import { basename, extname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { wholeOf } from '#core/zip/pieced-file.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { keepsMacros } from '#main/documents/saving/package-format.ts';
import { extensionOf } from '#shared/documents/file-kind.ts';
import { isOffice } from '#types/office-kind.ts';
import { newDocument } from './new-document.ts';
import { newFromTemplate } from './new-from-template.ts';

/** `template` was read, and isn't registered. `count` numbers the new document, whose author is `by`. */
export async function documentFromTemplate(
  { kind, filePath, bytes, boundedRows, memoryLease }: DocumentRecord,
  count: () => number,
  by: string,
): Promise<DocumentRecord> {
  const path = filePath!;
  if (!isOffice(kind)) throw new Error(`${basename(path)} is not a PowerPoint, Word or Excel template.`);
  // A Word document is attached to its template, which keeps the macros.
  const takesMacros = kind !== 'docx' && keepsMacros(extensionOf(path));
  const extension = takesMacros ? kind.replace(/x$/, 'm') : kind;
  const template = pathToFileURL(path).href;
  const made = await newFromTemplate(wholeOf(bytes), { kind, extension, by, at: new Date(), template });
  const doc = await newDocument(kind, count(), () => made);
  const untitled = `${doc.name.slice(0, -extname(doc.name).length)}.${extension}`;
  return {
    ...doc,
    // The first workbook made of "Budget" is called "Budget1", whatever else is open.
    name: kind === 'xlsx' ? `${basename(path, extname(path))}1.${extension}` : untitled,
    ...(boundedRows ? { boundedRows } : {}),
    ...(memoryLease ? { memoryLease } : {}),
  };
}
