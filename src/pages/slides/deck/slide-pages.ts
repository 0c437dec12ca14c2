// The slides of a deck as what leaves it: printed pages of several kinds, and pictures.

import type { PictureSource } from '#pages/output/pictures/pages-as-pictures.ts';
import type { PageLayout, PrintedPages } from '#pages/output/printed-pages.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { region } from '#pages/shared/settings/settings.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { slideDestinations, slideHeadings } from '#viewer/context/deck-places.ts';
import { handoutPage, handoutSizes, type Paper } from '#viewer/handouts/handout-pages.ts';
import { notesPagesOfMaster } from '#viewer/handouts/master-notes.ts';
import { notesPages } from '#viewer/handouts/notes-page.ts';
import { outlinePages } from '#viewer/handouts/outline-pages.ts';
import { usualFields, withCorners } from '#viewer/handouts/page-corners.ts';
import { deckLanguage, deckStructure } from '#viewer/stage/deck-structure.ts';
import type { DeckSession } from './deck-session.ts';

/**
 * The digit is the number of slides per page. `slideLayouts` builds its ids in this form, so a
 * count of two digits wouldn't be recognized.
 */
const handout = /^handout(\d)$/;

/** What a person may print or export; the first is the usual one. */
export const slideLayouts: readonly PageLayout[] = [
  { id: 'slides', label: tr('Slides'), pages: tr('Slides') },
  { id: 'notes', label: tr('Notes pages') },
  { id: 'outline', label: tr('Outline ¦of texts') },
  ...handoutSizes.map(count => ({
    id: `handout${count}`,
    label:
      count === 1 ? tr('Handouts, 1 slide per page') : tr('Handouts, {count} slides per page', { count }),
  })),
];

/**
 * Turns the deck into pages for one layout. Handouts, outline and notes return early; whatever
 * else is asked for gives one page per slide, and just that kind carries numbers, headings,
 * structure and link destinations. Pages are painted when `page` is called for them, while the
 * counts are settled here, from the deck and the choice about hidden slides as they are at this
 * moment.
 */
export function printedSlides(session: DeckSession, layout = 'slides'): PrintedPages {
  const whole = session.deck.state();
  const deck = session.printsHidden ? whole : withoutHidden(whole);
  const count = deck.slides.length;
  // `at` counts printed pages, `index` counts slides in the whole deck. With the second of three
  // slides hidden, page 1 is the slide with index 2.
  const page = (at: number) => session.page(deck.slides[at]!.index, session.printColors);
  // For 'handout6' this is 6. Other layouts don't match, which makes it NaN, and the branch below
  // is passed over.
  const perPage = Number(handout.exec(layout)?.[1]);
  if (perPage) {
    const handoutAt = async (index: number) =>
      withCorners(
        await handoutOf(page, { count, perPage, paper: paper(deck) }, index),
        deck.handoutFields ?? usualFields,
        index + 1,
        pageMeasurer(),
      );
    // Rounded up for a last page that isn't full: 7 slides at 3 per page take 3 pages.
    return { count: Math.ceil(count / perPage), page: handoutAt };
  }
  if (layout === 'outline') {
    const pages = outlinePages(deck, paper(deck), pageMeasurer());
    return { count: pages.length, page: index => pages[index]! };
  }
  if (layout === 'notes') {
    // The notes of one slide may fill several pages, so the list has an entry per page rather than
    // per slide. Each entry keeps its paint function, which waits for the slide's scene until that
    // page is wanted.
    const pages = deck.slides.flatMap(slide => {
      const { index, notes } = slide;
      const own = notesPagesOfMaster(deck, slide, paper(deck), session.stageFor(session.printColors));
      // Pages made after the deck's notes master come first; the built-in form serves where there
      // are none.
      const paints = own ?? notesPages(deck.dimensions, notes, paper(deck), pageMeasurer());
      return paints.map(paint => ({ index, notes, paint, hasCorners: own !== undefined }));
    });
    const withNotes = async (at: number) => {
      const { index, notes, paint, hasCorners } = pages[at]!;
      // Looked up in the whole deck, because `index` is a place there. In the filtered deck it
      // would hit a later slide, or nothing.
      const { scene } = await session.ready(whole.slides[index]!, session.printColors);
      const painted = await session.withPictures(paint(scene));
      // Pages after the master are done at this point; a second set of corner fields would be laid
      // over them.
      if (hasCorners) return painted;
      return withCorners(
        painted,
        // A slide without notes has no page of its own yet; it would get what all have.
        notes ? notes.fields : (deck.handoutFields ?? usualFields),
        deck.firstSlideNum + index,
        pageMeasurer(),
      );
    };
    // Corner numbers on these pages follow the slide's place in the whole deck, so hidden slides
    // leave gaps: counting from 1, the slide with index 2 has number 3 even when it is the second
    // one printed. Handouts number their own pages instead.
    return { count: pages.length, page: withNotes };
  }
  const lang = deckLanguage(deck);
  return {
    count,
    numbers: deck.slides.map(({ index }) => index + 1),
    page,
    ...(lang && { info: { lang } }),
    headings: slideHeadings(deck),
    structure: deckStructure(deck),
    destinations: slideDestinations(deck),
  };
}

