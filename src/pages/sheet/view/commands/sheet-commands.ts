// All that can be done in a workbook now.

import { chartTables } from '#pages/charts/chart-commands.ts';
import { selectDataTable } from '#pages/charts/data/select-data.tsx';
import { outputCommands } from '#pages/output/document-output.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import { type CommandTable, tableFor, tablesFor } from '#pages/shared/commands/command-table.ts';
import { editCommands, painterCommands } from '#pages/shared/commands/edit-commands.ts';
import { fontCommands } from '#pages/shared/commands/font-commands.ts';
import { alignCommands } from '#pages/shared/commands/paragraph-commands.ts';
import { resting } from '#pages/shared/commands/shown-command.ts';
import { tablePartCommands } from '#pages/shared/commands/table-commands.ts';
import { commentCommands } from '#pages/shared/comments/comment-commands.ts';
import { diagramTables } from '#pages/shared/diagrams/diagram-commands.ts';
import { paneCommands } from '#pages/shared/editor/side-panes.ts';
import { insertEquationCommands, openEquationCommands } from '#pages/shared/equations/equation-commands.ts';
import { linkUpdateCommands } from '#pages/shared/links/link-commands.ts';
import { altTextTable } from '#pages/shared/objects/commands/alt-text.ts';
import { cropToCommands } from '#pages/shared/objects/commands/crop-to.ts';
import { letterPaintTable, lettersOf } from '#pages/shared/objects/commands/letter-commands.ts';
import { pictureTools } from '#pages/shared/objects/commands/picture-tools.ts';
import { pointTable } from '#pages/shared/objects/commands/point-commands.ts';
import { objectTables } from '#pages/shared/objects/object-commands.ts';
import { iconCommands } from '#pages/shared/pictures/icon-pictures.ts';
import { themeCommands } from '#pages/shared/themes/theme-commands.ts';
import { correctCommands } from '#pages/shared/typing/correct-command.ts';
import { controlCommands } from '#pages/sheet/controls/control-commands.ts';
import { embeddedCommands } from '#pages/sheet/controls/embedded-commands.ts';
import { formulaCommands, nameCommands } from '#pages/sheet/formulas/formula-commands.ts';
import { noteCommands } from '#pages/sheet/notes/note-commands.ts';
import { pictureCommands } from '#pages/sheet/objects/pictures/picture-commands.ts';
import { outlineCommands } from '#pages/sheet/outline/outline-commands.ts';
import { newPivotCommands, pivotCommands } from '#pages/sheet/pivots/pivot-commands.ts';
import { questionCommands } from '#pages/sheet/pivots/question-commands.ts';
import { protectionCommands } from '#pages/sheet/protection/protection-commands.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { slicerCommands } from '#pages/sheet/slicers/slicer-commands.ts';
import { sparklineCommands } from '#pages/sheet/sparklines/sparkline-commands.ts';
import { newTableCommands, tableCommands, tableStyleSource } from '#pages/sheet/tables/table-commands.ts';
import { validationCommands } from '#pages/sheet/validation/validation-commands.ts';
import { sheetPanes } from '#pages/sheet/view/panes.ts';
import { whatIfCommands } from '#pages/sheet/what-if/what-if-commands.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';
import { cellCommands, linkCommands } from './cell-commands.ts';
import { sheetChartCommands, usualChartCommands } from './chart-commands.ts';
import { customViewCommands } from './custom-view-commands.ts';
import { dataCommands } from './data-commands.ts';
import { clearCommands, editSource, painterSource, pasteCommands } from './edit-commands.ts';
import { entryCommands } from './entry-commands.ts';
import { fileCommands } from './file-commands.ts';
import { alignSource, fontKeys, fontSource, formatCommands, numberCommands } from './format-commands.ts';
import { groupCommands } from './group-commands.ts';
import { headerPictureCommands } from './header-picture-commands.ts';
import { insertCommands, putIcon } from './insert-commands.ts';
import { lineCommands } from './line-commands.ts';
import { objectCommands } from './object-commands.ts';
import { pageCommands } from './page-commands.ts';
import { ruleCommands } from './rule-commands.ts';
import { selectionCommands } from './selection-commands.ts';
import { styleCommands } from './style-commands.ts';
import { tabCommands } from './tab-commands.ts';
import { sumCommands, viewCommands } from './view-commands.ts';
import { workbookTheme } from './workbook-theme.ts';

/**
 * Gathers the command tables of a workbook and turns them into one map from id to command. Tables
 * that work on some narrower source, such as the charts or the comments, are joined by tableFor or
 * tablesFor with a function that finds this source in the view; the workbook's own tables stand in
 * the list as they are. Work that a command starts goes through begin, which lets pending input
 * and the worker come first, and its promise is then handed to view.follow. Last, the kind of
 * sheet in front decides which commands rest.
 */
