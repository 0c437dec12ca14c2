// The slides of a deck as what leaves it: printed pages with their places, and pictures.
import type { PictureSource } from '#pages/output/pictures/pages-as-pictures.ts';
import type { PrintedPages } from '#pages/output/printed-pages.ts';
import { slideDestinations, slideHeadings } from '#viewer/stage/deck-places.ts';
import type { DeckSession } from './deck-session.ts';

/** As many points across as a large screen has pixels. */
const pictureWidth = 1920;

export function printedSlides(session: DeckSession): PrintedPages {
  const deck = session.deck.state();
  return {
    count: deck.slides.length,
    page: index => session.page(index),
    headings: slideHeadings(deck),
    destinations: slideDestinations(deck),
  };
}

/** What saves slides as pictures. */
export const slidePictures = (
  session: DeckSession,
  view: Pick<PictureSource, 'document' | 'current' | 'host'>,
): PictureSource => ({
  ...view,
  count: () => session.deck.state().slides.length,
  paint: index => slidePicture(session, index),
  scene: index => session.page(index),
});

/** Painted on white. */
async function slidePicture(session: DeckSession, index: number): Promise<OffscreenCanvas> {
  const slide = session.deck.state().slides[index];
  if (!slide) throw new RangeError(`The presentation has no slide ${index + 1}`);
  const ready = await session.ready(slide);
  const pixels = pictureWidth / ready.drawn.width;
  const canvas = new OffscreenCanvas(pictureWidth, Math.max(1, Math.round(ready.drawn.height * pixels)));
  ready.paint(canvas.getContext('2d')!, pixels);
  return canvas;
}
