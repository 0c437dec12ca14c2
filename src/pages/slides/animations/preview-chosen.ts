import { previewSlide } from '#pages/slides/show/preview.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { chosenEffects } from './chosen-effects.ts';

/** Plays the chosen effects where the slide stands in the editor; what else moves on it waits meanwhile. */
export const previewChosen = (view: SlideEditor): Promise<void> =>
  previewSlide(
    view,
    chosenEffects(view).map(({ place }) => place),
  );
