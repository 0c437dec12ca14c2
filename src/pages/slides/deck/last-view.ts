// A presentation opens as it was last looked at: as a slide of that size, or with all slides beside each other. A save keeps
// that without being an edit.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

const sorter = 'sldSorterView';

/** Without a size of its own the slide fills the window. */
export function takeUpLastView(view: SlideEditor): void {
  const { lastView, normalView } = view.deck;
  const { n, d } = normalView?.slideScale ?? { n: 0, d: 1 };
  if (n > 0) view.setZoom(n / d);
  if (lastView === sorter) view.showSorter(true);
}

/** How the presentation is looked at now; nothing where `opened` tells the same. */
export function lastViewOf(
  { showsSorter, surface }: SlideEditor,
  opened: DeckModel,
): readonly DeckOperation[] {
  const lastView = showsSorter ? sorter : 'sldView';
  const slideScale = surface.fits ? 'fit' : { n: Math.round(surface.zoom * 100), d: 100 };
  const { slideScale: before } = opened.normalView ?? {};
  const isSameSize = before
    ? slideScale !== 'fit' && Math.abs(before.n / before.d - slideScale.n / slideScale.d) < 0.005
    : slideScale === 'fit';
  const isSameView = (opened.lastView === sorter) === showsSorter;
  if (isSameSize && isSameView) return [];
  return [
    {
      type: 'presentation.viewState',
      slideIndex: 0,
      ...(!isSameView && { lastView }),
      ...(!isSameSize && { slideScale }),
    },
  ];
}
