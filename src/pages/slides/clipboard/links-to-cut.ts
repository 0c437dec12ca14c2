// Slides that were cut and pasted have only moved: links that led to them lead there again.
import type { SlideLink } from '#drawing/model/links.ts';
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { linkKeys } from '#pages/slides/shapes/pointer/links.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { formatCharacters } from '#pptx/edit/text/runs/line-runs.ts';

/**
 * Compares the deck from before a cut with the one after the paste and works out the edits that
 * restore slide links. Slides are matched by part path and shapes by id, so a shape without a
 * counterpart yields nothing. Links of a whole shape and links on its text become separate edits,
 * and these are returned, not applied.
 */
export interface CutSlides {
  /** The deck that still had them. */
  readonly deck: DeckModel;
  /**
   * Indexes in `deck`, in the order in which the slides stand after the paste: with [2, 5] and
   * `at` 7, a link to 5 becomes one to 8.
   */
  readonly slides: readonly number[];
}

type Renewed = (link: SlideLink | undefined) => SlideLink | undefined;

const scopes = ['click', 'hover'] as const;

/** Sets the links again that went with the slides, now that these begin at `at`. What got another link keeps that. */
export function linksToCut({ deck, slides }: CutSlides, after: DeckModel, at: number): DeckOperation[] {
  const renewed: Renewed = link => {
    const place = link?.kind === 'slide' ? slides.indexOf(link.slideIndex) : -1;
    return place < 0 ? undefined : ({ ...link, slideIndex: at + place } as SlideLink);
  };
  return deck.slides.flatMap(({ partPath, shapes }) => {
    const slide = after.slides.find(each => each.partPath === partPath);
    return shapes.flatMap(before => {
      const shape = slide?.shapes.find(({ id }) => id === before.id);
      return slide && shape ? linksOfShape(slide.index, before, shape, renewed) : [];
    });
  });
}

function linksOfShape(
  slideIndex: number,
  before: SlideShape,
  shape: SlideShape,
  renewed: Renewed,
): DeckOperation[] {
  const shapeId = String(shape.id);
  const links = scopes.flatMap((scope): DeckOperation[] => {
    const link = shape[linkKeys[scope]] ? undefined : renewed(before[linkKeys[scope]]);
    return link ? [{ type: 'shape.hyperlink', slideIndex, shapeId, scope, link }] : [];
  });
  const { textLines = [] } = shape;
  // Offsets are counted in the old text, so on a changed one they would link the wrong letters.
  if (shape.textContent !== before.textContent) return links;
  const lines = linkedLines(textLines, before.textLines ?? [], renewed);
  // `linkedLines` hands back the very same array when it linked nothing, so identity tells whether
  // an edit is needed.
  return lines === textLines ? links : [...links, { type: 'shape.textLines', slideIndex, shapeId, lines }];
}

function linkedLines(
  lines: readonly SlideTextLine[],
  before: readonly SlideTextLine[],
  renewed: Renewed,
): readonly SlideTextLine[] {
  let linked = lines;
  for (const [paragraph, { runs }] of before.entries()) {
    let offset = 0;
    for (const run of runs) {
      const start = { paragraph, offset };
      // Moves `offset` on as well: runs 'ab' and 'cde' span 0 to 2 and 2 to 5.
      const end = { paragraph, offset: (offset += run.text.length) };
      for (const key of Object.values(linkKeys)) {
        const link = renewed(run[key]);
        const keep = (look: object) => ({ [key]: (look as Partial<SlideTextRun>)[key] ?? link });
        if (link) linked = formatCharacters(linked, { start, end }, keep);
      }
    }
  }
  return linked;
}
