// Copies, deletes and moves whole slides.
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { joinSection, sectionAt } from './deck-sections.ts';

/**
 * Puts copies of the chosen slides before the one at `first`; usually they follow the last of them. They join the section
 * at `section`, or that of the slide before them.
 */
export async function duplicateSlides(
  view: SlideRooms,
  first = Math.max(...view.slideSelection) + 1,
  section?: number,
): Promise<void> {
  const chosen = view.slideSelection;
  const operations = chosen.map((slide, copy): DeckOperation => {
    // Copies that are there already have moved what is behind them.
    const slideIndex = slide < first ? slide : slide + copy;
    return { type: 'deck.duplicateSlide', slideIndex, insertIndex: first + copy };
  });
  const division = section === undefined ? [] : joinSection(view.deck, [], chosen.length, section);
  const edited = view.edit([...operations, ...division]);
  view.selectSlides(
    chosen.map((_, copy) => first + copy),
    first,
  );
  await view.keepKeysFor(edited);
}

export async function deleteSlides(
  view: SlideRooms,
  gone = view.slideSelection,
  name = tr('Delete Slide'),
): Promise<void> {
  if (view.count === 0) return;
  const edited = view.edit([{ type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: gone }], {
    name,
  });
  view.showSlide(Math.min(...gone));
  await edited;
}

/**
 * Puts slides before the one at `to`, counted as they stand now. They join the section at `section`, or that of the slide
 * before them.
 */
export async function moveSlides(
  view: SlideRooms,
  moved: readonly number[],
  to: number,
  section?: number,
): Promise<void> {
  const all = view.deck.slides.map(({ index }) => index);
  const rest = all.filter(index => !moved.includes(index));
  const at = rest.filter(index => index < to).length;
  const order = [...rest.slice(0, at), ...moved, ...rest.slice(at)];
  const joined = section ?? sectionAt(view.deck, rest[at - 1] ?? 0);
  const division = joinSection(view.deck, moved, moved.length, joined);
  const isInOrder = order.every((index, place) => index === place);
  if (isInOrder && division.length === 0) return;
  const reorder: DeckOperation = { type: 'deck.reorderSlides', slideIndex: 0, order };
  const edited = view.edit([...(isInOrder ? [] : [reorder]), ...division], { name: tr('Move Slide') });
  view.selectSlides(
    moved.map((_, place) => at + place),
    at,
  );
  await edited;
}
