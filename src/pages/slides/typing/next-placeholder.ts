// From one placeholder to the next, so that a slide is written without the mouse.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { isTitle } from '#viewer/context/deck-places.ts';
import { isEmptyPlaceholder } from '#viewer/placeholders/visible-shape.ts';

const aroundText = ['DATE', 'FOOTER', 'HEADER', 'SLIDE_NUMBER'];

/** The title comes first, though many layouts draw it last. */
const holdersOn = ({ slide }: Pick<SlideEditor, 'slide'>) =>
  (slide?.shapes ?? [])
    .filter(
      ({ isPlaceholder, textEditable, placeholderType = '' }) =>
        isPlaceholder && textEditable && !aroundText.includes(placeholderType),
    )
    .sort((one, other) => Number(isTitle(other)) - Number(isTitle(one)));

/** Opens the placeholder behind this one, or the first; behind the last one begins a new slide. */
export function openNextPlaceholder(view: SlideEditor, shape?: SlideShape): void {
  const holders = holdersOn(view);
  const next = holders[shape ? holders.indexOf(shape) + 1 : 0];
  if (next) view.openText({ shape: next });
  else view.run('slide.new');
}

/** Whoever types on a new slide without choosing anything writes its title. */
export const waitingPlaceholder = (view: Pick<SlideEditor, 'slide'>): SlideShape | undefined =>
  holdersOn(view).find(isEmptyPlaceholder);
