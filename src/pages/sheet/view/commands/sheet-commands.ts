// All that can be done in a workbook now.
import type { SheetState } from '#pages/sheet/session/sheet-state.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { Command } from '#pages/workbench/commands.ts';
import { cellCommands } from './cell-commands.ts';
import { dataCommands } from './data-commands.ts';
import { editCommands } from './edit-commands.ts';
import { formatCommands } from './format-commands.ts';
import { lineCommands } from './line-commands.ts';
import { pageCommands } from './page-commands.ts';
import { viewCommands } from './view-commands.ts';

const areas = [
  editCommands,
  formatCommands,
  lineCommands,
  cellCommands,
  viewCommands,
  pageCommands,
  dataCommands,
];

export function sheetCommands(view: SheetView, sheet: SheetState): ReadonlyMap<string, Command> {
  return new Map(areas.flatMap(area => area(view, sheet)).map(command => [command.id, command]));
}
