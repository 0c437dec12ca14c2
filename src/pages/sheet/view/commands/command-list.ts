// Short forms for the records of commands.
import type { SheetState } from '#pages/sheet/session/sheet-state.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { Command } from '#pages/workbench/commands.ts';

/** Gives the commands of one area, for the sheet as it is now. */
export type CommandArea = (view: SheetView, sheet: SheetState) => readonly Command[];

export function command(
  id: string,
  label: string,
  run: Command['run'],
  more: Partial<Omit<Command, 'id' | 'label' | 'run'>> = {},
): Command {
  return { id, label, enabled: true, run, ...more };
}
