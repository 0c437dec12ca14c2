// Puts the slides of a deck in another order.
import type { PptxBuilder } from './pptx-builder.ts';
import { type SlideEntry, slideEntries, withSlideOrder } from './slide-list.ts';

/**
 * Moves slides, named by their parts, to a position counted in the deck without them. They keep their order among
 * themselves and join the section of the slide before them. Fails for a part that is no slide of the deck.
 */
export function moveSlides(builder: PptxBuilder, paths: readonly string[], to: number): void {
  const slides = builder.getSlides();
  const wanted = new Set(paths);
  const moving = slides.filter(slide => wanted.has(slide.path));
  if (moving.length !== wanted.size) throw new Error('A slide to be moved is not in the presentation');
  const staying = slides.filter(slide => !wanted.has(slide.path));
  const at = Math.min(Math.max(to, 0), staying.length);
  setOrder(builder, [...staying.slice(0, at), ...moving, ...staying.slice(at)], moving);
}

/**
 * Puts the slides in this order of their present positions, which names each of them once. They stay in their sections as
 * far as that allows.
 */
export function reorderSlides(builder: PptxBuilder, order: readonly number[]): void {
  const slides = builder.getSlides();
  setOrder(
    builder,
    order.map(position => slides[position]!),
  );
}

function setOrder(
  builder: PptxBuilder,
  order: readonly SlideEntry[],
  moving: readonly SlideEntry[] = [],
): void {
  const listed = new Set(order.map(slide => slide.relationshipId));
  // Entries whose slide is missing keep their place at the end: nobody asked to drop them.
  const others = slideEntries(builder.getPresentationXml()).filter(each => !listed.has(each.relationshipId));
  const moved = new Set(moving.map(slide => slide.id));
  builder.setPresentationXml(withSlideOrder(builder.getPresentationXml(), [...order, ...others], moved));
}
