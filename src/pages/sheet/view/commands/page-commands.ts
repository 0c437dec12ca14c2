// How the sheet is printed: paper, margins, scale, areas, breaks, headers.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { marginPresets } from '#pages/sheet/view/dialogs/margin-presets.ts';
import { openPageSetup } from '#pages/sheet/view/dialogs/page-setup.ts';
import { tr } from '#types/tr.ts';
import { joinHeaderFooter, splitHeaderFooter } from '#xlsx/print/headers/header-codes.ts';
import { headerPresets } from '#xlsx/print/headers/header-presets.ts';
import { edit, type SheetNow, sheetNow } from './command-list.ts';

/** Texts that aren't in the list are told by one word. */
function chosenHeader(stored: string): string {
  // Splitting and joining again brings the stored text into the form that joining produces, so it
  // can be compared with the presets by plain equality.
  const code = joinHeaderFooter(splitHeaderFooter(stored));
  return headerPresets('', '').some(preset => preset.code === code) ? code : tr('Custom');
}

/**
 * Each preset becomes a command of its own with a fixed edit; they are spread into the table
 * below.
 */
const margins = marginPresets.map(({ id, label, margins }) => ({
  id: `margins.${id}`,
  label,
  run: edit({ op: 'set_up_page', margins }),
}));

async function scalePage({ view, client }: SheetNow, text = ''): Promise<void> {
  // A decimal comma is accepted and anything after the number is ignored: `82,5 %` gives 82.5.
  // Text without a number gives NaN.
  const percent = Number.parseFloat(text.replace(',', '.'));
  // NaN fails both comparisons, so it ends in the same message as 5 or 500. Setting `fit` to null
  // belongs to a fixed scale: while a fit is set, the scale command shows 'Automatic' instead of
  // the percentage.
  if (percent >= 10 && percent <= 400) await client.edit({ op: 'set_up_page', scale: percent, fit: null });
  else view.host.notify(tr('A sheet prints at 10 to 400 % of its size.'));
}

/** `size` is pages across and down, such as `1x0`; none is as many as it takes. */
function fitPages({ client }: SheetNow, size = ''): Promise<void> {
  // `1x0` becomes width 1 and height 0: one page across, as many down as needed. An empty `size`
  // yields numbers of no use here, so the next line tests the text itself and sends null, which
  // ends fitting.
  const [width, height] = size.split('x').map(Number);
  return client.edit({ op: 'set_up_page', fit: size ? { width, height } : null });
}

/**
 * The values shown come from `sheet.page`, while the edits name just the settings they change.
 */
