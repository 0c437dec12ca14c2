// The ribbon's tab for the look of a workbook on paper, and its theme.
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, menu, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { themeGroup } from '#pages/shared/themes/theme-commands.ts';
import { tr } from '#types/tr.ts';
import { headerPresets } from '#xlsx/print/headers/header-presets.ts';
import { usualPapers } from '#xlsx/print/paper-sizes.ts';

/**
 * Describes the ribbon's page tab as plain data: groups of controls that name their commands by id
 * and hold no behavior themselves. The lists of papers, scales and fits are built once, when the
 * module loads, and are shared by whatever tabs are made later. The lists for headers and footers
 * are built anew at each call of pageTab. A change to a command's id has to be made here as well.
 */
const papers = usualPapers.map(([value, label]) => ({ value: String(value), label }));
/**
 * Plain strings, unlike the pairs of value and label above: 90 becomes "90 %", with the space and
 * the sign as part of the text.
 */
const scales = [100, 90, 80, 75, 70, 60, 50, 40, 25].map(percent => `${percent} %`);
/**
 * The values read as pages across, then pages down, and 0 leaves that direction free: "1x0" holds
 * all columns on one page and lets the rows run on. The empty value stands for no fitting.
 */
const fits = [
  { value: '', label: tr('Don’t fit to pages') },
  { value: '1x1', label: tr('All on one page') },
  { value: '1x0', label: tr('All columns on one page') },
  { value: '0x1', label: tr('All rows on one page') },
];
/**
 * Header and footer share the presets and differ in the words for having none, which the caller
 * passes in.
 */
const headerCodes = (none: string) => {
  // The first preset is skipped, since the entry with the empty value takes its place at the head
  // of the list.
  const [, ...presets] = headerPresets(tr('Sheet name'), tr('File name'));
  return [{ value: '', label: none }, ...presets.map(({ code, label }) => ({ value: code, label }))];
};

export const pageTab = (): RibbonTab => ({
  id: 'page',
  label: tr('Page Layout'),
  groups: [
    themeGroup,
    {
      label: tr('Page'),
      controls: [
        { kind: 'button', command: 'page.setup', large: true },
        menu(tr('Margins'), 'DocumentMargins', ['margins.normal', 'margins.wide', 'margins.narrow'], true),
        { kind: 'toggle', command: 'page.landscape', large: true },
        { kind: 'choice', command: 'page.paper', choices: papers, width: 110, isOfOne: true },
        { kind: 'break' },
        menu(tr('Print Area'), 'TableSimple', ['area.set', 'area.add', 'area.clear']),
        menu(tr('Breaks'), 'DocumentPageBreak', ['break.insert', 'break.remove', 'break.reset']),
        menu(tr('Print Titles'), 'TableFreezeRow', ['titles.rows', 'titles.columns', 'titles.none']),
      ],
    },
    {
      label: tr('Scale to Fit'),
      controls: [
        { kind: 'choice', command: 'page.fit', choices: fits, width: 150, isOfOne: true },
        { kind: 'break' },
        { kind: 'typed', command: 'page.scale', choices: scales, width: 108 },
      ],
    },
    {
      label: tr('Header & Footer'),
      controls: [
        {
          kind: 'choice',
          command: 'page.header',
          choices: headerCodes(tr('No header')),
          width: 190,
          isOfOne: true,
        },
        { kind: 'break' },
        {
          kind: 'choice',
          command: 'page.footer',
          choices: headerCodes(tr('No footer')),
          width: 190,
          isOfOne: true,
        },
      ],
    },
    {
      label: tr('Print'),
      controls: [
        { kind: 'button', command: 'print.preview', large: true },
        { kind: 'button', command: 'file.print', large: true },
        toggle('page.gridlines', true),
        toggle('print.whole', true),
        { kind: 'break' },
        toggle('page.headings', true),
        button('file.export', true),
      ],
    },
  ],
});