/**
 * The slides that stay keep their `index`, and `printedSlides` relies on that to find them again
 * in the whole deck.
 */
const withoutHidden = (deck: DeckModel): DeckModel => ({
  ...deck,
  slides: deck.slides.filter(({ hidden }) => !hidden),
});

interface Handout {
  /** Of slides. */
  readonly count: number;
  /**
   * At least 1, since the first slide of a page is found by multiplying with it.
   */
  readonly perPage: number;
  readonly paper: Paper;
}

/**
 * Paints the slides of one handout page side by side and puts them together in deck order. With 7
 * slides at 3 per page, the page at index 2 begins with slide 6 and asks for min(3, 7 - 6) = 1
 * slide, so it never reaches past the end.
 */
async function handoutOf(
  page: (index: number) => Promise<Scene>,
  { count, perPage, paper }: Handout,
  index: number,
): Promise<Scene> {
  const first = index * perPage;
  const slides = Array.from({ length: Math.min(perPage, count - first) }, (_, place) => page(first + place));
  return handoutPage(await Promise.all(slides), perPage, paper);
}

/** Letter where people use it, A4 everywhere else. */
function paper({ notesSize }: DeckModel): Paper {
  // `maximize` adds the likely country where the locale names none: 'en' becomes 'en-Latn-US' and
  // so gets Letter.
  const country = new Intl.Locale(region()).maximize().region ?? '';
  const [width, height] = ['US', 'CA', 'MX', 'PH', 'CL', 'CO'].includes(country)
    ? [612, 792]
    : [595.3, 841.9];
  // Notes pages that are wider than high turn the sheet on its side. Without a notes size it
  // stands upright.
  const isLying = notesSize && notesSize.width > notesSize.height;
  return isLying ? { width: height, height: width } : { width, height };
}

/** As many points across as a large screen has pixels. */
const pictureWidth = 1920;

/** What saves slides as pictures. */
export const slidePictures = (
  session: DeckSession,
  view: Pick<PictureSource, 'document' | 'current' | 'host'>,
): PictureSource => ({
  ...view,
  // Read from the session at each call, so edits made in the meantime are seen. Hidden slides are
  // included, whatever was chosen for printing, and indexes are those of the whole deck.
  pages: () => session.deck.state().slides,
  paint: index => slidePicture(session, index),
  scene: index => session.page(index),
});

/** Painted on white. */
async function slidePicture(session: DeckSession, index: number): Promise<OffscreenCanvas> {
  const slide = session.deck.state().slides[index];
  // The index counts from 0, the message from 1.
  if (!slide) throw new RangeError(`The presentation has no slide ${index + 1}`);
  const ready = await session.ready(slide);
  // Pixels per unit of the slide. One that is 960 wide and 540 high gets 1920 / 960 = 2, and a
  // canvas of 1920 by 1080. The height is kept at 1 or more, so that a very flat slide still has a
  // picture.
  const pixels = pictureWidth / ready.drawn.width;
  const canvas = new OffscreenCanvas(pictureWidth, Math.max(1, Math.round(ready.drawn.height * pixels)));
  ready.paint(canvas.getContext('2d')!, pixels);
  return canvas;
}
