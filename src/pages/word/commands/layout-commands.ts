// Breaks, paper, margins, columns, and what is done to every line of a page.
import { isCaret } from '#docx/edit/document/positions.ts';
import type { SectionBreak } from '#docx/edit/sections/breaks.ts';
import type { PageSetup } from '#docx/edit/sections/page-setup.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { lengthText } from '#pages/shared/settings/lengths.ts';
import { openHyphenation } from '#pages/word/dialogs/hyphenation-dialog.ts';
import { openColumnsDialog, openPageSetup } from '#pages/word/dialogs/page-dialog.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { apply } from './command-list.ts';

/**
 * Short tables of margins, papers, columns, line numbers and breaks feed both the exported id
 * lists and the rows of `layoutCommands`, so an entry added to a table turns up in both under the
 * same id. `pageFacts` reads the section and the right to edit from the view; a row's `now` turns
 * these facts into its state, and its `run` acts on the view. Page changes go through
 * `view.stories.setUpPages`, while breaks and hyphenation are sent as operations through `apply`.
 * Lengths are in points, 72 to the inch.
 */
const inch = 72;
/**
 * Spreading this and then naming two sides overrides just those: Moderate becomes 72 above and
 * below, 54 left and right.
 */
const all = (side: number) => ({ top: side, right: side, bottom: side, left: side });

const margins: readonly (readonly [string, string, NonNullable<PageSetup['margins']>])[] = [
  ['normal', tr('Normal'), all(inch)],
  ['narrow', tr('Narrow'), all(inch / 2)],
  ['moderate', tr('Moderate'), { ...all(inch), left: 54, right: 54 }],
  ['wide', tr('Wide'), { ...all(inch), left: 144, right: 144 }],
];

/**
 * Compares top with left alone, so it relies on setups whose opposite sides are equal. Normal (72,
 * 72) takes the short form, Moderate (72, 54) the long one. A side left out counts as 0.
 */
function marginLabel(name: string, { top = 0, left = 0 }: NonNullable<PageSetup['margins']>): string {
  const [above, beside] = [lengthText(top), lengthText(left)];
  return top === left
    ? tr('{name} ({above} all around)', { name, above })
    : tr('{name} ({above} above and below, {beside} beside)', { name, above, beside });
}

/**
 * Points in a millimeter: A4 comes to about 595.28 × 841.89.
 */
const millimeter = 72 / 25.4;
/**
 * The shorter side comes first in each row; `isPaper` compares sorted sides and would miss a row
 * written the other way round.
 */
const papers: readonly (readonly [string, string, number, number])[] = [
  ['letter', tr('Letter (8.5″ × 11″)'), 612, 792],
  ['legal', tr('Legal (8.5″ × 14″)'), 612, 1008],
  ['a3', tr('A3 (297 × 420 mm)'), 297 * millimeter, 420 * millimeter],
  ['a4', tr('A4 (210 × 297 mm)'), 210 * millimeter, 297 * millimeter],
  ['a5', tr('A5 (148 × 210 mm)'), 148 * millimeter, 210 * millimeter],
  ['b5', tr('B5 (182 × 257 mm)'), 182 * millimeter, 257 * millimeter],
];

/**
 * The place in this list gives the number of columns: index 0 is one column.
 */
const columns = [tr('One Column'), tr('Two Columns'), tr('Three Columns')];

/**
 * `null` means no numbering. It goes into the page setup as it is, but reads `none` in the command
 * id.
 */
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

/**
 * The last value is both what gets sent as `automatic` and what the document's setting is compared
 * with.
 */
const hyphenation = [
  ['none', tr('None'), false],
  ['automatic', tr('Automatic'), true],
] as const;

export const marginCommands = [...margins.map(([id]) => `margins.${id}`), 'page.setup'];
export const paperCommands = papers.map(([id]) => `paper.${id}`);
export const columnCommands = [...columns.map((_, index) => `columns.${index + 1}`), 'columns.custom'];
/**
 * An empty string parts the groups in these lists of ids.
 */
export const lineNumberCommands = [
  ...lineNumbers.map(([restart]) => `lineNumbers.${restart ?? 'none'}`),
  '',
  'lineNumbers.options',
];
export const hyphenationCommands = ['hyphenation.none', 'hyphenation.automatic', '', 'hyphenation.options'];
export const breakCommands = [
  'break.page',
  'break.column',
  '',
  ...sectionBreaks.map(([id]) => `break.${id}`),
];

/**
 * Without a section `isLandscape` is false, as it is for a square page, so Portrait is the one
 * marked then. Rows that need a section have to test `page` themselves.
 */
function pageFacts(view: WordWriting) {
  const page = view.section;
  const isLandscape = page !== undefined && page.page.width > page.page.height;
  return { view, page, isLandscape, enabled: view.mayEdit };
}

type Row = CommandRow<ReturnType<typeof pageFacts>>;
type Page = ReturnType<typeof pageFacts>['page'];

/**
 * Sizes rounded to whole points still match: 595 × 842 counts as A4, although the table holds
 * 595.28 × 841.89.
 */
const isNear = (a: number, b: number) => Math.abs(a - b) < 1;

/**
 * Sorting makes the test blind to orientation: 842 × 595 is A4 as well. The comparison by number
 * matters, since a plain sort goes by text and would put 1008 before 612, and Legal would not be
 * found. Without a section the sides are 0 and match no paper of the table.
 */
function isPaper(section: Page, width: number, height: number): boolean {
  const [shorter, longer] = section
    ? [section.page.width, section.page.height].sort((a, b) => a - b)
    : [0, 0];
  return isNear(shorter!, width) && isNear(longer!, height);
}

