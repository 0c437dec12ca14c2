// What is done with lists.
import { always, commandTable } from '#pages/shared/commands/command-table.ts';
import { sortPivot } from '#pages/sheet/pivots/pivot-commands.ts';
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
import { does, editable, type SheetNow } from './command-list.ts';

/** What a person does behind it, such as a save, comes behind the sorted rows. */
async function sort(now: SheetNow, descending: boolean): Promise<void> {
  const { view, client } = now;
  // Inside a PivotTable the sorting is left to sortPivot, and the session isn't asked about
  // neighboring data.
  if (view.sheet?.pivot?.here) return sortPivot(view, descending);
  // The question to the session and the sort that follows go through typing.pending as one step,
  // which is what keeps later actions behind them.
  await view.typing.pending.bring(client.run('sortsPartOfList'), async isPart => {
    // The sort itself is awaited, but the question to the person is not: awaiting it would hold up
    // what is pending until the dialog is answered. As nobody waits for askForRows, its errors
    // need their own catch.
    if (!isPart) await client.run('sort', descending);
    else askForRows(now, descending).catch(error => view.host.showError(error));
  });
}

async function askForRows({ view, client }: SheetNow, descending: boolean): Promise<void> {
  // The answer is the position of the button, so the order of the buttons and the numbers compared
  // below belong together.
  const chosen = await view.host.ask({
    message: tr('There is data beside the selected cells. Sorting them alone tears its rows apart.'),
    buttons: [tr('Sort Whole Rows'), tr('Sort Selected Cells Only'), tr('Cancel')],
    isExpected: true,
  });
  // Whole rows are 0, the selected cells alone 1. Cancel is 2 and matches neither, so nothing is
  // sorted.
  if (chosen === 0) await client.run('sortExpanded', descending);
  if (chosen === 1) await client.run('sort', descending);
}

/**
 * Based on editable, which looks only at whether the workbook can be changed: unlike cellsNow, a
 * selected object doesn't turn these commands off. Rows that merely select cells put `always` in
 * place of that, since they change nothing.
 */
export const dataCommands = commandTable(editable, [
  {
    id: 'data.ascending',
    label: tr('Sort A to Z'),
    icon: 'TextSortAscending',
    run: now => sort(now, false),
  },
  {
    id: 'data.descending',
    label: tr('Sort Z to A'),
    icon: 'TextSortDescending',
    run: now => sort(now, true),
  },
  { id: 'data.sort', label: tr('Sort…'), icon: 'ArrowSort', run: ({ view }) => openSortDialog(view) },
  {
    id: 'data.filter',
    label: tr('Filter'),
    icon: 'Filter',
    shortcut: 'Mod+Shift+L',
    // Checked by the buttons rather than by isActive, so a filter that is switched on but hides
    // nothing yet still shows as on.
    now: ({ sheet }) => ({ checked: sheet.filter.hasButtons }),
    run: does('toggleFilter'),
  },
  {
    id: 'data.filterMenu',
    label: tr('Filter Menu'),
    shortcut: 'Alt+ArrowDown',
    // Waits for the menu but drops its result, so that the command gives back nothing.
    run: async ({ view }) => void (await openFilterMenu(view)),
  },
  {
    id: 'data.clearFilter',
    label: tr('Clear Filter'),
    icon: 'FilterDismiss',
    // Buttons alone don't suffice here: there must be an active filter to clear.
    now: ({ sheet }) => ({ enabled: sheet.filter.isActive }),
    run: does('clearFilter'),
  },
  {
    id: 'data.filterAgain',
    label: tr('Reapply'),
    icon: 'FilterSync',
    shortcut: 'Mod+Alt+L',
    // Applying again makes sense only with conditions in force, so this follows isActive as
    // clearing does.
    now: ({ sheet }) => ({ enabled: sheet.filter.isActive }),
    run: does('filterAgain'),
  },
  {
    id: 'data.advanced',
    label: tr('Advanced…'),
    icon: 'FilterAdd',
    run: ({ view }) => openAdvancedFilter(view),
  },
  {
    id: 'paste.special',
    label: tr('Paste Special…'),
    shortcut: 'Mod+Alt+V',
    run: ({ view }) => openPasteSpecial(view),
  },
  {
    id: 'data.duplicates',
    label: tr('Remove Duplicates…'),
    icon: 'TableDeleteRow',
    run: ({ view }) => openDuplicatesDialog(view),
  },
  {
    id: 'data.subtotal',
    label: tr('Subtotal…'),
    icon: 'TextNumberListLtr',
    run: ({ view }) => openSubtotalDialog(view),
  },
  {
    id: 'data.import',
    label: tr('From Text/CSV…'),
    icon: 'DocumentText',
    run: ({ view }) => openImport(view),
  },
  {
    id: 'data.refreshAll',
    label: tr('Refresh All'),
    icon: 'ArrowSync',
    shortcut: 'Mod+Alt+F5',
    // The order matters: links to other workbooks are brought up to date first, and only then what
    // may be computed from them. Without access to files the first step is left out and the
    // refresh still runs.
    async run({ view }) {
      // Texts and PivotTables may go by what other workbooks hold now.
      if (view.readsFiles()) await view.links.updateAll();
      // Here 'all' refreshes throughout, where the command below passes 'here' for the place of
      // the selection.
      await refreshTexts(view, 'all');
    },
  },
  {
    id: 'data.refresh',
    label: tr('Refresh'),
    icon: 'ArrowClockwise',
    shortcut: 'Alt+F5',
    // Needs something that can be refreshed at the selection: imported text or a PivotTable.
    now: ({ sheet }) => ({ enabled: sheet.imported || sheet.pivot !== undefined }),
    run: ({ view }) => refreshTexts(view, 'here'),
  },
  {
    id: 'data.split',
    label: tr('Text to Columns…'),
    icon: 'TextColumnTwo',
    run: ({ view }) => openSplitDialog(view),
  },
  {
    id: 'fill.flash',
    label: tr('Flash Fill'),
    icon: 'Flash',
    shortcut: 'Mod+E',
    run: does('flashFill'),
  },
  { id: 'fill.series', label: tr('Series…'), run: ({ view }) => openSeriesDialog(view) },
  {
    id: 'select.special',
    label: tr('Go To Special…'),
    now: always,
    // Opens a dialog that picks cells by kind; the rows below reach some of those kinds directly,
    // through selectSpecial with a fixed name.
    run: ({ view }) => openGoToSpecial(view),
  },
  {
    id: 'select.visible',
    label: tr('Select Visible Cells'),
    shortcut: tr('Alt+; ¦keys'),
    now: always,
    run: does('selectSpecial', 'visible'),
  },
  {
    id: 'select.notes',
    label: tr('Select Cells With Notes'),
    shortcut: 'Mod+Shift+O',
    now: always,
    run: does('selectSpecial', 'notes'),
  },
  { id: 'select.blanks', label: tr('Select Blank Cells'), now: always, run: does('selectSpecial', 'blanks') },
  {
    id: 'select.constants',
    label: tr('Select Constants'),
    now: always,
    run: does('selectSpecial', 'constants'),
  },
  {
    id: 'select.formulas',
    label: tr('Select Formulas'),
    now: always,
    run: does('selectSpecial', 'formulas'),
  },
]);