export const pageCommands = commandTable(sheetNow, [
  {
    id: 'page.setup',
    label: tr('Page Setup…'),
    icon: 'DocumentSettings',
    run: ({ view }) => openPageSetup(view),
  },
  ...margins,
  {
    id: 'page.landscape',
    label: tr('Landscape'),
    icon: 'DocumentLandscape',
    now: ({ sheet }) => ({ checked: sheet.page.landscape }),
    // The new value is the opposite of what the sheet told last; gridlines and headings are
    // switched in the same way.
    run: ({ client, sheet }) => client.edit({ op: 'set_up_page', landscape: !sheet.page.landscape }),
  },
  {
    id: 'page.paper',
    label: tr('Paper'),
    now: ({ sheet }) => ({ value: String(sheet.page.paperSize) }),
    // Sizes travel as text in the control and as numbers in the edit. A missing, unreadable or
    // zero size becomes 9.
    run: ({ client }, size) => client.edit({ op: 'set_up_page', paperSize: Number(size) || 9 }),
  },
  {
    id: 'page.scale',
    label: tr('Scale'),
    // With a fit the stored percentage isn't what decides the size, so a word is shown in its
    // place.
    now: ({ sheet: { page } }) => ({ value: page.fit ? tr('Automatic') : `${page.scale} %` }),
    run: scalePage,
  },
  {
    id: 'page.fit',
    label: tr('Fit to Pages'),
    // Passed on as stored, in contrast to the `1x0` text that `run` takes apart.
    now: ({ sheet }) => ({ value: sheet.page.fit }),
    run: fitPages,
  },
  {
    id: 'page.gridlines',
    label: tr('Print Gridlines'),
    icon: 'Grid',
    now: ({ sheet }) => ({ checked: sheet.page.gridlines }),
    run: ({ client, sheet }) => client.edit({ op: 'set_up_page', gridlines: !sheet.page.gridlines }),
  },
  {
    id: 'page.headings',
    label: tr('Print Headings'),
    icon: 'TableFreezeColumnAndRow',
    now: ({ sheet }) => ({ checked: sheet.page.headings }),
    run: ({ client, sheet }) => client.edit({ op: 'set_up_page', headings: !sheet.page.headings }),
  },
  {
    id: 'page.header',
    label: tr('Header'),
    now: ({ sheet }) => ({ value: chosenHeader(sheet.page.header) }),
    // Only the header of odd pages is named in the edit. Without a chosen text, an empty one is
    // sent.
    run: ({ client }, oddHeader = '') => client.edit({ op: 'set_up_page', headerFooter: { oddHeader } }),
  },
  {
    id: 'page.footer',
    label: tr('Footer'),
    now: ({ sheet }) => ({ value: chosenHeader(sheet.page.footer) }),
    // The footer's counterpart: it names `oddFooter` alone, so header and footer are chosen
    // independently.
    run: ({ client }, oddFooter = '') => client.edit({ op: 'set_up_page', headerFooter: { oddFooter } }),
  },
  { id: 'area.set', label: tr('Set Print Area'), run: edit({ op: 'set_print_area', how: 'set' }) },
  { id: 'area.add', label: tr('Add to Print Area'), run: edit({ op: 'set_print_area', how: 'add' }) },
  { id: 'area.clear', label: tr('Clear Print Area'), run: edit({ op: 'set_print_area', how: 'clear' }) },
  {
    id: 'break.insert',
    label: tr('Insert Page Break'),
    run: edit({ op: 'change_page_breaks', how: 'insert' }),
  },
  {
    id: 'break.remove',
    label: tr('Remove Page Break'),
    run: edit({ op: 'change_page_breaks', how: 'remove' }),
  },
  {
    id: 'break.reset',
    label: tr('Reset All Page Breaks'),
    run: edit({ op: 'change_page_breaks', how: 'reset' }),
  },
  {
    id: 'titles.rows',
    label: tr('Repeat Selected Rows'),
    run: edit({ op: 'set_print_titles', axis: 'row' }),
  },
  {
    id: 'titles.columns',
    label: tr('Repeat Selected Columns'),
    run: edit({ op: 'set_print_titles', axis: 'column' }),
  },
  { id: 'titles.none', label: tr('Repeat Nothing'), run: edit({ op: 'set_print_titles', axis: 'none' }) },
  {
    id: 'print.preview',
    label: tr('Print Preview'),
    icon: 'DocumentSearch',
    shortcut: 'Mod+F2',
    run: ({ view }) => view.output.open('print'),
  },
  {
    id: 'print.whole',
    label: tr('Print Entire Workbook'),
    icon: 'DocumentTable',
    // This setting belongs to the view and is changed through it, not by an edit sent to the
    // client.
    now: ({ view }) => ({ checked: view.printSettings.what === 'entireWorkbook' }),
    run({ view }) {
      const { printSettings } = view;
      // Any value other than 'entireWorkbook' counts as off. Switching on and off again therefore
      // ends at 'activeSheets', whatever was chosen before.
      const what = printSettings.what === 'entireWorkbook' ? 'activeSheets' : 'entireWorkbook';
      // The other print settings are copied along, since the whole object is handed over.
      view.setPrintSettings({ ...printSettings, what });
    },
  },
]);
