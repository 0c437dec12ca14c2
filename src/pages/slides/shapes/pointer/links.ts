// Links on slides, of whole shapes and of their text: finding them under the pointer, and following them.
import type { SlideLink } from '#drawing/model/links.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { openAddress } from '#pages/shared/links/open-address.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drawnFrame } from '#pages/slides/shapes/drawn-height.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { linesOf } from '#pages/slides/typing/text-target.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';
import { distanceTo } from './hit.ts';
import { cellAt, textPlaceAt } from './text-under-pointer.ts';

type Shown = Pick<SlideRooms, 'session'>;

/** Programs and macros that files name are never run. */
const followed: readonly SlideLink['kind'][] = ['url', 'slide', 'jump', 'customShow'];

/** What follows a link: a click, or the pointer alone. */
export type LinkScope = 'click' | 'hover';
export const linkKeys = { click: 'hyperlink', hover: 'hoverHyperlink' } as const;

/** From where to where the link reaches that a place in a paragraph lies in. */
export function linkAround(
  { runs }: SlideTextLine,
  offset: number,
  key: (typeof linkKeys)[LinkScope],
): { readonly start: number; readonly end: number } | undefined {
  let found: { start: number; end: number; link: string } | undefined;
  let at = 0;
  for (const run of runs) {
    const [start, end] = [at, (at += run.text.length)];
    const link = run[key] && JSON.stringify(run[key]);
    if (found && link === found.link) found.end = end;
    else if (found && found.end >= offset) return found;
    else found = link === undefined || start > offset ? undefined : { start, end, link };
  }
  return found && found.end >= offset ? found : undefined;
}

/** The topmost link at a point of the slide; that of a text goes before that of its shape. */
export function linkAt(
  view: Shown,
  slide: Slide,
  point: Point,
  scope: LinkScope = 'click',
): SlideLink | undefined {
  const key = linkKeys[scope];
  for (const shape of slide.shapes.toReversed()) {
    if (distanceTo(drawnFrame(view.session, slide, shape), point) > 0) continue;
    const link = textLinkAt(view, slide, shape, point, key) ?? shape[key];
    if (link && followed.includes(link.kind)) return link;
  }
  return undefined;
}

function textLinkAt(
  view: Shown,
  slide: Slide,
  shape: SlideShape,
  point: Point,
  key: (typeof linkKeys)[LinkScope],
): SlideLink | undefined {
  const cell = cellAt(view, slide, shape, point);
  const lines = linesOf({ shape, cell });
  if (!lines.some(({ runs }) => runs.some(run => key in run))) return undefined;
  const place = textPlaceAt(view, slide, { shape, cell }, point);
  const run = place?.isInside && place.run !== undefined && lines[place.paragraph]?.runs[place.run];
  return run ? run[key] : undefined;
}

/** Goes where a link leads while the presentation is edited. */
export function followLink(view: SlideRooms, link: SlideLink): void {
  if (link.kind === 'url') openAddress(link.url, view.host);
  else {
    const slide = linkedSlide(view, link);
    if (slide === undefined) view.host.notify(tr('This link leads somewhere only in a slide show.'));
    else view.showSlide(slide);
  }
}

function linkedSlide({ current, count }: SlideRooms, link: SlideLink): number | undefined {
  if (link.kind === 'slide') return link.slideIndex;
  if (link.kind !== 'jump') return undefined;
  const jumps: Partial<Record<typeof link.jump, number>> = {
    nextslide: current + 1,
    previousslide: current - 1,
    firstslide: 0,
    lastslide: count - 1,
  };
  return jumps[link.jump];
}
