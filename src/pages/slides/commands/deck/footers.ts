// What the window says where layouts have no place for footers.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { type Footers, layoutsWithoutFooters } from '#pptx/edit/slides/footers.ts';
import { tr } from '#types/tr.ts';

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
