// What people do with cells and lists all day, as the window asks the session for it: each command on a small list that
// lies beside everything else on the sheet.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { lastRow, parseRange, type Range, rangeText } from '#xlsx/model/address.ts';

/**
 * Lays a list of five rows and four columns into whatever sheet is in front, and names the
 * commands that tests run on it. withList picks the spot and pastes the list. The ListPlace it
 * returns turns addresses written as if the list began at A1 into those of the real cells. Each
 * entry of sheetCommands pairs such an address with a run and the undo step expected of it, and
 * some have a before that sets up the clipboard, a filter, a rule or a link. The commands act on
 * the session's selection, so the selecting comes first, then before, then run.
 */
const list = [
  ['Name', 'Count', 'Date', 'Text'],
  ['pear', '5', '1/31/2026', 'a b'],
  ['apple', '7.25', '2/1/2026', 'c d e'],
  ['pear', '5', '1/31/2026', 'a b'],
  ['plum', '=1+2', '', 'x*y'],
];

/** Names cells as if the list began at A1. */
export interface ListPlace {
  range(text: string): Range;
  named(text: string): string;
  select(text: string): void;
}

/** Puts the list into the sheet in front. */
export async function withList(session: SheetSession): Promise<ListPlace> {
  // Measured once, before the paste adds to the used cells, so the three functions returned below
  // go on naming the same cells however the sheet grows or shrinks later.
  const { rows, columns } = session.sheet.cells.usedBounds();
  // With 10 used rows and 4 used columns the shift is 12 down and 5 across, so A1 becomes F13. The
  // caps keep the list near the start of a huge sheet: 5000 rows count as 300, and the list then
  // begins in row 303, to the right of the used columns as long as those are 60 or fewer.
  const [down, across] = [Math.min(rows, 300) + 2, Math.min(columns, 60) + 1];
  const range = (text: string): Range => {
    const { top, left, bottom, right } = parseRange(text);
    // Only the bottom is held back. B1:B1048576 moved down by 12 would end beyond the sheet, so it
    // stops at the last row, while its top still moves and leaves the cells above the list alone.
    const end = Math.min(bottom + down, lastRow);
    return { top: top + down, left: left + across, bottom: end, right: right + across };
  };
  const select = (text: string) => session.select(selectedRange(range(text)), true);
  // The paste names no target of its own, so the selection has to stand on the list's first cell
  // before it.
  select('A1');
  // Tabs part the columns and line ends the rows, as in text from the clipboard. The entries go in
  // as text, so it is the paste that makes numbers, dates and the formula =1+2 of them.
  await actions.paste(session, list.map(row => row.join('\t')).join('\n'));
  return { range, named: text => rangeText(range(text)), select };
}

/**
 * The result is unknown because some of these return at once and others give a promise. A caller
 * has to await each one before it looks at the sheet.
 */
type Run = (session: SheetSession, place: ListPlace) => unknown;

export interface SheetCommand {
  /**
   * Written as if the list began at A1, so it has to go through the place's select and never
   * straight to the session.
   */
  readonly selected: string;
  /** What the undo button calls it. */
  readonly step: string;
  readonly run: Run;
  /** What has to be done before it. */
  readonly before?: Run;
}

/**
 * Taken off the object, these are called without it as their receiver, so they must not need
 * `this`. Where toggleFilter itself stands as a run or a before, it is handed the place as a
 * second argument too.
 */
const { edit, pastePart, filterColumn, toggleFilter, putRule } = actions;
/**
 * Copies first, since moving the selection changes what would be copied. F2 then leaves column E
 * free between the list and what gets pasted: A1:D5 lands in F2:I6.
 */
const copy: Run = (session, { select }) => {
  actions.copySelection(session);
  select('F2');
};
const cut: Run = (session, { select }) => {
  actions.cutSelection(session);
  select('F2');
};
const plain = { operation: 'none', skipBlanks: false, transpose: false } as const;
/**
 * Greater than 4 splits the Count column: 5, 7.25 and 5 meet the test, and the 3 from =1+2 does
 * not. The rule goes to the cells selected at that moment, passed on as text.
 */
const addRule: Run = session =>
  putRule(
    session,
    actions.selectedText(session),
    {
      test: { kind: 'cell', operator: 'greaterThan', values: ['4'] },
      format: { bold: true, fill: '#FFC7CE' },
    },
    undefined,
  );
const scale: Run = session =>
  putRule(
    session,
    actions.selectedText(session),
    {
      kind: 'scale',
      stops: [
        { type: 'min', text: '', color: '#FFFFFF' },
        { type: 'max', text: '', color: '#63BE7B' },
      ],
    },
    undefined,
  );
/**
 * The column is named by its heading cell on the real sheet. Of the names pear, apple, pear and
 * plum, the rows 2 and 4 of the list stay in view.
 */
