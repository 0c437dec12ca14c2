// All that can be done in a Word document, for menu, ribbon and keys.
import type { WordView } from '#pages/word/view/word-view.ts';
import type { Command } from '#pages/workbench/commands.ts';
import type { CommandArea } from './command-list.ts';
import { editCommands } from './edit-commands.ts';
import { fontCommands } from './font-commands.ts';
import { layoutCommands } from './layout-commands.ts';
import { paragraphCommands } from './paragraph-commands.ts';
import { reviewCommands } from './review-commands.ts';
import { viewCommands } from './view-commands.ts';

const areas: readonly CommandArea[] = [
  editCommands,
  fontCommands,
  paragraphCommands,
  layoutCommands,
  reviewCommands,
  viewCommands,
  view => view.output.commands,
];

export function wordCommands(view: WordView): ReadonlyMap<string, Command> {
  const format = view.format.now;
  return new Map(areas.flatMap(area => area(view, format)).map(command => [command.id, command]));
}