/**
 * A side left out of `wanted` becomes -1, which no margin of 0 or more comes near: from 0 the
 * distance is exactly 1, and `isNear` asks for less.
 */
const hasMargins = (section: Page, wanted: NonNullable<PageSetup['margins']>) =>
  section !== undefined &&
  (['top', 'right', 'bottom', 'left'] as const).every(side => isNear(section.page[side], wanted[side] ?? -1));

/** One of several setups, marked while it is in force. */
const setup = (id: string, label: string, change: PageSetup, isOn: (section: Page) => boolean): Row => ({
  id,
  label,
  // Margin rows put their own `now` in place of this one, because their label has to change too.
  now: ({ page }) => ({ checked: isOn(page) }),
  run: ({ view }) => view.stories.setUpPages(tr('Page Setup'), change),
});

/** Selected text gets columns alone. */
function setColumns(view: WordWriting, count: number): void {
  // A selection in a header or note, or a bare caret, sets the columns of the section instead.
  const isPart = view.stories.isBody && !isCaret(view.selection);
  view.stories.setUpPages(tr('Columns'), { columns: { count } }, isPart ? 'selection' : 'section');
}

function openLineNumbers(view: WordWriting, value: number): void {
  const fields = [{ id: 'step', label: tr('Count by'), kind: 'number', value, least: 1, most: 100 }] as const;
  // The answer is rounded, so 2.5 counts by 3; if the form hands back no step, the value it opened
  // with is kept.
  openForm(view, tr('Line Numbers'), [{ fields }], ({ step = value }) =>
    view.stories.setUpPages(tr('Line Numbers'), { lineStep: Math.round(Number(step)) }),
  );
}

/** Headers, notes and text boxes go on at no other page, column or section. */
const inText: Row['now'] = ({ enabled, view }) => ({ enabled: enabled && view.stories.isBody });

export const layoutCommands = commandTable(pageFacts, [
  {
    id: 'break.page',
    label: tr('Page Break'),
    icon: 'DocumentPageBreak',
    shortcut: 'Mod+Enter',
    now: inText,
    run: apply({ op: 'insert_break', type: 'page' }),
  },
  {
    id: 'break.column',
    label: tr('Column Break'),
    shortcut: 'Mod+Shift+Enter',
    now: inText,
    run: apply({ op: 'insert_break', type: 'column' }),
  },
  ...sectionBreaks.map(([type, label]) => ({
    id: `break.${type}`,
    label,
    now: inText,
    run: apply({ op: 'insert_break', type }),
  })),
  ...margins.map(
    ([id, name, sides]): Row => ({
      ...setup(`margins.${id}`, marginLabel(name, sides), { margins: sides }, () => false),
      // The unit of lengths can be another one by now.
      now: ({ page }) => ({ checked: hasMargins(page, sides), label: marginLabel(name, sides) }),
    }),
  ),
  {
    id: 'page.setup',
    label: tr('Page Setup…'),
    icon: 'DocumentSettings',
    // `run` passes `page!` on, so the row has to be off while there is no section.
    now: ({ enabled, page }) => ({ enabled: enabled && page !== undefined }),
    run: ({ view, page }) => openPageSetup(view, page!),
  },
  ...papers.map(([id, label, width, height]) =>
    setup(`paper.${id}`, label, { size: { width, height } }, section => isPaper(section, width, height)),
  ),
  {
    id: 'page.portrait',
    label: tr('Portrait'),
    icon: 'DocumentOnePage',
    // Follows from width and height, not from a stored orientation, so one of the two rows is
    // marked at any time.
    now: ({ isLandscape }) => ({ checked: !isLandscape }),
    run: ({ view }) => view.stories.setUpPages(tr('Page Setup'), { orientation: 'portrait' }),
  },
  {
    id: 'page.landscape',
    label: tr('Landscape'),
    icon: 'DocumentLandscape',
    now: ({ isLandscape }) => ({ checked: isLandscape }),
    run: ({ view }) => view.stories.setUpPages(tr('Page Setup'), { orientation: 'landscape' }),
  },
  ...columns.map(
    (label, index): Row => ({
      id: `columns.${index + 1}`,
      label,
      // A section that says nothing about columns has one, so One Column is marked there.
      now: ({ page }) => ({ checked: (page?.columns?.count ?? 1) === index + 1 }),
      run: ({ view }) => setColumns(view, index + 1),
    }),
  ),
  {
    id: 'columns.custom',
    label: tr('More Columns…'),
    // Guards the `page!` below, as for the page setup.
    now: ({ enabled, page }) => ({ enabled: enabled && page !== undefined }),
    run: ({ view, page }) => openColumnsDialog(view, page!),
  },
  ...lineNumbers.map(([restart, label]) =>
    setup(
      `lineNumbers.${restart ?? 'none'}`,
      label,
      { lineNumbers: restart },
      section => (section?.lineNumbers?.restart ?? null) === restart,
    ),
  ),
  {
    id: 'lineNumbers.options',
    label: tr('Line Numbering Options…'),
    now: ({ enabled, page }) => ({ enabled: enabled && page !== undefined }),
    // Starts from 1 where the section counts no lines yet.
    run: ({ view, page }) => openLineNumbers(view, page?.lineNumbers?.countBy ?? 1),
  },
  ...hyphenation.map(
    ([id, label, automatic]): Row => ({
      id: `hyphenation.${id}`,
      label,
      // Anything but `true`, an absent setting included, counts as off and marks None.
      now: ({ view }) => ({
        checked: (view.session.document.model.autoHyphenation === true) === automatic,
      }),
      run: apply({ op: 'set_hyphenation', automatic }),
    }),
  ),
  {
    id: 'hyphenation.options',
    label: tr('Hyphenation Options…'),
    run: ({ view }) => openHyphenation(view),
  },
]);
