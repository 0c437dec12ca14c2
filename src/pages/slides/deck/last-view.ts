// A presentation opens as it was last looked at: as a slide of that size, or with all slides beside each other. A save keeps
// that without being an edit.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckModel, Scale } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

const sorter = 'sldSorterView';

/** Without a size of its own the slide fills the window. */
export function takeUpLastView(view: SlideEditor): void {
  const { lastView, normalView, sorterScale } = view.deck;
  const slide = zoomOf(normalView?.slideScale);
  if (slide) view.setZoom(slide);
  if (lastView !== sorter) return;
  view.showSorter(true);
  view.setZoom(zoomOf(sorterScale) ?? 1);
}

/** How the presentation is looked at now; nothing where `opened` tells the same. */
export function lastViewOf(
  { showsSorter, sorterZoom, surface }: SlideEditor,
  opened: DeckModel,
): readonly DeckOperation[] {
  const lastView = showsSorter ? sorter : 'sldView';
  const isSameView = (opened.lastView === sorter) === showsSorter;
  const isSameSize = isSameZoom(surface.fits ? undefined : surface.zoom, opened.normalView?.slideScale);
  const isSameSorter = !showsSorter || isSameZoom(sorterZoom, opened.sorterScale ?? { n: 1, d: 1 });
  if (isSameSize && isSameView && isSameSorter) return [];
  return [
    {
      type: 'presentation.viewState',
      slideIndex: 0,
      ...(!isSameView && { lastView }),
      ...(!isSameSize && { slideScale: surface.fits ? 'fit' : scaleOf(surface.zoom) }),
      ...(!isSameSorter && { sorterScale: scaleOf(sorterZoom) }),
    },
  ];
}

const scaleOf = (zoom: number): Scale => ({ n: Math.round(zoom * 100), d: 100 });

const zoomOf = (scale: Scale | undefined): number | undefined =>
  scale && scale.n > 0 ? scale.n / scale.d : undefined;

function isSameZoom(zoom: number | undefined, stored: Scale | undefined): boolean {
  if (zoom === undefined || !stored) return zoom === undefined && !stored;
  return Math.abs(stored.n / stored.d - Math.round(zoom * 100) / 100) < 0.005;
}
