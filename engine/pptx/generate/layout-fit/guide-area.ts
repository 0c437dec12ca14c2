// Which area the guides of a slide leave to its content: the outermost ones are its margins.
import type { DeckGuide } from '#pptx/deck-model/guides.ts';
import type { Bounds } from './bounds.ts';

/** Guides that lie closer together, in shares of the slide, mark something within its content. */
const smallestShare = 0.5;

function between(
  guides: readonly DeckGuide[],
  axis: DeckGuide['orientation'],
  length: number,
): readonly [from: number, to: number] {
  const places = guides.filter(({ orientation }) => orientation === axis).map(({ position }) => position);
  const [from, to] = [Math.max(0, Math.min(...places)), Math.min(length, Math.max(...places))];
  return places.length > 1 && to - from >= smallestShare * length ? [from, to] : [0, length];
}

/** The part of an area that lies within the margins, in points; the area itself where they leave nothing of it. */
export function withinGuides(
  area: Bounds,
  guides: readonly DeckGuide[],
  slide: Pick<Bounds, 'width' | 'height'>,
): Bounds {
  const [fromX, toX] = between(guides, 'vertical', slide.width);
  const [fromY, toY] = between(guides, 'horizontal', slide.height);
  const [left, top] = [Math.max(area.left, fromX), Math.max(area.top, fromY)];
  const width = Math.min(area.left + area.width, toX) - left;
  const height = Math.min(area.top + area.height, toY) - top;
  return width > 0 && height > 0 ? { left, top, width, height } : area;
}
