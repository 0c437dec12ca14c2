// Where somebody works in a presentation, found again when it was read anew: others may have changed it anywhere.
import { followOffset, followParagraph } from '#pages/shared/editor/follow-text.ts';
import { nothing, type SlideSelection, settledSelection } from '#pages/slides/shapes/selection.ts';
import { shapeById } from '#pages/slides/shapes/shape-tree.ts';
import type { TextPlace } from '#pages/slides/typing/text-range.ts';
import { linesOf } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

export interface DeckPlace {
  readonly slide: number;
  readonly selection: SlideSelection;
}

/** Slides are known by their parts, since others may have come or gone before them. */
export const slideAgain = ({ slides }: DeckModel, old: Slide | undefined): Slide | undefined =>
  slides.find(({ partPath }) => partPath === old?.partPath);

/**
 * `old` is the slide's record from before the deck was read anew; its part path finds the slide,
 * so one that moved from index 2 to 3 answers 3.
 */
export function placeAgain(
  deck: DeckModel,
  old: Slide | undefined,
  { slide: index, selection }: DeckPlace,
): DeckPlace {
  const slide = slideAgain(deck, old);
  if (!slide) return { slide: index, selection: nothing };
  const shapes = selection.shapes.filter(id => shapeById(slide, id));
  if (shapes.length === 0) return { slide: slide.index, selection: nothing };
  // `old` must exist here, since without its part path no slide would have matched.
  const text = selection.text && textAgain(slide, old!, selection);
  // The old text range is taken out first, or the spread would bring it back where `textAgain`
  // found none.
  const { text: _, ...others } = selection;
  const settled = settledSelection(slide, { ...others, shapes, ...(text && { text }) });
  return { slide: slide.index, selection: settled };
}

/**
 * Follows the range in the first shape of the old selection, even if others remain; when that
 * shape or its lines are missing on either side, the range is dropped.
 */
function textAgain(slide: Slide, old: Slide, selection: SlideSelection): SlideSelection['text'] {
  const { text, cell } = selection;
  const [before, after] = [old, slide].map(each => {
    const shape = shapeById(each, selection.shapes[0]!);
    return shape ? linesOf({ shape, ...(cell && { cell }) }).map(line => line.text) : [];
  });
  if (!text || !before?.length || !after?.length) return undefined;
  // Paragraph first, then offset: the offset is followed between the old paragraph's text and that
  // of its new counterpart, with a missing one counting as empty.
  const follow = ({ paragraph, offset }: TextPlace): TextPlace => {
    const now = followParagraph(before, after, paragraph);
    return { paragraph: now, offset: followOffset(before[paragraph] ?? '', after[now] ?? '', offset) };
  };
  return { anchor: follow(text.anchor), focus: follow(text.focus) };
}
