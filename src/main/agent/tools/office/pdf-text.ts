// The text of a PDF file by its pages.
import { extractText, getDocumentProxy } from 'unpdf';

/** `pages` is such as "2-5,9"; without it, all are read. */
export async function pdfText(bytes: Uint8Array, pages?: string): Promise<string[]> {
  // The reader takes the bytes for itself.
  const document = await getDocumentProxy(bytes.slice());
  const { text, totalPages } = await extractText(document, { mergePages: false });
  const wanted = pages === undefined ? undefined : pagesIn(pages, totalPages);
  return text.flatMap((page, index) =>
    wanted && !wanted.has(index + 1)
      ? []
      : [
          `# Page ${index + 1} of ${totalPages}`,
          ...page.split(/\r\n|\r|\n/).filter(line => line.trim() !== ''),
        ],
  );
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
