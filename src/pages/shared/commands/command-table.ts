// Commands as tables. What never changes about a command is plain data, and can be listed without a document; what does
// change is asked of the document when somebody looks at the command.
import type { Command } from './command.ts';
import type { RibbonGroup } from './ribbon.ts';
import { ShownCommand, stateOf } from './shown-command.ts';

/** What is always the same of a command. */
export type ListedCommand = Pick<Command, 'id' | 'label' | 'icon' | 'shortcut'>;

/** What a command is at a moment. */
export type CommandState = Partial<Omit<Command, 'id' | 'shortcut' | 'run'>>;

/** What the commands of one table want to know of a document. */
export type Facts = object & {
  /** Whether commands can be run that don't say so themselves; without it they can. */
  readonly enabled?: boolean;
};

/** One command. `About` are the facts that its table asks for. */
export interface CommandRow<About> extends ListedCommand {
  /** How it differs at the moment from what stands here; asked only for what shows. */
  now?(about: About): CommandState;
  /** Called only while it is enabled, with the facts of that moment, whatever the window still shows. */
  run(about: About, value?: string): void | Promise<void>;
}

/** The commands of one capability, for the documents that a `View` shows, and where they stand. */
export interface CommandTable<View> extends Places {
  readonly rows: readonly ListedCommand[];
  /** As the frame takes them. `view` is asked for when somebody looks; `begin` decides when what was chosen starts. */
  commands(view: () => View, begin?: Begin): readonly Command[];
}

export interface Places {
  /** Groups by the id of their tab. Where one of that label is there already, the controls come behind its own. */
  readonly ribbon?: Readonly<Record<string, readonly RibbonGroup[]>>;
  /** Ids by the name of a context menu; an empty text draws a line. */
  readonly menus?: Readonly<Record<string, readonly string[]>>;
}

type Begin = (run: () => void | Promise<void>) => void | Promise<void>;

/**
 * Joins commands with what they ask of a document. `about` is asked once for all that show at a time; where it answers
 * nothing, the commands mean nothing at the moment, and menus leave them out.
 */
export function commandTable<View, About extends Facts>(
  about: (view: View) => About | undefined,
  rows: readonly CommandRow<NoInfer<About>>[],
  places: Places = {},
): CommandTable<View> {
  return {
    ...places,
    rows,
    commands: (view, begin = run => run()) => {
      const shown = once(() => about(view()));
      const run = (row: CommandRow<About>, value?: string) => {
        const facts = about(view());
        if (facts && stateOf(row, facts).enabled) return row.run(facts, value);
      };
      return rows.map(row => new ShownCommand(row, shown, value => begin(() => run(row, value))));
    },
  };
}

/** All commands of a document's tables by their ids. */
export const commandsById = <View>(
  tables: readonly CommandTable<View>[],
  view: View,
  begin?: Begin,
): ReadonlyMap<string, Command> =>
  new Map(tables.flatMap(table => table.commands(() => view, begin)).map(command => [command.id, command]));

/** A table that several editors share, for the part of a view that answers its questions. */
export const tableFor = <View, Part>(
  part: (view: View) => Part,
  table: CommandTable<Part>,
): CommandTable<View> => ({ ...table, commands: (view, begin) => table.commands(() => part(view()), begin) });

/** The same for several tables. */
export const tablesFor = <View, Part>(
  part: (view: View) => Part,
  tables: readonly CommandTable<Part>[],
): readonly CommandTable<View>[] => tables.map(table => tableFor(part, table));

/** The state of a command that can be run whatever its table's facts say. */
export const always = () => ({ enabled: true });

/** The state of an option that stands in a ribbon beside others: a box tells whether it is on. */
export const boxed = (checked: boolean) =>
  ({ checked, icon: checked ? 'CheckboxChecked' : 'CheckboxUnchecked' }) as const;

/** Rows with the keys that some of them have only in one editor, by id. */
export const withShortcuts = <Row extends ListedCommand>(
  rows: readonly Row[],
  shortcuts: Readonly<Record<string, string>>,
): readonly Row[] => rows.map(row => (row.id in shortcuts ? { ...row, shortcut: shortcuts[row.id] } : row));

function once<Answer>(ask: () => Answer): () => Answer {
  let answer: { readonly given: Answer } | undefined;
  return () => {
    answer ??= { given: ask() };
    return answer.given;
  };
}
