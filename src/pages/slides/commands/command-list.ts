// What the tables of a presentation's commands have in common.
import type { Command } from '#pages/shared/commands/command.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';

/** Gives the commands of one area, for the presentation as it is now: the older way. */
export type CommandArea = (view: SlidesView) => readonly Command[];

/** For commands that only ask whether there is a slide that can be changed. */
export const editable = (view: SlidesView) => ({
  view,
  enabled: view.slide !== undefined && !view.readOnly,
});

export type OfSlides = Pick<ReturnType<typeof editable>, 'view'>;
