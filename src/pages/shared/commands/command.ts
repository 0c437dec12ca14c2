// Commands: the one record behind menu bar, ribbon, context menus and keys, and short forms to make it.

/**
 * What a person can do now. A new record is made whenever one of these values may have changed. Most answer when they are
 * read: `{ ...command }` has no label.
 */
export interface Command {
  /** An area and a verb, such as `edit.copy`; the same everywhere a command appears. */
  readonly id: string;
  /** As shown in menus and read by a screen reader; already in the interface language. */
  readonly label: string;
  /** Such as `Mod+Shift+S`; `Mod` is Ctrl, and Command on macOS. Several are parted by a blank. */
  readonly shortcut?: string;
  /** The name of a Fluent icon, without its size and style, such as `TextBold`. */
  readonly icon?: string;
  readonly enabled: boolean;
  readonly checked?: boolean;
  /** The current value of commands that take one: a font's name, a size, a color. */
  readonly value?: string;
  /** Means nothing at the moment, such as Merge Cells outside a table: menus leave it out. */
  readonly absent?: boolean;
  /** Does it, and answers when it is done; a failure that is a `UserFacingError` is shown as it stands. */
  run(value?: string): void | Promise<void>;
}

/** A command that can be run, unless `more` says otherwise. */
export function command(
  id: string,
  label: string,
  run: Command['run'],
  more: Partial<Omit<Command, 'id' | 'label' | 'run'>> = {},
): Command {
  return { id, label, enabled: true, run, ...more };
}