const filter: Run = (session, { range }) => {
  const { top: row, left: column } = range('A1');
  return filterColumn(
    session,
    { row, column },
    { kind: 'values', texts: ['pear'], blanks: false, dates: [] },
  );
};
/**
 * In the list, x*y in D5 is the one text that holds a star and the only one that ends in y, so the
 * star in the query matters here.
 */
const query = {
  text: '*y',
  matchCase: false,
  wholeWords: false,
  wholeCell: false,
  allSheets: false,
  shownOnly: false,
  byColumns: false,
};
const split = { kind: 'delimited', delimiters: ' ', qualifier: '"', consecutive: true } as const;
/**
 * Columns are given by their numbers on the sheet, not within the list, which is why they are read
 * off moved ranges. Names make the groups and Count is summed.
 */
const subtotal: Run = (session, { range }) =>
  actions.subtotal(session, range('A1:D5'), {
    by: range('A1').left,
    kind: 'sum',
    columns: [range('B1').left],
    replaces: true,
    breaksPages: false,
    below: true,
  });

/** By what a person would call them. */
export const sheetCommands: Readonly<Record<string, SheetCommand>> = {
  bold: {
    selected: 'A1:D1',
    step: 'Format Cells',
    run: s => edit(s, { op: 'format_cells', font: { bold: true } }),
  },
  'a number format': {
    selected: 'B2:B5',
    step: 'Format Cells',
    run: s => edit(s, { op: 'format_cells', numberFormat: '0.000' }),
  },
  'a fill of the whole column': {
    selected: 'B1:B1048576',
    step: 'Format Cells',
    // Gives the column a width of its own first, so that the fill meets a column that already has
    // properties to keep.
    before: s => edit(s, { op: 'size_lines', axis: 'column', size: 22 }),
    run: s => edit(s, { op: 'format_cells', fill: '#FFFF00' }),
  },
  'more decimals': { selected: 'B2:B5', step: 'Format Cells', run: s => actions.changeDecimals(s, 1) },
  borders: { selected: 'A1:D5', step: 'Borders', run: s => edit(s, { op: 'draw_borders', preset: 'all' }) },
  'a cell style': {
    selected: 'A2',
    step: 'Cell Style',
    run: s => edit(s, { op: 'apply_cell_style', style: 'Good' }),
  },
  'a new cell style': {
    selected: 'A2',
    step: 'Cell Style',
    run: s => edit(s, { op: 'create_cell_style', name: 'Mine' }),
  },
  'merged cells': {
    selected: 'A8:C8',
    step: 'Merge Cells',
    // Row 8 lies three rows below the list's last one, so the merge touches none of its texts.
    run: s => edit(s, { op: 'merge_cells', how: 'plain' }),
  },
  'a typed text': { selected: 'F1', step: 'Typing', run: s => actions.enter(s, 'typed', 'stay') },
  'one entry in all cells': {
    selected: 'F1:G3',
    step: 'Typing',
    run: s => edit(s, { op: 'enter_in_all', text: '=1+1' }),
  },
  'cleared contents': {
    selected: 'A2:D3',
    step: 'Clear',
    run: s => edit(s, { op: 'clear_cells', what: 'contents' }),
  },
  'cleared formats': {
    selected: 'C2:C4',
    step: 'Clear Formats',
    run: s => edit(s, { op: 'clear_cells', what: 'formats' }),
  },
  'cleared cells': {
    selected: 'C2:C4',
    step: 'Clear',
    run: s => edit(s, { op: 'clear_cells', what: 'all' }),
  },
  'fill down': { selected: 'B2:B5', step: 'Fill Down', run: s => edit(s, { op: 'fill_cells', to: 'down' }) },
  'fill right': {
    selected: 'B2:E5',
    step: 'Fill Right',
    // Column E lies just outside the list, so the fill runs over its columns C and D and one
    // further.
    run: s => edit(s, { op: 'fill_cells', to: 'right' }),
  },
  'a series': {
    selected: 'B2:B12',
    step: 'Series',
    // Eleven cells, of which the last seven lie below the list: the series writes over Count and
    // goes on into the rows beneath.
    run: s => edit(s, { op: 'fill_series', kind: 'linear', down: true, step: 2 }),
  },
  'copy and paste': { selected: 'A1:D5', step: 'Paste', before: copy, run: s => actions.pasteOwn(s) },
  'cut and paste': { selected: 'A1:D5', step: 'Paste', before: cut, run: s => actions.pasteOwn(s) },
  'pasted values': {
    selected: 'B5',
    step: 'Paste Special',
    before: copy,
    // B5 holds the list's only formula, =1+2, so this shows whether the value 3 arrives in F2
    // rather than the formula.
    run: s => pastePart(s, { ...plain, part: 'values' }),
  },
  'turned cells': {
    selected: 'A1:D5',
    step: 'Paste Special',
    before: copy,
    // `transpose` has to come after the spread, or the false in `plain` would win. Five rows of
    // four become four rows of five.
    run: s => pastePart(s, { ...plain, part: 'all', transpose: true }),
  },
  'copied cells between others': {
    selected: 'A2:D2',
    step: 'Insert Copied Cells',
    before: copy,
    run: s => actions.insertCopied(s, 'down'),
  },
  'text from elsewhere': { selected: 'F1', step: 'Paste', run: s => actions.paste(s, '1\t2\n"a\nb"\t3') },
  AutoSum: { selected: 'B2:B6', step: 'AutoSum', run: s => actions.autoSum(s) },
  sorting: { selected: 'B2', step: 'Sort', run: s => actions.sort(s, true) },
  'filter buttons': { selected: 'A1:D5', step: 'AutoFilter On', run: toggleFilter },
  filtering: { selected: 'A1:D5', step: 'Filter', before: toggleFilter, run: filter },
  'a cleared filter': {
    selected: 'A1:D5',
    step: 'Clear',
    // The buttons come first, then the filter by name, which is awaited so that there is something
    // to clear when the run begins.
    before: async (s, place) => {
      toggleFilter(s);
      await filter(s, place);
    },
    run: actions.clearFilter,
  },
  'an advanced filter': {
    selected: 'A1',
    step: 'Advanced Filter',
    // These ranges travel as text, hence `named`. The criteria are the heading Name with pear
    // beneath it, which fits rows 2 and 4. Those two are alike in all four columns, so asking for
    // unique rows leaves one of them.
    run: (s, { named }) =>
      actions.filterByCells(s, { list: named('A1:D5'), criteria: named('A1:A2'), copyTo: '', unique: true }),
  },
  'a rule': { selected: 'B2:B5', step: 'New Rule', run: addRule },
  'a color scale': { selected: 'B2:B5', step: 'New Rule', run: scale },
  'rules cleared': {
    selected: 'B2:B3',
    step: 'Clear Rules',
    before: addRule,
    run: s => edit(s, { op: 'clear_rules', everywhere: false }),
  },
  'replaced texts': {
    selected: 'D1:D5',
    step: 'Replace',
    // The search is held to the selected cells by `within`, and its finds are what the replacing
    // gets to work on.
    run: s => actions.replace(s, query, 'z', actions.find(s, { ...query, within: s.selection.ranges })),
  },
  'a link': {
    selected: 'A2',
    step: 'Hyperlink',
    run: s => edit(s, { op: 'set_link', address: 'https://example.org/?a=1&b=2', text: 'there' }),
  },
  'a removed link': {
    selected: 'A2',
    step: 'Remove Hyperlink',
    before: s => edit(s, { op: 'set_link', address: 'https://example.org/', text: 'there' }),
    run: s => edit(s, { op: 'remove_links', withLook: true }),
  },
  'removed duplicates': {
    selected: 'A2:D5',
    step: 'Remove Duplicates',
    // The range leaves the heading out, and only names are compared, so the second pear in row 4
    // is the double.
    run: (s, { range }) => actions.removeDoubles(s, range('A2:D5'), [range('A1').left]),
  },
  'text in columns': {
    selected: 'D2:D5',
    step: 'Text to Columns',
    // Split at spaces, a b gives two cells and c d e three, which reach over columns E and F,
    // while x*y has no space and stays whole.
    run: s =>
      actions.splitSelection(s, split, { destination: '', formats: [], signs: { trailingMinus: false } }),
  },
  subtotals: { selected: 'A1:D5', step: 'Subtotals', run: subtotal },
  checkboxes: { selected: 'F1:F3', step: 'Insert Checkbox', run: s => edit(s, { op: 'insert_checkboxes' }) },
  'row heights': {
    selected: 'A1:A3',
    step: 'Row Height',
    run: s => edit(s, { op: 'size_lines', axis: 'row', size: 33 }),
  },
  'column widths': {
    selected: 'A1:B1',
    step: 'Column Width',
    run: s => edit(s, { op: 'size_lines', axis: 'column', size: 22 }),
  },
  'hidden rows': {
    selected: 'A2:A3',
    step: 'Hide Rows',
    run: s => edit(s, { op: 'hide_lines', axis: 'row', hidden: true }),
  },
  'inserted rows': {
    selected: 'A2:A3',
    step: 'Insert Rows',
    run: s => edit(s, { op: 'insert_lines', axis: 'row' }),
  },
  'deleted columns': {
    selected: 'B1:C1',
    step: 'Delete Columns',
    run: s => edit(s, { op: 'delete_lines', axis: 'column' }),
  },
  'a print area': {
    selected: 'A1:D5',
    step: 'Set Print Area',
    run: s => edit(s, { op: 'set_print_area', how: 'set' }),
  },
  'printed titles': {
    selected: 'A1:D1',
    step: 'Print Titles',
    run: s => edit(s, { op: 'set_print_titles', axis: 'row' }),
  },
  'a page turned on its side': {
    selected: 'A1',
    step: 'Page Setup',
    run: s => edit(s, { op: 'set_up_page', landscape: true }),
  },
};
