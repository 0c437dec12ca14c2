// How the sheet is printed: paper, margins, scale, areas, breaks, headers.
import { command } from '#pages/shared/commands/command.ts';
import { marginPresets } from '#pages/sheet/view/dialogs/margin-presets.ts';
import { openPageSetup } from '#pages/sheet/view/dialogs/page-setup.ts';
import { tr } from '#types/tr.ts';
import type { PageFields } from '#xlsx/edit/page-setup/page-kinds.ts';
import { joinHeaderFooter, splitHeaderFooter } from '#xlsx/print/headers/header-codes.ts';
import { headerPresets } from '#xlsx/print/headers/header-presets.ts';
import type { CommandArea } from './command-list.ts';

/** Texts that aren't in the list are told by one word. */
function chosenHeader(stored: string): string {
  const code = joinHeaderFooter(splitHeaderFooter(stored));
  return headerPresets('', '').some(preset => preset.code === code) ? code : tr('Custom');
}

export const pageCommands: CommandArea = (view, { page }) => {
  const { client } = view;
  const printsAll = view.printSettings.what === 'entireWorkbook';
  const set = (patch: PageFields) => () => client.edit({ op: 'set_up_page', ...patch });
  return [
    command('page.setup', tr('Page Setup…'), () => openPageSetup(view), { icon: 'DocumentSettings' }),
    ...marginPresets.map(({ id, label, margins }) => command(`margins.${id}`, label, set({ margins }))),
    command('page.landscape', tr('Landscape'), set({ landscape: !page.landscape }), {
      icon: 'DocumentLandscape',
      checked: page.landscape,
    }),
    command(
      'page.paper',
      tr('Paper'),
      size => client.edit({ op: 'set_up_page', paperSize: Number(size) || 9 }),
      {
        value: String(page.paperSize),
      },
    ),
    command(
      'page.scale',
      tr('Scale'),
      async text => {
        const percent = Number.parseFloat(text?.replace(',', '.') ?? '');
        if (percent >= 10 && percent <= 400)
          await client.edit({ op: 'set_up_page', scale: percent, fit: null });
        else view.host.notify(tr('A sheet prints at 10 to 400 % of its size.'));
      },
      { value: page.fit ? tr('Automatic') : `${page.scale} %` },
    ),
    command(
      'page.fit',
      tr('Fit to Pages'),
      pages => {
        const [width, height] = (pages || '0x0').split('x').map(Number);
        return client.edit({ op: 'set_up_page', fit: pages ? { width, height } : null });
      },
      { value: page.fit },
    ),
    command('page.gridlines', tr('Print Gridlines'), set({ gridlines: !page.gridlines }), {
      icon: 'Grid',
      checked: page.gridlines,
    }),
    command('page.headings', tr('Print Headings'), set({ headings: !page.headings }), {
      icon: 'TableFreezeColumnAndRow',
      checked: page.headings,
    }),
    command(
      'page.header',
      tr('Header'),
      code => client.edit({ op: 'set_up_page', headerFooter: { oddHeader: code ?? '' } }),
      {
        value: chosenHeader(page.header),
      },
    ),
    command(
      'page.footer',
      tr('Footer'),
      code => client.edit({ op: 'set_up_page', headerFooter: { oddFooter: code ?? '' } }),
      {
        value: chosenHeader(page.footer),
      },
    ),
    command('area.set', tr('Set Print Area'), () => client.edit({ op: 'set_print_area', how: 'set' })),
    command('area.add', tr('Add to Print Area'), () => client.edit({ op: 'set_print_area', how: 'add' })),
    command('area.clear', tr('Clear Print Area'), () => client.edit({ op: 'set_print_area', how: 'clear' })),
    command('break.insert', tr('Insert Page Break'), () =>
      client.edit({ op: 'change_page_breaks', how: 'insert' }),
    ),
    command('break.remove', tr('Remove Page Break'), () =>
      client.edit({ op: 'change_page_breaks', how: 'remove' }),
    ),
    command('break.reset', tr('Reset All Page Breaks'), () =>
      client.edit({ op: 'change_page_breaks', how: 'reset' }),
    ),
    command('titles.rows', tr('Repeat Selected Rows'), () =>
      client.edit({ op: 'set_print_titles', axis: 'row' }),
    ),
    command('titles.columns', tr('Repeat Selected Columns'), () =>
      client.edit({ op: 'set_print_titles', axis: 'column' }),
    ),
    command('titles.none', tr('Repeat Nothing'), () => client.edit({ op: 'set_print_titles', axis: 'none' })),
    command('print.preview', tr('Print Preview'), () => view.output.open('print'), {
      shortcut: 'Mod+F2',
      icon: 'DocumentSearch',
    }),
    command(
      'print.whole',
      tr('Print Entire Workbook'),
      () =>
        view.setPrintSettings({ ...view.printSettings, what: printsAll ? 'activeSheets' : 'entireWorkbook' }),
      { icon: 'DocumentTable', checked: printsAll },
    ),
  ];
};
