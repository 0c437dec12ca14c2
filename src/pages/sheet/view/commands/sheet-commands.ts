// All that can be done in a workbook now.
import type { Command } from '#pages/shared/commands/command.ts';
import { type CommandTable, tableFor } from '#pages/shared/commands/command-table.ts';
import { commentCommands } from '#pages/shared/comments/comment-commands.ts';
import { themeCommands } from '#pages/shared/themes/theme-commands.ts';
import { controlCommands } from '#pages/sheet/controls/control-commands.ts';
import { formulaCommands } from '#pages/sheet/formulas/formula-commands.ts';
import { noteCommands } from '#pages/sheet/notes/note-commands.ts';
import { cellPictureCommands } from '#pages/sheet/objects/cell-picture-commands.ts';
import { outlineCommands } from '#pages/sheet/outline/outline-commands.ts';
import { pivotCommands } from '#pages/sheet/pivots/pivot-commands.ts';
import { questionCommands } from '#pages/sheet/pivots/question-commands.ts';
import { protectionCommands } from '#pages/sheet/protection/protection-commands.ts';
import { slicerCommands } from '#pages/sheet/slicers/slicer-commands.ts';
import { sparklineCommands } from '#pages/sheet/sparklines/sparkline-commands.ts';
import { tableCommands } from '#pages/sheet/tables/table-commands.ts';
import { validationCommands } from '#pages/sheet/validation/validation-commands.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { whatIfCommands } from '#pages/sheet/what-if/what-if-commands.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';
import { cellCommands } from './cell-commands.ts';
import { chartCommandsOfSheet } from './chart-commands.ts';
import type { CommandArea } from './command-list.ts';
import { dataCommands } from './data-commands.ts';
import { editCommands } from './edit-commands.ts';
import { entryCommands } from './entry-commands.ts';
import { fileCommands } from './file-commands.ts';
import { formatCommands } from './format-commands.ts';
import { groupCommands } from './group-commands.ts';
import { insertCommands } from './insert-commands.ts';
import { lineCommands } from './line-commands.ts';
import { objectCommands } from './object-commands.ts';
import { pageCommands } from './page-commands.ts';
import { ruleCommands } from './rule-commands.ts';
import { selectionCommands } from './selection-commands.ts';
import { styleCommands } from './style-commands.ts';
import { viewCommands } from './view-commands.ts';
import { workbookTheme } from './workbook-theme.ts';

const areas: readonly (CommandArea | CommandTable<SheetView>)[] = [
  editCommands,
  formatCommands,
  lineCommands,
  cellCommands,
  objectCommands,
  controlCommands,
  cellPictureCommands,
  tableFor(view => view.comments, commentCommands('Mod+Shift+F2')),
  noteCommands,
  insertCommands,
  chartCommandsOfSheet,
  outlineCommands,
  selectionCommands,
  entryCommands,
  viewCommands,
  formulaCommands,
  groupCommands,
  protectionCommands,
  pageCommands,
  tableFor(workbookTheme, themeCommands),
  dataCommands,
  tableCommands,
  pivotCommands,
  questionCommands,
  slicerCommands,
  sparklineCommands,
  whatIfCommands,
  validationCommands,
  ruleCommands,
  questionCommands,
  slicerCommands,
  styleCommands,
  fileCommands,
  view => view.panes.commands,
];

/** Those that also say where their commands stand. */
export const sheetTables = areas.filter(area => typeof area !== 'function');

export function sheetCommands(view: SheetView, sheet: SheetState): ReadonlyMap<string, Command> {
  const all = areas.flatMap(area => (typeof area === 'function' ? area(view, sheet) : area.commands(view)));
  const works = sheet.showsChart ? worksOnCharts : sheet.showsMacros ? worksOnMacros : () => true;
  return new Map(all.map(each => [each.id, works(each) ? each : { ...each, enabled: false }]));
}

/** Macro sheets can only be looked at. */
const worksOnMacros = (command: Command) =>
  (worksOnCharts(command) && !['sheet.copy', 'page.setup'].includes(command.id)) ||
  ['edit.copy', 'edit.find', 'edit.goTo', 'edit.selectAll'].includes(command.id) ||
  command.id.startsWith('select.');

/** The cells behind a chart sheet aren't touched while nobody sees them. */
const worksOnCharts = ({ id }: Command) =>
  ['edit.undo', 'edit.redo', 'data.refreshAll', 'page.setup'].includes(id) ||
  ['file.', 'print.'].some(area => id.startsWith(area)) ||
  id.startsWith('sheet.');
