// Short forms for the records of commands.
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { Command } from '#pages/workbench/commands.ts';

/** Gives the commands of one area, for the presentation as it is now. */
export type CommandArea = (view: SlidesView) => readonly Command[];

export function command(
  id: string,
  label: string,
  run: Command['run'],
  more: Partial<Omit<Command, 'id' | 'label' | 'run'>> = {},
): Command {
  return { id, label, enabled: true, run, ...more };
}
