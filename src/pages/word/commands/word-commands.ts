// All that can be done in a Word document, for menu, ribbon and keys.
import type { WordView } from '#pages/word/view/word-view.ts';
import type { Command } from '#pages/workbench/commands.ts';
import type { CommandArea } from './command-list.ts';
import { editCommands } from './edit-commands.ts';

const areas: readonly CommandArea[] = [editCommands, view => view.output.commands];

export function wordCommands(view: WordView): ReadonlyMap<string, Command> {
  return new Map(areas.flatMap(area => area(view)).map(command => [command.id, command]));
}
