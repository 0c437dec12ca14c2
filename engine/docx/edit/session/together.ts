// Several commands as one.
import type { WordCommand } from './run-command.ts';

/** Each finds what the one before it wrote; what the last of them selects is selected. */
export const together =
  (...commands: readonly WordCommand[]): WordCommand =>
  edit =>
    commands.reduce<ReturnType<WordCommand>>((left, command) => command(edit) ?? left, undefined);
