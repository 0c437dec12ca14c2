// What is done with lists.
import { command } from '#pages/shared/commands/command.ts';
import { openDuplicatesDialog } from '#pages/sheet/view/data/duplicates-dialog.tsx';
import { openAdvancedFilter } from '#pages/sheet/view/data/filters/advanced-filter.tsx';
import { openFilterMenu } from '#pages/sheet/view/data/filters/filter-menu.tsx';
import { openImport } from '#pages/sheet/view/data/import-dialog.tsx';
import { openPasteSpecial } from '#pages/sheet/view/data/paste-special.tsx';
import { refreshTexts } from '#pages/sheet/view/data/refresh-texts.ts';
import { openSeriesDialog } from '#pages/sheet/view/data/series-dialog.tsx';
import { openSortDialog } from '#pages/sheet/view/data/sort-dialog.tsx';
import { openSplitDialog } from '#pages/sheet/view/data/split-dialog.tsx';
import { openSubtotalDialog } from '#pages/sheet/view/data/subtotal-dialog.tsx';
import { openGoToSpecial } from '#pages/sheet/view/dialogs/go-to.tsx';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const dataCommands: CommandArea = (view, sheet) => {
  const { client, host } = view;
  const sort = (descending: boolean) => async () => {
    if (!(await client.run('sortsPartOfList'))) return client.run('sort', descending);
    const chosen = await host.ask({
      message: tr('There is data beside the selected cells. Sorting them alone tears its rows apart.'),
      buttons: [tr('Sort Whole Rows'), tr('Sort Selected Cells Only'), tr('Cancel')],
    });
    if (chosen === 0) await client.run('sortExpanded', descending);
    if (chosen === 1) await client.run('sort', descending);
  };
  return [
    command('data.ascending', tr('Sort A to Z'), sort(false), {
      icon: 'TextSortAscending',
    }),
    command('data.descending', tr('Sort Z to A'), sort(true), {
      icon: 'TextSortDescending',
    }),
    command('data.sort', tr('Sort…'), () => openSortDialog(view), { icon: 'ArrowSort' }),
    command('data.filter', tr('Filter'), () => client.run('toggleFilter'), {
      shortcut: 'Mod+Shift+L',
      icon: 'Filter',
    }),
    command('data.filterMenu', tr('Filter Menu'), () => openFilterMenu(view), { shortcut: 'Alt+ArrowDown' }),
    command('data.clearFilter', tr('Clear Filter'), () => client.run('clearFilter'), {
      icon: 'FilterDismiss',
    }),
    command('data.filterAgain', tr('Reapply'), () => client.run('filterAgain'), {
      shortcut: 'Mod+Alt+L',
      icon: 'FilterSync',
    }),
    command('data.advanced', tr('Advanced…'), () => openAdvancedFilter(view), { icon: 'FilterAdd' }),
    command('paste.special', tr('Paste Special…'), () => openPasteSpecial(view), { shortcut: 'Mod+Alt+V' }),
    command('data.duplicates', tr('Remove Duplicates…'), () => openDuplicatesDialog(view), {
      icon: 'TableDeleteRow',
    }),
    command('data.subtotal', tr('Subtotal…'), () => openSubtotalDialog(view), { icon: 'TextNumberListLtr' }),
    command('data.import', tr('From Text/CSV…'), () => openImport(view), { icon: 'DocumentText' }),
    command('data.refreshAll', tr('Refresh All'), () => refreshTexts(view, 'all'), {
      shortcut: 'Mod+Alt+F5',
      icon: 'ArrowSync',
    }),
    command('data.refresh', tr('Refresh'), () => refreshTexts(view, 'here'), {
      shortcut: 'Alt+F5',
      icon: 'ArrowClockwise',
      enabled: sheet.imported || sheet.pivot !== undefined,
    }),
    command('data.split', tr('Text to Columns…'), () => openSplitDialog(view), { icon: 'TextColumnTwo' }),
    command('fill.series', tr('Series…'), () => openSeriesDialog(view)),
    command('select.special', tr('Go To Special…'), () => openGoToSpecial(view)),
    command('select.visible', tr('Select Visible Cells'), () => client.run('selectSpecial', 'visible'), {
      shortcut: 'Alt+;',
    }),
    command('select.notes', tr('Select Cells With Notes'), () => client.run('selectSpecial', 'notes'), {
      shortcut: 'Mod+Shift+O',
    }),
    command('select.blanks', tr('Select Blank Cells'), () => client.run('selectSpecial', 'blanks')),
    command('select.constants', tr('Select Constants'), () => client.run('selectSpecial', 'constants')),
    command('select.formulas', tr('Select Formulas'), () => client.run('selectSpecial', 'formulas')),
  ];
};
