// Joins painted pages into a PDF file, and adds what belongs to the whole document. Memory holds a few pages at a time.
import { catalogEntries, informationEntries, type PdfDocumentInfo } from '#painting/pdf/document-info.ts';
import type { Bookmark } from '#painting/pdf/outline.ts';
import { CanvasPdfMerger, type Destination } from '#painting/pdf/pdf-merger.ts';
import { PdfTagger } from '#painting/pdf/tags/tagger.ts';
import { xmpMetadata } from '#painting/pdf/xmp-metadata.ts';
import { type PagePainting, type PageSource, type PaintedPages, PdfPagePainter } from './paint-pages.ts';

/** What belongs to the file besides its pages; page numbers are those of the printed pages. */
export interface PdfExtras extends Pick<PagePainting, 'structure'> {
  readonly info?: PdfDocumentInfo;
  readonly outline?: readonly Bookmark[];
  readonly destinations?: readonly (readonly [anchor: string, Destination])[];
}

export interface PdfOptions extends PdfExtras, Omit<PagePainting, 'onPage'> {
  /** Pages that are painted before they are written and forgotten. */
  readonly pageBatchSize?: number;
  readonly onProgress?: (done: number, total: number) => void;
}

/** One page for each scene, of its size. Throws when cancelled. */
export function scenesToPdf(source: PageSource, options: PdfOptions = {}): Promise<Uint8Array> {
  return joinedPages(paintedHere(source, options), options, options);
}

/** Pages are written on another thread of the canvas, meanwhile the next ones are painted. */
async function* paintedHere(
  source: PageSource,
  { pageBatchSize = 16, onProgress, ...options }: PdfOptions,
): AsyncGenerator<PaintedPages> {
  let done = 0;
  const painter = new PdfPagePainter(source, {
    ...options,
    onPage: () => onProgress?.(++done, source.count),
  });
  let last: Promise<PaintedPages> | undefined;
  for (let first = 0; first < source.count; first += pageBatchSize) {
    const { written } = await painter.paint(first, Math.min(source.count, first + pageBatchSize));
    // The next pages may fail first.
    written.catch(() => undefined);
    if (last) yield last;
    last = written;
  }
  if (last) yield last;
}

/** The file of pages that come in their order. What belongs to the whole may be known only behind them. */
export async function joinedPages(
  batches: AsyncIterable<PaintedPages>,
  { structure }: Pick<PdfExtras, 'structure'>,
  extras: PdfExtras | Promise<PdfExtras>,
): Promise<Uint8Array> {
  const merger = new CanvasPdfMerger();
  const tagger = structure && new PdfTagger(structure);
  for await (const { file, pages } of batches) {
    const first = merger.pageCount;
    merger.add(
      file,
      pages.map(({ links }) => links),
      pages.map(({ hasComposedLetters = false }) => ({ hasComposedLetters })),
    );
    for (const [place, { found, links }] of pages.entries()) {
      const own = tagger && found ? tagger.add(first + place, found, links) : [];
      // Where links lead may be known only at the end.
      if (links.length === 0) for (const part of own) merger.addStructure(part);
    }
  }
  const { info = {}, outline, destinations } = await extras;
  return merger.finish({
    information: informationEntries(info),
    catalog: catalogEntries(info),
    ...(outline && { outline }),
    ...(tagger && { structure: tagger.root, metadata: xmpMetadata(info) }),
    ...(destinations && { destinations: new Map(destinations) }),
  });
}
