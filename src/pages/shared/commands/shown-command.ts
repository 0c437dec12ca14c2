// A row of a table as the frame gets it: a command that asks for its state when somebody looks.
import type { Command } from './command.ts';
import type { CommandRow, CommandState, Facts } from './command-table.ts';

/** A copy with other values. `{ ...command }` would miss what a command answers only when it is read. */
export const commandWith = (command: Command, change: Partial<Command>): Command => {
  const { id, label, icon, shortcut, enabled, checked, value, absent, run } = command;
  return { id, label, icon, shortcut, enabled, checked, value, absent, run, ...change };
};

/** The same command while the view as a whole has no use for it. */
export const resting = (command: Command): Command => commandWith(command, { enabled: false });

export function stateOf<About extends Facts>(row: CommandRow<About>, about: About | undefined): CommandState {
  const state = about ? { enabled: about.enabled ?? true, ...row.now?.(about) } : { absent: true };
  return state.absent ? { ...state, enabled: false } : state;
}

/** Asks for its state when somebody looks. All commands are made anew after each move of the caret, so it is small. */
export class ShownCommand<About extends Facts> implements Command {
  readonly id: string;
  readonly shortcut?: string;
  readonly run: Command['run'];
  readonly #row: CommandRow<About>;
  readonly #about: () => About | undefined;
  #state: CommandState | undefined;

  constructor(row: CommandRow<About>, about: () => About | undefined, run: Command['run']) {
    this.id = row.id;
    this.shortcut = row.shortcut;
    this.run = run;
    this.#row = row;
    this.#about = about;
  }

  get #now(): CommandState {
    this.#state ??= stateOf(this.#row, this.#about());
    return this.#state;
  }

  get label(): string {
    return this.#now.label ?? this.#row.label;
  }

  get icon(): string | undefined {
    return this.#now.icon ?? this.#row.icon;
  }

  get enabled(): boolean {
    return this.#now.enabled === true;
  }

  get checked(): boolean | undefined {
    return this.#now.checked;
  }

  get value(): string | undefined {
    return this.#now.value;
  }

  get absent(): boolean | undefined {
    return this.#now.absent;
  }
}
