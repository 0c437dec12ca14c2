// Short forms for the records of commands.
import type { Command } from '#pages/workbench/commands.ts';
import { tr } from '#types/tr.ts';

/** A command that can be run, unless `more` says otherwise. */
export function command(
  id: string,
  label: string,
  run: Command['run'],
  more: Partial<Omit<Command, 'id' | 'label' | 'run'>> = {},
): Command {
  return { id, label, enabled: true, run, ...more };
}

/** Takes back the step of that name; without one there is nothing to undo. */
export const undoCommand = (step: string | undefined, run: Command['run']): Command =>
  command('edit.undo', step ? tr('Undo {step}', { step }) : tr('Undo'), run, {
    shortcut: 'Mod+Z',
    icon: 'ArrowUndo',
    enabled: step !== undefined,
  });

/** Does the step of that name again; without one there is nothing to redo. */
export const redoCommand = (step: string | undefined, run: Command['run']): Command =>
  command('edit.redo', step ? tr('Redo {step}', { step }) : tr('Redo'), run, {
    shortcut: 'Mod+Y Mod+Shift+Z',
    icon: 'ArrowRedo',
    enabled: step !== undefined,
  });
