// Rich text and web pages that bear the name of a Word file, as many programs write them.
import { OfficePackage } from '#core/package/office-package.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { pasteWeb } from '#docx/edit/clipboard/paste-web.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { decodeText } from '#docx/read/embedded/import/decode-text.ts';
import { htmlBlocks } from '#docx/read/embedded/import/html-blocks.ts';
import { mhtHtml } from '#docx/read/embedded/import/mime-html.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { readRtf } from '#docx/read/rich-text/read-rtf.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { allowed } from '#legacy/shared/markup.ts';
import { withBody } from './text-only.ts';

const headBytes = 1024;
const latin = (bytes: Uint8Array) => new TextDecoder('latin1').decode(bytes);

/** The new document of such a text; nothing for a file that is neither. */
export function convertTextFile(
  bytes: Uint8Array,
  blank: () => Uint8Array,
  leftOut: LeftOut,
): Uint8Array | undefined {
  const head = latin(bytes.subarray(0, headBytes))
    .replace(/^\xef\xbb\xbf/, '')
    .trimStart();
  if (head.startsWith('{\\rtf')) return fromRichText(latin(bytes), blank(), leftOut);
  const isArchive = /^(?:[\w-]+:.*\r?\n)*MIME-Version:/i.test(head);
  const html = isArchive
    ? mhtHtml(latin(bytes))
    : /^<(?:!doctype html|html|\?xml[^>]*>\s*<html)/i.test(head)
      ? decodeText(bytes)
      : undefined;
  if (html === undefined) return undefined;
  // Of a page only its text, headings, lists and tables are read.
  leftOut.add('pictures', (html.match(/<img\b/gi) ?? []).length);
  return withBody(blank(), htmlBlocks(html).map(markupOf).join('') || '<w:p/>');
}

function fromRichText(rtf: string, blank: Uint8Array, leftOut: LeftOut): Uint8Array {
  const model = parseDocx(new OfficePackage(plainBlank(blank)));
  const session = new WordEditorSession(model);
  session.select(caretAt(0, 0));
  session.run('', pasteWeb(readRtf(rtf)));
  leftOut.add('headers', /\\(?:header|footer)[lrf]?\b/.test(rtf) ? 1 : 0);
  const { package: made, part } = session.document.model;
  return packageForSave(made, part, model.package).toBytesView();
}

const styles = 'word/styles.xml';

/** Rich text tells all distances itself; those of new documents would come on top. */
function plainBlank(blank: Uint8Array): Uint8Array {
  const pkg = new OfficePackage(blank);
  const plain = new TextDecoder()
    .decode(pkg.bytes(styles))
    .replace(/<w:pPrDefault>.*?<\/w:pPrDefault>/s, '<w:pPrDefault/>');
  const versions = { ...pkg.partVersions(), [styles]: new TextEncoder().encode(plain) };
  return OfficePackage.fromParts(versions, { template: pkg }).toBytesView();
}

/** The markup of a block, whose names go without their prefix. */
function markupOf({ name, attributes, children, text }: XmlNode): string {
  if (name === '#text') return escapeXml(allowed(text));
  const stated = Object.entries(attributes)
    .map(([key, value]) => ` ${key === 'space' ? 'xml' : 'w'}:${key}="${escapeXml(allowed(String(value)))}"`)
    .join('');
  return `<w:${name}${stated}>${children.map(markupOf).join('')}</w:${name}>`;
}
