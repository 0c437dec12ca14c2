// What the window adds to the footers of slides: those of new ones, and a word where layouts have no place for them.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import {
  type Footers,
  footerEditsFor,
  footersOf,
  hasFooters,
  layoutsWithoutFooters,
} from '#pptx/edit/slides/footers.ts';
import { tr } from '#types/tr.ts';

/** What a new slide on a layout takes over from the others: the date, number and text at their edge. */
export function footersOfNewSlide(
  { deck, slide: front }: Pick<SlideEditor, 'deck' | 'slide'>,
  index: number,
  layoutPath: string | undefined,
): readonly DeckOperation[] {
  const layoutOf = ({ layoutId }: Slide) => deck.layouts.find(({ id }) => id === layoutId);
  const isTitle = front && layoutOf(front)?.layoutType === 'title';
  // Title slides often go without.
  const model = front && !isTitle ? front : (deck.slides.find(hasFooters) ?? front);
  const layout = deck.layouts.find(({ partPath }) => partPath === layoutPath);
  return model && layout ? footerEditsFor({ ...model, index, shapes: [] }, layout, footersOf(model)) : [];
}

/** Tells which layouts of these slides have no place for all of it. */
export function tellLackingLayouts(
  { deck, host }: SlideEditor,
  slides: readonly number[],
  footers: Footers,
): void {
  const lacking = layoutsWithoutFooters(deck, slides, footers);
  if (lacking.length === 0) return;
  const layouts = lacking.map(({ layoutName }) => layoutName).join(', ');
  host.notify(tr('These layouts have no place for all of it: {layouts}', { layouts }));
}
