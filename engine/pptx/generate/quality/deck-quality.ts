// Judges finished slides for whoever built them: text that runs out of its box, boxes and slides with little on them.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { layoutRole } from '#pptx/generate/layouts/analyze-layouts.ts';
import { readableTexts } from './readable-text.ts';
import { type LayOutText, type ShapeFault, slideFaults } from './slide-faults.ts';

export interface SlideQuality {
  /** From 0. */
  readonly index: number;
  /**
   * Faults win: a slide that is both faulty and sparse gets 'faulty', though its suggestions still
   * mention the lack of content.
   */
  readonly verdict: 'good' | 'sparse' | 'faulty';
  readonly coveragePct: number;
  readonly textShapeCount: number;
  readonly suggestions: readonly string[];
  /**
   * One entry per fault, repeats kept, in the order in which `suggestions` begins; the summary
   * counts from it.
   */
  readonly faults: readonly ShapeFault['kind'][];
}

export interface DeckQualityReport {
  readonly slides: readonly SlideQuality[];
  readonly pass: boolean;
  readonly summary: string;
}

interface Rect {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

const [columns, rows] = [32, 18];
const marginShare = 0.04;

/** How much of a slide within its margins rectangles cover, in percent. */
export function coverage(rects: readonly Rect[], width: number, height: number): number {
  // Cell numbers in a set, so overlapping rectangles don't add up. `row * columns + column` stays
  // unique because columns are clamped below 32.
  const covered = new Set<number>();
  const span = (from: number, size: number, whole: number, count: number) => {
    const margin = whole * marginShare;
    // On a slide 100 wide the margin is 4, so 50 gives (46 / 92) * 32 = 16. Positions within the
    // left margin come out negative.
    const cell = (at: number) => Math.floor(((at - margin) / (whole - 2 * margin)) * count);
    // Each end is clamped on one side only: a rectangle wholly in the left margin yields [0, -1],
    // and one in the right margin starts past the last cell, so the loops below skip both. The end
    // cell is included, even if the rectangle merely touches it.
    return [Math.max(0, cell(from)), Math.min(count - 1, cell(from + size))] as const;
  };
  for (const rect of rects) {
    const [left, right] = span(rect.left, rect.width, width, columns);
    const [top, bottom] = span(rect.top, rect.height, height, rows);
    for (let row = top; row <= bottom; row++)
      for (let column = left; column <= right; column++) covered.add(row * columns + column);
  }
  return Math.round((covered.size / (columns * rows)) * 100);
}

/** Covers and the like are to be nearly empty. */
const emptyRoles = new Set(['cover', 'section', 'closing', 'blank']);
/**
 * Compared with the rounded percentage: 67 of 576 cells round to 12 and are enough, 66 round to 11
 * and are not.
 */
const leastCoverage = 12;

const isText = ({ textContent, tableData }: SlideShape) => textContent.trim() !== '' && !tableData;

function analyzeSlide(deck: DeckModel, slide: Slide, layOut: LayOutText): SlideQuality {
  const { width, height } = deck.dimensions;
  // Shapes that come from a layer of the design, and hidden ones, count neither as coverage nor as
  // text boxes.
  const own = slide.shapes.filter(shape => !shape.sourceLayer && !shape.hidden);
  // A placeholder is as high as its layout made it; what counts is the text.
  const rects = own.map(shape =>
    isText(shape) && !shape.fill && !shape.outline
      ? { ...shape, height: Math.min(shape.height, layOut(slide, shape).height) }
      : shape,
  );
  const coveragePct = coverage(rects, width, height);
  // The edits are not applied here: each one returned means that a shape has a run with too little
  // contrast, and only its id is used.
  const unreadable = readableTexts(deck, [slide]).map(
    ({ shapeId }): ShapeFault => ({
      kind: 'unreadable',
      text: `the text of shape ${shapeId} can’t be read on its background: give it another color`,
    }),
  );
  const faults = [...slideFaults(deck, slide, layOut), ...unreadable];
  const layout = deck.layouts.find(({ id }) => id === slide.layoutId);
  const role = layoutRole(layout?.layoutType, layout?.layoutName ?? '', []);
  // A slide without shapes of its own is not called sparse, whatever its role.
  const isSparse = coveragePct < leastCoverage && !emptyRoles.has(role) && own.length > 0;
  return {
    index: slide.index,
    verdict: faults.length > 0 ? 'faulty' : isSparse ? 'sparse' : 'good',
    coveragePct,
    textShapeCount: own.filter(isText).length,
    suggestions: [
      ...faults.map(({ text }) => text),
      ...(isSparse
        ? ['there is little on this slide: say more, show a picture, or join it with another']
        : []),
    ],
    faults: faults.map(({ kind }) => kind),
  };
}

export interface QualityOptions {
  /**
   * Gives heights in points, which are compared with those of the shapes, so the deck has to be in
   * points too.
   */
  readonly layOut: LayOutText;
  /** Only these slides. */
  readonly isMeant?: (slide: Slide) => boolean;
}

export function analyzeDeckQuality(
  deck: DeckModel,
  { layOut, isMeant = () => true }: QualityOptions,
): DeckQualityReport {
  // Filtering leaves `index` as the slide has it, so feedback on a selection still names the right
  // slides.
  const slides = deck.slides.filter(isMeant).map(slide => analyzeSlide(deck, slide, layOut));
  const count = (kind: ShapeFault['kind']) =>
    slides.flatMap(({ faults }) => faults).filter(each => each === kind).length;
  // Slides that are faulty as well as sparse are left out of this number.
  const sparse = slides.filter(({ verdict }) => verdict === 'sparse').length;
  // True for an empty selection, too.
  const pass = slides.every(({ verdict }) => verdict === 'good');
  return {
    slides,
    pass,
    summary: pass
      ? `All ${slides.length} slide(s) pass: no over/under-fill, balanced coverage.`
      : `${slides.length} slide(s): ${count('overflow')} overflowing text box(es), ${count('underfilled')} underfilled, ${sparse} sparse slide(s).`,
  };
}

/** A report in words: each slide, with what to do about it. */
export function formatQualityFeedback({ summary, slides }: DeckQualityReport): string {
  // The fallback shows for good slides only, since any other verdict brings at least one
  // suggestion.
  const lines = slides.flatMap(({ index, verdict, coveragePct, textShapeCount, suggestions }) => [
    `Slide ${index + 1} [${verdict === 'good' ? 'OK' : verdict.toUpperCase()}] — coverage ${coveragePct}%, ${textShapeCount} text box(es)`,
    ...(suggestions.length > 0 ? suggestions : ['looks balanced']).map(each => `  • ${each}`),
  ]);
  return [summary, '', ...lines].join('\n');
}
