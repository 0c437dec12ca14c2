// How the sheet is looked at, and what is done with formulas.
import { command } from '#pages/shared/commands/command.ts';
import type { Freezing } from '#pages/sheet/worker/actions/sheets.ts';
import { tr } from '#types/tr.ts';
import type { ViewMode } from '#xlsx/model/sheet.ts';
import type { CommandArea } from './command-list.ts';

export const viewCommands: CommandArea = ({ client, typing, output }, { view }) => {
  const freeze = (what: Freezing) => () => client.run('freeze', what);
  const summed = (name: string) => async () => {
    const text = await client.run('autoSum', name);
    if (text) typing.start(text, text.length - (text.endsWith('()') ? 1 : 0));
  };
  const look = (mode: ViewMode, label: string, icon: string) =>
    command(`view.${mode}`, label, () => client.run('viewAs', mode), { icon, checked: view.mode === mode });
  return [
    ...output.commands,
    command(
      'view.gridlines',
      tr('Gridlines'),
      () => client.run('changeView', { showGridlines: !view.gridlines }),
      {
        icon: 'Grid',
        checked: view.gridlines,
      },
    ),
    command('view.zoomSelection', tr('Zoom to Selection'), () => client.run('zoomOnSelection'), {
      icon: 'ZoomFit',
    }),
    command(
      'view.headings',
      tr('Headings'),
      () => client.run('changeView', { showHeadings: !view.headings }),
      {
        icon: 'TableFreezeColumnAndRow',
        checked: view.headings,
      },
    ),
    command(
      'view.formulas',
      tr('Show Formulas'),
      () => client.run('changeView', { showFormulas: !view.formulas }),
      {
        shortcut: 'Mod+`',
        icon: 'MathFormula',
        checked: view.formulas,
      },
    ),
    command('view.notes', tr('Show All Notes'), () => client.run('showNotes', !view.notes), {
      icon: 'Note',
      checked: view.notes,
    }),
    look('normal', tr('Normal'), 'Table'),
    look('pageLayout', tr('Page Layout'), 'DocumentOnePage'),
    look('pageBreakPreview', tr('Page Break Preview'), 'DocumentPageBreak'),
    command(
      'view.rightToLeft',
      tr('Sheet Right-to-Left'),
      () => client.run('changeView', { rightToLeft: !view.rightToLeft }),
      { icon: 'TextDirectionHorizontalLeft', checked: view.rightToLeft },
    ),
    command(
      'freeze.panes',
      view.frozen ? tr('Unfreeze Panes') : tr('Freeze Panes'),
      freeze(view.frozen ? 'none' : 'panes'),
      {
        icon: 'TableFreezeColumnAndRow',
        checked: view.frozen,
      },
    ),
    command('window.split', tr('Split'), () => client.run('toggleSplit'), {
      icon: 'TableSplit',
      checked: view.split,
    }),
    command('freeze.row', tr('Freeze Top Row'), freeze('row'), { icon: 'TableFreezeRow' }),
    command('freeze.column', tr('Freeze First Column'), freeze('column'), { icon: 'TableFreezeColumn' }),
    command('formula.sum', tr('AutoSum'), summed('SUM'), { shortcut: 'Alt+=', icon: 'Autosum' }),
    command('formula.average', tr('Average'), summed('AVERAGE')),
    command('formula.count', tr('Count Numbers'), summed('COUNT')),
    command('formula.max', tr('Max'), summed('MAX')),
    command('formula.min', tr('Min'), summed('MIN')),
    command('formula.function', tr('Insert Function'), name => typing.start(`=${name}(`), { value: '' }),
    command('formula.calculate', tr('Calculate Now'), () => client.run('calculate'), {
      shortcut: 'F9',
      icon: 'Calculator',
    }),
  ];
};
