// Places in a deck as a PDF names them: where links lead, and the titles that become bookmarks.

import type { SlideLink } from '#drawing/model/links.ts';
import type { Heading } from '#painting/pdf/outline.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { PrintedLink, SceneSource } from '#types/scene.ts';

const anchorOf = (slideIndex: number): string => `slide-${slideIndex + 1}`;

/** The place of a shape in scenes, by which it is found again. */
export function sourceOf(partPath: string, shape: Pick<SlideShape, 'id'>): SceneSource {
  const objectId = `${partPath}#drawing:${shape.id}`;
  return { part: partPath, address: objectId, objectId };
}

/** The place of a cell within its table. */
export const cellAddress = (table: string, row: number, column: number): string =>
  `${table}/c${row}-${column}`;

/** Which slides come before and behind a slide depends on those that are printed. */
const jumpAnchors = (slideIndex: number) => ({
  nextslide: `behind-${anchorOf(slideIndex)}`,
  previousslide: `before-${anchorOf(slideIndex)}`,
  firstslide: 'first-slide',
  lastslide: 'last-slide',
});

/** Nothing for links that only a slide show can follow. */
export function printedLink(link: SlideLink | undefined, slideIndex: number): PrintedLink | undefined {
  if (link?.kind === 'url') return { uri: link.url };
  if (link?.kind === 'slide') return { anchor: anchorOf(link.slideIndex) };
  if (link?.kind !== 'jump') return undefined;
  const anchors: Partial<Record<typeof link.jump, string>> = jumpAnchors(slideIndex);
  const anchor = anchors[link.jump];
  return anchor === undefined ? undefined : { anchor };
}

/** Where links within the deck lead: to the top of the slides that are printed. */
export function slideDestinations({
  slides,
}: Pick<DeckModel, 'slides'>): (readonly [string, number, number])[] {
  const last = slides.length - 1;
  const places = slides.flatMap(({ index }, page): (readonly [string, number])[] => {
    const { nextslide, previousslide } = jumpAnchors(index);
    return [
      [anchorOf(index), page],
      [nextslide, page + 1],
      [previousslide, page - 1],
    ];
  });
  const { firstslide, lastslide } = jumpAnchors(0);
  return [...places, [firstslide, 0] as const, [lastslide, last] as const].flatMap(([anchor, page]) =>
    slides[page] ? [[anchor, page, 0] as const] : [],
  );
}

const titles = ['TITLE', 'CENTER_TITLE'];

export const isTitle = ({ placeholderType = '' }: SlideShape): boolean => titles.includes(placeholderType);

const titleOf = (slide: Slide): SlideShape | undefined =>
  slide.shapes.find(shape => isTitle(shape) && shape.textContent.trim() !== '');

/** In one line; empty where the slide has no title. */
export const titleTextOf = (slide: Slide): string =>
  titleOf(slide)?.textContent.replace(/\s+/g, ' ').trim() ?? '';

/** The titles of the slides, in their order. */
export function slideHeadings({ slides }: DeckModel): Heading[] {
  return slides.flatMap(slide => {
    const title = titleOf(slide);
    if (!title) return [];
    return [{ address: sourceOf(slide.partPath, title).address!, text: titleTextOf(slide), level: 1 }];
  });
}
