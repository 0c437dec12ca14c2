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

/** Nothing for links that only a slide show can follow. */
export function printedLink(link: SlideLink | undefined, slideIndex: number): PrintedLink | undefined {
  if (link?.kind === 'url') return { uri: link.url };
  if (link?.kind === 'slide') return { anchor: anchorOf(link.slideIndex) };
  if (link?.kind !== 'jump') return undefined;
  const steps = { nextslide: slideIndex + 1, previousslide: slideIndex - 1, firstslide: 0 };
  const target = link.jump in steps ? steps[link.jump as keyof typeof steps] : undefined;
  return target === undefined || target < 0 ? undefined : { anchor: anchorOf(target) };
}

/** The top of every slide, for links within the deck. */
export const slideDestinations = ({ slides }: DeckModel): (readonly [string, number, number])[] =>
  slides.map(({ index }) => [anchorOf(index), index, 0]);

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
