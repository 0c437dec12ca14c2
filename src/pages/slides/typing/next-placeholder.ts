// From one placeholder to the next, so that a slide is written without the mouse.
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { isEmptyPlaceholder } from '#viewer/shapes/visible-shape.ts';

const aroundText = ['DATE', 'FOOTER', 'HEADER', 'SLIDE_NUMBER'];

const holdersOn = ({ slide }: SlidesView) =>
  slide?.shapes.filter(
    ({ isPlaceholder, textEditable, placeholderType = '' }) =>
      isPlaceholder && textEditable && !aroundText.includes(placeholderType),
  ) ?? [];

/** Opens the placeholder behind this one, or the first; behind the last one begins a new slide. */
export function openNextPlaceholder(view: SlidesView, shape?: SlideShape): void {
  const holders = holdersOn(view);
  const next = holders[shape ? holders.indexOf(shape) + 1 : 0];
  if (next) view.openText({ shape: next });
  else view.run('slide.new');
}

/** Whoever types on a new slide without choosing anything writes its title. */
export const waitingPlaceholder = (view: SlidesView): SlideShape | undefined =>
  holdersOn(view).find(isEmptyPlaceholder);
