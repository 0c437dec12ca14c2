// Breaks, paper, margins, columns, and what is done to every line of a page.
import { isCaret } from '#docx/edit/document/positions.ts';
import type { SectionBreak } from '#docx/edit/sections/breaks.ts';
import type { PageSetup } from '#docx/edit/sections/page-setup.ts';
import { command } from '#pages/shared/commands/command.ts';
import { lengthText } from '#pages/shared/lengths.ts';
import { openHyphenation } from '#pages/word/dialogs/hyphenation-dialog.ts';
import { openColumnsDialog, openPageSetup } from '#pages/word/dialogs/page-dialog.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

const inch = 72;
const all = (side: number) => ({ top: side, right: side, bottom: side, left: side });

const margins: readonly (readonly [string, string, NonNullable<PageSetup['margins']>])[] = [
  ['normal', tr('Normal'), all(inch)],
  ['narrow', tr('Narrow'), all(inch / 2)],
  ['moderate', tr('Moderate'), { ...all(inch), left: 54, right: 54 }],
  ['wide', tr('Wide'), { ...all(inch), left: 144, right: 144 }],
];

function marginLabel(name: string, { top = 0, left = 0 }: NonNullable<PageSetup['margins']>): string {
  const [above, beside] = [lengthText(top), lengthText(left)];
  return top === left
    ? tr('{name} ({above} all around)', { name, above })
    : tr('{name} ({above} above and below, {beside} beside)', { name, above, beside });
}

const millimeter = 72 / 25.4;
const papers: readonly (readonly [string, string, number, number])[] = [
  ['letter', tr('Letter (8.5″ × 11″)'), 612, 792],
  ['legal', tr('Legal (8.5″ × 14″)'), 612, 1008],
  ['a3', tr('A3 (297 × 420 mm)'), 297 * millimeter, 420 * millimeter],
  ['a4', tr('A4 (210 × 297 mm)'), 210 * millimeter, 297 * millimeter],
  ['a5', tr('A5 (148 × 210 mm)'), 148 * millimeter, 210 * millimeter],
  ['b5', tr('B5 (182 × 257 mm)'), 182 * millimeter, 257 * millimeter],
];

const columns = [tr('One Column'), tr('Two Columns'), tr('Three Columns')];

const lineNumbers: readonly (readonly [NonNullable<PageSetup['lineNumbers']> | null, string])[] = [
  [null, tr('None')],
  ['continuous', tr('Continuous')],
  ['newPage', tr('Restart Each Page')],
  ['newSection', tr('Restart Each Section')],
];

const sectionBreaks: readonly (readonly [SectionBreak, string])[] = [
  ['nextPage', tr('Section Break (Next Page)')],
  ['continuous', tr('Section Break (Continuous)')],
  ['evenPage', tr('Section Break (Even Page)')],
  ['oddPage', tr('Section Break (Odd Page)')],
];

export const marginCommands = [...margins.map(([id]) => `margins.${id}`), 'margins.custom'];
export const paperCommands = papers.map(([id]) => `paper.${id}`);
export const columnCommands = [...columns.map((_, index) => `columns.${index + 1}`), 'columns.custom'];
export const lineNumberCommands = lineNumbers.map(([restart]) => `lineNumbers.${restart ?? 'none'}`);
export const hyphenationCommands = ['hyphenation.none', 'hyphenation.automatic', '', 'hyphenation.options'];
export const breakCommands = [
  'break.page',
  'break.column',
  '',
  ...sectionBreaks.map(([id]) => `break.${id}`),
];

export const layoutCommands: CommandArea = view => {
  const enabled = !view.readOnly;
  const page = view.section;
  const setUp = (setup: PageSetup) => () => view.stories.setUpPages(tr('Page Setup'), setup);
  /** Selected text gets columns alone. */
  const setColumns = (count: number) => {
    const isPart = view.stories.isBody && !isCaret(view.selection);
    view.stories.setUpPages(tr('Columns'), { columns: { count } }, isPart ? 'selection' : 'section');
  };
  const isLandscape = page !== undefined && page.page.width > page.page.height;
  const near = (a: number, b: number) => Math.abs(a - b) < 1;
  const isPaper = (width: number, height: number) => {
    const sides = page ? [page.page.width, page.page.height].sort((a, b) => a - b) : [0, 0];
    return near(sides[0]!, width) && near(sides[1]!, height);
  };
  const hasMargins = (wanted: NonNullable<PageSetup['margins']>) =>
    page !== undefined &&
    (['top', 'right', 'bottom', 'left'] as const).every(side => near(page.page[side], wanted[side] ?? -1));
  return [
    command('break.page', tr('Page Break'), () => view.apply({ op: 'insert_break', type: 'page' }), {
      icon: 'DocumentPageBreak',
      shortcut: 'Mod+Enter',
      enabled,
    }),
    command('break.column', tr('Column Break'), () => view.apply({ op: 'insert_break', type: 'column' }), {
      enabled,
      shortcut: 'Mod+Shift+Enter',
    }),
    ...sectionBreaks.map(([type, label]) =>
      command(`break.${type}`, label, () => view.apply({ op: 'insert_break', type }), {
        enabled,
      }),
    ),
    ...margins.map(([id, name, sides]) =>
      command(`margins.${id}`, marginLabel(name, sides), setUp({ margins: sides }), {
        enabled,
        checked: hasMargins(sides),
      }),
    ),
    command(
      'margins.custom',
      tr('Page Setup…'),
      () => {
        if (page) openPageSetup(view, page);
      },
      { icon: 'DocumentSettings', enabled: enabled && page !== undefined },
    ),
    ...papers.map(([id, label, width, height]) =>
      command(`paper.${id}`, label, setUp({ size: { width, height } }), {
        enabled,
        checked: isPaper(width, height),
      }),
    ),
    command('orientation.portrait', tr('Portrait'), setUp({ orientation: 'portrait' }), {
      icon: 'DocumentOnePage',
      enabled,
      checked: !isLandscape,
    }),
    command('orientation.landscape', tr('Landscape'), setUp({ orientation: 'landscape' }), {
      icon: 'DocumentLandscape',
      enabled,
      checked: isLandscape,
    }),
    ...columns.map((label, index) =>
      command(`columns.${index + 1}`, label, () => setColumns(index + 1), {
        enabled,
        checked: (page?.columns?.count ?? 1) === index + 1,
      }),
    ),
    command(
      'columns.custom',
      tr('More Columns…'),
      () => {
        if (page) openColumnsDialog(view, page);
      },
      { enabled: enabled && page !== undefined },
    ),
    ...lineNumbers.map(([restart, label]) =>
      command(`lineNumbers.${restart ?? 'none'}`, label, setUp({ lineNumbers: restart }), {
        enabled,
        checked: (page?.lineNumbers?.restart ?? null) === restart,
      }),
    ),
    ...[false, true].map(on =>
      command(
        `hyphenation.${on ? 'automatic' : 'none'}`,
        on ? tr('Automatic') : tr('None'),
        () => view.apply({ op: 'set_hyphenation', automatic: on }),
        { enabled, checked: (view.session.document.model.autoHyphenation === true) === on },
      ),
    ),
    command('hyphenation.options', tr('Hyphenation Options…'), () => openHyphenation(view), { enabled }),
  ];
};
