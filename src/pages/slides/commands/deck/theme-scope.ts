// Which slides a choice on the Design tab is for.
import type { Fill } from '#drawing/model/paint.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';

/** `design` is another theme, `variant` one of the theme in front, `look` colors or fonts. */
export type ThemeChoice = 'design' | 'variant' | 'look';

type Chosen = Pick<SlideEditor, 'deck' | 'slide' | 'slideSelection'>;

export const allSlides = ({ deck }: Pick<Chosen, 'deck'>): readonly number[] =>
  deck.slides.map(({ index }) => index);

/** Several chosen slides take it for themselves. Else only another theme changes slides of other masters. */
export function slidesFor(view: Chosen, choice: ThemeChoice): readonly number[] {
  const { slideSelection } = view;
  const isSeveral = slideSelection.length > 1;
  if (choice === 'variant') {
    const alike = slidesAlike(view);
    return isSeveral ? alike.filter(index => slideSelection.includes(index)) : alike;
  }
  if (isSeveral) return slideSelection;
  return choice === 'design' ? allSlides(view) : slidesAlike(view);
}

/** Whether a slide's master, or a layout on it, has a background that no theme changes, such as a photo. */
export function hasFixedGround(deck: DeckModel, slide: Slide): boolean {
  const { master } = surroundingsOf(deck, slide);
  const layouts = deck.layouts.filter(({ masterId }) => masterId === master?.id);
  return [master, ...layouts].some(each => each?.backgroundFill && isFixed(each.backgroundFill));
}

function isFixed({ type, color, gradientStops = [], imageDuotone }: Fill): boolean {
  if (type === 'picture') return !imageDuotone;
  const colors = [color, ...gradientStops.map(stop => stop.color)].filter(each => each !== undefined);
  return colors.length > 0 && colors.every(each => !each.startsWith('theme:'));
}

/** Those on the master of the slide in front. */
function slidesAlike({ deck, slide }: Chosen): readonly number[] {
  const masterOf = (each: Slide) => surroundingsOf(deck, each).master?.id;
  return deck.slides.flatMap(each => (slide && masterOf(each) === masterOf(slide) ? [each.index] : []));
}
