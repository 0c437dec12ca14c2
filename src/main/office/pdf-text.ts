// The text of a PDF file by its pages.
import { getDocumentProxy } from 'unpdf';
import { lettersIn } from './long-text.ts';
import { linesOf, type PdfItem } from './pdf-lines.ts';

/** `pages` is such as "2-5,9"; without it, all are read. At most `most` letters, in whole pages. */
export async function pdfText(bytes: Uint8Array, pages?: string, most = Infinity): Promise<string[]> {
  // The reader takes the bytes for itself.
  const document = await getDocumentProxy(bytes.slice());
  const { numPages } = document;
  const wanted = pages === undefined ? undefined : pagesIn(pages, numPages);
  const lines: string[] = [];
  let length = 0;
  for (let number = 1; number <= numPages; number++) {
    if (wanted && !wanted.has(number)) continue;
    const { items } = await (await document.getPage(number)).getTextContent();
    const written = linesOf(items.filter(item => 'str' in item) as readonly PdfItem[]);
    const page = [`# Page ${number} of ${numPages}`, ...written.filter(line => line.trim() !== '')];
    length += lettersIn(page);
    if (length > most && lines.length > 0)
      return [...lines, `… There is more: read on with pages "${number}-${numPages}".`];
    lines.push(...page);
  }
  return lines;
}

export function pagesIn(text: string, last: number): ReadonlySet<number> {
  const pages = new Set<number>();
  for (const piece of text.split(',')) {
    const found = /^\s*(\d+)\s*(?:[-–]\s*(\d+)\s*)?$/.exec(piece);
    const [from, to] = [Number(found?.[1]), Number(found?.[2] ?? found?.[1])];
    if (!found || from < 1 || from > last || to < from)
      throw new Error(`“${piece.trim()}” names no pages of this file, which has ${last}.`);
    for (let page = from; page <= Math.min(to, last); page++) pages.add(page);
  }
  return pages;
}
