// Paints laid-out pages into a PDF file: text stays text, pictures are kept as they are, and memory holds a
// few pages at a time.
import { Canvas, FontLibrary } from 'skia-canvas';
import { withRememberedSettings } from '#main/canvas/remembered-settings.ts';
import { paintContext, readySkia, skiaImages } from '#main/canvas/skia.ts';
import { fontsChanged } from '#painting/fonts/display-families.ts';
import { sharpenLayers } from '#painting/painter/layers.ts';
import { type PaintMarks, paintScene } from '#painting/painter/paint-scene.ts';
import { CutOffText } from '#painting/pdf/cut-off-text.ts';
import { catalogEntries, informationEntries, type PdfDocumentInfo } from '#painting/pdf/document-info.ts';
import { type PageLink, scenePdfLinks } from '#painting/pdf/links.ts';
import type { Bookmark } from '#painting/pdf/outline.ts';
import { CanvasPdfMerger, type Destination } from '#painting/pdf/pdf-merger.ts';
import type { PageMarks } from '#painting/pdf/tags/marked-content.ts';
import type { PdfStructure } from '#painting/pdf/tags/structure.ts';
import { PdfTagger } from '#painting/pdf/tags/tagger.ts';
import { hasComposedLetters } from '#painting/pdf/whole-letters.ts';
import { xmpMetadata } from '#painting/pdf/xmp-metadata.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Scene } from '#types/scene.ts';

/** The pages of one export, read one by one. */
export interface PageSource {
  readonly count: number;
  page(index: number): Scene | Promise<Scene>;
}

/** What belongs to the file besides its pages; page numbers are those of the printed pages. */
export interface PdfExtras {
  readonly info?: PdfDocumentInfo;
  readonly outline?: readonly Bookmark[];
  readonly destinations?: readonly (readonly [anchor: string, Destination])[];
  /** Makes the file one that can be read aloud in its order. */
  readonly structure?: PdfStructure;
}

export interface PdfOptions extends PdfExtras {
  /** Files to draw a family with, beyond those that the machine has. */
  readonly fonts?: readonly (readonly [family: string, files: readonly string[]])[];
  /** Pages that are painted before they are written and forgotten. */
  readonly pageBatchSize?: number;
  readonly onProgress?: (done: number, total: number) => void;
  /** Asked before each page. */
  readonly isCancelled?: () => boolean;
}

/** Shadows, glows and faded edges become pictures; they are made as fine as a good printer prints. */
const effectPixelsPerPoint = 300 / 72;

const untagged: PaintMarks = { begins: () => false, begin() {} };

/** One page for each scene, of its size. Throws when cancelled. */
export async function scenesToPdf(source: PageSource, options: PdfOptions = {}): Promise<Uint8Array> {
  readySkia();
  for (const [family, files] of options.fonts ?? []) addFontFiles(family, files);
  const { pageBatchSize = 16, onProgress, isCancelled } = options;
  const merger = new CanvasPdfMerger();
  const tagger = options.structure && new PdfTagger(options.structure);
  /** Pages are encoded on another thread, meanwhile the next ones are painted. */
  let encoding: Promise<void> | undefined;
  for (let first = 0; first < source.count; first += pageBatchSize) {
    const end = Math.min(source.count, first + pageBatchSize);
    let canvas: Canvas | undefined;
    const links: PageLink[][] = [];
    const marks: PageMarks[] = [];
    for (let index = first; index < end; index++) {
      if (isCancelled?.()) throw new Error('The export was cancelled.');
      const scene = await source.page(index);
      const linked = scenePdfLinks(scene);
      canvas = await paintPage(canvas, scene, context => {
        const tagged = tagger?.page(scene, index, context, linked);
        const page = {
          ...(tagged && { tags: tagged.tags }),
          hasCutOffText: false,
          hasComposedLetters: scene.primitives.some(
            item => item.kind === 'text' && hasComposedLetters(item.text),
          ),
        };
        const cutOff = new CutOffText(context);
        marks.push(page);
        return {
          ...(tagged ?? untagged),
          beside(place, side, unclip) {
            if (cutOff.paint(scene.primitives[place]!, side, unclip)) page.hasCutOffText = true;
          },
        };
      });
      links.push(linked);
      onProgress?.(index + 1, source.count);
    }
    await encoding;
    encoding = canvas!.toBuffer('pdf').then(pages => {
      merger.add(pages, links, marks);
      canvas!.dispose();
    });
    // The next pages may fail first.
    encoding.catch(() => undefined);
  }
  await encoding;
  const { info = {}, outline, destinations } = options;
  return merger.finish({
    information: informationEntries(info),
    catalog: catalogEntries(info),
    ...(outline && { outline }),
    ...(tagger && { structure: tagger.root, metadata: xmpMetadata(info) }),
    ...(destinations && { destinations: new Map(destinations) }),
  });
}

/** Adds a page to the canvas, or begins one with it. */
async function paintPage(
  canvas: Canvas | undefined,
  scene: Scene,
  marksOn: (context: PaintContext) => PaintMarks,
): Promise<Canvas> {
  const { width, height } = scene;
  if (!(width > 0 && height > 0 && Number.isFinite(width + height))) {
    throw new Error('Invalid scene dimensions or render scale');
  }
  const images = await skiaImages(scene);
  const target = canvas ?? new Canvas(width, height, { gpu: false });
  const page = (canvas ? canvas.newPage(width, height) : paintContext(target)) as CanvasRenderingContext2D;
  const context = withRememberedSettings(page);
  sharpenLayers(context, effectPixelsPerPoint);
  paintScene(context, scene, 1, images, undefined, marksOn(context));
  return target;
}

/** A file that the canvas can't read leaves its family to the next one in line. */
function addFontFiles(family: string, files: readonly string[]): void {
  try {
    FontLibrary.use(family, files);
    fontsChanged();
  } catch (error) {
    console.warn(`[pdf] ${family} is drawn with another font: ${(error as Error).message}`);
  }
}
