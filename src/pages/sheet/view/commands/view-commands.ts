// How the sheet is looked at, and what is done with formulas.
import { always, type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import { tr } from '#types/tr.ts';
import { localFunctionName } from '#xlsx/formula/localized/names.ts';
import type { ViewMode } from '#xlsx/model/sheet.ts';
import { cellsNow, does, type SheetNow, sheetNow } from './command-list.ts';

/**
 * Holds two tables: one for how the sheet and its window are shown, and one for starting formulas
 * and calculating. Switches read their check mark from the sheet's state and send the opposite of
 * it when run, so they keep no state of their own. The formula commands don't write into cells:
 * they begin typing with a text, which the user can still change or give up.
 */
type Row = CommandRow<SheetNow>;

const looksAs = (mode: ViewMode, label: string, icon: string): Row => ({
  id: `view.${mode}`,
  label,
  icon,
  // The three modes are checked against one value, so no two of them show as chosen at once.
  now: ({ sheet }) => ({ checked: sheet.view.mode === mode }),
  run: does('viewAs', mode),
});

export const viewCommands = commandTable(sheetNow, [
  {
    id: 'view.gridlines',
    label: tr('Gridlines'),
    icon: 'Grid',
    now: ({ sheet }) => ({ checked: sheet.view.gridlines }),
    // Just the one setting is sent, as the opposite of what the page last knew.
    run: ({ client, sheet }) => client.run('changeView', { showGridlines: !sheet.view.gridlines }),
  },
  {
    id: 'view.zoomSelection',
    label: tr('Zoom to Selection'),
    icon: 'ZoomFit',
    run: does('zoomOnSelection'),
  },
  {
    id: 'view.headings',
    label: tr('Headings'),
    icon: 'TableFreezeColumnAndRow',
    now: ({ sheet }) => ({ checked: sheet.view.headings }),
    run: ({ client, sheet }) => client.run('changeView', { showHeadings: !sheet.view.headings }),
  },
  {
    id: 'view.objects',
    label: tr('Objects'),
    icon: 'Shapes',
    shortcut: 'Mod+6',
    now: ({ sheet }) => ({ checked: sheet.view.objects }),
    // Goes out as an edit, where gridlines, headings and formulas use the action for changing the
    // view.
    run: ({ client, sheet }) => client.edit({ op: 'show_objects', shown: !sheet.view.objects }),
  },
  {
    id: 'view.formulas',
    label: tr('Show Formulas'),
    icon: 'MathFormula',
    shortcut: tr('Mod+` ¦keys'),
    now: ({ sheet }) => ({ checked: sheet.view.formulas }),
    run: ({ client, sheet }) => client.run('changeView', { showFormulas: !sheet.view.formulas }),
  },
  {
    id: 'note.showAll',
    label: tr('Show All Notes'),
    icon: 'Note',
    now: ({ sheet }) => ({ checked: sheet.view.notes }),
    // Notes have an action of their own, which takes the new state as a plain yes or no.
    run: ({ client, sheet }) => client.run('showNotes', !sheet.view.notes),
  },
  looksAs('normal', tr('Normal'), 'Table'),
  looksAs('pageLayout', tr('Page Layout'), 'DocumentOnePage'),
  looksAs('pageBreakPreview', tr('Page Break Preview'), 'DocumentPageBreak'),
  {
    id: 'view.rightToLeft',
    label: tr('Sheet Right-to-Left'),
    icon: 'TextDirectionHorizontalLeft',
    now: ({ sheet }) => ({ checked: sheet.view.rightToLeft }),
    run: ({ client, sheet }) => client.run('changeView', { rightToLeft: !sheet.view.rightToLeft }),
  },
  {
    id: 'freeze.panes',
    label: tr('Freeze Panes'),
    icon: 'TableFreezeColumnAndRow',
    // The label is replaced while panes are frozen. Otherwise false is spread, which adds nothing,
    // and the row's own label stands.
    now: ({ sheet: { view } }) => ({
      checked: view.frozen,
      ...(view.frozen && { label: tr('Unfreeze Panes') }),
    }),
    // One command serves both ways: on a frozen sheet it frees the panes, and on others it freezes
    // them.
    run: ({ client, sheet }) => client.run('freeze', sheet.view.frozen ? 'none' : 'panes'),
  },
  { id: 'freeze.row', label: tr('Freeze Top Row'), icon: 'TableFreezeRow', run: does('freeze', 'row') },
  {
    id: 'freeze.column',
    label: tr('Freeze First Column'),
    icon: 'TableFreezeColumn',
    run: does('freeze', 'column'),
  },
  {
    id: 'window.split',
    label: tr('Split'),
    icon: 'TableSplit',
    now: ({ sheet }) => ({ checked: sheet.view.split }),
    run: does('toggleSplit'),
  },
  {
    id: 'window.hide',
    label: tr('Hide Window'),
    icon: 'EyeOff',
    // An empty answer leaves the label of the row as it is.
    now: ({ sheet }) => (sheet.windowHidden ? { label: tr('Unhide Window') } : {}),
    async run({ view, client, sheet }) {
      // Settled before the edit, so that the edit and the message after it speak of the same
      // change, even if the sheet's state is renewed in between.
      const hidden = !sheet.windowHidden;
      // Waited for, so that the message doesn't appear if the edit fails.
      await client.edit({ op: 'hide_window', hidden });
      view.host.notify(
        hidden
          ? tr('Other programs open this workbook hidden from now on. Here it stays in sight.')
          : tr('Other programs show this workbook again when they open it.'),
      );
    },
  },
]);

/** Begins a formula over the numbers beside the cell. */
const sums = (id: string, label: string, name: string): Row => ({
  id: `formula.${id}`,
  label,
  // The worker's answer is the text to begin with, and the second argument places the caret. For
  // "=SUM()" with its 6 characters it is 5, between the parentheses, where a range can be typed.
  // For "=SUM(A1:A3)" it is 11, behind the whole text.
  run: ({ view: { typing }, client }) =>
    typing.answered(client.run('autoSum', name), text =>
      typing.start(text, text.length - (text.endsWith('()') ? 1 : 0)),
    ),
});

/**
 * These go by cellsNow and not by sheetNow as the table above does. AutoSum is made like its
 * neighbors and then gets an icon and keys on top.
 */
export const sumCommands = commandTable(cellsNow, [
  { ...sums('sum', tr('AutoSum'), 'SUM'), icon: 'Autosum', shortcut: tr('Alt+= ¦keys') },
  sums('average', tr('Average'), 'AVERAGE'),
  sums('count', tr('Count Numbers'), 'COUNT'),
  sums('max', tr('Max'), 'MAX'),
  sums('min', tr('Min'), 'MIN'),
  {
    id: 'formula.function',
    label: tr('Function'),
    // The value stays empty, so no function shows as chosen, and the same one can be picked again.
    now: ({ view }) => ({ value: '', enabled: !view.readOnly }),
    // The name is turned into the language in which formulas are written in this session. The
    // parenthesis is left open, so that typing goes on with the arguments.
    run: ({ view }, name = '') =>
      view.typing.start(`=${localFunctionName(name, sessionWriting().formulaLanguage)}(`),
  },
  {
    id: 'formula.calculate',
    label: tr('Calculate Now'),
    icon: 'Calculator',
    shortcut: 'F9',
    now: always,
    run: does('calculate'),
  },
]);