export const sheetTables: readonly CommandTable<SheetRooms>[] = [
  tableFor(view => view.equations, insertEquationCommands()),
  tableFor(view => view.equations, openEquationCommands),
  tableFor(editSource, editCommands),
  tableFor(painterSource, painterCommands()),
  pasteCommands,
  clearCommands,
  tableFor(fontSource, fontCommands(fontKeys)),
  tableFor(alignSource, alignCommands()),
  formatCommands,
  numberCommands,
  lineCommands,
  tabCommands,
  groupCommands,
  cellCommands,
  linkCommands,
  ...tablesFor((view: SheetRooms) => view.charts, [...objectTables, ...chartTables]),
  tableFor(view => ({ view, editor: view.charts }), selectDataTable),
  ...tablesFor((view: SheetRooms) => view.diagrams, diagramTables),
  objectCommands,
  tableFor(({ charts }) => lettersOf(charts), letterPaintTable),
  controlCommands,
  embeddedCommands,
  pictureCommands,
  tableFor(view => ({ view, editor: view.charts }), pictureTools),
  tableFor(view => view.objects, cropToCommands),
  tableFor(view => ({ view, editor: view.charts }), altTextTable),
  tableFor(view => view.comments, commentCommands('Mod+Shift+F2')),
  tableFor(view => view.objects.points, pointTable),
  noteCommands,
  correctCommands,
  insertCommands,
  tableFor(
    view => ({ readOnly: view.objects.readOnly, put: (icon, name) => putIcon(view, icon, name) }),
    iconCommands(tr('Illustrations')),
  ),
  usualChartCommands,
  sheetChartCommands,
  selectionCommands,
  entryCommands,
  viewCommands,
  sumCommands,
  nameCommands,
  formulaCommands,
  protectionCommands,
  pageCommands,
  headerPictureCommands,
  customViewCommands,
  tableFor(workbookTheme, themeCommands),
  dataCommands,
  linkUpdateCommands,
  outlineCommands,
  newTableCommands,
  tableCommands,
  tableFor(tableStyleSource, tablePartCommands({ 'table.totalRow': 'Mod+Shift+T' })),
  newPivotCommands,
  pivotCommands,
  questionCommands,
  slicerCommands,
  sparklineCommands,
  whatIfCommands,
  validationCommands,
  ruleCommands,
  styleCommands,
  fileCommands,
  paneCommands(sheetPanes),
  tableFor(view => view.output, outputCommands),
];

/**
 * The view is what the commands work on, while the sheet's state serves here just to tell chart
 * sheets and macro sheets from others. The result holds one command per id. Should two tables give
 * the same id, the one further down in sheetTables replaces the earlier, as a Map keeps the last
 * value set for a key, so the order of that list can matter.
 */
export function sheetCommands(view: SheetRooms, sheet: SheetState): ReadonlyMap<string, Command> {
  // A table gets two functions: one that hands out the view, and one through which its commands
  // start their work. Because the second wraps the work in begin, a table needs no waiting of its
  // own. Work that went around it could run before a paste is in its cells, or by a selection that
  // is out of date.
  const all = sheetTables.flatMap(table =>
    table.commands(
      () => view,
      work => view.follow(begin(view, work)),
    ),
  );
  // A chart sheet is asked about first, so its rule counts if both flags are set. The two rules
  // differ both ways: "page.setup" works on a chart sheet and rests on a macro sheet, while
  // "select.region" rests on a chart sheet and works on a macro sheet. On other sheets nothing is
  // held back here. Both rules go by ids and their beginnings, so a new or renamed command can
  // fall under them by its name alone.
  const works = sheet.showsChart ? worksOnCharts : sheet.showsMacros ? worksOnMacros : () => true;
  // A command that may not work here is replaced and not left out, so its id is still found in the
  // map by whatever names it, such as a ribbon control.
  return new Map(all.map(each => [each.id, works(each) ? each : resting(each)]));
}

/**
 * What comes behind a paste waits until that is in its cells. Many commands go by what is selected, such as whether it is
 * bold already: while the worker is busy, they wait until it has told of the last click.
 */
const begin = ({ client, typing: { pending } }: SheetRooms, work: Work) =>
  pending.after(() => {
    // Read inside the callback, and so after the wait for pending input. Read any earlier, it
    // could miss something that the worker was given to do in the meantime.
    const { told } = client;
    // With nothing to wait for, the work starts at once, and its promise, if it gives one, is
    // passed on.
    if (!told) return work();
    // Keys wait for the command to begin, and not for dialogs that it opens.
    return new Promise<void>((begun, failed) => {
      // The callback hands the work's result to begun and returns nothing itself, so bring gets no
      // promise that lasts as long as an open dialog. Resolving with a promise follows that
      // promise: the one returned here still ends when the work ends, and fails when it fails. The
      // catch passes on a failure of bring itself; without it, the returned promise would stay
      // open forever if the work never began. Once begun was called, a later call of failed
      // changes nothing.
      pending.bring(told, () => begun(work())).catch(failed);
    });
  });

/**
 * Work may be finished when it returns or give a promise; begin takes both, since a promise can be
 * resolved with either.
 */
type Work = () => void | Promise<void>;

/** Macro sheets can only be looked at. */
const worksOnMacros = (command: Command) =>
  (worksOnCharts(command) && !['sheet.copy', 'page.setup'].includes(command.id)) ||
  ['edit.find', 'edit.goTo', 'edit.selectAll'].includes(command.id) ||
  command.id.startsWith('select.');

/** The cells behind a chart sheet aren't touched while nobody sees them. */
const worksOnCharts = ({ id }: Command) =>
  ['edit.undo', 'edit.redo', 'edit.copy', 'data.refreshAll', 'page.setup', 'pane.format'].includes(id) ||
  ['shape.fill', 'shape.outline', 'shape.effects'].includes(id) ||
  ['object.altText', 'pane.accessibility'].includes(id) ||
  ['file.', 'print.', 'chart.'].some(area => id.startsWith(area)) ||
  id.startsWith('sheet.');
