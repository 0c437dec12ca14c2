// What the tables of a presentation's commands have in common.
import type { SlideTools } from '#pages/slides/slide-tools.ts';

/** For commands that only ask whether there is a slide that can be changed. */
export const editable = (view: SlideTools) => ({
  view,
  enabled: view.slide !== undefined && !view.readOnly,
});

export type OfSlides = Pick<ReturnType<typeof editable>, 'view'>;
