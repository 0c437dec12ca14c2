// Addresses that count from a document's folder name other files, or none, once the document lies elsewhere.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage, partIncludesAny } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { linkedFileAddress, linkedFilePath, readLinkedFile } from './linked-file.ts';

/** What somebody typed as a link may mean a page of the web; a template without a folder is looked for by its name. */
const staysAsTyped = /\/(?:hyperlink|attachedTemplate)$/;

/** The document of the file `from` as the file `to` has to hold it, to go on taking its content from the same files. */
export function movedDocument(document: FileContent, from: string, to: string): FileContent {
  if (folderOf(from) === folderOf(to)) return document;
  const packed = new OfficePackage(document, undefined, { keepBytes: true });
  const parts = new StagedParts(packed);
  for (const part of packed.partNames()) {
    if (!part.endsWith('.rels') || !partIncludesAny(packed, part, ['External'])) continue;
    for (const link of elements(first(parts.write(part))!)) {
      const isFile =
        attribute(link, 'TargetMode') === 'External' && !staysAsTyped.test(attribute(link, 'Type') ?? '');
      const address = isFile && movedAddress(attribute(link, 'Target') ?? '', from, to);
      if (address) setAttribute(link, 'Target', address);
    }
  }
  const moved = changedPackage(packed, parts);
  return moved === packed ? document : moved.toBytesView();
}

const folderOf = (path: string) => path.replace(/[^\\/]*$/, '');

/** Nothing for an address that holds everywhere, and for the name of a document that has no file. */
function movedAddress(target: string, from: string, to: string): string | undefined {
  const link = readLinkedFile(target);
  if (!link?.relative || !link.name.includes('.')) return undefined;
  const address = linkedFileAddress(linkedFilePath(link, from)!, to);
  return link.item ? `${address}!${link.item}` : address;
}
