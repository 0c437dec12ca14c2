// Addresses that count from a document's folder name other files, or none, once the document lies elsewhere.
import { setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { setTextContent } from '#core/lossless/stored-text.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage, partIncludesAny } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { linkOf } from '#core/package/stored-links.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { completeAddress } from '#types/complete-address.ts';
import { itemAddress, linkedFileAddress, linkedFilePath, readLinkedFile } from './linked-file.ts';
import { codeFromElsewhere, codeInFolder } from './path-beside.ts';

/**
 * The document of the file `from` as the file `to` has to hold it, to go on taking its content from the same files and
 * leading to them.
 */
export function movedDocument(document: FileContent, from: string, to: string): FileContent {
  if (folderOf(from) === folderOf(to)) return document;
  const packed = new OfficePackage(document, undefined, { keepBytes: true });
  const parts = new StagedParts(packed);
  const keepsLinks = hasLinkBase(packed);
  for (const part of packed.partNames()) {
    if (!part.endsWith('.rels') || !partIncludesAny(packed, part, ['External'])) continue;
    for (const link of elements(first(parts.write(part))!)) {
      const { type, target, external } = linkOf(link);
      // A template without a folder is looked for by its name.
      if (!external || type.endsWith('/attachedTemplate')) continue;
      const isLink = type.endsWith('/hyperlink');
      if (isLink && keepsLinks) continue;
      const address = isLink ? movedLink(target, from, to) : movedAddress(target, from, to);
      if (address && address !== target) setAttribute(link, 'Target', address);
    }
  }
  for (const part of packed.partNames()) {
    if (!/^word\/.*\.xml$/.test(part) || !partIncludesAny(packed, part, marks)) continue;
    for (const code of walk(first(parts.write(part))!, 'instrText')) {
      const text = textContent(code);
      if (/^\s*LINK\s/i.test(text)) setTextContent(code, codeFromElsewhere(text, from));
    }
  }
  // Workbooks note their folder, from which other programs look for linked files.
  if (packed.has(workbook) && partIncludesAny(packed, workbook, ['absPath']))
    for (const place of walk(first(parts.write(workbook))!, 'absPath'))
      setAttribute(place, 'url', folderOf(to));
  const moved = changedPackage(packed, parts);
  return moved === packed ? document : moved.toBytesView();
}

/**
 * A document that had no folder while it was written, as its first file `path` has to hold it: what lies beside it is
 * named so that both can be copied or moved together.
 */
export function filedDocument(document: FileContent, path: string): FileContent {
  const packed = new OfficePackage(document, undefined, { keepBytes: true });
  const parts = new StagedParts(packed);
  for (const part of packed.partNames()) {
    if (part.endsWith('.rels') && partIncludesAny(packed, part, ['External']))
      for (const link of elements(first(parts.write(part))!)) {
        const { type, target, external } = linkOf(link);
        const file = external && !/\/(?:hyperlink|attachedTemplate)$/.test(type) && readLinkedFile(target);
        if (!file || file.path === undefined) continue;
        const address = linkedFileAddress(file.path, path);
        if (!address.startsWith('file:'))
          setAttribute(link, 'Target', file.item ? itemAddress(address, file.item) : address);
      }
    if (/^word\/.*\.xml$/.test(part) && partIncludesAny(packed, part, ['LINK ']))
      for (const code of walk(first(parts.write(part))!, 'instrText')) {
        const text = textContent(code);
        if (/^\s*LINK\s/.test(text)) setTextContent(code, codeInFolder(text, path));
      }
  }
  const filed = changedPackage(packed, parts);
  return filed === packed ? document : filed.toBytesView();
}

/** Then links count from there, wherever the document lies. */
const hasLinkBase = (document: OfficePackage): boolean =>
  document.has(properties) &&
  /<(?:\w+:)?HyperlinkBase>\s*[^<\s]/.test(new TextDecoder().decode(document.partPeek(properties)));

const marks = ['/./', '\\\\.\\\\'];
const properties = 'docProps/app.xml';
const workbook = 'xl/workbook.xml';

/**
 * The address of a link that leads to a file, seen from another document. Nothing where it holds everywhere, also for
 * what may mean a page of the web.
 */
export function movedLink(address: string, from: string | null, to: string | null): string | undefined {
  if (!from || !to || folderOf(from) === folderOf(to)) return undefined;
  const [file = '', ...place] = address.split('#');
  const moved = completeAddress(file) === file ? movedAddress(file, from, to) : undefined;
  return moved && [moved, ...place].join('#');
}

const folderOf = (path: string) => path.replace(/[^\\/]*$/, '');

/** Nothing for an address that holds everywhere, and for the name of a document that has no file. */
function movedAddress(target: string, from: string, to: string): string | undefined {
  const link = readLinkedFile(target);
  if (!link?.relative || !link.name.includes('.')) return undefined;
  const address = linkedFileAddress(linkedFilePath(link, from)!, to);
  return link.item ? itemAddress(address, link.item) : address;
}
