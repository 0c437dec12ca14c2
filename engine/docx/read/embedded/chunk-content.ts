// What the parts that stand embedded in a document hold, read once for each version of a part.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { parseXml } from '#core/xml/parse.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import { partContentType } from './import/content-type.ts';
import { decodeText } from './import/decode-text.ts';
import { docxBlocks, type EmbeddedDocument } from './import/embedded-docx.ts';
import { htmlBlocks, textBlocks } from './import/html-blocks.ts';
import { mhtHtml, mhtPictures } from './import/mime-html.ts';
import { collectParagraphTexts } from './import/paragraph-builder.ts';
import { rtfBlocks } from './import/rtf-blocks.ts';

/**
 * What altChunkContent hands out: either blocks that can stand in the host, or the mark that the
 * part exists but can't be read. A part the package lacks is neither; it gives undefined.
 */
export type AltChunkContent =
  | { readonly kind: 'unreadable' }
  | {
      readonly kind: 'blocks';
      readonly blocks: readonly XmlNode[];
      /** Names of what was left out. */
      readonly dropped: readonly string[];
      /**
       * Present when the blocks need a package of their own, for instance for pictures; plain text
       * and XML leave it out.
       */
      readonly document?: EmbeddedDocument | undefined;
    };

/**
 * One object shared by all unreadable parts, frozen so that no caller can change it for the
 * others.
 */
const unreadable: AltChunkContent = Object.freeze({ kind: 'unreadable' });

/**
 * Keyed by the object that stands for a part's version, so a changed part is read anew and old
 * entries can be collected. Each version holds one result, for the host styles last used.
 */
const readChunks = new WeakMap<
  object,
  { readonly hostStyles: XmlNode | undefined; readonly content: AltChunkContent }
>();

/** The content of a part; nothing when the package lacks it. */
export function altChunkContent(
  pkg: OfficePackage,
  target: string,
  hostStyles: XmlNode | undefined,
): AltChunkContent | undefined {
  const version = pkg.partVersion(target);
  if (version === undefined) return undefined;
  const held = readChunks.get(version);
  // The second test matters when hostStyles is undefined: without an entry, both sides of the
  // comparison are undefined and would match.
  if (held?.hostStyles === hostStyles && held) return held.content;
  let content: AltChunkContent;
  try {
    content = readContent(pkg, target, hostStyles);
  } catch {
    // A failure is stored like any other result, so a broken part isn't parsed again on each call.
    content = unreadable;
  }
  readChunks.set(version, { hostStyles, content });
  return content;
}

function readContent(pkg: OfficePackage, target: string, hostStyles: XmlNode | undefined): AltChunkContent {
  // Either the declared type or the extension can choose the reader, and the order counts. Word
  // and XHTML types also end in "xml", so their branches must come before the general XML one.
  const type = partContentType(pkg.xml('[Content_Types].xml'), target).toLowerCase();
  const extension = target.slice(target.lastIndexOf('.') + 1).toLowerCase();
  const bytes = pkg.partPeek(target);
  const plain = (blocks: readonly XmlNode[]): AltChunkContent => ({ kind: 'blocks', blocks, dropped: [] });
  if (type.includes('wordprocessingml') || /^do[ct][xm]$/.test(extension)) {
    return { kind: 'blocks', ...docxBlocks(bytes, hostStyles, target, pkg.inflationBudget) };
  }
  if (type === 'message/rfc822' || extension === 'mht' || extension === 'mhtml') {
    // This decoding gives one character per byte and can't fail, whatever charsets the archive
    // mixes.
    const archive = new TextDecoder('latin1').decode(bytes);
    const html = mhtHtml(archive);
    return html === undefined ? unreadable : { kind: 'blocks', ...htmlBlocks(html, mhtPictures(archive)) };
  }
  if (/\brtf\b/.test(type) || extension === 'rtf') {
    const rtf = new TextDecoder('latin1').decode(bytes);
    // The type or extension isn't enough here: text that doesn't open with the RTF signature is
    // unreadable.
    return rtf.trimStart().startsWith('{\\rtf') ? { kind: 'blocks', ...rtfBlocks(rtf) } : unreadable;
  }
  if (type.includes('html') || /^x?html?$/.test(extension)) {
    return { kind: 'blocks', ...htmlBlocks(decodeText(bytes)) };
  }
  if (type.startsWith('text/plain') || extension === 'txt') return plain(textBlocks(decodeText(bytes)));
  if (type.endsWith('xml') || extension === 'xml') {
    // Only the paragraph texts survive from other XML, one per line. XML that fails to parse
    // throws, and altChunkContent turns that into unreadable.
    return plain(textBlocks(collectParagraphTexts(parseXml(bytes)).join('\n')));
  }
  return unreadable;
}

/** The part that an `altChunk` names; nothing for one outside the package. */
export function altChunkTarget(pkg: OfficePackage, part: string, node: XmlNode): string | undefined {
  const relationship = relationshipOf(pkg, part, attrIfAny(node, 'id'));
  return relationship && !relationship.external ? relationship.target : undefined;
}
