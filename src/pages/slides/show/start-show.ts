// Begins a slide show from the editor, which has the slide shown last in front afterwards.
import { openAddress } from '#pages/shared/open-address.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { type ShowOptions, SlideShow } from './slide-show.ts';

/** Shows the slides on the whole screen, from this one on. */
export function startShow(view: SlidesView, from: number, options: ShowOptions = {}): void {
  if (view.count === 0) return;
  view.input.finish();
  const handlers = {
    ended: (slide: number) => {
      view.showSlide(slide);
      view.focus();
    },
    opens: (address: string) => openAddress(address, view.host),
    failed: (error: unknown) => void view.host.showError(error),
  };
  new SlideShow(view.session, from, handlers, options);
}
