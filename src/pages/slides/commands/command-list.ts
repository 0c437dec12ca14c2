// What the files of commands have in common.
import type { Command } from '#pages/shared/commands/command.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';

/** Gives the commands of one area, for the presentation as it is now. */
export type CommandArea = (view: SlidesView) => readonly Command[];
