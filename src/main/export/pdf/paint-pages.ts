// Paints laid-out pages as a PDF canvas does: text stays text, and pictures are kept as they are.
import { Canvas } from 'skia-canvas';
import { withRememberedSettings } from '#main/canvas/remembered-settings.ts';
import { addFontFiles, paintContext, readySkia, skiaImages } from '#main/canvas/skia.ts';
import { sharpenLayers } from '#painting/painter/layers.ts';
import { type PaintMarks, paintScene } from '#painting/painter/paint-scene.ts';
import { CutOffText } from '#painting/pdf/cut-off-text.ts';
import { type PageLink, scenePdfLinks } from '#painting/pdf/links.ts';
import { CanvasPdfMerger } from '#painting/pdf/pdf-merger.ts';
import type { PageMarks } from '#painting/pdf/tags/marked-content.ts';
import type { PdfStructure } from '#painting/pdf/tags/structure.ts';
import { type FoundParts, PdfTagger } from '#painting/pdf/tags/tagger.ts';
import { hasComposedLetters } from '#painting/pdf/whole-letters.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Scene } from '#types/scene.ts';

/** The pages of one export, read one by one. */
export interface PageSource {
  readonly count: number;
  page(index: number): Scene | Promise<Scene>;
}

export interface PagePainting {
  /** Makes the file one that can be read aloud in its order. */
  readonly structure?: PdfStructure;
  /** Files to draw a family with, beyond those that the machine has. */
  readonly fonts?: readonly (readonly [family: string, files: readonly string[]])[];
  readonly onPage?: () => void;
  /** Asked before each page. */
  readonly isCancelled?: () => boolean;
}

export interface PaintedPage {
  readonly links: readonly PageLink[];
  /** The codes of these letters are the same in the whole document. */
  readonly hasComposedLetters?: boolean;
  /** What the page has of the document's structure. */
  readonly found?: FoundParts;
}

/** Pages that follow each other, in a file of their own without links and structure. */
export interface PaintedPages {
  readonly file: Uint8Array;
  readonly pages: readonly PaintedPage[];
}

/** Shadows, glows and faded edges become pictures; they are made as fine as a good printer prints. */
const effectPixelsPerPoint = 300 / 72;

const untagged: PaintMarks = { begins: () => false, begin() {} };

export class PdfPagePainter {
  readonly #source: PageSource;
  readonly #options: PagePainting;
  readonly #tagger: PdfTagger | undefined;
  readonly #families = new Set<string>();

  constructor(source: PageSource, options: PagePainting) {
    readySkia();
    this.addFonts(options.fonts ?? []);
    this.#source = source;
    this.#options = options;
    this.#tagger = options.structure && new PdfTagger(options.structure);
  }

  addFonts(fonts: NonNullable<PagePainting['fonts']>): void {
    for (const [family, files] of fonts) {
      if (this.#families.has(family)) continue;
      this.#families.add(family);
      addFontFiles(family, files);
    }
  }

  /** Paints the pages from `first` to before `end`; writing them goes on behind it. Throws when cancelled. */
  async paint(first: number, end: number): Promise<{ readonly written: Promise<PaintedPages> }> {
    const { onPage, isCancelled } = this.#options;
    const pages: PaintedPage[] = [];
    const painted: (() => PageMarks)[] = [];
    let canvas: Canvas | undefined;
    for (let index = first; index < end; index++) {
      if (isCancelled?.()) throw new Error('The export was cancelled.');
      const scene = await this.#source.page(index);
      const links = scenePdfLinks(scene);
      canvas = await paintPage(canvas, scene, context => {
        const tagged = this.#tagger?.find(scene, context, links);
        const hasComposed = scene.primitives.some(
          item => item.kind === 'text' && hasComposedLetters(item.text),
        );
        let hasCutOffText = false;
        painted.push(() => ({ hasCutOffText, ...(tagged && { tags: tagged.tags() }) }));
        const cutOff = new CutOffText(context);
        pages.push({
          links,
          ...(hasComposed && { hasComposedLetters: true }),
          ...(tagged && { found: tagged.found }),
        });
        return {
          ...(tagged ?? untagged),
          beside(place, side, unclip) {
            if (cutOff.paint(scene.primitives[place]!, side, unclip)) hasCutOffText = true;
          },
        };
      });
      onPage?.();
    }
    const written = canvas!.toBuffer('pdf').then(file => {
      canvas!.dispose();
      const merger = new CanvasPdfMerger();
      merger.add(
        file,
        [],
        painted.map(marks => marks()),
      );
      return { file: merger.finish(), pages };
    });
    return { written };
  }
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
